/**
 * What the rail beside a document does to its tabs. Every change is one undo step, and the shell hears each part of it.
 * A tab takes its sub-tabs along. The last tab of a document stays.
 */

import {
  DEEPEST_TAB_LEVEL,
  endOfFamily,
  type NewTab,
  TAB_LEVEL_ATTR,
  type TabOperations,
  tabLevels,
} from '#shared/documents/document-tabs.ts';
import { authoredParent } from '#shared/page/dom/authored-tree.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { placeOf, putIn, takeOut, write } from '../canvas/container-steps.ts';
import {
  containersOf,
  deckStage,
  ON_STAGE_ATTR,
  refreshDeckShell,
  resolveDeckShell,
} from '../canvas/deck-shell.ts';
import { onHostMessage } from '../core/frame/host-link.ts';
import { prefersReducedMotion } from '../core/frame/reduced-motion.ts';
import { __asInternal } from '../core/frame/runtime-chrome.ts';
import { sendDeckState } from '../core/frame/shell-settings.ts';
import { layers } from '../core/history/layers.ts';
import { blockedByReadOnly } from '../core/locks/read-only.ts';
import { commitMultiEdit } from '../core/multi-selection/multi-edit.ts';
import { documents } from '../core/neighbours/documents.ts';
import { sheets } from '../core/neighbours/sheets.ts';
import { textEditing } from '../core/neighbours/text-editing.ts';
import { outdentPlan } from './outline-moves.ts';
import { reportReadingSoon } from './reading-report.ts';

export function installTabOperations(): void {
  onHostMessage('rail:op', ({ rail, kind, index: shown, id, value }) => {
    // The kind comes out of a message: `hasOwn` accepts the table's own keys, not an inherited
    // name such as "toString".
    if (rail !== 'tabs' || !Object.hasOwn(OPERATIONS, kind)) return;
    const tabs = documentTabs();
    const index = placeOf(tabs, shown, id);
    // For `add` the index is a gap between tabs, so it may lie one past the last: with two tabs, 2
    // appends. The other kinds need a tab that exists.
    if (!tabs[index] && !(kind === 'add' && index === tabs.length)) return;
    const isChange = kind !== 'goto' && kind !== 'focus-writing';
    if (isChange && blockedByReadOnly()) return;
    // What is being typed belongs to the step before this one.
    if (isChange) textEditing.stopTextEditing();
    // The compiler can't tie the kind to its value here, hence the cast. Nothing has checked the
    // value at run time, so an operation has to cope with what it gets, as `rename` and `move` do.
    OPERATIONS[kind as keyof TabOperations](tabs, index, value as never);
    if (isChange) documents.armDocumentWritingSurface();
    // A new sheet gets its letters and numbers, and the cell in hand is one of the sheet that is shown.
    if (!tabs[0]?.hasAttribute('data-lx-sheet-tab')) return;
    layers.repairSheets();
    // Whoever has named a new sheet writes in it already.
    if (document.hasFocus()) sheets.typeOnInCell();
    // While it was hidden, nobody could measure its columns.
    if (kind === 'goto') sheets.autoFitSheetColumns(false);
  });
  // What a collaborator wrote may be other tabs and headings: the rail looks again.
  onHostMessage('set-content', () => queueMicrotask(() => sendDeckState(resolveDeckShell())));
}

/**
 * A kind added to `TabOperations` does not compile until it has its entry in the table.
 */
type Operations = {
  [K in keyof TabOperations]: (tabs: HTMLElement[], index: number, value: TabOperations[K]) => void;
};

const OPERATIONS: Operations = {
  goto(tabs, index, heading) {
    // The tab is shown first, since a heading in a hidden tab has no place to scroll to.
    showTab(tabs[index]!);
    if (heading) goToHeading(tabs[index]!, heading);
  },
  add(tabs, index, tab) {
    insert(tabs, index, tabs[0]!.hasAttribute('data-lx-sheet-tab') ? newSheet(tab) : newTab(tab, 0));
  },
  subtab(tabs, index, tab) {
    const levels = levelsOf(tabs);
    const level = Math.min(levels[index]! + 1, DEEPEST_TAB_LEVEL);
    // The new tab goes behind all that already lies below its parent: in "A -B --C D", a sub-tab
    // of A lands at 3 with level 1. Below a tab of the deepest level it becomes a neighbour of
    // that tab instead.
    insert(tabs, endOfFamily(levels, index), newTab(tab, level));
  },
  rename(tabs, index, title) {
    const tab = tabs[index]!;
    const name = String(title ?? '').trim();
    if (name) write(tab, titleAttributeOf(tab), name, 'Rename tab');
  },
  delete(tabs, index) {
    const family = tabs.slice(index, endOfFamily(levelsOf(tabs), index));
    if (family.length === tabs.length) return;
    // Read before the tabs are taken out, like the parent below, because both are asked of the
    // tabs themselves.
    const wasShown = family.some(isOnStage);
    const around = authoredParent(family[0]!)!;
    commitMultiEdit(family.map(takeOut), 'Delete tab', [around], []);
    const left = documentTabs();
    // The index now means the tab that followed the family. If the last of three was deleted, it
    // is 2 with two tabs left, and `Math.min` gives 1, the new last one.
    if (wasShown) showTab(left[Math.min(index, left.length - 1)]!);
    else refreshDeckShell();
  },
  move(tabs, index, to) {
    const end = endOfFamily(levelsOf(tabs), index);
    // Gaps from the family's own start to its end would leave it where it is, so they make no
    // step.
    if (!Number.isInteger(to) || to < 0 || to > tabs.length || (to >= index && to <= end)) return;
    // `to` counts the gaps with the family still in place, `relocate` without it. In "A -B C D",
    // moving A to 3 gives 3 - 2 = 1, behind C.
    relocate(tabs, tabs.slice(index, end), to > index ? to - (end - index) : to);
  },
  outdent(tabs, index) {
    const now = levelsOf(tabs);
    if (!now[index]) return;
    // `order` lists the old indices in their new order, and `levels` belongs to the new places.
    // For B in "A -B --C -D E" the place is 2, behind A and D, and B and C get the levels 0 and 1.
    // Level 0 is written as no attribute.
    const { order, levels } = outdentPlan(now, index);
    const place = order.indexOf(index);
    const family = tabs.slice(index, endOfFamily(now, index));
    relocate(tabs, family, place, (tab, at) => {
      const level = levels[place + at]!;
      if (level) tab.setAttribute(TAB_LEVEL_ATTR, String(level));
      else tab.removeAttribute(TAB_LEVEL_ATTR);
    });
  },
  'focus-writing'() {
    documents.armDocumentWritingSurface();
    textEditing.ensureDocumentCaret();
  },
};

/** Puts a tab with its sub-tabs at a place among the others. `change` is done to each on its way, in the same step. */
function relocate(
  tabs: readonly HTMLElement[],
  family: readonly HTMLElement[],
  to: number,
  change?: (tab: HTMLElement, index: number) => void,
): void {
  const shown = tabs.find(isOnStage);
  const steps = family.map(takeOut);
  for (const [index, tab] of family.entries()) change?.(tab, index);
  const others = tabs.filter((tab) => !family.includes(tab));
  let place = to;
  // `others` is kept in step with the page, so each tab goes right behind the one before: A and B
  // put into C, D at 1 give C, A, D and then C, A, B, D.
  for (const tab of family) {
    steps.push(putIn(others, place, tab));
    others.splice(place++, 0, tab);
  }
  commitMultiEdit(steps, 'Move tab', [authoredParent(family[0]!)!], []);
  // The tab that was on stage stays there, even when a different one was moved.
  showTab(shown ?? family[0]!);
}

function documentTabs(): HTMLElement[] {
  const shell = resolveDeckShell();
  // Without a shell that has tabs the list is empty.
  return shell?.shell.navigator === 'tabs' ? containersOf(shell) : [];
}

function levelsOf(tabs: readonly HTMLElement[]): number[] {
  return tabLevels(tabs.map((tab) => tab.getAttribute(TAB_LEVEL_ATTR)));
}

function isOnStage(tab: Element): boolean {
  return tab.hasAttribute(ON_STAGE_ATTR);
}

function titleAttributeOf(tab: Element): string {
  return tab.hasAttribute('data-lx-sheet-tab') ? 'data-lx-sheet-tab-title' : 'data-lx-doc-tab-title';
}

/** Puts the tab on stage, from its top. */
export function showTab(tab: HTMLElement): void {
  const shell = resolveDeckShell();
  if (!shell) return;
  // A tab that is on stage already keeps its scroll position. The shell is refreshed either way,
  // as the tabs around it may have changed.
  if (!isOnStage(tab)) {
    textEditing.stopTextEditing();
    deckStage(shell, containersOf(shell).indexOf(tab));
    scrollTo({ top: 0, behavior: 'instant' });
  }
  refreshDeckShell();
  reportReadingSoon();
}

function goToHeading(tab: HTMLElement, id: string): void {
  // The fallback looks inside this tab for the id or the element id, and finding none does
  // nothing. The id is escaped because it goes into a selector.
  if (documents.docGoToAnchor(id)) return;
  const heading = tab.querySelector(`[id="${CSS.escape(id)}"], ${selectorForElementId(id)}`);
  const behavior = prefersReducedMotion() ? 'auto' : 'smooth';
  __asInternal(() => heading?.scrollIntoView({ block: 'start', behavior }));
}

function newTab({ title, hint }: NewTab, level: number): HTMLElement {
  const tab = document.createElement('section');
  tab.setAttribute('data-lx-doc-tab', '');
  tab.setAttribute('data-lx-doc-tab-title', title);
  if (level) tab.setAttribute(TAB_LEVEL_ATTR, String(level));
  const line = document.createElement('p');
  if (hint) line.setAttribute('data-lx-placeholder', hint);
  // The break gives the empty paragraph a line in which a caret can stand.
  line.append(document.createElement('br'));
  tab.append(line);
  return tab;
}

const SHEET_COLUMNS = 6;
const SHEET_ROWS = 12;

function newSheet({ title }: NewTab): HTMLElement {
  const row = (cell: string) => `<tr>${`<${cell}></${cell}>`.repeat(SHEET_COLUMNS)}</tr>`;
  const place = document.createElement('template');
  // The first row has header cells and counts among the twelve, so eleven rows of plain cells
  // follow.
  place.innerHTML = sheetTabHtml(title, row('th') + row('td').repeat(SHEET_ROWS - 1));
  return place.content.firstElementChild as HTMLElement;
}

function insert(tabs: readonly HTMLElement[], index: number, tab: HTMLElement): void {
  // The tab must be put in before its parent can be asked for.
  const step = putIn(tabs, index, tab);
  commitMultiEdit([step], 'Add tab', [authoredParent(tab)!], []);
  showTab(tab);
}
