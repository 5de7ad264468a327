/*
 * Drives the bar's menus, the font picker and the folding of the bar in a real browser, because
 * focus, measured boxes and overflow decide the results. What the menus offer comes from two
 * shared stores: openMenus holds the doors and the actions, pageState the commands that the page
 * knows. Tests of the menus fill both or just the first before they render, then press, type or
 * resize and wait for the outcome. The stores outlive a test, so they are put back after each one.
 */
import { type ReactNode, useRef } from 'react';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { MenuDoors } from '../../editor/menus/document-menus.ts';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import { FontPicker } from '../fonts/font-picker.tsx';
import { BarMenus } from './bar-menus.tsx';
import { EditorBar } from './editor-bar.tsx';
import { useTier } from './use-tier.ts';

/**
 * Taken once, before a test has changed the store; the tests spread it, so that only the commands
 * differ.
 */
const BEFORE = pageState.get();

// The components go first: a store that is reset while they are mounted would render them again.
afterEach(async () => {
  await cleanup();
  openMenus.set(null);
  pageState.set(BEFORE);
});

test('the rows of an open menu stay where they are, whatever the page says that it can do', async () => {
  const commands = (...known: string[]) => pageState.set({ ...BEFORE, commands: new Set(known) });
  commands('insertImage', 'insertTable');
  openMenus.set({
    doors: { kind: 'doc', dialogs: [] as readonly string[] } as MenuDoors,
    canEdit: true,
    deps: { act() {}, setup() {}, openTools() {} },
  });
  await render(<BarMenus isFolded={false} scope={() => []} />);
  await page.getByTestId('bar-menu-insert').click();
  // A function, since the elements must be looked up anew after each change.
  const rows = () => page.getByTestId('bar-menu').getByRole('menuitem').elements();
  await expect.poll(() => rows().length).toBeGreaterThan(1);
  const before = rows().map(({ textContent }) => textContent);
  // While the menu is open, picture loses its command, and link and footnote gain theirs. The
  // first must stay as a disabled row, and the others must not push in between.
  commands('insertTable', 'insertLink', 'insertFootnote');
  await expect.element(page.getByTestId('menu-insert.picture')).toBeDisabled();
  expect(rows().map(({ textContent }) => textContent)).toEqual(before);
  // The first press closes the menu, the second opens it with a fresh list, in which link has its
  // place.
  await page.getByTestId('bar-menu-insert').click();
  await page.getByTestId('bar-menu-insert').click();
  await expect.element(page.getByTestId('menu-insert.link')).toBeEnabled();
  // Closed again, so that ArrowDown on the focused button opens it by key. Focus then belongs on
  // the table row, as picture is no longer in the list.
  await page.getByTestId('bar-menu-insert').click();
  (page.getByTestId('bar-menu-insert').element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByTestId('menu-insert.table')).toHaveFocus();
});

test('the longest menu fits in a low window; in a lower one it scrolls, and its name stays in sight', async () => {
  const DIALOGS = ['fileChip', 'placeChip', 'placeholderChip', 'bookmark', 'reference', 'watermark'] as const;
  openMenus.set({
    doors: {
      kind: 'doc',
      isPaged: true,
      isHosted: true,
      dialogs: DIALOGS,
      addTab() {},
    } as unknown as MenuDoors,
    canEdit: true,
    deps: { act() {}, setup() {}, openTools() {} },
  });
  await render(<BarMenus isFolded={false} scope={() => []} />);
  const insert = page.getByTestId('bar-menu-insert');
  // The same menu must fit whole into 720 pixels and need scrolling at 420.
  for (const [height, scrolls] of [
    [720, false],
    [420, true],
  ] as const) {
    await page.viewport(1280, height);
    await insert.click();
    const menu = page.getByTestId('bar-menu');
    await expect.element(menu).toBeVisible();
    const box = menu.element().getBoundingClientRect();
    // Below its button even when it has to scroll: it may shrink, but not slide up over the bar.
    expect(box.top).toBeGreaterThanOrEqual(insert.element().getBoundingClientRect().bottom);
    expect(box.bottom).toBeLessThan(height);
    expect(menu.element().scrollHeight > menu.element().clientHeight).toBe(scrolls);
    // Closes the menu, so that the press in the next round opens it and is measured at the new
    // height.
    await insert.click();
  }
});

test('a list that is lower by itself stays so in a high window', async () => {
  await page.viewport(1280, 1000);
  await render(<FontPicker value="" text="" onPick={() => {}} onPreview={() => {}} />);
  await page.getByTestId('font-picker').click();
  await expect.element(page.getByTestId('font-search')).toBeVisible();
  // The window leaves far more room than 460 pixels, so the limit has to come from the panel
  // itself.
  expect(document.querySelector('.fp-panel')!.getBoundingClientRect().height).toBeLessThanOrEqual(460);
});

test('in a folded bar the keyboard stays in the menu, on the way to a command and back', async () => {
  pageState.set({ ...BEFORE, commands: new Set(['insertTable', 'insertLink']) });
  openMenus.set({
    doors: { kind: 'doc', dialogs: [] as readonly string[] } as MenuDoors,
    canEdit: true,
    deps: { act() {}, setup() {}, openTools() {} },
  });
  await page.viewport(683, 340);
  await render(<BarMenus isFolded scope={() => []} />);
  (page.getByTestId('bar-menu-all').element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}');
  // Without "exact", a row whose name merely contains the word would match too.
  const insert = page.getByRole('menuitem', { name: 'Insert', exact: true });
  await expect.element(insert).toBeVisible();
  // Insert needn't be the first row, so the arrow is pressed until it has the focus.
  while (document.activeElement !== insert.element()) await userEvent.keyboard('{ArrowDown}');
  await userEvent.keyboard('{Enter}');
  // Enter removes the row that had the focus. The keyboard must land on a row of the new list, or
  // the next arrow would reach nothing.
  await expect.element(page.getByTestId('bar-menu').getByRole('menuitem').first()).toHaveFocus();
  await expect.element(insert).not.toBeInTheDocument();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(insert).toBeVisible();
  await expect.element(page.getByTestId('bar-menu').getByRole('menuitem').first()).toHaveFocus();
});

test('menus that gave way to a button in the bar come back when it has gone', async () => {
  pageState.set({ ...BEFORE, commands: new Set(['insertTable', 'insertLink']) });
  openMenus.set({
    doors: { kind: 'doc', dialogs: [] as readonly string[] } as MenuDoors,
    canEdit: true,
    deps: { act() {}, setup() {}, openTools() {} },
  });
  await page.viewport(1000, 400);
  // The child doesn't shrink, so its width decides how much room is left for the menus in a window
  // of 1000 pixels.
  const bar = (width: number) => (
    <>
      <style>{'.eb-header, .eb-tools { display: flex; justify-content: space-between; height: 50px; }'}</style>
      <EditorBar crumbs="The place" scope={() => []}>
        <span style={{ flex: 'none', width }} />
      </EditorBar>
    </>
  );
  const shown = await render(bar(100));
  const insert = page.getByTestId('bar-menu-insert');
  await expect.element(insert).toBeVisible();
  // Rendering again keeps the same mounted bar, which has to notice both the loss of room and its
  // return: 850 pixels fold the menus, 100 bring them back.
  await shown.rerender(bar(850));
  await expect.element(page.getByTestId('bar-menu-all')).toBeVisible();
  await shown.rerender(bar(100));
  await expect.element(insert).toBeVisible();
});

/**
 * The smallest bar that can fold: each tier drops one tool of 100 pixels, so tiers 0, 1 and 2 need
 * 300, 200 and 100 pixels.
 */
function Bar(): ReactNode {
  const row = useRef<HTMLDivElement>(null);
  const tier = useTier(row, 'three tools', 2);
  return (
    <div ref={row} data-testid="row" data-tier={tier} style={{ display: 'flex' }}>
      {[0, 1, 2].slice(tier).map((tool) => (
        <span key={tool} style={{ flex: 'none', width: 100 }} />
      ))}
    </div>
  );
}

test('a bar that gets narrower hides as much as it must at once', async () => {
  const shown = await render(<Bar />);
  shown.container.style.width = '320px';
  const row = page.getByTestId('row');
  await expect.element(row).toHaveAttribute('data-tier', '0');
  // The width that it had when it was measured first is forgotten.
  await new Promise((done) => setTimeout(done, 50));
  // 210 pixels hold two tools but not three, so tier 1 is right; 320 hold all three again.
  shown.container.style.width = '210px';
  await expect.element(row).toHaveAttribute('data-tier', '1');
  shown.container.style.width = '320px';
  await expect.element(row).toHaveAttribute('data-tier', '0');
});
