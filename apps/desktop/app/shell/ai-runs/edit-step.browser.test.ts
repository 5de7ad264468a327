// Undo after a change by Vyr takes back that change, whichever road it came by.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { livePageCopy } from '../open-page/changes/page-copy.ts';
import { onRemoteContentChange } from '../open-page/changes/remote-content.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { NO_REVISION } from '../open-page/together/kept-by-room.ts';
import { pageEdits } from './page-edit.ts';
import { serveForTest, type TestService } from './test-service.ts';
import { aiWorkOnFile } from './work-on-file.ts';
import { aiWorkOnFolder } from './work-on-folder.ts';

const DECK = 'w/fair/deck.html';
/**
 * The id in the attribute is what `keepStep` is given, and by it the step is matched to an
 * arrival.
 */
const slide = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const deck = (cover: string, last: string) =>
  `<!doctype html><html><head></head><body>${slide('cover', cover)}${slide('last', last)}</body></html>`;
const { host } = pageEdits;

/**
 * Stands for what the person did before Vyr's change; the test of the reopened page expects it to
 * be handed on.
 */
const earlier: UndoEntry[] = [{ type: 'pageDesign', timestamp: 0, stepId: 'typed before' }];

let service: TestService;
let sent: [string, { stepId: string }][];

beforeEach(async () => {
  sent = [];
  service = serveForTest({ [DECK]: deck('Old', 'End') });
  // The iframe records each message in `sent`. It has to be ready, because a frame that isn't is
  // never asked for its earlier steps.
  const frame = Object.assign(document.createElement('iframe'), {
    send: (...message: unknown[]) => {
      sent.push(message as (typeof sent)[0]);
      // The answer comes within the send itself, so nothing waits for the time limit on the
      // frame's answer.
      if (message[0] === 'history:tell') takeFrameReport('history:steps', { steps: earlier });
    },
    isReady: true,
  }) as unknown as FrameTarget;
  document.body.append(frame);
  setEditorFrame(frame);
  await handleOpenFilePath(DECK);
});
afterEach(async () => {
  await closeOpenFile({ discard: true });
  setEditorFrame(null);
  document.body.replaceChildren();
  vi.unstubAllGlobals();
});

/**
 * Reads the live copy of the page, as the iframe here shows no document.
 */
const words = () =>
  [...livePageCopy()!.copy.source.current!.doc.querySelectorAll('p')].map((p) => p.textContent);
/**
 * Plays the frame's part: 'before' undoes and 'after' redoes. The step's id is made by the code
 * under test, so it is taken from the first message that announced a step.
 */
const undo = (side: 'before' | 'after') => {
  const step = sent.find(([channel]) => channel === 'history:page-designed');
  takeFrameReport('history:page-design', { stepId: step![1].stepId, side });
};

// The step covers the cover's change from 'Old' to 'By Vyr'. What is added to the last slide
// afterwards isn't in it, so it survives both undo and redo.
test('when it was made in the page’s file', async () => {
  const goOnSaving = host.holdSaving(DECK);
  service.files.set(DECK, deck('By Vyr', 'End'));
  expect(await host.reloadFromServer(DECK)).toBe('shown');
  // This must follow the arrival, since the step is picked from the arrivals heard so far.
  host.keepStep(['cover']);
  goOnSaving();
  onRemoteContentChange(deck('By Vyr', 'End, and more'));
  undo('before');
  await expect.poll(words).toEqual(['Old', 'End, and more']);
  undo('after');
  await expect.poll(words).toEqual(['By Vyr', 'End, and more']);
});

// Ben adds to Vyr's words instead of replacing them. Undo swaps just Vyr's part, giving 'Old, as
// Ben likes it', and redo puts it back with his addition still in place.
test('but for what others have written in it, which is there again with it', async () => {
  const goOnSaving = host.holdSaving(DECK);
  service.files.set(DECK, deck('By Vyr', 'End'));
  expect(await host.reloadFromServer(DECK)).toBe('shown');
  host.keepStep(['cover']);
  goOnSaving();
  onRemoteContentChange(deck('By Vyr, as Ben likes it', 'End'));
  undo('before');
  await expect.poll(words).toEqual(['Old, as Ben likes it', 'End']);
  undo('after');
  await expect.poll(words).toEqual(['By Vyr, as Ben likes it', 'End']);
  const shown = sent.flatMap(([channel, answer]) => (channel === 'history:page-shown' ? [answer] : []));
  // One answer for the undo and one for the redo, both saying that the page did change.
  expect(shown).toEqual([{ hasChanged: true }, { hasChanged: true }]);
});

test('but for what others have rewritten, and says so where nothing else is left of it', async () => {
  const goOnSaving = host.holdSaving(DECK);
  service.files.set(DECK, deck('By Vyr', 'End'));
  expect(await host.reloadFromServer(DECK)).toBe('shown');
  host.keepStep(['cover']);
  goOnSaving();
  onRemoteContentChange(deck('Ben’s own words', 'End'));
  undo('before');
  // The words are the same before and after this undo, so polling them would pass too early. The
  // message is what shows that the undo has been dealt with.
  await expect.poll(() => sent.at(-1)).toEqual(['history:page-shown', { hasChanged: false }]);
  expect(words()).toEqual(['Ben’s own words', 'End']);
});

// Ten arrivals come in, more than the five that are kept. Ben's first addition is 23 characters
// and Vyr's change 9 (3 removed, 6 inserted), while the single digits count 1 or 2, so Vyr's is
// never dropped. The larger arrival is passed over because it didn't change 'cover'.
test('when its room has brought it among the letters of others', async () => {
  livePageCopy()!.saved.revision = NO_REVISION;
  const goOnSaving = host.holdSaving(DECK);
  onRemoteContentChange(deck('Old', 'End, as Ben has written it'));
  onRemoteContentChange(deck('By Vyr', 'End, as Ben has written it'));
  for (const more of '12345678') onRemoteContentChange(deck('By Vyr', `End, as Ben has written it${more}`));
  host.keepStep(['cover']);
  goOnSaving();
  undo('before');
  await expect.poll(words).toEqual(['Old', 'End, as Ben has written it8']);
});

// Here the step can't be kept at once: a page opened anew has a frame that must first report that
// it is ready.
test('when the page was opened anew with it', async () => {
  const run = aiWorkOnFile(DECK, 'Say that it is yours');
  const reply = await service.asked();
  // The file changes after Vyr was asked and before the reply, so the patch has to land on the
  // newer text and leave Ben's words alone.
  service.files.set(DECK, deck('Old', 'End, as Ben has written it'));
  reply.say([OPEN, slide('cover', 'Old'), MID, slide('cover', 'By Vyr'), CLOSE].join('\n'));
  reply.send({ type: 'end' });
  await run;
  // The run is over, yet no step has been announced, because the frame's ready report is still to
  // come.
  expect(sent.some(([channel]) => channel === 'history:page-designed')).toBe(false);
  takeFrameReport('frame:ready', undefined as never);
  // The last two are taken because the request for the earlier steps is also a history message.
  // Their order matters: the old steps go in first, so that Vyr's change is the one undone first.
  const steps = sent.filter(([channel]) => channel.startsWith('history:')).slice(-2);
  expect(steps).toMatchObject([
    ['history:go-on', earlier],
    ['history:page-designed', { isByVyr: true }],
  ]);
  expect(words()).toEqual(['By Vyr', 'End, as Ben has written it']);
  undo('before');
  await expect.poll(words).toEqual(['Old', 'End, as Ben has written it']);
  undo('after');
  await expect.poll(words).toEqual(['By Vyr', 'End, as Ben has written it']);
});

// The open page is one of the folder's pages. Its step is there without a ready report, unlike
// after a reopening, so undo works as soon as the run ends.
test('when it has changed the pages of a folder', async () => {
  const run = aiWorkOnFolder('w/fair', 'Say that it is yours');
  const reply = await service.asked();
  reply.say([OPEN, slide('cover', 'Old'), MID, slide('cover', 'By Vyr'), CLOSE].join('\n'));
  reply.send({ type: 'end' });
  await run;
  expect(words()).toEqual(['By Vyr', 'End']);
  undo('before');
  await expect.poll(words).toEqual(['Old', 'End']);
});
