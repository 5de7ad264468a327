// What the open page does when something happens to it from elsewhere.

import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { HostToFrame } from '#shared/frame/frame-channels.ts';
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import { currentNotices, dropOffers } from '../../../core/kit/notices/notices.ts';
import { pause } from '../../../core/pause.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import {
  clearAllDrafts,
  draftsOf,
  loadDrafts,
  persistDraft,
  readDraft,
} from '../../../drive/files/drafts/page-draft.ts';
import { editorFrame, type FrameTarget, setEditorFrame } from '../../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import { noteTypingFlushed } from '../../../editor/reports/writing-flush.ts';
import { construct } from '../../../page-copy/source-document.ts';
import { NOWHERE, place, setPlace } from '../../place/place.ts';
import { isUnsaved, setLivePage } from '../live-page.ts';
import { changedSinceOpening, mayEdit, type OpenFile, openFile } from '../open-file.ts';
import { openProblem } from '../problem/open-problem.ts';
import { AUTOSAVE_MS, pageEdited, pageEditedLate } from '../saving/autosave.ts';
import { flushPendingSave } from '../saving/flush-save.ts';
import { setRoomKeeper } from '../together/kept-by-room.ts';
import { authoredOuterHTML, isScriptOwnedEdit } from './authored-markup.ts';
import { followMovedPages } from './moved-pages.ts';
import { catchUpOnPage, onAccessRevoked, refetchCurrentFilePermissions } from './page-access.ts';
import { type CopiedPage, installPageEdits, openPageCopy } from './page-copy.ts';
import { pageIdentity } from './page-identity.ts';
import { followChangedFile, onRestoreComplete, showEditedFile } from './reload-page.ts';
import { onRemoteContentChange, onRemoteOperation } from './remote-content.ts';
import { onExternalChange } from './workspace-events.ts';

const PATH = 'ws/Team/Plans/plan.html';
/**
 * Several tests compare whole texts, so what they expect has to be built by this same function.
 */
const page = (body: string) =>
  `<!DOCTYPE html><html><head><title>Plan</title></head><body>${body}</body></html>`;
const P = '<p data-lumivex-ele-id="a">First</p>';
const Q = '<p data-lumivex-ele-id="b">Second</p>';

let open: CopiedPage;
/**
 * Each message to the frame, with its channel first. Some tests empty it midway to look only at
 * what follows.
 */
let sent: [string, ...unknown[]][];
/**
 * The answer that readFile gives. It is looked up at each call, so a test changes the file by
 * assigning here before it sets off a read.
 */
let disk: Record<string, unknown>;
let endEdits: () => void;
/** What was typed last, and the frame hasn't told yet. */
let inFrame: string | null;

/**
 * Answers a flush in the order that matters: first the letters still held in the frame, then the
 * word that all have been told. Clearing inFrame keeps a second flush from reporting them again.
 */
function tellTyped(asked: { id: string }): void {
  if (inFrame) typed(inFrame);
  inFrame = null;
  noteTypingFlushed(asked);
}

beforeEach(() => {
  sent = [];
  disk = { success: true, content: page(P + Q), revision: 'r1' };
  const frame = document.createElement('iframe') as FrameTarget;
  inFrame = null;
  frame.send = (channel: string, ...args: HostToFrame[keyof HostToFrame]) => {
    sent.push([channel, ...args]);
    // The answer comes 20 milliseconds later, so that the code under test really has to wait for
    // the frame.
    if (channel === 'typing:flush') setTimeout(tellTyped, 20, args[0]);
  };
  frame.isReady = true;
  document.body.append(frame);
  setEditorFrame(frame);
  vi.stubGlobal('veskarune', {
    readFile: async () => disk,
    writeFile: async () => ({ success: true }),
    importFolder: async () => ({ success: true, tree: [] }),
  });
  const file: OpenFile = {
    opening: 1,
    openedAt: 0,
    filePath: PATH,
    fileName: 'plan.html',
    content: page(P + Q),
    isDirty: false,
    permissions: { write: true },
    effectiveRole: 'EDITOR',
    isSystemGenerated: false,
  };
  // The same revision that the disk holds, so a read finds the file unchanged until a test assigns
  // another one.
  open = openPageCopy(file, 'r1');
  setLivePage(open);
  openFile.set(file);
  endEdits = installPageEdits();
});
afterEach(() => {
  endEdits();
  setLivePage(null);
  openFile.set(null);
  setEditorFrame(null);
  document.body.replaceChildren();
  vi.unstubAllGlobals();
});

const pushes = () => sent.filter(([channel]) => channel === 'set-content');
/**
 * Goes in as a report of the frame, the way that real typing comes. The optional collab says which
 * frame wrote and how much it had seen by then.
 */
const typed = (text: string, collab?: object) =>
  takeFrameReport('operation', {
    collab,
    type: 'textEdit',
    elementId: 'a',
    timestamp: 1,
    newOuterHTML: `<p data-lumivex-ele-id="a">${text}</p>`,
  });

// Both words end in d, so the way back from Changed to Second puts in just "Secon".
it('tells the frame what stood there before another window of this computer has written the file', () => {
  open.take(page(P + Q.replace('Second', 'Changed')), 'merge');
  expect(pushes().at(-1)![2]).toMatchObject({ toBefore: { insert: 'Secon' } });
});

// Each report replaces the one before, and null withdraws it: hence dirty, clean and dirty again.
// Once the page isn't the live one, there is no text with typed cells to be had.
it('holds what is typed below a sheet as long as the page is open, and not once more after it was left; until it is done with, the page isn’t called saved', () => {
  open.take(page('<table data-lumivex-ele-id="t"><tr><td>Bread</td></tr></table>'), 'test');
  const soup = { tableId: 't', r: 3, c: 0, below: 3, html: '<td>Soup</td>' };
  const isDirty = [soup, null, soup].map((typed) => {
    takeFrameReport('sheet:typed', typed);
    return openFile.get()?.isDirty;
  });
  expect(isDirty).toEqual([true, false, true]);
  expect(open.textWithTyped()).toContain('Soup');
  setLivePage(null);
  expect(open.textWithTyped()).toBeNull();
});

// The second report edits a paragraph that only the first one brings in. Were they taken in
// another order, the words would find no element to go to.
it('takes in what is written beside a script’s drawings in its order, also before the code for that is here', async () => {
  const content = page(`<section data-lumivex-ele-id="s">${P}</section><script>draw()</script>`);
  setLivePage((open = openPageCopy({ ...openFile.get()!, content }, 'r1')));
  const line = (text: string) => `<p data-lumivex-ele-id="n">${text}</p>`;
  const told = { elementId: 's', timestamp: 1, newInnerHTML: P + line('N'), shownBefore: P };
  takeFrameReport('operation', { type: 'elementReorder', ...told });
  const typed = { elementId: 'n', timestamp: 2, newOuterHTML: line('New') };
  takeFrameReport('operation', { type: 'textEdit', ...typed });
  await flushPendingSave({ frameGoes: true });
  expect(open.text()).toContain(P + line('New'));
  expect(isUnsaved(open)).toBe(false);
});

// The late edit of the page that was left comes 100 milliseconds before the open page is due. Both
// are saved at that moment, so it neither starts the open page's wait again nor begins a whole
// wait of its own.
it('saves what arrives after its page was left, and the open page no later for it', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const write = vi.spyOn(window.veskarune, 'writeFile');
  const left = open;
  setLivePage((open = openPageCopy({ ...openFile.get()!, filePath: 'ws/Team/next.html' }, 'r1')));
  pageEdited(open);
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS - 100);
  pageEditedLate(left);
  await vi.advanceTimersByTimeAsync(100);
  expect([left, open].map(isUnsaved)).toEqual([false, false]);
  expect(write).toHaveBeenCalledTimes(2);
});

describe('a collaborator’s text', () => {
  // The number lets a later report say which texts its frame had seen. Text from the room isn't
  // the person's own unsaved work, so the file stays clean.
  it('replaces the page and reaches the frame, numbered', () => {
    onRemoteContentChange(page(P + Q.replace('Second', 'Changed')));
    expect(open.text()).toContain('Changed');
    expect(pushes()).toEqual([
      ['set-content', expect.stringContaining('Changed'), expect.objectContaining({ seq: 1 })],
    ]);
    expect(openFile.get()?.isDirty).toBe(false);
  });

  // The offer carries the number of the opening, here 2, and not the text. Other marks around the
  // same words make no offer; other words do.
  it('is offered to whoever only reads the page', () => {
    const read = { ...openFile.get()!, opening: 2, effectiveRole: 'VIEWER' as const };
    onRemoteContentChange(page(P + Q.replace('Second', 'Changed')));
    openFile.set(read);
    // The room has other marks for the same words.
    onRemoteContentChange(open.text().replace('id="b"', 'id="c"'), true);
    expect(changedSinceOpening.get()).toBeNull();
    onRemoteContentChange(page(P + Q.replace('Second', 'Changed again')));
    expect(changedSinceOpening.get()).toBe(2);
  });

  // Nothing is queued as a message while the frame loads; its ready report brings one push with
  // the newest text.
  it('waits for a frame that is still loading', () => {
    editorFrame()!.isReady = false;
    onRemoteContentChange(page(P + Q.replace('Second', 'Changed')));
    expect(pushes()).toEqual([]);
    editorFrame()!.isReady = true;
    takeFrameReport('frame:ready', { frame: 'f', seen: 0 });
    // By the change alone the frame knows what its scripts have drawn since.
    const change = expect.objectContaining({ toBefore: expect.objectContaining({ insert: 'Secon' }) });
    expect(pushes()).toEqual([['set-content', expect.stringContaining('Changed'), change]]);
  });

  // Each run says where letters were, where they are now and how many there are. One F more at
  // `at` leaves the first run in place and moves the second by one. After local typing, the page
  // is no longer the text that the runs were counted from, so the frame gets toBefore instead.
  it('tells which letters are still there, unless the page shows more than the text before', () => {
    const named = page(P + Q).replace('<body', '<body data-lumivex-ele-id="c"');
    setLivePage((open = openPageCopy({ ...openFile.get()!, content: named }, 'r1')));
    const keptAround = (text: string, at: number) => [
      { was: 0, is: 0, length: at },
      { was: at, is: at + 1, length: text.length - at },
    ];
    const kept = keptAround(open.text(), open.text().indexOf('First'));
    onRemoteContentChange(open.text().replace('First', 'FFirst'), false, kept);
    expect(pushes().at(-1)![2]).toMatchObject({ kept });
    const room = open.text();
    typed('Mine');
    onRemoteContentChange(room.replace('Second', 'SSecond'), false, keptAround(room, room.indexOf('Second')));
    expect(pushes().at(-1)![2]).toMatchObject({ toBefore: { insert: expect.stringContaining('Mine') } });
    expect(pushes().at(-1)![2]).not.toHaveProperty('kept');
  });

  // The frame is given a text that differs from the one that came, so the runs have to be counted
  // for that text. Since only the first paragraph has gone, the words after it must still lie its
  // length further back than before.
  it('tells which letters are still there also where the page is written anew for the frame', () => {
    const text = open.text();
    const at = text.indexOf(P);
    const next = text.replace(P, '');
    const kept = [
      { was: 0, is: 0, length: at },
      { was: at + P.length, is: at, length: next.length - at },
    ];
    onRemoteContentChange(next, false, kept);
    const [, html, meta] = pushes().at(-1) as [string, string, { kept: KeptLetters[] }];
    expect(html).not.toBe(next);
    const run = meta.kept.find(({ is, length }) => html.slice(is, is + length).includes('Second'))!;
    expect(run.was - run.is).toBe(P.length);
  });

  // The text has no tbody, yet the frame's version must have one with an id. The spy begins after
  // the page was opened, so it counts only the parsing that the change itself would cause. The way
  // back is to take out one letter, the exclamation mark.
  it('is taken in without reading all of a page again whose table has no body in the text', () => {
    const table =
      '<table data-lumivex-ele-id="t"><tr data-lumivex-ele-id="r"><td data-lumivex-ele-id="d">1</td></tr></table>';
    const text = page(P + table + Q).replace('<body', '<body data-lumivex-ele-id="c"');
    setLivePage((open = openPageCopy({ ...openFile.get()!, content: text }, 'r1')));
    const read = vi.spyOn(DOMParser.prototype, 'parseFromString');
    onTestFinished(() => read.mockRestore());
    onRemoteContentChange(text.replace('First', 'First!'));
    const [, html, meta] = pushes().at(-1) as [string, string, object];
    expect(html).toContain('<tbody data-lumivex-ele-id=');
    expect(meta).toMatchObject({ toBefore: { index: html.indexOf('!</p>'), deleteCount: 1, insert: '' } });
    expect(read).not.toHaveBeenCalled();
  });

  // The frame reports seen 0 although text number 1 has been sent by then. Its paragraph was typed
  // over the old words, and taking it whole would wipe out what the other person wrote.
  it('is not overwritten by the frame’s very first edit, made before it had seen that text', () => {
    takeFrameReport('frame:ready', { frame: 'f', seen: 0 });
    onRemoteContentChange(page(P.replace('First', 'First, theirs') + Q));
    typed('My First', { frame: 'f', seen: 0, reportId: 'f:1' });
    expect(open.text()).toContain('First, theirs');
  });

  // A frame that loaded r1 agrees with the copy and needs nothing. One that loaded r2 gets the
  // copy's text without toBefore, and what it typed before seeing that text isn't taken.
  it('is told to a frame that has loaded a later text of the file, which is nobody’s change there', () => {
    takeFrameReport('frame:ready', { frame: 'f', seen: 0, revision: 'r1' });
    expect(pushes()).toEqual([]);
    takeFrameReport('frame:ready', { frame: 'g', seen: 0, revision: 'r2' });
    expect(pushes()).toEqual([
      ['set-content', expect.any(String), expect.not.objectContaining({ toBefore: expect.anything() })],
    ]);
    typed('My First', { frame: 'g', seen: 0, reportId: 'g:1' });
    expect(open.text()).not.toContain('My First');
  });

  // A difference in the editor's mark alone is kept in the copy but not sent. The second argument
  // says that the room was joined anew, and then even an identical text goes to the frame.
  it('is not pushed when a reader would see no difference, but always after the room was joined anew', () => {
    const marked = page(P + Q.replace('<p', '<p data-lx-editor-mark="1"'));
    onRemoteContentChange(marked);
    expect([open.text(), pushes()]).toEqual([marked, []]);
    onRemoteContentChange(open.text(), true);
    expect(pushes()).toHaveLength(1);
  });

  // The same words arriving from elsewhere don't prove that this person's typing is stored. Only
  // the call with true, after joining, clears the dirty state.
  it('leaves unsaved typing unsaved, unless both have been brought together', () => {
    typed('Mine');
    onRemoteContentChange(page(P.replace('First', 'Mine') + Q));
    expect(openFile.get()?.isDirty).toBe(true);
    onRemoteContentChange(open.text(), true);
    expect(openFile.get()?.isDirty).toBe(false);
  });

  it('of another file changes nothing', () => {
    onRemoteOperation({ type: 'fileUpdate', filePath: 'ws/other.html', content: 'x' });
    expect([open.text(), sent]).toEqual([page(P + Q), []]);
  });

  // The operation changes the copy and goes to the frame by itself. When the full text follows, it
  // must be recognised as the same: the source stays the very same object, and no push disturbs
  // the frame.
  it('is known for the echo of cells that are there already', () => {
    const cell = (text: string) =>
      page(`<table data-lumivex-ele-id="t"><tbody><tr><td>${text}</td></tr></tbody></table>`);
    onRemoteContentChange(cell('1'));
    sent = [];
    onRemoteOperation({
      type: 'sheetCells',
      elementId: 't',
      tableId: 't',
      timestamp: 1,
      cells: [{ r: 0, c: 0, html: '<td>2</td>' }],
    });
    expect(sent.map(([channel]) => channel)).toEqual(['apply-remote-operation']);
    const source = open.copy.source.current;
    onRemoteContentChange(open.text());
    expect([open.copy.source.current, pushes()]).toEqual([source, []]);
    expect(open.text()).toContain('<td>2</td>');
  });

  // Row c is told for position 2 while the sheet has one row, so it would leave a gap. It is
  // passed over without a trace, and fits once b stands at 1 and c is told again.
  it('brings new rows of a sheet that were told of before those above them', () => {
    const row = (id: string) => `<tr data-lumivex-ele-id="${id}"><td>${id}</td></tr>`;
    const sheet = (...ids: string[]) =>
      page(`<table data-lumivex-ele-id="t"><tbody>${ids.map(row).join('')}</tbody></table>`);
    const tell = (from: number, id: string) =>
      onRemoteOperation({
        type: 'sheetCells',
        elementId: 't',
        tableId: 't',
        timestamp: 1,
        cells: [],
        tail: { from, gone: 0, html: row(id) },
      });
    onRemoteContentChange(sheet('a'));
    sent = [];
    tell(2, 'c');
    expect([open.text(), sent]).toEqual([sheet('a'), []]);
    tell(1, 'b');
    tell(2, 'c');
    expect(open.text().match(/(?<=<td[^>]*>)\w/g)).toEqual(['a', 'b', 'c']);
  });
});

describe('an item of the workspace', () => {
  // Paths are compared by whole segments: deleting ws/Crew/Teams must not close a page in
  // ws/Crew/Team, though the one path begins with the letters of the other.
  it('takes the open page along when its folder is renamed, and closes it when that is deleted', async () => {
    onExternalChange({ type: 'rename', filePath: 'ws/Team', newPath: 'ws/Crew/Team' });
    expect([open.filePath, openFile.get()?.filePath]).toEqual(Array(2).fill('ws/Crew/Team/Plans/plan.html'));
    onExternalChange({ type: 'deleted', filePath: 'ws/Crew/Teams' });
    expect(openFile.get()).not.toBeNull();
    onExternalChange({ type: 'deleted', filePath: 'ws/Crew' });
    await vi.waitFor(() => expect(openFile.get()).toBeNull());
  });

  // Losing access to another file leaves this page alone. The address is kept beforehand and put
  // back at the end, since the test changes the one of its own browser page.
  it('that the person may not see any more closes with a word about it', async () => {
    onAccessRevoked({ resourceKey: 'file:ws/other.html' });
    expect(openFile.get()).not.toBeNull();
    const before = location.href;
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
    onAccessRevoked({ resourceKey: `file:${PATH}` });
    await vi.waitFor(() => expect(openFile.get()).toBeNull());
    // A reload doesn't lead back to it.
    await vi.waitFor(() => expect(location.search).toBe('?view=files'));
    activeWorkspace.set(null);
    history.replaceState(null, '', before);
    expect(currentNotices().toasts.at(-1)?.code).toBe('permission_denied');
  });

  // A refused write right turns on the preview even for an editor. A failed answer says nothing
  // about rights, so the role and the mode stay as they were.
  it.each([
    [{ success: true, permissions: { write: false }, effectiveRole: 'EDITOR' }, 'EDITOR', true],
    [{ success: false, status: 500 }, 'EDITOR', false],
  ])('whose rights read %j', async (answer, role, previewMode) => {
    place.update((now) => ({ ...now, previewMode: false }));
    disk = answer;
    await refetchCurrentFilePermissions();
    expect([openFile.get()?.effectiveRole, place.get().previewMode]).toEqual([role, previewMode]);
  });

  // The first question is held open while the second is asked and answered. When the first answer
  // arrives at last, it must not give back the right to write that the newer one took away.
  it('that may only be read by now stays so when an older answer comes last', async () => {
    const older = Promise.withResolvers<object>();
    const read = vi.spyOn(window.veskarune, 'readFile').mockReturnValueOnce(older.promise as never);
    const first = refetchCurrentFilePermissions();
    disk = { success: true, permissions: {}, effectiveRole: 'VIEWER' };
    await refetchCurrentFilePermissions();
    older.resolve({ success: true, permissions: { write: true }, effectiveRole: 'EDITOR' });
    await first;
    expect(openFile.get()?.effectiveRole).toBe('VIEWER');
    read.mockRestore();
  });

  // Reading the rights again also touches the place, which the test of rights above shows. Here
  // the answer allows writing, and the three presentation flags must come through unchanged.
  it('that is being presented goes on when a connection that was lost is back', async () => {
    const presented = { previewMode: true, fullscreenPreview: true, presentMode: true };
    setPlace(presented);
    disk = { success: true, permissions: { write: true }, effectiveRole: 'EDITOR' };
    await refetchCurrentFilePermissions();
    expect(place.get()).toMatchObject(presented);
    place.set(NOWHERE);
  });
});

// Both cases close the page with the same notice, but only written words give it an action.
// Without them there is no draft, so the optional chain yields undefined rather than false, which
// is why the expectation uses `|| undefined`.
it.each([true, false])(
  'a page that was closed to somebody who was cut off offers them their words (%s)',
  async (isWritten) => {
    await loadDrafts();
    dropOffers();
    if (isWritten) typed('Written offline');
    disk = { success: false, status: 403 };
    await refetchCurrentFilePermissions();
    const told = currentNotices().toasts.at(-1);
    expect([openFile.get(), told?.code, told?.action !== undefined]).toEqual([
      null,
      'permission_denied',
      isWritten,
    ]);
    expect(readDraft(PATH)?.content.includes('Written offline')).toBe(isWritten || undefined);
    clearAllDrafts();
  },
);

// Five ways to lose the page or the right to write in it, all while letters still wait in the
// frame. Each must fetch those letters into a draft, and none may write them to the file.
it.each([
  ['closed to them', () => onAccessRevoked({ resourceKey: `file:${PATH}` })],
  ['closed to them while they were cut off', () => refetchWith({ success: false, status: 403 })],
  ['deleted by somebody else', () => onExternalChange({ type: 'deleted', filePath: PATH })],
  ['deleted while they were cut off', () => refetchWith({ success: false, status: 404 })],
  ['open to them for reading only', () => refetchWith({ success: true, effectiveRole: 'VIEWER' })],
])(
  'a page is %s in the middle of a word: its last letters are kept, and not written to it',
  async (_, lose) => {
    await loadDrafts();
    const write = vi.spyOn(window.veskarune, 'writeFile');
    // These letters come out only when the code asks the frame to flush; nothing has reported them
    // yet.
    inFrame = 'The last letters';
    void lose();
    // Its time to be saved comes right then.
    void flushPendingSave({ readNow: true });
    await vi.waitFor(() => expect(openFile.get() === null || !mayEdit(openFile.get()!)).toBe(true));
    expect(readDraft(PATH)?.content).toContain('The last letters');
    // Longer than the frame's 20 milliseconds, so a write set off by a late answer, or a draft
    // cleared too soon, would show by now.
    await pause(50);
    expect([readDraft(PATH)?.content.includes('The last letters'), write.mock.calls]).toEqual([true, []]);
    clearAllDrafts();
  },
);

function refetchWith(answer: Record<string, unknown>): Promise<void> {
  disk = answer;
  return refetchCurrentFilePermissions();
}

// No lasting id is known for this page, so there is nothing to search by: it closes, and the
// problem shown names the path that was asked for.
it('a page that was deleted while this window was cut off makes room for what was typed in it', async () => {
  disk = { success: false, status: 404 };
  await refetchCurrentFilePermissions();
  expect([openFile.get(), openProblem.get()]).toMatchObject([null, { kind: 'notfound', filePath: PATH }]);
});

// The answer maps old paths to new ones, and only the viewed file is in it. No event tells of the
// move here; asking for it is enough.
it('a file that somebody looks at is found at its new place once the service can be heard', async () => {
  const [viewedFile, now] = ['ws/Team/Plans/map.png', 'ws/Team/Plans/way.png'];
  place.set({ ...NOWHERE, viewedFile });
  const asked = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => Response.json({ places: { [viewedFile]: now } }));
  await catchUpOnPage();
  expect(place.get().viewedFile).toBe(now);
  asked.mockRestore();
  place.set(NOWHERE);
});

// The file is missing under its old path, but the page's id still leads to it. The page therefore
// stays open at the new path and keeps its role, unlike the one above that had no id.
it('a page that was renamed while this window was cut off is found at its new place', async () => {
  pageIdentity.set({ pageId: 'the-page', publicId: null });
  disk = { success: false, status: 404 };
  const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    // Fetch may be given a Request or a plain address, so both are reduced to the address before
    // comparing.
    const isThePage = String(address instanceof Request ? address.url : address).endsWith('/pages/the-page');
    return Response.json(isThePage ? { filePath: 'ws/Crew/New name.html' } : {}, {
      status: isThePage ? 200 : 404,
    });
  });
  await refetchCurrentFilePermissions();
  asked.mockRestore();
  pageIdentity.set({ pageId: null, publicId: null });
  expect([openFile.get()?.filePath, openFile.get()?.effectiveRole]).toEqual([
    'ws/Crew/New name.html',
    'EDITOR',
  ]);
});

// With a room keeping the page, the file's text isn't put into the copy: the result is 'shown'
// while the words stay as they were. Taking the file would drop letters that the room has and the
// file doesn't.
it('a shared page gets what Vyr has changed by its room: its file lacks the last letters of others', async () => {
  setRoomKeeper(async () => 'stored');
  const text = open.text();
  disk = { success: true, content: text.replace('</p>', ' and Vyr</p>') };
  expect([await showEditedFile(PATH), open.text()]).toEqual(['shown', text]);
  setRoomKeeper(null);
});

// An empty file has no element that the report could belong to. The copy therefore asks the frame
// for the page, and the body that comes back becomes its text.
it('takes what is written in a file that was empty', () => {
  const empty = openPageCopy({ ...openFile.get()!, content: '' }, null);
  setLivePage(empty);
  typed('Words');
  expect(sent).toEqual([['page:read']]);
  takeFrameReport('content-changed', {
    selector: 'body',
    html: '<body><p data-lumivex-ele-id="a">Words</p></body>',
  });
  expect(empty.text()).toContain('Words</p>');
  expect(openFile.get()?.isDirty).toBe(true);
});

describe('the saved file', () => {
  // Setting savedEdition to the current edition is how the test declares the typing saved. Only
  // then may the file's text replace the page.
  it('is followed when the person comes back, but never over unsaved typing', async () => {
    disk = { success: true, content: page(Q), revision: 'r2' };
    typed('Mine');
    await followChangedFile();
    expect(open.text()).toContain('Mine');
    open.savedEdition = open.edition;
    await followChangedFile();
    expect(open.text()).toBe(page(Q));
  });

  it('is followed when another window says that it has written there', async () => {
    disk = { success: true, content: page(Q), revision: 'r2' };
    onExternalChange({ type: 'written', filePath: 'ws/Team/Plans/other.html' });
    onExternalChange({ type: 'written', filePath: PATH });
    await vi.waitFor(() => expect(open.text()).toBe(page(Q)));
  });

  // The first read finds r2 and the next r3; later ones fall back to the disk, which has r3 too.
  // If the second event were swallowed while the first read was still going on, the page would
  // stop at r2.
  it('is followed to its last words when another window writes twice in a row', async () => {
    const reads = ['r2', 'r3'].map((revision) => ({ success: true, content: page(revision), revision }));
    disk = reads[1]!;
    const { readFile } = window.veskarune;
    vi.spyOn(window.veskarune, 'readFile').mockImplementation(async (path) => reads.shift() ?? readFile(path));
    for (let save = 0; save < 2; save++) onExternalChange({ type: 'written', filePath: PATH });
    await expect.poll(() => open.text()).toBe(page('r3'));
  });

  // A room that can't be reached keeps the page just as one that has stored it does. Following the
  // file in either case would set its text against the room's.
  it.each(['stored', 'unreachable'] as const)(
    'is left to the room, which brings what happens to it (%s)',
    async (kept) => {
      disk = { success: true, content: page(Q), revision: 'r2' };
      setRoomKeeper(async () => kept);
      await followChangedFile();
      setRoomKeeper(null);
      expect(open.text()).toBe(page(P + Q));
    },
  );

  // The mended paragraph is not the one typed in, so both changes fit and the result is 'merged',
  // still unsaved. The next file changes the paragraph that holds the typing; there the person's
  // words win, and 'outvoted' tells the caller so.
  it('is shown when something was mended in it, with all that was typed meanwhile', async () => {
    disk = { success: true, content: page(P + Q.replace('Second', 'Mended')), revision: 'r2' };
    typed('Mine');
    expect(await showEditedFile(PATH)).toBe('merged');
    expect(open.text()).toContain('Mine');
    expect(open.text()).toContain('Mended');
    expect(isUnsaved(open)).toBe(true);
    disk = { success: true, content: page(P.replace('First', 'Otherwise') + Q), revision: 'r3' };
    expect(await showEditedFile(PATH)).toBe('outvoted');
    expect(open.text()).toContain('Mine');
  });
});

// In the first case the restored version changes the second paragraph, and the typing is in the
// first, so both stand and nobody need be told. In the second both changed the first paragraph:
// the typing stays, Earlier is lost, and a notice says so.
it.each([
  [
    'stays beside the version that was restored meanwhile',
    P + Q.replace('Second', 'Earlier'),
    'Earlier',
    false,
  ],
  ['stands where the restored version has the same words', P.replace('First', 'Earlier') + Q, 'Second', true],
])('what is typed %s', async (_, restored, other, told) => {
  disk = { success: true, content: page(restored), revision: 'r2' };
  typed('Mine');
  await onRestoreComplete('ws/Team/Plans');
  expect(open.text()).toContain('Mine');
  expect(open.text()).toContain(other);
  const isTold = currentNotices().toasts.some(({ message }) => message.includes('restored page'));
  expect([isUnsaved(open), isTold]).toEqual([true, told]);
});

describe('an element of the live page', () => {
  const source = construct(
    page(
      '<p data-lumivex-ele-id="x">Authored</p><b data-lumivex-ele-id="n" id="total"></b><script>show("#total")</script>',
    ),
  );
  // The live element has another class and other words, but its id leads to the authored one.
  // Without an id, or without a copy to look in, the given markup comes back as it was.
  it('is known by what its author wrote', () => {
    const live = '<p data-lumivex-ele-id="x" class="seen">Drawn</p>';
    expect(authoredOuterHTML(live, source)).toContain('Authored');
    expect(authoredOuterHTML('<p>No id</p>', source)).toBe('<p>No id</p>');
    expect(authoredOuterHTML(live, null)).toBe(live);
  });

  // The script names "#total" and the element is empty in the copy, so the 12 is the script's. The
  // paragraph has authored words, and so counts as written. A script naming "#totals" means
  // another element, though the name begins alike.
  it('belongs to a script that names it, while nobody has written in it', () => {
    expect(isScriptOwnedEdit(source, '<b data-lumivex-ele-id="n" id="total">12</b>')).toBe(true);
    expect(isScriptOwnedEdit(source, '<p data-lumivex-ele-id="x">12</p>')).toBe(false);
    source.doc.querySelector('script')!.textContent = 'show("#totals")';
    expect(isScriptOwnedEdit(source, '<b data-lumivex-ele-id="n" id="total">12</b>')).toBe(false);
  });
});

describe('a page that was renamed while this window was cut off, and whose name another one has since', () => {
  const NOW = 'ws/Team/Plans/last year.html';
  const [NOTES, OLD_NOTES] = ['ws/Team/Plans/notes.html', 'ws/Team/Plans/old notes.html'];
  // Where each page is now, by its id. The old name of notes belongs to next by now, so following
  // a path instead of the id would lead to the wrong page.
  const PLACES: Record<string, string> = { plan: NOW, notes: OLD_NOTES, next: NOTES };

  // Runs after the outer set-up, which has made the page that gets its lasting id here. An id that
  // isn't among the places is answered with 404.
  beforeEach(() => {
    const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
      const url = address instanceof Request ? address.url : String(address);
      const filePath = PLACES[/\/pages\/(\w+)$/.exec(url)?.[1] ?? ''];
      return Response.json({ filePath }, { status: filePath ? 200 : 404 });
    });
    onTestFinished(() => asked.mockRestore());
    open.lastingId = 'plan';
  });

  // The refusal with 409 at the old path sends the save to look for the page by its id. The text
  // must end up at the new path alone, and count as saved.
  it('gets what is saved of it', async () => {
    const written: string[] = [];
    window.veskarune.writeFile = async (path) => {
      if (path === PATH) return { success: false, status: 409 };
      written.push(path);
      return { success: true, revision: 'r2' };
    };
    typed('Mine');
    expect(await flushPendingSave({ readNow: true })).toBe(true);
    expect([written, isUnsaved(open)]).toEqual([[NOW], false]);
  });

  // Here writing to the old path would succeed and so make a second file there. The save has to
  // learn the new path before it writes, not after a refusal.
  it('gets what is saved of it after it was left, also where nothing has its old name', async () => {
    const written: string[] = [];
    window.veskarune.writeFile = async (path) => {
      written.push(path);
      return { success: true, revision: 'r2' };
    };
    typed('Mine');
    setLivePage(null);
    expect(await flushPendingSave({ all: true })).toBe(true);
    expect([written, isUnsaved(open)]).toEqual([[NOW], false]);
  });

  // Notes has moved to the path where a draft of next lies, and next to the one where the draft of
  // notes lies. Moving them one after the other by path could overwrite one, so the test checks
  // that each place ends with exactly one draft. The draft of the vanished page keeps its path and
  // is marked.
  it('is followed, as are the words that were left of others; those of a page that is gone stay apart', async () => {
    await loadDrafts();
    onTestFinished(clearAllDrafts);
    for (const pageId of ['notes', 'gone'])
      persistDraft(`ws/Team/Plans/${pageId}.html`, pageId, undefined, { pageId });
    // Two pages have changed their names.
    persistDraft(OLD_NOTES, 'next', undefined, { pageId: 'next' });
    // None of the drafts waits for the answer about another.
    const answer = vi.mocked(fetch).getMockImplementation()!;
    // A gate that opens when all three drafts have been asked about. Code that waited for one
    // answer before asking the next would stay stuck here.
    const asked = Promise.withResolvers<void>();
    const unasked = new Set(['notes', 'gone', 'next']);
    vi.mocked(fetch).mockImplementation(async (...given) => {
      // Deleting answers true only the first time an id is asked for, so the open page's own
      // question isn't held up at the gate.
      const isOfDraft = unasked.delete(String(given[0]).split('/pages/')[1] ?? '');
      if (unasked.size === 0) asked.resolve();
      if (isOfDraft) await asked.promise;
      return answer(...given);
    });
    await followMovedPages();
    expect([openFile.get()?.filePath, open.filePath]).toEqual([NOW, NOW]);
    expect([NOTES, OLD_NOTES].map((path) => draftsOf(path).map(({ content }) => content))).toEqual([
      ['next'],
      ['notes'],
    ]);
    expect(readDraft('ws/Team/Plans/gone.html')).toMatchObject({ content: 'gone', isOfGonePage: true });
  });
});
