/*
 * Sends the rail's messages to a page with tabs and reads the outcome from the tabs' attributes.
 * One short notation serves both ways: `openTabs` builds a document from it and `shownTabs` writes
 * the page back in it, so a row of the table can be compared as text. Rows that change something
 * are also undone and redone. Two more tests cover how levels are counted, and typing after an
 * undo that leads back to another tab.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { endOfFamily, tabLevels } from '#shared/documents/document-tabs.ts';
import { refreshDeckShell, resolveDeckShell, stagePartOf } from '../canvas/deck-shell.ts';
import { performUndo, undoManager } from '../core/history/undo-history.ts';
import { provideCanvas } from '../core/neighbours/canvas.ts';
import { documents } from '../core/neighbours/documents.ts';
import { openPage, type WrittenPage } from '../editing/written-page.ts';
import { installTabOperations } from './tab-operations.ts';

beforeAll(() => {
  openPage('');
  installTabOperations();
});

/** "A -B --C D" opens a document with these tabs, B below A and C below B; the first one is on stage. */
function openTabs(outline: string): WrittenPage {
  const page = openPage('');
  page.tab.parentElement!.innerHTML = outline
    .split(' ')
    .map((word) => {
      // Counts the dashes in front: "--C" has its last one at 1, which gives level 2, and "A" has
      // none, which gives -1 + 1 = 0. A name can therefore hold no dash itself.
      const level = word.lastIndexOf('-') + 1;
      const name = word.slice(level);
      const depth = level ? ` data-lx-doc-tab-level="${level}"` : '';
      return `<section data-lx-doc-tab data-lx-doc-tab-title="${name}"${depth} data-lumivex-ele-id="t${name}"><p data-lumivex-ele-id="p${name}">${name}</p></section>`;
    })
    .join('\n');
  refreshDeckShell();
  // Messages from the setup are dropped, so that an `operation` found later comes from the step
  // under test.
  page.posted.length = 0;
  return page;
}

/** The same notation, with "*" behind the tab on stage. */
function shownTabs(): string {
  const tabs = [...document.querySelectorAll('[data-lx-doc-tab]')];
  return tabs
    .map((tab) => {
      const dashes = '-'.repeat(Number(tab.getAttribute('data-lx-doc-tab-level') ?? 0));
      const star = tab.hasAttribute('data-lxp-on-stage') ? '*' : '';
      return dashes + tab.getAttribute('data-lx-doc-tab-title') + star;
    })
    .join(' ');
}

const NEW = { title: 'N', hint: 'Start writing' };

// A row holds the tabs before, the operation, its index, its value and the tabs after. The index
// counts sub-tabs as well: in "A -B --C D", D is 3.
test.each([
  ['A B', 'goto', 1, undefined, 'A B*'],
  ['A B', 'add', 2, NEW, 'A B N*'],
  ['A -B C', 'add', 2, NEW, 'A -B N* C'],
  ['A -B --C D', 'subtab', 0, NEW, 'A -B --C -N* D'],
  ['A -B --C', 'subtab', 2, NEW, 'A -B --C --N*'],
  ['A B', 'rename', 1, ' Notes ', 'A* Notes'],
  ['A B', 'rename', 1, '  ', 'A* B'],
  ['A -B --C D', 'delete', 0, undefined, 'D*'],
  ['A B C', 'delete', 1, undefined, 'A* C'],
  ['A -B', 'delete', 0, undefined, 'A* -B'],
  ['A -B C D', 'move', 0, 3, 'C A* -B D'],
  ['A -B C D', 'move', 0, 4, 'C D A* -B'],
  ['A -B C', 'move', 2, 0, 'C A* -B'],
  ['A -B C', 'move', 0, 1, 'A* -B C'],
  ['A -B --C -D E', 'outdent', 1, undefined, 'A* -D B -C E'],
  ['A -B --C', 'outdent', 2, undefined, 'A* -B -C'],
  ['A -B', 'outdent', 0, undefined, 'A* -B'],
  ['A B', 'delete', 7, undefined, 'A* B'],
])('%s: %s %i', (before, kind, index, value, after) => {
  const page = openTabs(before);
  const first = shownTabs();
  page.hear('rail:op', { rail: 'tabs', kind, index, value });
  expect(shownTabs()).toBe(after);
  // Showing a tab is no step to undo, and neither is a request that changes nothing, such as a
  // blank name or deleting the whole document.
  if (kind === 'goto' || after === first) {
    expect(undoManager.undoStack).toHaveLength(0);
    return;
  }
  expect(undoManager.undoStack).toHaveLength(1);
  expect(page.posted.some(({ channel }) => channel === 'operation')).toBe(true);
  undoManager.undo();
  // Order and levels must come back, but not which tab is on stage, so the stars are left out.
  expect(shownTabs().replaceAll('*', '')).toBe(first.replaceAll('*', ''));
  undoManager.redo();
  expect(shownTabs().replaceAll('*', '')).toBe(after.replaceAll('*', ''));
});

test('levels that skip one, and a first tab below nothing, count as people see them', () => {
  // The first tab counts as 0 whatever it says, and a later one lies at most one below its
  // neighbour: "2" after 0 becomes 1, and so does "5". The ends are exclusive, so the family of
  // tab 0 is 0 and 1, and its end is 2.
  const levels = tabLevels(['1', '2', null, '5', 'x']);
  expect(levels).toEqual([0, 1, 0, 1, 0]);
  expect([endOfFamily(levels, 0), endOfFamily(levels, 2), endOfFamily(levels, 4)]).toEqual([2, 4, 5]);
});

test('words that are taken back in another tab are seen there, and one types on behind them', async () => {
  const page = openTabs('A B');
  const goTo = (index: number) => page.hear('rail:op', { rail: 'tabs', kind: 'goto', index });
  provideCanvas({ refreshDeckShell, resolveDeckShell, stagePartOf });
  documents.armDocumentWritingSurface();
  getSelection()!.selectAllChildren(document.querySelector('p')!);
  getSelection()!.collapseToEnd();
  await userEvent.keyboard('x');
  // The "x" was typed in A, and B is on stage when it is undone. The undo has to show A again and
  // leave the caret there, or the "y" would not land behind "A".
  goTo(1);
  performUndo();
  expect(shownTabs()).toBe('A* B');
  await userEvent.keyboard('y');
  expect([...document.querySelectorAll('p')].map((line) => line.textContent)).toEqual(['Ay', 'B']);
});
