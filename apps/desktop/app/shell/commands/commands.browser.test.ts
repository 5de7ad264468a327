// The small requests that other screens and the editor make of the shell.
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { aiWorkOnFile } from '../ai-runs/work-on-file.ts';
import { aiWorkOnFolder } from '../ai-runs/work-on-folder.ts';
import { INTAKE_SCREEN, intake, setIntakePrompt } from '../creating/flow/intake.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { place, setPlace } from '../place/place.ts';
import { bookingDashboard } from '../responses/booking-doors.ts';
import { ensureDataset } from '../responses/collected-data.ts';
import { publishOverlay } from '../sharing/publish-doors.ts';
import { onOpenBookingConfig, tryStartBookingWorkflow } from './booking-intent.ts';
import { offerLegacyFormUpgrade } from './legacy-form.ts';
import { remediate } from './remediation.ts';
import { onToolbarAction } from './toolbar-commands.ts';

// Mocked without a factory, the functions of these four modules become spies that do nothing: no
// frame gets a message, no run starts, and the calls can be counted.
vi.mock('../../editor/frame/frame-target.ts');
vi.mock('../ai-runs/work-on-file.ts');
vi.mock('../ai-runs/work-on-folder.ts');
vi.mock('../responses/collected-data.ts');

/**
 * Every request gets the same answer, whatever its route. The response is built anew for each
 * call, because a body can be read only once.
 */
const answerWith = (body: object, status = 200) =>
  vi.stubGlobal('fetch', async () => Response.json(body, { status }));

/** Answers the question that is asked next. */
async function reply(isYes: boolean): Promise<void> {
  // The question appears only after the awaited steps before it, so this waits for it. Exactly one
  // must be open, or the answer could go to another.
  await expect.poll(() => currentNotices().questions).toHaveLength(1);
  currentNotices().questions[0]!.answer(isYes ? '' : null);
}

// Without an active workspace, the booking request would be turned down before anything is asked
// of the service.
beforeEach(() => {
  answerWith({});
  activeWorkspace.set({ id: 'w', slug: 'ws' } as WorkspaceSummary);
});
// An overlay left open would count as opened by the next case, and so would calls that the spies
// still remember.
afterEach(() => {
  openOverlays.set(new Map());
  vi.clearAllMocks();
  vi.unstubAllGlobals();
});

// The first slug loses "math:", becomes "fractions-decimals-" when other characters turn into
// hyphens, and then loses the last one. The second shrinks to a single hyphen and then to nothing,
// so "practice" stands in.
it.each([
  ['math:Fractions & Decimals!', 'remediation-fractions-decimals.html'],
  ['../..', 'remediation-practice.html'],
])('the skill %s is practised in %s', async (skillSlug, newFileName) => {
  // The folder id is in no list and no publish overlay is open, so there is no path and no run.
  // With the overlay open, the same id falls back on its folder.
  await remediate({ folderId: 'unknown', promptText: 'Practise', skillSlug });
  expect(aiWorkOnFolder).not.toHaveBeenCalled();
  publishOverlay.open({ folderPath: 'ws/Class', folderName: 'Class' });
  await remediate({ folderId: 'unknown', promptText: ' Practise ', skillSlug });
  expect(aiWorkOnFolder).toHaveBeenCalledExactlyOnceWith('ws/Class', 'Practise', {
    editMode: 'insert-page',
    newFileName,
  });
  expect(publishOverlay.get()).toBeNull();
});

it.each([
  ['booking', 0.8, 'continue-as-generic', null, true],
  ['booking', 0.5, 'ask-user', true, true],
  ['booking', 0.5, 'ask-user', false, false],
  ['booking', 0.7, 'continue-as-generic', null, false],
  ['other', 1, 'ask-user', null, false],
])('%s at %d with %s, answered %s, starts: %s', async (vertical, confidence, suggestedAction, said, starts) => {
  answerWith({ vertical, confidence, suggestedAction });
  // Not awaited here: the promise settles only after the question is answered, so waiting first
  // would never end.
  const started = tryStartBookingWorkflow('Haircuts', 'composer');
  if (said !== null) await reply(said);
  expect([await started, bookingDashboard.get() !== null]).toEqual([starts, starts]);
});

// The dashboard is closed with isDone, and only a finished setup runs the ending that dismisses
// the composer. One closed unfinished leaves the request where it was.
it.each([
  [true, false],
  [false, true],
])('when the bookings are set (%s), the composer that asked for them stays: %s', async (isDone, stays) => {
  answerWith({ vertical: 'booking', confidence: 1, suggestedAction: 'ask-user' });
  setPlace({ createOverlayOpen: true });
  await tryStartBookingWorkflow('Haircuts', 'composer');
  bookingDashboard.get()!.onClose(isDone);
  expect(place.get().createOverlayOpen).toBe(stays);
  setPlace({ createOverlayOpen: false });
});

// With 500 the lookup fails and no dataset is passed on, yet the dashboard opens, with a null id.
// The spaces around the widget's id are trimmed before it is compared with "p1".
it.each([
  [200, 'd1'],
  [500, null],
])('a widget’s settings open when its datasets answer %i', async (status, datasetId) => {
  answerWith({ datasets: [{ publicId: 'p1', id: 'd1' }] }, status);
  await onOpenBookingConfig({ widgetId: ' p1 ' });
  expect(bookingDashboard.get()).toMatchObject({ intent: 'manage', datasetId });
});

// The numbers are the expected calls: first for a dataset, then to the editor frame. A checkbox
// needs both, bold only the frame, and the booking widget causes neither here.
it.each([
  ['insertCheckbox', 1, 1],
  ['insertBookingWidget', 0, 0],
  ['bold', 0, 1],
])('the command %s', async (command, datasets, reachesPage) => {
  openFile.set({ filePath: 'ws/Form.html' } as unknown as OpenFile);
  onTestFinished(() => openFile.set(null));
  onToolbarAction({ command: command as CommandName });
  await vi.waitFor(() => expect(ensureDataset).toHaveBeenCalledTimes(datasets));
  expect(toEditorFrame).toHaveBeenCalledTimes(reachesPage);
});

it('asks Vyr for a presentation, and puts in an empty one where nobody can ask her', () => {
  onTestFinished(() => {
    installOverlayScreens({});
    openFile.set(null);
    setIntakePrompt(null);
  });
  openFile.set({ filePath: 'ws/Plan.html', permissions: { write: true } } as unknown as OpenFile);
  const command = 'insertPresentation';
  // No intake screen is installed yet, so the command goes on to the frame and the prompt stays
  // empty.
  onToolbarAction({ command });
  expect(toEditorFrame).toHaveBeenCalledExactlyOnceWith('toolbar:action', { command });
  expect(intake.get().prompt).toBeNull();
  installOverlayScreens({ [INTAKE_SCREEN]: () => null });
  onToolbarAction({ command });
  // Still the one call from before: with the screen installed, the command fills the intake and
  // sends nothing to the frame.
  expect(toEditorFrame).toHaveBeenCalledOnce();
  expect(intake.get()).toMatchObject({
    prompt: expect.stringContaining('presentation'),
    presentationContext: { path: 'ws/Plan.html' },
  });
});

// The new form names its capture in data-lx-form, so it doesn't match the legacy pattern. The old
// one has no such attribute. Its path is remembered after the first offer, so the third call
// returns without a question.
it('offers to update an old form once, and leaves new ones alone', async () => {
  const page = (filePath: string, content: string) =>
    ({ filePath, content, permissions: { write: true } }) as unknown as OpenFile;
  await offerLegacyFormUpgrade(page('ws/new.html', '<form id="f" data-lx-form="a">'));
  // Held back until the reply, since the offer itself waits for the person's answer.
  const offer = offerLegacyFormUpgrade(page('ws/old.html', '<form id="f">'));
  await reply(true);
  await offer;
  await offerLegacyFormUpgrade(page('ws/old.html', '<form id="f">'));
  expect(aiWorkOnFile).toHaveBeenCalledExactlyOnceWith('ws/old.html', expect.stringContaining('legacy form'));
});
