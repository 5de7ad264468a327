import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { MenuDoors } from '../../editor/menus/document-menus.ts';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import { BarMenus } from './bar-menus.tsx';

const BEFORE = pageState.get();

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
  const rows = () => page.getByTestId('bar-menu').getByRole('menuitem').elements();
  await expect.poll(() => rows().length).toBeGreaterThan(1);
  const before = rows().map(({ textContent }) => textContent);
  commands('insertTable', 'insertLink', 'insertFootnote');
  await expect.element(page.getByTestId('menu-insert.picture')).toBeDisabled();
  expect(rows().map(({ textContent }) => textContent)).toEqual(before);
  await page.getByTestId('bar-menu-insert').click();
  await page.getByTestId('bar-menu-insert').click();
  await expect.element(page.getByTestId('menu-insert.link')).toBeEnabled();
});
