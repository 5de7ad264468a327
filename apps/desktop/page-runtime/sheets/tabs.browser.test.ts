/*
 * Checks where typed text, undo and redo land when a sheet has several tabs. The tests send tab
 * operations as rail messages, type on without a second click, and then compare the first cell of
 * each tab and the place of the tab on stage. The page is built anew before each test, so no test
 * leans on the texts of another.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { refreshDeckShell, resolveDeckShell, stagePartOf } from '../canvas/deck-shell.ts';
import { performRedo, performUndo } from '../core/history/undo-history.ts';
import { provideCanvas } from '../core/neighbours/canvas.ts';
import { sheets } from '../core/neighbours/sheets.ts';
import { installTabOperations } from '../documents/tab-operations.ts';
import { type OpenedSheet, openSheet } from './opened-sheet.ts';

openSheet([]);
installTabOperations();
provideCanvas({ refreshDeckShell, resolveDeckShell, stagePartOf });

/** The first tab holds "a", the second one "b"; the first is shown. */
let sheet: OpenedSheet;
beforeEach(() => {
  sheet = openSheet([['a'], ['']]);
  sheet
    .table()
    .parentElement!.insertAdjacentHTML(
      'afterend',
      '<section data-lx-sheet-tab data-lx-sheet-tab-title="B"><table data-lx-grid="" data-lumivex-ele-id="second"><tbody><tr><td>b</td></tr><tr><td></td></tr></tbody></table></section>',
    );
  // The second tab came in as bare markup, so the shell, the spare rows and the heads are brought
  // up to date before a test uses it.
  refreshDeckShell();
  sheets.padSheetRows();
  sheets.paintSheetHeads();
});

const tabs = () => [...document.querySelectorAll<HTMLElement>('[data-lx-sheet-tab]')];
/**
 * Counted from 0, and -1 when no tab is on stage.
 */
const shown = () => tabs().findIndex((tab) => tab.hasAttribute('data-lxp-on-stage'));
const texts = () => tabs().map((tab) => tab.querySelector('td:not([data-lxp-head])')!.textContent);
const act = (kind: string, index: number, value?: unknown) =>
  sheet.hear('rail:op', { rail: 'tabs', kind, index, value });

test('after a tab was deleted, and after it has come back, one types in the tab that is shown', async () => {
  await userEvent.click(sheet.cell('A1'));
  act('delete', 0);
  // Nothing is clicked after the deletion, so "x" arrives only if the typing place has moved to
  // the remaining tab.
  await userEvent.keyboard('x{Enter}');
  expect(texts()).toEqual(['x']);
  // The first undo takes back the typing, the second one the deletion.
  performUndo();
  performUndo();
  expect([texts(), shown()]).toEqual([['a', 'b'], 0]);
  await userEvent.keyboard('y{Enter}');
  expect(texts()).toEqual(['y', 'b']);
});

test('after a new tab is taken back, one types in the one that is shown then', async () => {
  await userEvent.click(sheet.cell('A1'));
  act('add', 2, { title: 'C' });
  expect(shown()).toBe(2);
  performUndo();
  await userEvent.keyboard('z{Enter}');
  expect(texts()[shown()]).toBe('z');
});

test('what is taken back and made again in another tab is seen', async () => {
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('x{Enter}');
  act('goto', 1);
  await userEvent.keyboard('w{Enter}');
  expect(texts()).toEqual(['x', 'w']);
  // Turning to a tab is no undo step of its own: two undos take back "w" and then "x", and the
  // second also brings the first tab on stage.
  performUndo();
  expect(shown()).toBe(1);
  performUndo();
  expect([texts(), shown()]).toEqual([['a', 'b'], 0]);
  performRedo();
  performRedo();
  expect([texts(), shown()]).toEqual([['x', 'w'], 1]);
  performUndo();
  performUndo();
  await userEvent.keyboard('v{Enter}');
  expect(texts()).toEqual(['v', 'b']);
});
