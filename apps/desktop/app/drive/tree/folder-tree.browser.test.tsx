// The folder tree, worked with keys, drags and its search.
import axe from 'axe-core';
import type { DragEvent as RowDrag } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render, renderHook } from 'vitest-browser-react';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { endMovement } from '../../../../../scripts/end-movement.ts';
import '../../core/kit/look.css';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { FILE_DROP_EVENT, OPEN_SYNC_CONFLICTS_EVENT } from '../../core/window-events.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { folderRowToImported } from '../model/folder-entry.ts';
import { workspaceItems } from '../search/found-items.ts';
import { SEARCH_WAIT_MS, useServiceSearch } from '../search/service-search.ts';
import { FolderAIPrompt } from './folder-ai-prompt.tsx';
import { FolderTree, type FolderTreeProps } from './folder-tree.tsx';
import { HoverPreviewImage, useHoverPreview } from './rules/hover-preview.tsx';
import { startRowDrag } from './tree-drops.ts';

// The tree keeps choices such as the column's width here. A width of 300 from one test would
// otherwise be the start of the next.
beforeEach(() => localStorage.clear());
// Toasts live outside the rendered tree, so unmounting does not remove them. Left in place, they
// would show up in the drop tests, which compare the whole list of toasts.
afterEach(async () => {
  await cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

/**
 * Rows are found by the bare name, while paths carry the ending: page('Rome') is the row "Rome"
 * and the file "Rome.html".
 */
const page = (name: string): TreeNode => ({ name: `${name}.html`, type: 'file' });
/**
 * Paths come from the workspace "ws" and the name, so root('Trips', []) lies at "ws/Trips". With
 * `move` false, the folder takes no drops.
 */
const root = (name: string, tree: TreeNode[], move = true) => ({
  ...folderRowToImported({ name, slug: name, permissions: { move } }, 'ws'),
  tree,
});
const FOLDERS = [
  root('Trips', [page('Rome'), { name: 'Japan', type: 'folder', children: [page('Kyoto')] }]),
  root('Fixed', [page('Rules')], false),
];

/**
 * Renders the tree with mocks for the host. A test's own host functions replace the mocks of the
 * same name, and the returned `host` is the merged one, so assertions see what the tree really
 * calls.
 */
async function show(more: Partial<FolderTreeProps> = {}) {
  const host = {
    onOpenFilePath: vi.fn(),
    onMoveItem: vi.fn(),
    onRenameItem: vi.fn(),
    onDeleteItem: vi.fn(),
    ...more.host,
  };
  const { folders = FOLDERS } = more;
  const collect = () => workspaceItems({ folders: [...folders], workspaceRootFiles: [] }, String);
  const search = { collect, wsSlug: null, guides: [], asksAi: false, context: '' };
  // `folders` and `host` come after the spread, so they win over what `more` holds. That lets
  // `update` change the folders alone and keep the rest, as when new data arrives.
  const draw = (shown: typeof folders) => (
    <div style={{ display: 'flex', height: 400 }}>
      <FolderTree
        wsSlug="ws"
        canWriteAtRoot
        rootFiles={[]}
        search={search}
        {...more}
        folders={shown}
        host={host}
      />
    </div>
  );
  const screen = await render(draw(folders));
  const update = (now: typeof folders) => screen.rerender(draw(now));
  const row = (name: string) => screen.getByRole('treeitem', { name, exact: true });
  const tree = screen.getByRole('tree').first();
  await expect.element(tree).toBeVisible();
  return { screen, host, row, update, tree: tree.element() as HTMLElement };
}

/** Answers whether the drop was taken. */
function drop(target: Element, what: string | File): boolean {
  // A path goes through startRowDrag, so the transfer holds just what a dragged row puts into it.
  // A File is added as if it were dragged in from outside the page.
  const dataTransfer = new DataTransfer();
  const row = { currentTarget: document.createElement('div'), dataTransfer };
  if (typeof what === 'string') startRowDrag(row as unknown as RowDrag, what);
  else dataTransfer.items.add(what);
  // dispatchEvent answers false once a handler has called preventDefault, which is how a drop is
  // taken. Hence the negation.
  return !target.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
}

test('the keyboard alone opens, renames and deletes', async () => {
  const { host, row, tree, screen } = await show();
  tree.focus();
  // The letter moves to the row that starts with it, and ArrowRight unfolds that row.
  await userEvent.keyboard('t{ArrowRight}');
  await expect.element(row('Rome')).toBeVisible();
  endMovement();
  expect((await axe.run(screen.container)).violations).toEqual([]);
  // Rome is the last row although Fixed comes after Trips in the data: the rows are drawn as
  // Fixed, Trips, Japan, Rome. The ArrowUp further down relies on this too, and lands on Japan.
  await userEvent.keyboard('{End}{Enter}');
  expect(host.onOpenFilePath).toHaveBeenCalledExactlyOnceWith('ws/Trips/Rome.html');

  // Only the third try counts. Escape drops "Milan", " Rome " without its spaces is the old name,
  // and " Naples " arrives trimmed. The row is still called Rome each time, since the mocked host
  // renames nothing.
  for (const typed of ['Milan{Escape}', ' Rome {Enter}', ' Naples {Enter}']) {
    await userEvent.keyboard('{F2}');
    await expect.element(screen.getByRole('textbox')).toHaveFocus();
    await userEvent.keyboard(typed);
    // The next F2 is heard only once the focus is back on the tree.
    await expect.element(tree).toHaveFocus();
  }
  expect(host.onRenameItem).toHaveBeenCalledExactlyOnceWith('ws/Trips/Rome.html', 'Naples', false);
  await userEvent.keyboard('{ArrowUp}{Delete}');
  expect(host.onDeleteItem).toHaveBeenCalledExactlyOnceWith('ws/Trips/Japan');
});

test('a folder that only some people of a shared workspace see has a lock', async () => {
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Quay', kind: 'STANDARD' } as WorkspaceSummary);
  const { row } = await show({ folders: [{ ...root('Own', []), accessScope: 'PRIVATE' }, root('All', [])] });
  expect(row('Own').element().querySelector('[title="Only you"]')).not.toBeNull();
  expect(row('Own').element().ariaDescription).toBe('Only you');
  // The exact text shows that an open folder has neither mark nor badge.
  expect(row('All').element().textContent).toBe('All');
  // This lives outside the rendered tree and afterEach does not reset it, so later tests would run
  // inside this workspace.
  activeWorkspace.set(null);
});

test('a folder that gets another name stays open, and what is being asked about it goes there', async () => {
  let tell: ((path: string, newPath: string) => void) | undefined;
  // Keeps the tree's listener, so that the test itself can announce a move. The empty function is
  // the way to stop listening.
  const followMoves = (hear: typeof tell) => {
    tell = hear;
    return () => {};
  };
  const onAskAi = vi.fn(() => true);
  const { tree, row, screen, update } = await show({
    host: { onOpenFilePath: vi.fn(), followMoves, onAskAi },
  });
  tree.focus();
  await userEvent.keyboard('t{ArrowRight}');
  await expect.element(row('Rome')).toBeVisible();
  await row('Trips').click({ button: 'right' });
  await screen.getByRole('menuitem', { name: 'Change with Vyr' }).click();
  await userEvent.keyboard('Add a map');
  // The move is told first and the renamed folder arrives after it. What was open, and the
  // half-typed request, must follow the path through both steps: Enter then sends the text to
  // "ws/Journeys".
  tell!('ws/Trips', 'ws/Journeys');
  await update([root('Journeys', [page('Rome')])]);
  await expect.element(row('Journeys')).toHaveAttribute('aria-expanded', 'true');
  await userEvent.keyboard('{Enter}');
  expect(onAskAi).toHaveBeenCalledExactlyOnceWith('ws/Journeys', 'Add a map');
});

test('a renamed item keeps the cursor where its new name puts it', async () => {
  const notes = (...names: string[]) => [root('Notes', names.map(page))];
  const { tree, screen, host, update } = await show({ folders: notes('Ant', 'Bee', 'Cat') });
  tree.focus();
  // The keys go to Notes, unfold it, step down to Ant and start its renaming.
  await userEvent.keyboard('n{ArrowRight}{ArrowDown}{F2}');
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('Zebra{Enter}');
  // Zebra sorts last, so Bee now stands where Ant was. A cursor that kept its place instead of its
  // item would delete Bee.
  await update(notes('Bee', 'Cat', 'Zebra'));
  await userEvent.keyboard('{Delete}');
  expect(host.onDeleteItem).toHaveBeenCalledExactlyOnceWith('ws/Notes/Zebra.html');
});

// Each case names the dragged path, the target, the folder it should move to, and the notice. Two
// nulls mean that nothing happens and nothing is told: Rome already lies in Trips, Fixed takes
// nothing, and a page is no place to drop on. Rules may leave Fixed all the same.
test.each([
  ['ws/Fixed/Rules.html', 'Japan', 'ws/Trips/Japan', null],
  ['ws/Trips/Rome.html', 'the root', 'ws', null],
  ['ws/Trips/Rome.html', 'Trips', null, null],
  ['ws/Trips/Rome.html', 'Fixed', null, null],
  ['ws/Fixed/Rules.html', 'Rome', null, null],
  ['ws/Trips', 'Japan', null, /into itself/],
  ['other/Notes', 'Trips', null, /different workspace/],
  ['other/Notes', 'the root', null, /different workspace/],
])('%s dropped on %s', async (path, target, movedTo, refusal) => {
  // The open page unfolds its folder, so that Japan and Rome are there as targets.
  const { host, row, tree } = await show({ currentPath: 'ws/Trips/Rome.html' });
  await expect.element(row('Rome')).toBeVisible();
  // The drop counts as taken in all cases, also in those that move nothing. The root is the
  // element around the tree.
  expect(drop(target === 'the root' ? tree.parentElement! : row(target).element(), path)).toBe(true);
  expect(host.onMoveItem).toHaveBeenCalledTimes(movedTo ? 1 : 0);
  if (movedTo) expect(host.onMoveItem).toHaveBeenCalledWith(path, movedTo);
  expect(currentNotices().toasts.map(({ message }) => message)).toEqual(
    refusal ? [expect.stringMatching(refusal)] : [],
  );
});

test('another workspace unfolds beside one’s own: its pages open, and nothing in it is changed from here', async () => {
  const onGo = vi.fn();
  const onUnfold = vi.fn();
  const shop = { folders: [root('Orders', [page('May')])], workspaceRootFiles: [] };
  // root() builds paths under "ws", so the folder's path is replaced to lie in the other
  // workspace.
  const others = (unfolded: string[]) => ({
    workspaces: [{ id: 'w2', slug: 'shop', name: 'Shop' }],
    unfolded: new Set(unfolded),
    trees: new Map([
      ['w2', { ...shop, folders: shop.folders.map((folder) => ({ ...folder, path: 'shop/Orders' })) }],
    ]),
    unread: new Set<string>(),
    onGo,
    onUnfold,
  });
  // With these given, a menu could offer copying and moving. The count of two items below shows
  // that it does not do so here.
  const actions = { copy: vi.fn(), move: vi.fn() };
  const { host, row, screen } = await show({
    others: others(['w2']),
    host: { onOpenFilePath: vi.fn(), onRenameItem: vi.fn(), actions },
  });
  await row('Orders').click();
  await row('May').click();
  expect(host.onOpenFilePath).toHaveBeenCalledExactlyOnceWith('shop/Orders/May.html');
  // May has the cursor after the click, so both keys are aimed at it.
  await userEvent.keyboard('{F2}{Delete}');
  expect(row('May').element().getAttribute('draggable')).toBe('false');
  expect(host.onDeleteItem).not.toHaveBeenCalled();
  await row('Orders').click({ button: 'right' });
  expect(screen.getByRole('menuitem').elements()).toHaveLength(2);
  await screen.getByRole('menuitem', { name: 'Open' }).click();
  expect(onGo).toHaveBeenCalledExactlyOnceWith('shop/Orders');
  // The workspace was handed over as unfolded, so the click asks for the opposite, false.
  await row('Shop').click();
  expect(onUnfold).toHaveBeenCalledExactlyOnceWith('w2', false);
});

test('files land only where the person may put them', async () => {
  const { row, tree } = await show({ canWriteAtRoot: false });
  const landed: string[] = [];
  const hear = (event: Event) => landed.push((event as CustomEvent).detail.destPath);
  window.addEventListener(FILE_DROP_EVENT, hear);
  const file = new File(['x'], 'x.txt');
  // Without the right to write at the root, the drop there is not even taken.
  expect(drop(tree.parentElement!, file)).toBe(false);
  drop(row('Fixed').element(), file);
  drop(row('Trips').element(), file);
  // The whole list is compared, so an event from the earlier drop on Fixed would show as well.
  await expect.poll(() => landed).toEqual(['ws/Trips']);
  // A listener on the window outlives the rendered tree, so it is taken away by hand.
  window.removeEventListener(FILE_DROP_EVENT, hear);
});

test('of 20,000 pages a few are drawn: the open one, the last one, and the one that is searched for', async () => {
  const folders = [
    root(
      'Archive',
      Array.from({ length: 20_000 }, (_, n) => page(`Letter ${n}`)),
    ),
  ];
  const { screen, host, row, tree } = await show({ folders, currentPath: 'ws/Archive/Letter 12345.html' });
  await expect.element(row('Letter 12345')).toBeInViewport();
  // The box is 400 pixels high, and only rows near the visible part are drawn. The folder and its
  // pages would make 20,001.
  expect(screen.getByRole('treeitem').elements().length).toBeLessThan(40);
  tree.focus();
  await userEvent.keyboard('{End}');
  await expect.element(row('Letter 19999')).toBeInViewport();
  // Enter comes before all of them have been looked through.
  await userEvent.type(screen.getByRole('combobox'), 'letter 777{Enter}');
  // Eleven names begin with the typed text: Letter 777 and Letter 7770 to 7779. The exact one must
  // open, and only once, though Enter was pressed before the search was through.
  await expect.poll(() => vi.mocked(host.onOpenFilePath).mock.calls).toEqual([['ws/Archive/Letter 777.html']]);
});

test('the service is asked after a pause, from three letters on, and only its last answer shows', async () => {
  // Holds each request open under its query, so that the test decides when and in what order the
  // answers come.
  const answers = new Map<string, (response: Response) => void>();
  vi.stubGlobal(
    'fetch',
    (address: string) => new Promise((answer) => answers.set(/q=(\w+)/.exec(address)![1]!, answer)),
  );
  const answer = (query: string) =>
    answers.get(query)!(Response.json({ results: [{ path: `ws/${query}.html`, name: query, label: query }] }));
  const search = await renderHook((query = '') => useServiceSearch(query as string, 'ws'));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // "ro" is too short, however long the pause. "rom" waits long enough and is asked. "roma" is
  // replaced one millisecond too early, so it is not asked, and "roman" is. That leaves two
  // requests.
  for (const [query, pause] of [
    ['ro', 1000],
    ['rom', SEARCH_WAIT_MS],
    ['roma', SEARCH_WAIT_MS - 1],
    ['roman', SEARCH_WAIT_MS],
  ] as const) {
    await search.rerender(query);
    await vi.advanceTimersByTimeAsync(pause);
  }
  vi.useRealTimers();
  expect([...answers.keys()]).toEqual(['rom', 'roman']);
  // This answers a query that is no longer the current one, so its hit must not show.
  answer('rom');
  answer('roman');
  await expect
    .poll(() => search.result.current)
    .toMatchObject({ hits: [{ label: 'roman' }], isSearching: false });
});

test('the column is drawn wider within its bounds, until the button is found let go', async () => {
  const { screen } = await show();
  const handle = screen.getByRole('separator');
  const mouse = (target: EventTarget, type: string, clientX: number, buttons = 1) =>
    target.dispatchEvent(new MouseEvent(type, { clientX, buttons, bubbles: true }));
  // With no kept width the column starts at 264, and the pointer is pressed at 264 too, so the
  // pointer's place equals the asked width. 900 is held to 480, 0 to 180, and 300 stays 300. Each
  // move counts from the press, not from the move before.
  mouse(handle.element(), 'mousedown', 264);
  for (const [x, width] of [
    [900, '480'],
    [0, '180'],
    [300, '300'],
  ] as const) {
    mouse(document, 'mousemove', x);
    await expect.element(handle).toHaveAttribute('aria-valuenow', width);
  }
  // A move without a pressed button means that it was let go unseen. It ends the drag and does not
  // resize, so neither 400 nor 420 replaces the kept 300.
  mouse(document, 'mousemove', 400, 0);
  mouse(document, 'mousemove', 420);
  expect(document.querySelector('[data-veskarune-resize-shield]')).toBeNull();
  expect([document.body.style.cursor, localStorage.getItem('lx_tree_width')]).toEqual(['', '300']);
});

test('the badge of a folder whose tie is broken leads to its conflicts first, else to its menu', async () => {
  vi.stubGlobal('__WEBVIEW_PRELOAD_PATH__', '');
  const gone = new Set<string>();
  // No folder exists on disk, so both ties are broken. A tie is answered until "sync:remove" has
  // named its path, and null after that, which is what makes the badge go away.
  vi.stubGlobal('veskarune', {
    async invoke(channel: string, path: string) {
      if (channel === 'fs:exists') return { exists: false };
      if (channel === 'sync:remove') gone.add(path);
      return { success: true, sync: gone.has(path) ? null : { localPath: `/${path}` } };
    },
  });
  // Trips is broken and has conflicts, Fixed is only broken. The two clicks therefore take
  // different ways.
  const { screen, row } = await show({
    host: { onOpenFilePath() {}, hasSyncConflicts: (path) => path === 'ws/Trips' },
  });
  // Listening begins before the click, since the event is sent once and would be missed
  // afterwards.
  const asked = new Promise((hear) => window.addEventListener(OPEN_SYNC_CONFLICTS_EVENT, hear, { once: true }));
  await row('Trips').getByRole('button').click();
  expect(await asked).toMatchObject({ detail: { cloudPath: 'ws/Trips', folderName: 'Trips' } });
  await row('Fixed').getByRole('button').click();
  await expect.element(screen.getByRole('menuitem', { name: 'Choose the folder again' })).toBeVisible();
  await screen.getByRole('menuitem', { name: 'Stop syncing' }).click();
  await expect.element(row('Fixed').getByRole('button')).not.toBeInTheDocument();
});

test('a preview with four inked pixels is blank, one with five is not', async () => {
  // Draws one line, one pixel high, onto a clear canvas, so the argument is the exact number of
  // inked pixels.
  const inked = (pixels: number): string => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 48, height: 36 });
    canvas.getContext('2d')!.fillRect(0, 0, pixels, 1);
    return canvas.toDataURL();
  };
  const screen = await render(<HoverPreviewImage src={inked(4)} />);
  await expect.poll(() => screen.container.childElementCount).toBe(0);
  await screen.rerender(<HoverPreviewImage src={inked(5)} />);
  const picture = screen.container.querySelector('img')!;
  // The picture is decoded and its load event sent by hand, so that the check for blankness has
  // its occasion before the last assertion. Without this, the picture could still be there only
  // because nobody had looked yet.
  await picture.decode();
  picture.dispatchEvent(new Event('load'));
  await screen.rerender(<HoverPreviewImage src={inked(5)} />);
  expect(picture.isConnected).toBe(true);
});

test('the request about a folder completes itself, and keeps all keys but Escape to itself', async () => {
  const [onSend, around] = [vi.fn(), vi.fn()];
  const screen = await render(
    <div onKeyDown={({ key }) => around(key)}>
      <FolderAIPrompt folderName="Trips" onSend={onSend} onClose={() => {}} />
    </div>,
  );
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
  // "Che" leaves "ck spelling and grammar" as the ghost, Tab takes it, Enter sends the whole, and
  // Escape leaves the field.
  await userEvent.keyboard('Che{Tab}{Enter}{Escape}');
  expect(onSend).toHaveBeenCalledExactlyOnceWith('Check spelling and grammar');
  // The element around hears neither the letters nor Tab and Enter.
  expect(around.mock.calls).toEqual([['Escape']]);
  await expect.element(screen.getByRole('textbox')).not.toHaveFocus();
});

test('the card of a page goes with the pointer, also when its row has gone before', async () => {
  const { result } = await renderHook(() => useHoverPreview());
  // A bare rectangle without an element, as if the row had been removed while its card was open.
  const row = new DOMRect(0, 0, 100, 30);
  result.current[1].showHoverPreview({ row, thumbnailUrl: null, name: 'Salt', isPublicHome: false });
  const isShown = () => Boolean(result.current[0]);
  await expect.poll(isShown).toBe(true);
  // The point 50, 10 lies within the row's 100 by 30, so the card stays. At 50, 300 the pointer is
  // far below, and the card goes without any leave event from a row.
  window.dispatchEvent(new PointerEvent('pointermove', { clientX: 50, clientY: 10 }));
  expect(isShown()).toBe(true);
  window.dispatchEvent(new PointerEvent('pointermove', { clientX: 50, clientY: 300 }));
  await expect.poll(isShown).toBe(false);
});

/** Two rows with a card each. */
function Rows() {
  const [card, { showHoverPreview, hideHoverPreview }] = useHoverPreview();
  const rows = ['Salt', 'Pepper'].map((name) => (
    <button
      key={name}
      type="button"
      style={{ display: 'block' }}
      onPointerEnter={({ currentTarget }) => {
        const row = currentTarget.getBoundingClientRect();
        // The card's name differs from the button's text, so that a search for "About Salt" finds
        // the card and not the row.
        showHoverPreview({ row, thumbnailUrl: null, name: `About ${name}`, isPublicHome: false });
      }}
      onPointerLeave={hideHoverPreview}
    >
      {name}
    </button>
  ));
  return [...rows, card];
}

test('whoever goes on to the next row sees the card of that one', async () => {
  const screen = await render(<Rows />);
  // The pointer leaves Salt just before it enters Pepper. The hiding asked for by the first must
  // not take away the card of the second.
  for (const name of ['Salt', 'Pepper']) {
    await screen.getByRole('button', { name }).hover();
    await expect.element(screen.getByText(`About ${name}`)).toBeVisible();
  }
});
