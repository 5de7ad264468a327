// The tabs of a document and what the rail beside it asks of them. A sub-tab stands behind the tab that it belongs to
// and says how deep it lies; nothing in the page stands inside another tab.

/** On a sub-tab: 1 below a tab, 2 below such a sub-tab. */
export const TAB_LEVEL_ATTR = 'data-lx-doc-tab-level';
export const DEEPEST_TAB_LEVEL = 2;

/** What "rail:op" carries for tabs, beside the index of the tab that it is about. */
export interface TabOperations {
  /** Shows the tab; `value` is the id of a heading in it to go to. */
  goto: string | undefined;
  /** A new tab stands at the index. */
  add: NewTab;
  /** A new tab stands behind the last sub-tab of the one at the index. */
  subtab: NewTab;
  rename: string;
  /** Takes the tab away with its sub-tabs. */
  delete: undefined;
  /** The tab and its sub-tabs go before the tab that has this index now; behind the last one for their number. */
  move: number;
  /** The sub-tab and its own stand behind all of the tab that they belonged to, one level up. */
  outdent: undefined;
  /** The keyboard goes back to the text of the tab on stage. */
  'focus-writing': undefined;
}

export interface NewTab {
  title: string;
  /** What the empty first line says. */
  hint: string;
}

/** The levels as they count: no tab lies more than one level below the one before it. */
export function tabLevels(written: readonly (string | null)[]): number[] {
  let above = -1;
  return written.map((text) => {
    const level = Math.trunc(Number(text)) || 0;
    above = Math.min(Math.max(0, level), above + 1, DEEPEST_TAB_LEVEL);
    return above;
  });
}

/** The index behind a tab's last sub-tab. */
export function endOfFamily(levels: readonly number[], index: number): number {
  let end = index + 1;
  while (end < levels.length && levels[end]! > levels[index]!) end++;
  return end;
}
