// What was asked for one page and comes late never lands in the one that is open by then.
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { applyItem } from '../../documents/intelligence/apply-item.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';
import { SignSheet } from '../../toolbars/tools/signing/sign-sheet.tsx';
import { onToolbarAction } from '../commands/toolbar-commands.ts';
import { cloneHost } from '../creating/copy-of-site.ts';
import { createFromKit } from '../creating/designs/make-from-kit.ts';
import { cancelIntake } from '../creating/end-create-flow.ts';
import { openResultInPreview } from '../creating/result-landing.ts';
import { handleCopyItem } from '../files/copy-item.ts';
import { createNamedPage } from '../files/new-page.ts';
import { renameOpenFile } from '../files/rename-item.ts';
import { closeOpenFile } from './close-page.ts';
import { openFile } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { openWhenMade } from './open-when-made.ts';
import { openProblem } from './problem/open-problem.ts';

/**
 * Everything that the fake frame was sent, channel first, in order.
 */
let sent: unknown[][];
/**
 * One entry for each request that is held back. Calling it lets the answer through; the value
 * passed in isn't looked at by the stubs here.
 */
let answers: ((ok: boolean) => void)[];

beforeEach(() => {
  [sent, answers] = [[], []];
  // Stands in for the host that reads files, and the path decides how it behaves: “slow” waits 30
  // ms, “gone” answers 404, and `ws/slow-gone.html` does both. Other pages have their own path as
  // title, so a test can tell whose text it got.
  vi.stubGlobal('veskarune', {
    async readFile(path: string) {
      if (path.includes('slow')) await new Promise((resolve) => setTimeout(resolve, 30));
      return path.includes('gone')
        ? { success: false, status: 404 }
        : { success: true, content: `<title>${path}</title>`, permissions: { write: true } };
    },
  });
  // A real iframe element with a `send` that only records, so messages can be counted without a
  // document loading in it.
  const frame = Object.assign(document.createElement('iframe'), {
    send: (...message: unknown[]) => void sent.push(message),
    isReady: false,
  }) as unknown as FrameTarget;
  document.body.append(frame);
  setEditorFrame(frame);
});
// The page is closed while the frame and the stubs are still there, and only then are they taken
// away. Discarding keeps what one test did to a page from being carried on into the next.
afterEach(async () => {
  await cleanup();
  await closeOpenFile({ discard: true });
  setEditorFrame(null);
  vi.unstubAllGlobals();
});

// An opening is more than a path: after a, b and a again, the first opening of `ws/a.html` stays
// closed, though the same file is shown. It still reads its own text, but sending answers false.
it('is sent to its own opening, and reads its own page', async () => {
  await handleOpenFilePath('ws/a.html');
  const page = thisOpening();
  expect(page.send('toolbar:undo')).toBe(true);
  await handleOpenFilePath('ws/b.html');
  expect([page.send('toolbar:undo'), page.isOpen(), page.filePath]).toEqual([false, false, 'ws/a.html']);
  expect(page.text()).toContain('ws/a.html');
  await handleOpenFilePath('ws/a.html');
  expect(page.isOpen()).toBe(false);
  // Only the undo sent while the page was open has arrived. The filter leaves out whatever else
  // opening pages sends to the frame.
  expect(sent.filter(([channel]) => channel === 'toolbar:undo')).toHaveLength(1);
});

it('a page that can’t be opened doesn’t push away the one that was opened since', async () => {
  // Not awaited, so that `ws/b.html` opens within the 30 ms before the 404 comes back. Neither a
  // problem nor another page may follow from it.
  const failing = handleOpenFilePath('ws/slow-gone.html');
  await handleOpenFilePath('ws/b.html');
  await failing;
  expect([openProblem.get(), openFile.get()?.filePath]).toEqual([null, 'ws/b.html']);
});

it('the name goes to the page for which it was asked', async () => {
  const renamed = vi.fn();
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit = {}) => {
    // Wrapping the body in a Response reads it whatever form it was sent in.
    renamed(await new Response(body).json());
    return Response.json({});
  });
  await handleOpenFilePath('ws/F/a.html');
  const renaming = renameOpenFile();
  // The question must be up before the page changes, otherwise the renaming could begin with the
  // wrong page. The answer “Mine” then goes to `ws/F/a.html`, with the extension added.
  await vi.waitFor(() => expect(currentNotices().questions).toHaveLength(1));
  await handleOpenFilePath('ws/F/b.html');
  currentNotices().questions[0]!.answer('Mine');
  await renaming;
  expect(renamed).toHaveBeenCalledWith({ path: 'ws/F/a.html', newName: 'Mine.html' });
});

it('a page that took long to make is offered to whoever has gone on', async () => {
  await handleOpenFilePath('ws/a.html');
  // Both are taken while `ws/a.html` is open. The first may open its page, and by doing so it
  // moves the person on, so the second finds another page open and only offers its own in a
  // notice.
  const [stays, leaves] = [openWhenMade(), openWhenMade()];
  await stays('ws/made.html');
  expect(openFile.get()?.filePath).toBe('ws/made.html');
  await leaves('ws/late.html');
  expect(openFile.get()?.filePath).toBe('ws/made.html');
  expect(currentNotices().toasts.at(-1)?.message).toContain('late');
});

it.each([
  ['another page', () => handleOpenFilePath('ws/b.html')],
  ['another result', () => openResultInPreview('ws/b.html')],
])('a result that is still being looked up gives way to %s', async (_, goOn) => {
  // Still waiting for its slow file when the other page is opened, and awaited only afterwards, so
  // its late answer has had its chance to do harm.
  const first = openResultInPreview('ws/slow.html');
  await goOn();
  await first;
  expect(openFile.get()?.filePath).toBe('ws/b.html');
});

describe('whoever has gone on to another page stays in it', () => {
  const words = { t: (key: string) => translateStandalone(key), locale: 'en' };
  const design = { slug: 'press', revision: 1 } as unknown as Parameters<typeof createFromKit>[3];
  // One answer for all the cases below, with the paths of a copied folder and of a made page side
  // by side.
  const lands = { destPath: 'ws/Copy', folderPath: 'ws/Repo', filePath: 'ws/Data.html' };

  // Runs after the outer setup, which has emptied the held requests. From here on each fetch hangs
  // until its test answers it, while pages still open, as they are read through the host.
  beforeEach(async () => {
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Ws' } as WorkspaceSummary);
    vi.stubGlobal('fetch', async () => {
      await new Promise((resolve) => answers.push(resolve));
      return Response.json(lands);
    });
    await handleOpenFilePath('ws/a.html');
  });
  afterEach(() => {
    activeWorkspace.set(null);
    cancelIntake();
  });

  it.each([
    ['a folder is copied', () => handleCopyItem('ws/Old', 'ws', 'Copy', true)],
    ['a page is made', () => createNamedPage('ws/F', 'Plan', words)],
    ['a deck is made in a design', () => createFromKit('ws/F', 'Plan', 'deck-template', design, words)],
    [
      'the page that shows its data is made',
      () => onToolbarAction({ command: 'openDatasetView', value: 'pageId:p' }),
    ],
  ])('when %s', async (_, begin) => {
    void begin();
    // The request must have left before the person goes on; only then is its answer a late one.
    await vi.waitFor(() => expect(answers).toHaveLength(1));
    await handleOpenFilePath('ws/b.html');
    // Notices that are already there are noted by id, so that the wait below can be ended only by
    // a new one, and not by one that an earlier test left.
    const told = currentNotices().toasts.map(({ id }) => id);
    const news = () => currentNotices().toasts.find(({ id }) => !told.includes(id));
    answers[0]!(true);
    await vi.waitFor(() => expect(news()?.action?.label).toBe('Open'));
    // That nothing opens can't be waited for, so any late opening gets 50 ms to show itself before
    // the page is checked.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(openFile.get()?.filePath).toBe('ws/b.html');
  });

  // Nobody has left here, and the copy still doesn't open by itself: `ws/a.html` stays, and the
  // notice names the folder.
  it('when a site of the feed has been copied, and its stream was closed', async () => {
    await cloneHost.openCopy({ workspaceSlug: 'ws', folderPath: 'ws/Night' });
    expect(openFile.get()?.filePath).toBe('ws/a.html');
    expect(currentNotices().toasts.at(-1)?.message).toContain('Night');
  });

  it('when an idea for the page that they left can’t be put in any more', async () => {
    const onAIEdit = vi.fn(() => true);
    const change = { kind: 'replace', edits: [], prompt: 'Say it shorter' };
    const doors = { onAIEdit, onRename: async () => true };
    // Left pending on purpose, as it settles only when the frame reports back. `String` takes the
    // place of the translation, so keys come out as they are.
    const applied = applyItem({ change } as unknown as PageIntelItem, doors, String);
    // The report below must carry the request's own id, or it wouldn't be taken as the answer to
    // this change.
    const [, { req }] = sent.find(([channel]) => channel === 'page-intel:replace') as [string, { req: string }];
    await handleOpenFilePath('ws/b.html');
    takeFrameReport('page-intel:replaced', { req, done: false });
    // Refused by the frame, a change could be handed to the AI instead. With another page open
    // that must not happen: the answer is false, and `onAIEdit` was never called.
    expect([await applied, onAIEdit.mock.calls]).toEqual([false, []]);
  });
});

it('whoever left before their signature was drawn hears that it isn’t signed', async () => {
  vi.stubGlobal('fetch', async () => {
    await new Promise((resolve) => answers.push(resolve));
    return Response.json({ id: 's', signedAt: '2026-01-01', documentSha256: 'x' });
  });
  // Its `act` answers false, as for a page that can no longer take the signature. The name Lease
  // is what the notice is recognised by at the end.
  const page = { filePath: 'ws/Lease.html', readText: () => '', act: () => false } as unknown as DeskPage;
  const ask = { selector: '#line', blockId: 'b', fingerprint: 'x' } as never;
  const onClose = vi.fn();
  const { getByTestId, getByText } = await render(
    <SignSheet ask={ask} page={page} account="Ada" onClose={onClose} />,
  );
  await getByText('Type', { exact: true }).click();
  await getByTestId('sign-consent').click();
  await getByTestId('sign').click();
  // The answer is given only once the request is held. The sheet then closes although the page
  // took nothing, and the notice tells which document it was about.
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answers[0]!(true);
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(currentNotices().toasts.at(-1)?.message).toContain('Lease');
});
