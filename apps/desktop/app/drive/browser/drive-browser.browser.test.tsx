// The drive's list under a real hand: clicks, and what is read out.
import axe from 'axe-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { endMovement } from '../../../../../scripts/end-movement.ts';
import '../../core/kit/look.css';
import { currentNotices, showToast } from '../../core/kit/notices/notices.ts';
import { FOLDER_ENTERED_EVENT } from '../../core/window-events.ts';
import type { DriveItem } from '../model/drive-item.ts';
import { folderRowToImported } from '../model/folder-entry.ts';
import type { SharedFolderRecord } from '../model/shared-listings.ts';
import { DriveBrowser } from './drive-browser.tsx';
import { keepView } from './head/view-switch.tsx';
import { PlaceHead } from './place-head.tsx';

afterEach(async () => {
  await cleanup();
  // Where somebody was by key is known until then.
  document.dispatchEvent(new PointerEvent('pointerdown'));
  // The chosen view is among what is stored, and would carry over into the next test.
  localStorage.clear();
});

/** The newest come first: files that are made one after the other would stand in an order of their own. */
const updatedAt = Date.now();
const file = (name: string): TreeNode => ({ name, type: 'file', size: 2048, updatedAt });
const folder = (name: string, ...children: TreeNode[]): TreeNode => ({ name, type: 'folder', children });
/**
 * The paths follow from the names: the deepest folder is `ws/Trips/Japan/Kyoto`. Pages are looked
 * up without their ending, so `a.html` is the row `a`.
 */
const TREE = {
  wsSlug: 'ws',
  folders: [
    {
      ...folderRowToImported({ name: 'Trips', slug: 'Trips', owner: { id: 'ada', name: 'Ada' } }, 'ws'),
      tree: [folder('Japan', folder('Kyoto', file('a.html'), file('b.html')), file('c.html'))],
    },
  ],
  rootFiles: [file('Plan.html')],
  sharedTrees: new Map(),
};

beforeEach(() => page.viewport(1200, 800));

/**
 * Draws the browser in a list 700 px high. Opening a folder really leads there, by drawing the
 * same component with another path, whereas opening a page is only recorded. `more` is spread last
 * and so can replace any of the props before it, such as `dest`.
 */
async function show(folderPath: string | null = null, shown = TREE, more: object = {}) {
  // `screen` is declared further down. That works because this runs only when a folder is opened,
  // after the first drawing is done.
  const onOpenFolder = vi.fn((path: string) => void screen.rerender(draw(path)));
  const onOpen = vi.fn();
  const draw = (path: string | null, tree = shown) => (
    <main style={{ display: 'grid', gridTemplateRows: '700px' }}>
      <DriveBrowser
        dest="files"
        folderPath={path}
        workspaceName="Harbour"
        tree={tree}
        actions={{}}
        creatable={[]}
        onOpen={onOpen}
        onOpenFolder={onOpenFolder}
        onCreate={() => {}}
        onStar={() => {}}
        onMove={() => {}}
        onMakeFolder={async () => null}
        {...more}
      />
    </main>
  );
  const screen = await render(draw(folderPath));
  // Swaps the root files under a browser that stays mounted, as when something changes elsewhere.
  // It draws the folder that `show` began with, not one that was opened since.
  const change = (rootFiles: TreeNode[]) => screen.rerender(draw(folderPath, { ...shown, rootFiles }));
  return { onOpenFolder, onOpen, change };
}

/**
 * The match is exact, so a short name such as `a` doesn't also find longer ones that contain it.
 */
const row = (name: string) => page.getByRole('row', { name, exact: true });

test('a folder that only holds the look of pages doesn’t pass for empty', async () => {
  const theme = folder('theme', file('base.css'), file('menu.js'), file('sans.woff2'));
  await show('ws/Trips/theme', { ...TREE, folders: [{ ...TREE.folders[0]!, tree: [theme] }] });
  await expect
    .element(page.getByText('Styles, scripts and fonts of pages, which aren’t listed: 3'))
    .toBeVisible();
});

test('a double click on a folder goes into that one, and no deeper', async () => {
  const { onOpenFolder } = await show();
  // The first click already opens Trips, so the second lands on whatever row has come up under the
  // pointer. It must not open Japan.
  await row('Trips').dblClick();
  await expect.element(row('Japan')).toBeVisible();
  expect(onOpenFolder.mock.calls).toEqual([['ws/Trips']]);
});

test('what a pressed folder holds is read before the press ends', async () => {
  const seen: string[] = [];
  const hear = (event: Event) => seen.push(`${event.type} ${(event as CustomEvent<string>).detail}`);
  window.addEventListener(FOLDER_ENTERED_EVENT, hear);
  const { onOpenFolder } = await show();
  // Replaces the drawing of the folder by a note, so that reading ahead and opening end up in one
  // list and their order can be compared.
  onOpenFolder.mockImplementation((path) => void seen.push(`opens ${path}`));
  // A page is no folder: pressing it must add nothing to `seen`. The comparison of the whole list
  // at the end proves that.
  await row('Plan').click();
  // A finger may only move the list.
  const finger = { bubbles: true, pointerType: 'touch' };
  // A press by touch must not read ahead. If it did, the event would stand in the list twice.
  row('Trips').element().dispatchEvent(new PointerEvent('pointerdown', finger));
  await row('Trips').click();
  await vi.waitFor(() => expect(seen).toEqual([`${FOLDER_ENTERED_EVENT} ws/Trips`, 'opens ws/Trips']));
  window.removeEventListener(FOLDER_ENTERED_EVENT, hear);
});

test('clicks that select count each', async () => {
  await show();
  await userEvent.keyboard('{Control>}');
  // With Control held, the first click selects and the second lets go again, which leaves the row
  // unselected. Were the second one swallowed as part of a double click, it would still be
  // selected.
  await row('Trips').dblClick();
  await userEvent.keyboard('{/Control}');
  await expect.element(row('Trips')).toHaveAttribute('aria-selected', 'false');
});

test('a drag takes along what is selected and listed, and nothing that is hidden by then', async () => {
  await show(null, { ...TREE, rootFiles: [file('Plan.html'), file('style.css')] });
  // It is a switch: the first call brings `style.css` into the list, the second takes it out
  // again.
  const showAllFiles = async () => {
    await page.getByTestId('view-menu').click();
    await page.getByText('Show all files').click();
  };
  const dragged = () => {
    const dataTransfer = new DataTransfer();
    row('Plan')
      .element()
      .dispatchEvent(new DragEvent('dragstart', { bubbles: true, dataTransfer }));
    // Sorted, because the test is about which paths go along and not about their order.
    return dataTransfer.getData('application/x-lumivex-paths').split('\n').sort();
  };
  await showAllFiles();
  await row('Plan').click({ modifiers: ['Control'] });
  await row('style.css').click({ modifiers: ['Control'] });
  expect(dragged()).toEqual(['ws/Plan.html', 'ws/style.css']);
  await showAllFiles();
  await expect.element(row('style.css')).not.toBeInTheDocument();
  // `style.css` was never let go, but what isn't listed doesn't go along.
  expect(dragged()).toEqual(['ws/Plan.html']);
});

test('by key, all that is selected goes to the trash or nothing of it', async () => {
  const rootFiles = ['A.html', 'B.html', 'C.html'].map(file);
  // One item that may not be deleted is enough to hold back all four.
  const kept = { ...file('Kept.html'), permissions: { delete: false } };
  const trashed: string[][] = [];
  // `push` returns the new length, which is at least 1, so this always reports success. The
  // selection is expected to be empty afterwards.
  const onTrashMany = async (items: DriveItem[]) => Boolean(trashed.push(items.map(({ name }) => name)));
  await show(null, { ...TREE, folders: [], rootFiles: [...rootFiles, kept] }, { onTrashMany });
  const selected = () => page.getByRole('row', { selected: true }).elements().length;
  await row('B').click({ modifiers: ['Control'] });
  await userEvent.keyboard('{Control>}a{/Control}');
  await vi.waitFor(() => expect(selected()).toBe(4));
  await userEvent.keyboard('{Delete}');
  // The message names the item that stands in the way. That nothing was trashed here shows at the
  // end, where `trashed` holds a single batch.
  await vi.waitFor(() => expect(currentNotices().toasts.at(-1)?.message).toContain('“Kept” can’t be moved'));
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(selected()).toBe(0));
  await row('A').click({ modifiers: ['Control'] });
  // Shift selects from A, the item picked last, up to C. That makes three and leaves Kept out.
  await row('C').click({ modifiers: ['Shift'] });
  await userEvent.keyboard('{Delete}');
  await vi.waitFor(() => expect(trashed).toEqual([['A.html', 'B.html', 'C.html']]));
  await vi.waitFor(() => expect(selected()).toBe(0));
});

test('what is selected can be deleted and let go by key, also once the row with the keyboard is scrolled away', async () => {
  // Counting from 100 gives each name three digits, so sorting by name and by number comes to the
  // same: Page 100 is the first and Page 299 the last.
  const rootFiles = Array.from({ length: 200 }, (_, at) => file(`Page ${at + 100}.html`));
  // Reports that nothing was trashed, so the selection remains and Escape still has something to
  // clear.
  const onTrashMany = vi.fn(async () => false);
  await show(null, { ...TREE, folders: [], rootFiles }, { onTrashMany });
  await row('Page 101').click({ modifiers: ['Control'] });
  await userEvent.keyboard('{Control>}a{/Control}');
  await expect.element(page.getByText('200 selected')).toBeVisible();
  document.querySelector('.db-body')!.scrollTo({ top: 8000 });
  await expect.element(row('Page 255')).toBeVisible();
  // The row that had the keyboard is no longer in the document once it is scrolled far away, and
  // the focus falls back to the body. The keys that follow have to work from there.
  await expect.poll(() => document.activeElement).toBe(document.body);
  await userEvent.keyboard('{Delete}');
  expect(onTrashMany).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('200 selected')).not.toBeInTheDocument();
});

test('the keyboard stays in the list, into folders and out of them', async () => {
  await show();
  (row('Trips').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(row('Japan')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(row('Kyoto')).toHaveFocus();
  // The crumb in the trail, not a row: it leads from Japan back up to Trips, where the keyboard
  // has to arrive in the list again.
  (page.getByRole('button', { name: /^Trips/ }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(row('Japan')).toHaveFocus();
});

test('the down arrow leads into the list when nothing has the keyboard', async () => {
  await show();
  // Takes the focus out of the list, so that the arrow key reaches no row by itself.
  await userEvent.click(document.body);
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(row('Trips')).toHaveFocus();
});

test('Ctrl+Z takes back what a message offers, also when nothing has the keyboard', async () => {
  await show();
  const onClick = vi.fn();
  const offer = () => showToast('Moved to the trash', { action: { label: 'Undo', onClick, isUndo: true } });
  offer();
  await userEvent.click(document.body);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(onClick).toHaveBeenCalledTimes(1);
  offer();
  (row('Trips').element() as HTMLElement).focus();
  // Two presses for one offer. The count goes from 1 to 2 and not to 3, so an offer can be taken
  // back only once.
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect(onClick).toHaveBeenCalledTimes(2);
});

test('back from a page, the keyboard is at that page, unless the pointer was used meanwhile', async () => {
  const { onOpen } = await show('ws/Trips/Japan/Kyoto');
  (row('b').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(onOpen).toHaveBeenCalledOnce();
  // Unmounting stands for leaving the drive for the page. What is remembered has to outlive the
  // component.
  await cleanup();
  await show('ws/Trips/Japan/Kyoto');
  await expect.element(row('b')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await cleanup();
  // This press comes between leaving and returning, and makes the browser forget where the
  // keyboard was. The test therefore ends with the focus on the body.
  await userEvent.click(document.body);
  await show('ws/Trips/Japan/Kyoto');
  await expect.element(row('b')).toBeVisible();
  expect(document.activeElement).toBe(document.body);
});

test('a long folder is drawn wherever it is scrolled to', async () => {
  const pages = Array.from({ length: 200 }, (_, at) => file(`Page ${at + 100}.html`));
  const tree = { ...TREE, folders: [{ ...TREE.folders[0]!, tree: pages }] };
  await show(null, tree);
  // Trips is entered from the root, so the long list appears in a browser that is already mounted
  // and not in a fresh one.
  await row('Trips').dblClick();
  await expect.element(row('Page 100')).toBeVisible();
  document.querySelector('.db-body')!.scrollTo({ top: 8000 });
  await expect.element(row('Page 255')).toBeVisible();
});

test('back from a page far down in a long list, the keyboard is there, too', async () => {
  const rootFiles = Array.from({ length: 200 }, (_, at) => file(`Page ${at + 100}.html`));
  const far = row('Page 255');
  await show(null, { ...TREE, rootFiles });
  await expect.element(row('Page 100')).toBeVisible();
  // Far rows exist only once the list is scrolled to them, so this has to come before the row can
  // be focused.
  document.querySelector('.db-body')!.scrollTo({ top: 8000 });
  await expect.element(far).toBeVisible();
  (far.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await cleanup();
  await show(null, { ...TREE, rootFiles });
  // Nobody scrolls this time: the list itself has to get to the row before it can give it the
  // focus.
  await expect.element(far).toHaveFocus();
});

test('the keyboard is there also when the place above shows for a moment on the way back', async () => {
  const pages = Array.from({ length: 200 }, (_, at) => file(`Page ${at + 100}.html`));
  const tree = { ...TREE, folders: [{ ...TREE.folders[0]!, tree: pages }] };
  const list = () => document.querySelector('.db-body')!;
  const far = row('Page 255');
  await show('ws/Trips', tree);
  await expect.element(row('Page 100')).toBeVisible();
  list().scrollTo({ top: 8000 });
  await expect.element(far).toBeVisible();
  (far.element() as HTMLElement).focus();
  // Noted before the page opens, because the list is gone after the cleanup.
  const top = list().scrollTop;
  await userEvent.keyboard('{Enter}');
  await cleanup();
  // The root is drawn first, with the focus on Trips. That visit must not wipe out what is
  // remembered for the inside of Trips, which is asked for next.
  const { onOpenFolder } = await show(null, tree);
  await expect.element(row('Trips')).toHaveFocus();
  onOpenFolder('ws/Trips');
  await expect.element(far).toHaveFocus();
  expect(list().scrollTop).toBe(top);
});

test('whoever opens a page or a folder far down in a long list by the mouse finds the list there when they come back', async () => {
  const files = Array.from({ length: 200 }, (_, at) => file(`Page ${at + 100}.html`));
  // Below is the only folder. It is expected in view before any scrolling, although it comes last
  // in this array.
  const inside = [...files, { ...folder('Below', file('a.html')), path: 'ws/Trips/Below' }];
  const tree = { ...TREE, folders: [{ ...TREE.folders[0]!, tree: inside }] };
  const list = () => document.querySelector('.db-body')!;
  const { onOpen } = await show('ws/Trips', tree);
  await expect.element(row('Below')).toBeVisible();
  list().scrollTo({ top: 8000 });
  await row('Page 255').click();
  expect(onOpen).toHaveBeenCalledOnce();
  await cleanup();
  await show('ws/Trips', tree);
  await expect.element(row('Page 255')).toBeVisible();
  // The pointer restores the scroll position, too; just the focus is kept for those who use keys.
  expect(list().scrollTop).toBe(8000);

  // Far enough from 0 to tell a restored position from a fresh start, and near enough to the top
  // that Below can still be clicked.
  list().scrollTo({ top: 60 });
  await row('Below').click();
  await row('a').click();
  await cleanup();
  await show('ws', tree);
  await row('Trips').click();
  await expect.element(row('Below')).toBeVisible();
  // Trips is entered anew from above here, after a page in Below was opened. It starts at the top
  // and not at the 60 px where it was left.
  expect(list().scrollTop).toBe(0);
});

test.each(['mouse', 'keyboard'])('so does whoever opens a page far down among cards, by %s', async (hand) => {
  // Must come before `show`, which draws in the view that is kept.
  keepView('cards');
  const rootFiles = Array.from({ length: 200 }, (_, at) => file(`Page ${at + 100}.html`));
  const tree = { ...TREE, folders: [], rootFiles };
  const list = () => document.querySelector('.db-body')!;
  const { onOpen } = await show('ws', tree);
  const far = row('Page 255');
  // Cards are drawn in batches, so the end moves away each time it is reached. Scrolling is
  // repeated until the card for Page 255 has been drawn.
  await expect
    .poll(() => {
      list().scrollTo({ top: list().scrollHeight });
      return far.query();
    })
    .not.toBeNull();
  let top = 0;
  // Read at the moment of opening, since clicking or focusing the card may itself scroll the list.
  onOpen.mockImplementation(() => (top = list().scrollTop));
  if (hand === 'mouse') await far.click();
  else {
    (far.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
  }
  // Makes sure that the place is really far down. If `top` were 0, the comparison after coming
  // back would hold without anything being restored.
  expect(top).toBeGreaterThan(3000);
  await cleanup();
  await show('ws', tree);
  await expect.poll(() => list().scrollTop).toBe(top);
  if (hand === 'keyboard') await expect.element(far).toHaveFocus();
});

test('an item that is renamed or deleted leaves the keyboard where it was', async () => {
  const { change } = await show();
  const [plan, notes, zoo] = ['Plan.html', 'Notes.html', 'Zoo.html'].map(file);
  await change([plan!, notes!, zoo!]);
  (row('Plan').element() as HTMLElement).focus();
  // `focus()` sends no key event. A lone Shift changes nothing in the list but shows that somebody
  // is working by key.
  await userEvent.keyboard('{Shift}');
  await change([file('Renamed.html'), notes!, zoo!]);
  // To the list, a rename is one path gone and another come in its place, so the focus can't
  // simply stay with the old row.
  await expect.element(row('Renamed')).toHaveFocus();
  await userEvent.keyboard('{Shift}');
  // The index has to be taken before the item goes. Afterwards the row that moved up to the same
  // index should have the keyboard.
  const place = page.getByRole('row').elements().indexOf(row('Renamed').element());
  await change([notes!, zoo!]);
  await expect.poll(() => page.getByRole('row').elements()[place]).toBe(document.activeElement);
  // Who uses the mouse isn't taken anywhere.
  await row('Trips').click({ modifiers: ['Control'] });
  // A click away from the rows: from here on the pointer was used last, and the next removal must
  // leave the focus on the body.
  await page.getByRole('heading').first().click();
  await change([zoo!]);
  expect(document.activeElement).toBe(document.body);
});

test('whoever takes the last item away by key, or opens an empty folder, is at what stands there instead', async () => {
  const { change } = await show(null, { ...TREE, folders: [] });
  (row('Plan').element() as HTMLElement).focus();
  await userEvent.keyboard('{Shift}');
  await change([]);
  // With no row left, the message for the empty list takes the focus, so that the keyboard isn't
  // lost to the page.
  await expect.poll(() => document.activeElement?.className).toBe('db-empty');
  await cleanup();

  const [trips] = TREE.folders;
  // Japan is built without children here, so entering it leads to an empty folder by key alone.
  await show('ws/Trips', { ...TREE, folders: [{ ...trips!, tree: [folder('Japan')] }] });
  (row('Japan').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement?.className).toBe('db-empty');
});

test.each(['list', 'cards'])('as %s, everything is read out with what it is', async (view) => {
  // Stored before drawing, so that the browser comes up in this view.
  localStorage.setItem('lx_drive_view', view);
  await show();
  endMovement();
  const { violations } = await axe.run(document.querySelector('main')!);
  // Reduced to the rule and the first element that breaks it, so that a failure tells at once what
  // to look at.
  expect(violations.map(({ id, nodes }) => [id, nodes[0]?.html])).toEqual([]);
  // The fourth cell holds the owner. Its text is the initial A directly followed by the name Ada.
  if (view === 'list')
    await expect.element(row('Trips').getByRole('gridcell').nth(3)).toHaveTextContent('AAda');
});

test('from deep in a shared folder, each step leads up as far as it is shared', async () => {
  const onOpenFolder = vi.fn();
  const shared = { path: 'them/Fair', name: 'Fair' } as SharedFolderRecord;
  // The head is drawn by itself and `onOpenFolder` only records. The trail thus stays as it is
  // while its steps are clicked one after the other.
  const head = { workspaceName: 'Harbour', items: [], onOpenFolder, onDropPaths: () => {} };
  await render(<PlaceHead {...head} dest="shared" folderPath="them/Fair/Stalls/Food" shares={[shared]} />);
  const way = page.getByRole('navigation').getByRole('button');
  // The trail ends before Food, the folder one is in, and it doesn't offer `them`, which lies
  // above what is shared.
  expect(way.elements().map(({ textContent }) => textContent)).toEqual(['Shared with me', 'Fair', 'Stalls']);
  for (const step of way.all()) await step.click();
  expect(onOpenFolder.mock.calls).toEqual([[''], ['them/Fair'], ['them/Fair/Stalls']]);
});

test('a shared folder that holds nothing, or isn’t shared any more, says so and not that nothing is shared', async () => {
  await show('them/Fair', TREE, { dest: 'shared' });
  await expect.element(page.getByText('Nothing here yet')).toBeVisible();
  // Drawn without a cleanup in between, so two browsers are on the page. That is why the button is
  // looked for in the last `main`.
  const { onOpenFolder } = await show('them/Fair', TREE, { dest: 'shared', isGone: true });
  await expect.element(page.getByText('This folder isn’t here')).toBeVisible();
  await page.getByRole('main').last().getByRole('button', { name: 'Shared with me' }).last().click();
  // An empty path stands for the list of all that is shared.
  expect(onOpenFolder).toHaveBeenCalledWith('');
});
