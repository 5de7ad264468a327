// What happens to the open page, to unsaved words and to the tree on screen while files change their places.
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { loadDrafts, persistDraft, readDraft } from '../../drive/files/drafts/page-draft.ts';
import { accessibleShares, forgetAccessibleFolders } from '../../drive/model/accessible-folders.ts';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { addUploads, removeUploads } from '../../drive/uploads/upload-jobs.ts';
import { buildQrCodeBlockHtml } from '../../exports/qr-block.ts';
import { qrTargets } from '../../toolbars/insert/qr-targets.ts';
import { aiRunning, aiTarget, clearStatus, folderEditGen } from '../ai-runs/run-status.ts';
import { giveBackPage, watchPage } from '../ai-runs/run-steps.ts';
import { folderAtHand } from '../desktop/folder-at-hand.ts';
import { livePageCopy, openPageCopy } from '../open-page/changes/page-copy.ts';
import { onExternalChange } from '../open-page/changes/workspace-events.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { livePage, setLivePage } from '../open-page/live-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { pageEdited } from '../open-page/saving/autosave.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { setPlace } from '../place/place.ts';
import { copyNameOf, handleCopyItem } from './copy-item.ts';
import { handleDeleteItem, handleDeleteMany } from './delete-items.ts';
import { installFileNews } from './file-news.ts';
import { followReturn } from './follow-item.ts';
import { mayCreateIn } from './may-create.ts';
import { handleMoveItem, moveItems } from './move-item.ts';
import { docRename, renameTo } from './rename-item.ts';
import { starredPaths, toggleStar } from './stars.ts';
import { folderTree, loadFolderTree, readWhenUnread, refreshTreeForPath } from './tree/folder-tree.ts';
import { loadedSharedTrees } from './tree/loaded-shares.ts';
import { showCreated } from './tree/show-change.ts';
import { namesIn } from './uploads/names-in.ts';
import { genLockFor } from './writing-guard.ts';

/**
 * The files by path, with their text. A folder exists only as the beginning of some file's path,
 * so it is gone once its last file is.
 */
let disk: Map<string, string>;
/** How long a move takes, and how long it takes to read a folder. */
let [movesTake, readsTake] = [0, 0];
/**
 * The folders asked of importFolder, in order. Tests set it back to an empty list to count from
 * that point on.
 */
let folderReads: string[];

const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/**
 * The path itself and what lies under it. The slash keeps 'ws/AB' out of what is below 'ws/A'. It
 * is a new array, so callers may change the disk while they go through it.
 */
const below = (path: string) => [...disk.keys()].filter((key) => key === path || key.startsWith(`${path}/`));

/**
 * Builds the nested tree from flat paths: the first segments below the folder, each once. 'ws'
 * gives A and B; A is no key of the disk, so it becomes a folder with x.html and y.html as its
 * children.
 */
function treeAt(folder: string): unknown[] {
  const inside = below(folder).map((path) => path.slice(folder.length + 1));
  return [...new Set(inside.map((path) => path.split('/')[0]!))].map((name) => {
    const path = `${folder}/${name}`;
    return disk.has(path)
      ? { name, path, type: 'file' }
      : { name, path, type: 'folder', children: treeAt(path) };
  });
}

// Each test begins with two pages in ws/A and one in ws/B, and with no delays. The stubs and the
// workspace are in place before the drafts are loaded.
beforeEach(async () => {
  disk = new Map(['ws/A/x.html', 'ws/A/y.html', 'ws/B/z.html'].map((path) => [path, `<p>${path}</p>`]));
  movesTake = readsTake = 0;
  folderReads = [];
  vi.stubGlobal('veskarune', {
    readFile: async (path: string) =>
      disk.has(path)
        ? { success: true, content: disk.get(path), revision: '1', permissions: { write: true } }
        : { success: false, status: 404 },
    async writeFile(path: string, content: string) {
      disk.set(path, content);
      return { success: true };
    },
    // Moves 'ws/A/x.html' to 'ws/B/A/x.html' when 'ws/A' goes into 'ws/B', and refuses when
    // anything lies at the new path. The disk changes before the wait, so during movesTake the
    // files are already at their new place while the caller has no answer yet.
    async moveItem(source: string, folder: string) {
      const newPath = `${folder}/${source.split('/').at(-1)}`;
      if (below(newPath).length > 0) return { success: false, error: 'that name is taken', status: 400 };
      for (const path of below(source)) {
        disk.set(newPath + path.slice(source.length), disk.get(path)!);
        disk.delete(path);
      }
      await later(movesTake);
      return { success: true, newPath };
    },
    async deleteItem(path: string) {
      for (const key of below(path)) disk.delete(key);
      return { success: true };
    },
    // The tree is taken before the wait, so a slow read answers with what was there when it began.
    // The tests of late answers rest on this order. A folder without files answers 404.
    async importFolder(path: string) {
      folderReads.push(path);
      const tree = treeAt(path);
      await later(readsTake);
      return tree.length > 0 ? { success: true, tree } : { success: false, status: 404 };
    },
  });
  // Serves both reads and copies. An address with /preview/ gives back the file; a body with
  // sourcePath and destPath copies it. With ensureUnique, a taken 'taken.png' becomes 'taken
  // (2).png'. A destination that is still taken, or has 'locked' in its path, is refused with 400,
  // which lets a test have a file that can't go along.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    const { sourcePath, destPath: wanted, ensureUnique } = body ? await new Response(body).json() : {};
    const destPath = ensureUnique && disk.has(wanted) ? wanted.replace('.', ' (2).') : wanted;
    const [place = '', query = ''] = (address.split('/preview/')[1] ?? sourcePath ?? '').split('?');
    const file = disk.get(decodeURIComponent(place));
    // What lies under a Private folder is answered like a missing file when it is asked for on
    // behalf of a page.
    const isClosed = query.startsWith('pagePath=') && place.includes('/Private/');
    if (file === undefined || isClosed) return new Response('', { status: 404 });
    if (!destPath) return new Response(file);
    if (disk.has(destPath) || destPath.includes('locked')) return new Response('', { status: 400 });
    disk.set(destPath, file);
    return Response.json({ success: true, destPath });
  });
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
  await loadDrafts();
});
// The page is closed first, and its words are thrown away, so no late save reaches the next test's
// disk. The stubs go last, as closing and loading may still call them.
afterEach(async () => {
  await closeOpenFile({ discard: true });
  activeWorkspace.set(null);
  await loadFolderTree();
  localStorage.clear();
  vi.unstubAllGlobals();
});

/**
 * Does what typing does to the open page: its text is another from now on, and the page is
 * reported as edited. A page has to be open.
 */
function type(words: string): void {
  const page = livePage()!;
  page.text = () => words;
  pageEdited(page);
}

it('a folder of a very large workspace is read when the person goes there, and not for each step inside', async () => {
  await loadFolderTree();
  // Only ws/B is marked as unread, so of the four visits just the third has something to read. The
  // visits wait for one another, which keeps the list of reads in order.
  folderTree.update((tree) => ({ ...tree, unread: new Set(['ws/B']) }));
  folderReads = [];
  for (const place of ['ws/A', 'ws/A/x.html', 'ws/B', 'ws/A']) await readWhenUnread(place);
  expect(folderReads).toEqual(['ws/B']);
});

it.each([
  ['ws/A/x.html', false, 'ws/A/Plan.html'],
  ['ws/A', true, 'ws/Plan/index.html'],
])(
  'a page that is named in the drive (%s) has the new name in its title, too',
  async (item, isFolder, page) => {
    // The doctype's line break, the unquoted class and the open paragraph are there on purpose:
    // the comparison is with the whole text, so writing the parsed page back in a tidier form
    // would fail, even with the right title.
    const text = (title: string) => `<!doctype html>\n<title>${title}</title>\n<p class=a>one`;
    // The page lies at its new path from the start, because the stubbed answer below only names
    // the new path and moves nothing on the disk.
    disk = new Map([
      ['ws/A/index.html', ''],
      [page, text('Untitled document')],
    ]);
    await loadFolderTree();
    vi.stubGlobal('fetch', async () => Response.json({ newPath: isFolder ? 'ws/Plan' : page }));
    await renameTo(item, 'Plan', isFolder);
    expect(disk.get(page)).toBe(text('Plan'));
  },
);

it('a page that is picked together with its folder goes along in it', async () => {
  await loadFolderTree();
  // The page is inside the other picked item. Moved on its own as well, it would end up as
  // ws/B/x.html and be missing from ws/B/A.
  await moveItems(['ws/A/x.html', 'ws/A'], 'ws/B');
  expect([...disk.keys()].sort()).toEqual(['ws/B/A/x.html', 'ws/B/A/y.html', 'ws/B/z.html']);
  const deleteItem = vi.spyOn(window.veskarune, 'deleteItem');
  const deleting = handleDeleteMany(['ws/B/A/x.html', 'ws/B/A']);
  await vi.waitFor(() => expect(currentNotices().questions[0]?.title).toContain('“A”'));
  // An empty string is a yes to the question, and null is a no; the tests below answer in the same
  // way.
  currentNotices().questions[0]!.answer('');
  expect(await deleting).toBe(true);
  expect(deleteItem.mock.calls).toEqual([['ws/B/A']]);
});

it('the workspace isn’t looked through for each of many items that are deleted together', async () => {
  disk.set('ws/A/stays.html', '');
  await loadFolderTree();
  const other = folderTree.get().folders.find(({ name }) => name === 'B')!.tree[0]!;
  let looks = 0;
  // Counts how often the status of a page in the other folder is read, which shows each pass over
  // the whole workspace. The getter answers undefined, so that page counts as unpublished.
  Object.defineProperty(other, 'publishStatus', { get: () => void looks++ });
  const published = folderTree.get().folders.find(({ name }) => name === 'A')!.tree[0]!;
  // One of the deleted pages is on the web, so that the deletion has something to say about it.
  Object.assign(published, { publishStatus: 'PUBLISHED_UNLISTED' });
  folderReads = [];
  const deleting = handleDeleteMany(['ws/A/x.html', 'ws/A/y.html']);
  await vi.waitFor(() => currentNotices().questions[0]!.answer(''));
  expect(await deleting).toBe(true);
  await refreshTreeForPath('ws/A');
  // Two items are deleted, and the refresh is asked for once more here. Fewer than three reads in
  // all means that the work is not repeated for each item.
  expect(folderReads.length).toBeLessThan(3);
  expect([...disk.keys()].sort()).toEqual(['ws/A/stays.html', 'ws/B/z.html']);
  // For the question, and for what is said when they come back.
  expect(looks).toBeLessThan(3);
});

it.each([
  ['A', 'B', 'will be able to open “A”'],
  ['A/x.html', '', 'will be able to open'],
  ['B/z.html', 'A', 'only people who can open “A” will'],
  ['B', 'A', 'can open “B” now'],
  ['B/z.html', '', null],
])(
  '“%s” moves to where others or fewer see it, into “%s”, once it is meant',
  async (item, folder, question) => {
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Quay', kind: 'STANDARD' } as WorkspaceSummary);
    await loadFolderTree();
    // A is private and each other folder is open, so a move between A and anything else changes
    // who can see the item. From B to the top nothing changes, and that row expects no question.
    folderTree.update((tree) => ({
      ...tree,
      folders: tree.folders.map((top) => ({ ...top, accessScope: top.name === 'A' ? 'PRIVATE' : 'OPEN' })),
    }));
    const to = folder ? `ws/${folder}` : 'ws';
    const moveItem = vi.spyOn(window.veskarune, 'moveItem');
    // The first round says no through handleMoveItem, the second says yes through moveItems, so
    // both ways in have to ask. Without an expected question the loop doesn't run at all.
    for (const answer of question ? [null, ''] : []) {
      const moving = answer === null ? handleMoveItem(`ws/${item}`, to) : moveItems([`ws/${item}`], to);
      await vi.waitFor(() => expect(currentNotices().questions[0]?.body).toContain('Everyone in Quay'));
      expect(currentNotices().questions[0]?.body).toContain(question);
      expect(moveItem).not.toHaveBeenCalled();
      currentNotices().questions[0]!.answer(answer);
      await moving;
    }
    if (!question) await moveItems([`ws/${item}`], to);
    // Exactly one move in the whole test: the refused round must not have made one, and no
    // question may be left open.
    expect([moveItem.mock.calls, currentNotices().questions]).toEqual([[[`ws/${item}`, to]], []]);
  },
);

it('a private folder that gets another name is known to be private still', async () => {
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Quay', kind: 'STANDARD' } as WorkspaceSummary);
  await loadFolderTree();
  const scoped = (name: string) => (name === 'A' ? 'PRIVATE' : 'OPEN');
  folderTree.update((tree) => ({
    ...tree,
    folders: tree.folders.map((top) => ({ ...top, accessScope: scoped(top.name) })),
  }));
  vi.stubGlobal('fetch', async () => {
    // Puts the files under ws/Own as well, as 'ws/A/x.html' becomes 'ws/Own/x.html', so that a
    // reading of the renamed folder finds them.
    for (const path of below('ws/A')) disk.set(path.replace('/A/', '/Own/'), disk.get(path)!);
    return Response.json({ newPath: 'ws/Own' });
  });
  await renameTo('ws/A', 'Own', true);
  // treeAt reports no access scope, so the question can come only if PRIVATE was carried over from
  // the old name to the new one.
  const moving = moveItems(['ws/Own/x.html'], 'ws/B');
  await vi.waitFor(() => expect(currentNotices().questions[0]?.body).toContain('will be able to open'));
  currentNotices().questions[0]!.answer(null);
  await moving;
});

it('a folder that was private once is said to stay open where it lies beside the private ones again', async () => {
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Quay', kind: 'STANDARD' } as WorkspaceSummary);
  await loadFolderTree();
  const told = () =>
    currentNotices().toasts.filter(({ message }) => message.includes('can still open “A”')).length;
  // Taken out before it is replaced: a wrapper that looked it up on the window later would call
  // itself without end.
  const { moveItem } = window.veskarune;
  await moveItems(['ws/A'], 'ws/B');
  expect(told()).toBe(0);
  // From here on the host says that the folder stays open. The first move had no such answer, and
  // nothing was told, so the one notice belongs to the way back.
  window.veskarune.moveItem = async (...wish) => ({ ...(await moveItem(...wish)), staysOpen: true });
  await moveItems(['ws/B/A'], 'ws');
  expect([disk.has('ws/A/x.html'), told()]).toEqual([true, 1]);
});

it('whoever moves pages off the web is told once, and so is who undoes the deletion of one that was there', async () => {
  await loadFolderTree();
  // Picks the names out of each notice, from after 'on the web: ' up to the next full stop. Both
  // pages in one notice give the single entry 'x, y'; a notice for each would give two entries.
  const told = () =>
    currentNotices().toasts.flatMap(({ message }) => /on the web: ([^.]*)\./.exec(message)?.[1] ?? []);
  const { moveItem } = window.veskarune;
  window.veskarune.moveItem = async (...wish) => ({ ...(await moveItem(...wish)), offWeb: true });
  await moveItems(['ws/A/x.html', 'ws/A/y.html'], 'ws/B');
  expect(told()).toEqual(['x, y']);
  // The notices outlive the moves, so the first one has to go before the second half can expect
  // the single entry 'z'.
  for (const { id } of currentNotices().toasts) dismissToast(id);

  vi.stubGlobal('fetch', async () => Response.json({ success: true, restoredTo: 'ws/B/z.html' }));
  const node = folderTree
    .get()
    .folders.find(({ name }) => name === 'B')!
    .tree.find(({ name }) => name === 'z.html');
  // The status is set on the node that the tree holds, so the deletion finds a page that was on
  // the web. The disk knows nothing of this.
  node!.publishStatus = 'PUBLISHED_PUBLIC';
  window.veskarune.deleteItem = async () => ({ success: true, trashKey: 'ws/.trash/1/B/z.html' });
  await handleDeleteItem('ws/B/z.html', { skipConfirm: true });
  // The deletion leaves a notice with an action that takes it back. Clicking it leads to the
  // stubbed answer above, which says where the page was restored.
  currentNotices()
    .toasts.find(({ action }) => action)!
    .action!.onClick();
  await vi.waitFor(() => expect(told()).toEqual(['z']));
});

it.each([
  ['A', 'B', true],
  ['A/x.html', '', true],
  ['A', '', false],
  ['B/z.html', '', false],
])(
  'a copy of what only one person sees (%s) comes to others in “%s” once it is meant',
  async (item, folder, isAsked) => {
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Quay', kind: 'STANDARD' } as WorkspaceSummary);
    await loadFolderTree();
    folderTree.update((tree) => ({
      ...tree,
      folders: tree.folders.map((top) => ({ ...top, accessScope: top.name === 'A' ? 'PRIVATE' : 'OPEN' })),
    }));
    // Each copy is refused as for a full disk, so nothing follows it, and the test has to count
    // only the requests that were sent.
    const sent = vi.fn(async (_address: string) => Response.json({ error: 'full' }, { status: 507 }));
    vi.stubGlobal('fetch', sent);
    const copied = () => sent.mock.calls.filter(([address]) => address.endsWith('/copy-item')).length;
    // The names in the table tell files from folders by their dot, so 'A' is copied as a folder
    // and 'A/x.html' as a file.
    const copy = () =>
      handleCopyItem(`ws/${item}`, folder ? `ws/${folder}` : 'ws', 'Copy', !item.includes('.'));
    // A no must send nothing at all. The same copy is then asked for again and answered with a
    // yes, so the count at the end is 1 in each row, with a question or without.
    if (isAsked) {
      const copying = copy();
      await vi.waitFor(() => expect(currentNotices().questions[0]?.body).toContain('the copy of'));
      currentNotices().questions[0]!.answer(null);
      await copying;
      expect(copied()).toBe(0);
    }
    const copying = copy();
    if (isAsked) await vi.waitFor(() => currentNotices().questions[0]!.answer(''));
    await copying;
    expect([copied(), currentNotices().questions]).toEqual([1, []]);
  },
);

it('an explainer that moves alone has its voice with it', async () => {
  // The sound is named only inside the page's JSON, in no src attribute of an element, so a search
  // through the markup alone would leave it behind.
  disk.set(
    'ws/A/x.html',
    '<script type="application/json" data-lxm-data>{"scenes":[{"clips":{"src":"media/s1.mp3"}}]}</script>',
  );
  disk.set('ws/A/media/s1.mp3', 'One boat');
  await handleMoveItem('ws/A/x.html', 'ws/B');
  expect(disk.get('ws/B/media/s1.mp3')).toBe('One boat');
});

it('a page that moves alone has along what its stylesheet shows', async () => {
  // The page names one file, and the rest is found step by step: page.css leads to more.css and
  // the picture, more.css to the font. Addresses count from the stylesheet, not from the page, so
  // '../media/sea.png' in css/page.css is media/sea.png, and 'serif.woff2' is css/serif.woff2.
  disk.set('ws/A/x.html', '<link rel=stylesheet href=css/page.css>');
  disk.set('ws/A/css/page.css', '@import url(more.css); p { background: url("../media/sea.png") }');
  disk.set('ws/A/css/more.css', '@font-face { src: url(serif.woff2) }');
  for (const file of ['media/sea.png', 'css/serif.woff2']) disk.set(`ws/A/${file}`, file);
  await handleMoveItem('ws/A/x.html', 'ws/B');
  const came = ['css/page.css', 'css/more.css', 'media/sea.png', 'css/serif.woff2'];
  expect(came.filter((file) => !disk.has(`ws/B/${file}`))).toEqual([]);
});

it('a page that leaves the top of a workspace has nothing along that is private, though it names that', async () => {
  // Three cases in one page: a picture that the stub keeps closed to pages, one that may go along,
  // and one that doesn't exist. The closed one must not turn up in ws/B, where others might see
  // it.
  disk.set('ws/x.html', '<img src="Private/diary.png"><img src="pictures/sea.png"><img src="none/a.png">');
  for (const file of ['Private/diary.png', 'pictures/sea.png']) disk.set(`ws/${file}`, file);
  await handleMoveItem('ws/x.html', 'ws/B');
  expect([disk.has('ws/B/pictures/sea.png'), disk.has('ws/B/Private/diary.png')]).toEqual([true, false]);
});

it('nothing is offered to be made before it is known in which workspace', () => {
  activeWorkspace.set(null);
  expect(mayCreateIn('')).toBe(false);
});

it('in a shared folder, things are made by those who may write there', async () => {
  const shared = (name: string, effectiveRole: string) => ({
    defaultLocalPath: `other/${name}`,
    effectiveRole,
  });
  // Whatever is asked for is answered with the two shares, one that may only be read and one that
  // may be written to.
  vi.stubGlobal('fetch', async () => Response.json([shared('Read', 'VIEWER'), shared('Written', 'EDITOR')]));
  await accessibleShares().refresh({ force: true });
  // A folder inside a share goes by the role of the share above it: 'other/Read/2026' is refused
  // because of VIEWER. The person's own workspace needs no share.
  expect(['other/Read/2026', 'other/Written', 'ws'].map(mayCreateIn)).toEqual([false, true, true]);
  setPlace({ driveFolderPath: 'other/Read' });
  // The folder on screen can't be written to. Something new is then made in the workspace instead,
  // but a drop gets no folder, so it doesn't land somewhere other than where it was let go.
  expect([folderAtHand(), folderAtHand({ isDropped: true })]).toEqual(['ws', undefined]);
  // The place and the shares are not reset after each test, so both are put back here.
  setPlace({ driveFolderPath: null });
  forgetAccessibleFolders();
});

it.each([
  ['First day', 'Dein erster Tag'],
  ['Welcome aboard', 'Welcome aboard'],
])('the copy of a deck with the title "%s" has the title "%s"', async (title, now) => {
  const deck = (title: string) =>
    `<!doctype html><title>${title}</title><main data-lumivex-presentation></main>`;
  // The deck lies at the copy's path with the title of the original. Its title is replaced when it
  // is the original's file name, 'First day', and kept when somebody has chosen another.
  disk.set('ws/A/Dein erster Tag.html', deck(title));
  vi.stubGlobal('fetch', async () => Response.json({ destPath: 'ws/A/Dein erster Tag.html' }));
  await handleCopyItem('ws/A/First day.html', 'ws/A', 'Dein erster Tag.html', false);
  expect(disk.get('ws/A/Dein erster Tag.html')).toBe(deck(now));
});

describe('the open page', () => {
  it.each([
    ['Untitled document', 'Plan'],
    ['Tides', 'Tides'],
  ])('called "%s" in its head has the title "%s" once its file is named "Plan"', async (title, now) => {
    disk.set('ws/A/x.html', `<!doctype html><title>${title}</title><p>a</p>`);
    await handleOpenFilePath('ws/A/x.html');
    // The open file gets a page copy as its live page, so that the rename has a document in the
    // window whose title it can change.
    setLivePage(openPageCopy(openFile.get()!, null));
    vi.stubGlobal('fetch', async () => Response.json({ newPath: 'ws/A/Plan.html' }));
    expect(await docRename('Plan')).toBe('ws/A/Plan.html');
    // 'Untitled document' gives way to the file's new name, while 'Tides' is a title of its own
    // and stays.
    expect(livePageCopy()!.copy.source.current!.doc.title).toBe(now);
  });

  /** In place of thousands of letters. */
  const digestOf = (path: string) =>
    [...path].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 1e9, 7);

  it('has a QR code that leads to its new name, in the window and in its file', async () => {
    const code = (name: string) => buildQrCodeBlockHtml(qrTargets(`ws/A/${name}.html`).page);
    // Each page has a code for itself and one for another page. Only the first may change, so the
    // wanted result is the same text built with the new name, its second code untouched.
    const text = (name: string) => `<!doctype html><title>Poster</title><p>a</p>${code(name)}${code('other')}`;
    disk.set('ws/A/x.html', text('x'));
    await handleOpenFilePath('ws/A/x.html');
    setLivePage(openPageCopy(openFile.get()!, null));
    vi.stubGlobal('fetch', async () => Response.json({ newPath: 'ws/A/Plan.html' }));
    await docRename('Plan');
    // Reads link, label and drawing from each code, so a code with a new link but an old drawing
    // would still fail. The drawing is compared as a number below a billion: a path of just 'a'
    // gives 7 * 31 + 97 = 314.
    const codesIn = (page: Document) =>
      [...page.querySelectorAll('[data-lx-qr]')].map((code) => [
        code.querySelector('a')!.getAttribute('href'),
        code.querySelector('svg')!.getAttribute('aria-label'),
        digestOf(code.querySelector('path')!.getAttribute('d')!),
      ]);
    const wanted = new DOMParser().parseFromString(text('Plan'), 'text/html');
    expect(codesIn(livePageCopy()!.copy.source.current!.doc)).toEqual(codesIn(wanted));
    // The second half is about a page that isn't open. With no document in the window, the codes
    // have to be changed in the file itself.
    await closeOpenFile({ discard: true });
    disk.set('ws/A/y.html', text('y'));
    // The answer to the rename is still the one above, which moves nothing, so the page is laid at
    // its new path beforehand with the codes of its old name.
    disk.set('ws/A/Plan.html', text('y'));
    await renameTo('ws/A/y.html', 'Plan', false);
    expect(codesIn(new DOMParser().parseFromString(disk.get('ws/A/Plan.html')!, 'text/html'))).toEqual(
      codesIn(wanted),
    );
  });

  it('goes along with its folder; what is typed on the way is saved at its new place only', async () => {
    await handleOpenFilePath('ws/A/x.html');
    type('before');
    // Long enough for the words typed below to be waiting while the move is still without an
    // answer.
    movesTake = 2300;
    const moving = handleMoveItem('ws/A', 'ws/B');
    // Lets the move get under way first, so the next words belong to a page whose file is no
    // longer at the path that the window knows.
    await later(100);
    type('on the way');
    expect(await moving).toBe('ws/B/A');
    expect(openFile.get()?.filePath).toBe('ws/B/A/x.html');
    await vi.waitFor(() => expect(disk.get('ws/B/A/x.html')).toBe('on the way'));
    // writeFile makes any file that it is given, so a save to the old path would bring ws/A back.
    // An empty list shows that there was none, neither of 'before' nor of the later words.
    expect(below('ws/A')).toEqual([]);
  });

  it('goes on where another program has moved its file', async () => {
    // This is what turns the news of a found page into a rename for the window. It is ended below,
    // so its listeners and its channel don't outlast the test.
    const endNews = installFileNews();
    await handleOpenFilePath('ws/A/x.html');
    disk.set('ws/Moved/x.html', disk.get('ws/A/x.html')!);
    disk.delete('ws/A/x.html');
    const { writeFile } = window.veskarune;
    // The host finds the moved file by itself: a write to the old path lands in ws/Moved and
    // answers with the new path. A write to any other path goes where it is sent, and newPath is
    // undefined.
    window.veskarune.writeFile = async (path, content) => {
      const newPath = path === 'ws/A/x.html' ? 'ws/Moved/x.html' : undefined;
      return { ...(await writeFile(newPath ?? path, content)), newPath };
    };
    type('words');
    await flushPendingSave({ of: 'ws/A/x.html' });
    await vi.waitFor(() => expect(openFile.get()?.filePath).toBe('ws/Moved/x.html'));
    // The second save has to go to the new path directly. Afterwards only y.html lies in ws/A, so
    // the old file was not made again.
    type('more words');
    await flushPendingSave({ of: 'ws/Moved/x.html' });
    expect([disk.get('ws/Moved/x.html'), below('ws/A')]).toEqual(['more words', ['ws/A/y.html']]);
    endNews();
  });

  it('is closed when it is deleted, and does not come back', async () => {
    await handleOpenFilePath('ws/A/x.html');
    type('last words');
    await handleDeleteItem('ws/A', { skipConfirm: true });
    expect(openFile.get()).toBeNull();
    // Leaves time for a late save of 'last words', which would make the deleted file again.
    await later(50);
    expect(below('ws/A')).toEqual([]);
  });
});

it('what Vyr is writing keeps its place, and so do the folders above it', async () => {
  aiRunning.set({ active: true, status: 'Writing' });
  aiTarget.set({ path: 'ws/A/x.html', streaming: true });
  // Both the folder above the page and the page itself are refused, with null in place of a new
  // path. They are asked for together, so neither answer depends on the other.
  expect(await Promise.all([handleMoveItem('ws/A', 'ws/B'), renameTo('ws/A/x.html', 'New', false)])).toEqual([
    null,
    null,
  ]);
  // The deletion skips its question, so the lock is what stops it: both pages are still there.
  await handleDeleteItem('ws/A', { skipConfirm: true });
  expect(below('ws/A')).toHaveLength(2);
  // With a single page as the target, its neighbour is free to move. The next test has the wider
  // lock, where it is not.
  expect(await handleMoveItem('ws/A/y.html', 'ws/B')).toBe('ws/B/y.html');
  clearStatus();
  aiTarget.set({ path: null, streaming: false });
  expect(await handleMoveItem('ws/A', 'ws/B')).toBe('ws/B/A');
});

it.each([
  ['something new, with whatever it brings along', () => watchPage('ws/A/x.html', '')],
  ['the pages of a folder', () => folderEditGen.set({ folderPath: 'ws/A', status: 'generating' })],
])('Vyr writes %s: all that lies there keeps its place', async (_, begin) => {
  aiRunning.set({ active: true, status: 'Writing' });
  begin();
  expect(await handleMoveItem('ws/A/y.html', 'ws/B')).toBeNull();
  // The lock is on the folder and all below it, so y.html can't move though nobody writes in it.
  // The folder above has no lock of its own.
  expect(genLockFor('ws/A')).toEqual({ root: 'ws/A', subtree: true });
  expect(genLockFor('ws')).toBeNull();
  clearStatus();
  // Both rows are undone here, whichever of them ran, because these stores are shared with the
  // tests that follow.
  giveBackPage('ws/A/x.html');
  folderEditGen.set(null);
  expect(await handleMoveItem('ws/A/y.html', 'ws/B')).toBe('ws/B/y.html');
});

describe('a page that gets another folder', () => {
  it('takes along what it shows, and tells of what cannot come', async () => {
    // One case each: an escaped space, a leading './', an entity in the markup, a name that is
    // taken at the new place, a file above the folder, another page, a missing file, and one whose
    // copy is refused.
    const shown = [
      'media/a%20b.png',
      './c.pdf',
      'Q&amp;A.png',
      'taken.png?1',
      '../up.png',
      'y.html',
      'gone.png',
      'locked.png',
    ];
    const whole = '/api/v1/media/raw/ws/A/media/whole.png';
    const gone = '/api/v1/media/raw/ws/A/media/gone.png';
    const page = [...shown, whole, gone].map((file) => `<img src="${file}">`).join('');
    disk.set('ws/A/x.html', page);
    for (const file of ['media/a b.png', 'c.pdf', 'Q&A.png', 'taken.png', 'locked.png', 'media/whole.png'])
      disk.set(`ws/A/${file}`, file);
    // A different file with the same name lies in the new folder. It must keep its content, so the
    // picture that comes along has to take another name.
    disk.set('ws/B/taken.png', 'another');
    await handleMoveItem('ws/A/x.html', 'ws/B');
    expect(below('ws/B').sort()).toEqual(
      [
        'Q&A.png',
        'c.pdf',
        'media/a b.png',
        'media/whole.png',
        'taken (2).png',
        'taken.png',
        'x.html',
        'z.html',
      ].map((file) => `ws/B/${file}`),
    );
    expect([disk.get('ws/B/taken.png'), disk.get('ws/B/taken (2).png')]).toEqual(['another', 'taken.png']);
    // Only two addresses change: the renamed picture, whose '?1' stays behind the new name, and
    // the whole address, which becomes relative to the page. Files that kept their names need no
    // change, and what couldn't come is left as it was written.
    expect(disk.get('ws/B/x.html')).toBe(
      page.replace('taken.png', 'taken%20(2).png').replace(whole, 'media/whole.png'),
    );
    const told = currentNotices().toasts.map(({ message }) => message);
    expect(told).toContainEqual(expect.stringContaining('couldn’t go along'));
  });

  it('is not said to have all that it shows when it can’t be read there', async () => {
    // Notices of earlier tests may still be there, and the same words from one of them would let
    // this test pass for nothing.
    for (const { id } of currentNotices().toasts) dismissToast(id);
    disk.set('ws/A/x.html', '<img src="p.png">');
    disk.set('ws/A/p.png', 'p');
    const read = window.veskarune.readFile;
    // The move succeeds, but the page can't be read at its new path, so what it shows can't be
    // told from there. The person is then told, though p.png does exist.
    window.veskarune.readFile = async (path) =>
      path === 'ws/B/x.html' ? { success: false, status: 500 } : read(path);
    await handleMoveItem('ws/A/x.html', 'ws/B');
    const told = currentNotices().toasts.map(({ message }) => message);
    expect(told).toContainEqual(expect.stringContaining('couldn’t go along'));
  });

  it('moves together with its pictures, and none of them stays behind', async () => {
    disk.set('ws/A/x.html', '<img src="p.png"><img src="media/q.png">');
    for (const file of ['p.png', 'media/q.png', 'media/r.png']) disk.set(`ws/A/${file}`, file);
    // The pictures are picked along with the page that shows them, so each could come twice: as a
    // picked item and as something the page needs. No 'p (2).png' may appear, and r.png, which the
    // page doesn't show, comes with its folder.
    await moveItems(['ws/A/x.html', 'ws/A/p.png', 'ws/A/media'], 'ws/B');
    expect(below('ws/A')).toEqual(['ws/A/y.html']);
    const there = ['media/q.png', 'media/r.png', 'p.png', 'x.html', 'z.html'];
    expect(below('ws/B').sort()).toEqual(there.map((file) => `ws/B/${file}`));
  });

  it('leads to its pictures, and to one that came meanwhile, while somebody types in it', async () => {
    const whole = (file: string) => `<img src="/api/v1/media/raw/ws/A/media/${file}">`;
    for (const file of ['one.png', 'two.png']) disk.set(`ws/A/media/${file}`, file);
    disk.set('ws/A/x.html', whole('one.png'));
    const write = window.veskarune.writeFile;
    const typed = ['Hel', 'lo', whole('two.png')];
    // The first three writes fail with 409, and each time the file has grown by one piece, as if
    // somebody had saved in between. Only the fourth is written, so the change of addresses has to
    // be tried again each time on the text as it is by then.
    window.veskarune.writeFile = async (path, ...text) => {
      const words = typed.shift();
      if (!words) return write(path, ...text);
      disk.set(path, disk.get(path) + words);
      return { success: false, status: 409 };
    };
    await handleMoveItem('ws/A/x.html', 'ws/B');
    // The third piece brought a second picture. It has its new address and has been copied, though
    // it wasn't in the page when the move began, and the typed 'Hello' is kept.
    expect(disk.get('ws/B/x.html')).toBe('<img src="media/one.png">Hello<img src="media/two.png">');
    expect(disk.get('ws/B/media/two.png')).toBe('two.png');
  });

  it.each([
    ['ws/A/x.html', 'ws/B', 'media/p.png'],
    ['ws/x.html', 'ws/B', null],
  ])(
    'copies no other page that it names by its whole address, and nothing that stays with it: %s',
    async (from, to, copy) => {
      // The folder that the page leaves: 'ws/A' in the first row, and the workspace itself, 'ws',
      // in the second.
      const home = from.slice(0, from.lastIndexOf('/'));
      const whole = (file: string) => `/api/v1/media/raw/${home}/${file}`;
      const page = `<a href="${whole('other.html')}">Other</a><img src="${whole('media/p.png')}">`;
      disk.set(from, page);
      for (const file of ['other.html', 'media/p.png']) disk.set(`${home}/${file}`, file);
      await handleMoveItem(from, to);
      // From ws/A the picture comes along, and its address is made relative. From the top of the
      // workspace it stays where it is, and the page keeps its whole address. The linked page is
      // copied in neither row.
      expect(below(to).sort()).toEqual([...(copy ? [`${to}/${copy}`] : []), `${to}/x.html`, `${to}/z.html`]);
      expect(disk.get(`${to}/x.html`)).toBe(copy ? page.replace(whole('media/p.png'), copy) : page);
    },
  );
});

it.each([
  ['y.html', true],
  ['../B/z.html', false],
  ['never.html', false],
])('a moved page with a link to %s: the person is told of a lost link: %s', async (link, isTold) => {
  for (const { id } of currentNotices().toasts) dismissToast(id);
  // Seen from ws/B, 'y.html' leads nowhere, though it did from ws/A, so that link is lost.
  // '../B/z.html' leads to the same page as before, and 'never.html' led nowhere even then, so
  // neither is worth a notice.
  disk.set('ws/A/x.html', `<a href="${link}">there</a>`);
  await handleMoveItem('ws/A/x.html', 'ws/B');
  const told = currentNotices().toasts.map(({ message }) => String(message));
  expect(told.some((message) => message.includes('don’t lead anywhere'))).toBe(isTold);
});

describe('what is known of an item by its path', () => {
  it('follows a move: unsaved words and stars', async () => {
    persistDraft('ws/A/y.html', 'unsaved', '<p>ws/A/y.html</p>');
    toggleStar('ws/A/y.html');
    await handleMoveItem('ws/A', 'ws/B');
    expect([readDraft('ws/A/y.html'), readDraft('ws/B/A/y.html')?.content]).toEqual([null, 'unsaved']);
    expect(starredPaths.get()).toEqual(['ws/B/A/y.html']);
  });

  it('stays where it is when the move is refused', async () => {
    // Something already lies at ws/B/A, which makes the host refuse. The unsaved words must stay
    // under the old path, since the page does too.
    disk.set('ws/B/A/other.html', '');
    persistDraft('ws/A/y.html', 'unsaved');
    expect(await handleMoveItem('ws/A', 'ws/B')).toBeNull();
    expect(readDraft('ws/A/y.html')?.content).toBe('unsaved');
  });

  it('is set aside with a deleted page and comes back with it', async () => {
    persistDraft('ws/A/y.html', 'unsaved');
    await handleDeleteItem('ws/A/y.html', { skipConfirm: true, quiet: true });
    expect(readDraft('ws/A/y.html')).toBeNull();
    // The page was deleted alone, but what is said to return is the folder above it. The words set
    // aside for y.html have to be found below that path.
    followReturn([{ itemPath: 'ws/A', restoredTo: 'ws/A' }]);
    expect(readDraft('ws/A/y.html')?.content).toBe('unsaved');
    // Somebody has made another page in its place since.
    await handleDeleteItem('ws/A/y.html', { skipConfirm: true, quiet: true });
    // Now the old path has words of its own. The page comes back under another name, and its words
    // must go there and not over those of the new page.
    persistDraft('ws/A/y.html', 'the new page');
    followReturn([{ itemPath: 'ws/A/y.html', restoredTo: 'ws/A/y (2).html' }]);
    expect(['y', 'y (2)'].map((name) => readDraft(`ws/A/${name}.html`)?.content)).toEqual([
      'the new page',
      'unsaved',
    ]);
  });
});

describe('the tree on screen', () => {
  // One line for each entry directly in a folder, such as 'ws/A: x.html', sorted so that the order
  // of the folders doesn't matter.
  const shown = () =>
    folderTree
      .get()
      .folders.flatMap(({ path, tree }) => tree.map((node) => `${path}: ${node.name}`))
      .sort();

  it('no longer shows what somebody else has deleted once the person tries to', async () => {
    await loadFolderTree();
    disk.delete('ws/A/x.html');
    // The file is already gone from the disk, and the host says so with 404. The tree still shows
    // it until the failed deletion has the folder read again, which the test waits for.
    window.veskarune.deleteItem = async () => ({ success: false, status: 404 });
    expect(await handleDeleteItem('ws/A/x.html', { skipConfirm: true })).toBeNull();
    await vi.waitFor(() => expect(shown()).toEqual(['ws/A: y.html', 'ws/B: z.html']));
  });

  it('shows a move at once, and no older answer takes it back', async () => {
    await loadFolderTree();
    readsTake = 60;
    // This read has taken its picture of ws/A, with x.html still in it, before the move begins.
    // Its answer comes about 50 ms later and must not put the page back.
    const older = refreshTreeForPath('ws/A');
    await later(10);
    await moveItems(['ws/A/x.html'], 'ws/B');
    expect(shown()).toEqual(['ws/A: y.html', 'ws/B: x.html', 'ws/B: z.html']);
    await Promise.all([older, refreshTreeForPath('ws/A'), refreshTreeForPath('ws/B')]);
    expect(shown()).toEqual(['ws/A: y.html', 'ws/B: x.html', 'ws/B: z.html']);
  });

  it.each([
    ['all folders', () => loadFolderTree(), () => refreshTreeForPath('ws/A')],
    ['one folder', () => refreshTreeForPath('ws/A'), () => loadFolderTree()],
  ])('is not taken back by a reading of %s that began earlier and took longer', async (_, first, second) => {
    await loadFolderTree();
    // The first read is slow, and the second, begun after the deletion, has no delay. The older
    // answer therefore arrives last, still with x.html in it, and has to be dropped. Both orders
    // of whole tree and single folder are tried.
    readsTake = 40;
    const slow = first();
    await later(10);
    readsTake = 0;
    disk.delete('ws/A/x.html');
    await Promise.all([slow, second()]);
    expect(shown()).toEqual(['ws/A: y.html', 'ws/B: z.html']);
  });

  it('has what somebody else has moved in one place', async () => {
    await loadFolderTree();
    await window.veskarune.moveItem('ws/A/x.html', 'ws/B');
    onExternalChange({ type: 'rename', filePath: 'ws/A/x.html', newPath: 'ws/B/x.html' });
    // Looked at without any waiting, so the page has been moved in the tree by the news itself and
    // not by a later reading.
    expect(shown()).toEqual(['ws/A: y.html', 'ws/B: x.html', 'ws/B: z.html']);
  });

  it('has one folder of a name, also when the one that had it before is gone and nobody has told yet', async () => {
    await loadFolderTree();
    // The tree still has a folder B when A takes that name. The entry that comes takes the place
    // of the old one, so z.html is gone and there are not two folders with one path.
    onExternalChange({ type: 'rename', filePath: 'ws/A', newPath: 'ws/B' });
    expect(shown()).toEqual(['ws/B: x.html', 'ws/B: y.html']);
  });

  it('holds all there is when something is made while it is read', async () => {
    readsTake = 40;
    // The page is made 10 ms into a read of 40 ms, whose answer was put together without it.
    // showCreated has to keep it in the tree when that answer arrives.
    const made = async (page: string) => {
      await later(10);
      disk.set(page, '');
      showCreated(page);
    };
    await Promise.all([loadFolderTree(), made('ws/B/first.html')]);
    expect(shown()).toEqual(['ws/A: x.html', 'ws/A: y.html', 'ws/B: first.html', 'ws/B: z.html']);
    disk.set('ws/A/sent.html', '');
    // This time the read is of ws/A and the new page is in ws/B. Something made elsewhere must not
    // cause the answer to be thrown away, or sent.html would be missing.
    await Promise.all([refreshTreeForPath('ws/A'), made('ws/B/second.html')]);
    expect(shown()).toContain('ws/A: sent.html');
  });

  it('follows what is made in a folder that somebody else shares', async () => {
    loadedSharedTrees.set(new Map([['other/Plans', []]]));
    disk.set('other/Plans/new.html', '');
    // Given the path of a file, the refresh has to find the loaded share above it, other/Plans,
    // which is not in the workspace's own tree.
    await refreshTreeForPath('other/Plans/new.html');
    expect(loadedSharedTrees.get().get('other/Plans')).toMatchObject([{ name: 'new.html' }]);
    expect(await namesIn('other/Plans')).toEqual(['new.html']);
    loadedSharedTrees.set(new Map());
  });

  it('knows what is in a folder that nobody has looked into before something is uploaded there', async () => {
    await loadFolderTree();
    // B looks empty but is marked as unread. Its names must come from a reading, or an upload
    // would take z.html for a free name.
    folderTree.update((tree) => ({
      ...tree,
      folders: tree.folders.map((folder) => (folder.name === 'B' ? { ...folder, tree: [] } : folder)),
      unread: new Set(['ws/B']),
    }));
    // This folder is in no tree at all, so its names can only come from the disk. Only the first
    // level counts: Photos, not a.png.
    disk.set('other/Plans/Photos/a.png', '');
    expect(await Promise.all(['ws/A', 'ws/B', 'other/Plans'].map(namesIn))).toEqual([
      ['x.html', 'y.html'],
      ['z.html'],
      ['Photos'],
    ]);
    // Another camera's folder may have the name of the one that is still arriving.
    const [job] = addUploads([{ file: new File(['x'], 'a.png'), relPath: 'Photos/May/a.png' }], 'ws/A');
    onTestFinished(() => removeUploads(() => true));
    // The job's file is on its way to 'Photos/May/a.png', so 'Photos' counts as taken in ws/A
    // though the disk has no such folder yet. Once the job is stopped, the name is free again.
    expect(await namesIn('ws/A')).toEqual(['x.html', 'y.html', 'Photos']);
    // Whoever deletes that one meanwhile begins it anew.
    job!.status = 'stopped';
    expect(await namesIn('ws/A')).toEqual(['x.html', 'y.html']);
    const tops = await namesIn('ws');
    // With no folders in the tree, the name still comes from the unlisted entries, so it counts as
    // taken though it isn't shown among the folders.
    folderTree.update((tree) => ({ ...tree, folders: [], unlisted: [{ name: 'Zoo', type: 'folder' }] }));
    expect(await namesIn('ws')).toContain('Zoo');
    // The tree is now marked as that of another workspace, so it can't answer for this one. The
    // names match the earlier ones only if they are read anew.
    folderTree.update((tree) => ({ ...tree, unlisted: [], driveFoldersLoadedWs: 'other' }));
    expect([...(await namesIn('ws'))].sort()).toEqual([...tops].sort());
    folderTree.update((tree) => ({ ...tree, unlisted: [{ name: 'Zoo', type: 'folder' }] }));
    // The reading fails once, as without a connection. What the tree knows is then used after all,
    // since a doubtful name is better than none.
    vi.spyOn(window.veskarune, 'importFolder').mockRejectedValueOnce(new TypeError('Failed to fetch'));
    expect(await namesIn('ws')).toContain('Zoo');
  });

  it('reads a folder once for all who ask together, and stays the same when nothing changed', async () => {
    await loadFolderTree();
    const { folders } = folderTree.get();
    folderReads = [];
    await Promise.all([refreshTreeForPath('ws/A/x.html'), refreshTreeForPath('ws/A/y.html')]);
    // Two pages of the same folder are asked for at once, and both wait for a single reading of
    // that folder.
    expect(folderReads).toEqual(['ws/A']);
    await loadFolderTree();
    // The same array, not merely an equal one: a reading that finds nothing new must leave the old
    // object, so that whoever compares by identity sees no change.
    expect(folderTree.get().folders).toBe(folders);
  });
});

it.each([
  ['folder', 'ws/15.01.2026', '15.01.2026 copy'],
  ['file', 'ws/Prices 2.0/index.html', 'Prices 2.0 copy'],
  ['file', 'ws/A/Prices 2.0.html', 'Prices 2.0 copy'],
  ['file', 'ws/A/Prices 2.0.pdf', 'Prices 2.0 copy.pdf'],
] as const)('the copy of the %s %s is called “%s”', (type, path, name) => {
  const item = { type, path, name: path.split('/').at(-1)!, source: 'mine' } as DriveItem;
  // A dot in a folder's name begins no ending, so the copy is '15.01.2026 copy'. A page called
  // index.html goes by the name of its folder, .html is left off, and another ending such as .pdf
  // stays behind the word 'copy'.
  expect(copyNameOf(item)).toBe(name);
});
