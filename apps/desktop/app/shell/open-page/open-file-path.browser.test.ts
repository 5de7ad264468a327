/*
 * Runs whole openings against a workspace held in memory and reads the outcome from the stores:
 * what is open, what is on its way, which problem is told. The stubbed readFile and writeFile work
 * on `disk`, so a case prepares a page by an entry there and sees a save by reading it back.
 * Delays leave room for another wish, a move or a late save in between. The stores live on from
 * one case to the next, which is why cases put back the workspaces, drafts and address that they
 * set.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { pause } from '../../core/pause.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { clearDraft, loadDrafts, persistDraft, readDraft } from '../../drive/files/drafts/page-draft.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { noteTypingFlushed } from '../../editor/reports/writing-flush.ts';
import { pauseForMove, tellOfPathMove } from '../files/path-moves.ts';
import { place } from '../place/place.ts';
import { noteAddresses } from '../workspaces/former-addresses.ts';
import { installPageEdits } from './changes/page-copy.ts';
import { closeOpenFile } from './close-page.ts';
import { livePage } from './live-page.ts';
import { openFile } from './open-file.ts';
import { handleOpenFilePath, openingPath, stopOpening } from './open-file-path.ts';
import { openProblem } from './problem/open-problem.ts';
import { pageEdited } from './saving/autosave.ts';
import { dropLetters, isWritingAhead } from './written-ahead.ts';

/**
 * Path to content. A path without an entry is answered with 404.
 */
let disk: Record<string, string>;
/** How long each call to the workspace takes. */
let readsTake: number;
let writesTake: number;

// The stubs read `disk` and the delays at each call, so a case can change them halfway.
beforeEach(async () => {
  disk = { 'ws/a.html': '<p>A</p>', 'ws/b.html': '<p>B</p>' };
  readsTake = writesTake = 0;
  vi.stubGlobal('veskarune', {
    async readFile(path: string) {
      // The content is looked up after the pause, so a read gives what the disk holds when it
      // ends.
      await pause(readsTake);
      const content = disk[path];
      if (path.endsWith('/locked.html')) return { success: false, status: 403 };
      // Thrown rather than answered, as a lost connection would be; the opening code turns it into
      // a status.
      if (path.endsWith('/away.html')) throw new Error('Failed to fetch');
      // b.html is the page that may only be read, which opens it in preview.
      return content === undefined
        ? { success: false, status: 404 }
        : { success: true, content, permissions: { write: path !== 'ws/b.html' } };
    },
    // The disk changes only after the pause; until then a read still finds the old text.
    async writeFile(path: string, content: string) {
      await pause(writesTake);
      disk[path] = content;
      return { success: true };
    },
  });
  await loadDrafts();
});
afterEach(async () => {
  // Closes while the stubs still stand, and without keeping changes, so that the next case starts
  // with no open page.
  await closeOpenFile({ discard: true });
  vi.unstubAllGlobals();
});

describe('opening a page', () => {
  it('shows the one that was asked for last', async () => {
    readsTake = 30;
    const first = handleOpenFilePath('ws/a.html');
    readsTake = 5;
    // The second call raises the request number while the first still waits for mayLeave. The
    // first then finds that it isn't the latest and returns before it reads anything.
    await Promise.all([first, handleOpenFilePath('ws/b.html')]);
    expect([openFile.get()?.filePath, openingPath.get()]).toEqual(['ws/b.html', null]);
    // It may only be read.
    expect(place.get().previewMode).toBe(true);
  });

  it('is given up when the person goes elsewhere', async () => {
    readsTake = 10;
    const opening = handleOpenFilePath('ws/a.html');
    // Raises the request number as a newer opening would. The promise still resolves, so the case
    // can await it.
    stopOpening();
    await opening;
    expect(openFile.get()).toBeNull();
  });

  it('waits for a folder that is just getting another name', async () => {
    // A page that has moved is followed only with an active workspace, since its new address is
    // built from it; without one the opening fails.
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
    onTestFinished(() => activeWorkspace.set(null));
    disk['ws/Team/a.html'] = '<p>A</p>';
    const goOn = pauseForMove();
    const opening = handleOpenFilePath('ws/Club/a.html');
    await pause(20);
    // The old path gives 404, which may mean a move. While the move is held, the opening stays on
    // its way and tells of no problem.
    expect([openingPath.get(), openProblem.get()]).toEqual(['ws/Club/a.html', null]);
    // Told before the hold ends, so that the waiting opening finds the new path when it goes on.
    tellOfPathMove('ws/Club', 'ws/Team');
    goOn();
    await opening;
    expect(openFile.get()?.filePath).toBe('ws/Team/a.html');
  });

  it('shows it at its new place when others move it while it is read', async () => {
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
    onTestFinished(() => activeWorkspace.set(null));
    const answer = Promise.withResolvers<void>();
    // Only the first read is held back; the second, at the new place, goes to the stub above.
    const readFile = vi.spyOn(window.veskarune, 'readFile').mockImplementationOnce(async () => {
      await answer.promise;
      return { success: true, content: '<p>A</p>', permissions: { write: true } };
    });
    const opening = handleOpenFilePath('ws/a.html');
    // The move must come after the read has begun. The read then succeeds with the old path, and
    // the comparison with pathNow afterwards sends the opening on to the new one.
    await vi.waitFor(() => expect(readFile).toHaveBeenCalled());
    disk = { 'ws/Team/a.html': '<p>A</p>' };
    tellOfPathMove('ws/a.html', 'ws/Team/a.html');
    answer.resolve();
    await opening;
    expect([openFile.get()?.filePath, openingPath.get()]).toEqual(['ws/Team/a.html', null]);
  });

  it('finds the last words of the page that was just left', async () => {
    await handleOpenFilePath('ws/a.html');
    const page = livePage()!;
    // Stands in for what the person typed, so no frame is needed. pageEdited then makes it a
    // change to be saved.
    page.text = () => '<p>A and more</p>';
    pageEdited(page);
    writesTake = 40;
    await closeOpenFile();
    // The same path is opened again while its slow write may still run. Without the wait for
    // writesEnded, the read could bring back the old text.
    await handleOpenFilePath('ws/a.html');
    expect(openFile.get()?.content).toBe('<p>A and more</p>');
  });

  it('takes along what a busy page says only a while after it was left', async () => {
    disk['ws/a.html'] = '<!DOCTYPE html><html><body><p data-lumivex-ele-id="p1">A</p></body></html>';
    // Answers 700 ms after being asked: first the changed paragraph, then the flush with the id of
    // the question.
    const tellLate = async (id: string) => {
      await pause(700);
      const newOuterHTML = '<p data-lumivex-ele-id="p1">A and more</p>';
      takeFrameReport('operation', { type: 'textEdit', elementId: 'p1', timestamp: 1, newOuterHTML });
      noteTypingFlushed({ id });
    };
    const frame = Object.assign(document.createElement('iframe'), {
      // Only the question for typing that is still under way gets an answer; other messages to the
      // frame are ignored.
      send: (channel: string, asked: { id: string }) => channel === 'typing:flush' && void tellLate(asked.id),
      isReady: true,
    }) as unknown as FrameTarget;
    document.body.append(frame);
    setEditorFrame(frame);
    const endEdits = installPageEdits();
    await handleOpenFilePath('ws/a.html');
    await closeOpenFile();
    endEdits();
    setEditorFrame(null);
    frame.remove();
    // Polled, because the late words may be written after the page has closed.
    await expect.poll(() => disk['ws/a.html']).toContain('A and more');
  });

  it('a text of the person’s own in its place leaves what the file held among the versions', async () => {
    await handleOpenFilePath('ws/a.html');
    const write = vi.spyOn(window.veskarune, 'writeFile');
    livePage()!.continueFrom('<p>Mine</p>');
    await expect.poll(() => disk['ws/a.html']).toContain('Mine');
    // The fourth argument asks that the replaced text stay among the versions. The stub ignores
    // it, so it is read from the spy.
    expect(write.mock.lastCall?.[3]).toBe(true);
  });

  it('drops a draft that says nothing new without a question', async () => {
    persistDraft('ws/a.html', '<p>A</p>');
    await handleOpenFilePath('ws/a.html');
    expect(openFile.get()?.content).toBe('<p>A</p>');
  });

  it('finds the draft that a late save has left at the workspace’s old address', async () => {
    const workspace = { id: 'w', slug: 'old' } as WorkspaceSummary;
    // The old address is noted first; the same id with another slug then ties 'old' to 'ws'.
    noteAddresses([workspace]);
    allWorkspaces.set([{ ...workspace, slug: 'ws' }]);
    persistDraft('old/a.html', '<p>A</p>');
    await handleOpenFilePath('ws/a.html');
    // It was looked at and said nothing new.
    expect([readDraft('old/a.html'), readDraft('ws/a.html')]).toEqual([null, null]);
    allWorkspaces.set([]);
  });

  it('waits for no service that doesn’t say where the page of a draft is by now', async () => {
    // A request that never settles: the opening can go on only because the search for moved drafts
    // races against a pause.
    const asked = vi.spyOn(window, 'fetch').mockReturnValue(new Promise(() => {}));
    // The page id makes the opening look for moved drafts at all.
    persistDraft('ws/b.html', '<p>Mine</p>', undefined, { pageId: 'b' });
    await handleOpenFilePath('ws/a.html');
    expect(asked.mock.calls.map(([route]) => String(route))).toContainEqual(expect.stringMatching(/pages\/b$/));
    expect(openFile.get()?.filePath).toBe('ws/a.html');
    clearDraft('ws/b.html');
    asked.mockRestore();
  });

  it('finds it under its new name, also for somebody to whom the old one is closed', async () => {
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
    // The first old path gives 404 and the second 403; both make the opening ask where the page is
    // now.
    const places = { 'ws/old.html': 'ws/a.html', 'ws/locked.html': 'ws/b.html' };
    vi.stubGlobal('fetch', async () => {
      // A key pressed while the new place is being looked up, between the two openings.
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'D', bubbles: true, cancelable: true }));
      return Response.json({ places });
    });
    const before = location.href;
    for (const [old, now] of Object.entries(places)) {
      await handleOpenFilePath(old, { explicit: true });
      expect([openFile.get()?.filePath, location.pathname]).toEqual([now, `/app/${now}`]);
      // Whoever types at once loses nothing by the longer way, where they may write.
      expect(isWritingAhead()).toBe(now === 'ws/a.html');
      // Empties what was kept, so that the second round starts without the first one's letter.
      dropLetters();
    }
    activeWorkspace.set(null);
    history.replaceState(null, '', before);
  });

  it.each([
    ['ws/gone.html', 'notfound'],
    ['ws/locked.html', 'noaccess'],
    ['ws/away.html', 'network'],
  ])('%s fails with "%s", and the next page opens', async (path, kind) => {
    await handleOpenFilePath(path);
    expect([openProblem.get()?.kind, openFile.get()]).toEqual([kind, null]);
    await handleOpenFilePath('ws/a.html');
    expect([openProblem.get(), openFile.get()?.filePath]).toEqual([null, 'ws/a.html']);
  });

  it('without a connection, it is said also while words of another page wait', async () => {
    // The opening imports this module when it runs, so the mock takes effect here. The failed
    // import is caught, and the read that follows tells of the problem.
    vi.doMock('./saving/moved-drafts.ts', () => {
      throw new TypeError('Failed to fetch dynamically imported module');
    });
    persistDraft('ws/a.html', '<p>A and more</p>', '<p>A</p>', { pageId: 'a' });
    await handleOpenFilePath('ws/away.html');
    expect(openProblem.get()?.kind).toBe('network');
    clearDraft('ws/a.html');
    vi.doUnmock('./saving/moved-drafts.ts');
  });

  it.each([
    ['ws/a.html', true],
    ['ws/b.html', false],
    ['ws/gone.html', false],
    ['ws/a.csv', false],
  ])(
    'what is typed while %s is on its way waits for it, and then, if it can be written in: %s',
    async (path, isWritten) => {
      vi.stubGlobal('fetch', async () => new Response());
      // dispatchEvent answers false when a listener has prevented the default, which here means
      // that the key was taken for the page.
      const isKept = () =>
        !document.body.dispatchEvent(
          new KeyboardEvent('keydown', { key: 'a', bubbles: true, cancelable: true }),
        );
      readsTake = 10;
      const opening = handleOpenFilePath('ws/a.html', { explicit: true });
      // Lets the first opening get past mayLeave, to where it begins to keep letters.
      await pause(1);
      const next = path === 'ws/a.html' ? opening : handleOpenFilePath(path, { explicit: true });
      expect(isKept()).toBe(true);
      await Promise.all([opening, next]);
      // Letters go on being kept for a.html alone: b.html opens in preview, gone.html doesn't
      // open, and the CSV file goes to the viewer.
      expect(isKept()).toBe(isWritten);
      dropLetters();
    },
  );

  it('looks at a file that is no page in the viewer, until a page is opened', async () => {
    vi.stubGlobal('fetch', async () => new Response());
    await handleOpenFilePath('ws/a.csv');
    expect([place.get().viewedFile, openFile.get(), openingPath.get()]).toEqual(['ws/a.csv', null, null]);
    await handleOpenFilePath('ws/a.html');
    expect([place.get().viewedFile, openFile.get()?.filePath]).toEqual([null, 'ws/a.html']);

    // The viewer is on screen before the probe answers. The 404 then takes it away again and
    // leaves the problem.
    vi.stubGlobal('fetch', async () => new Response(null, { status: 404 }));
    await handleOpenFilePath('ws/gone.csv');
    expect([place.get().viewedFile, openProblem.get()?.kind]).toEqual([null, 'notfound']);
  });
});
