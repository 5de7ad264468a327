// The arrow keys in a menu that has the keyboard.
import type { KeyboardEvent } from 'react';

const ROWS = '[role^="menuitem"]:not(:disabled)';

/** Answers whether the key was one of them, and pressed on a row: a field in the menu keeps its own. */
export function moveInRows(event: KeyboardEvent): boolean {
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>(ROWS)];
  const at = rows.indexOf(event.target as HTMLElement);
  const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }[event.key];
  if (next === undefined || at < 0) return false;
  event.preventDefault();
  event.stopPropagation();
  rows.at(next % rows.length)!.focus();
  return true;
}

export function firstRow(menu: Element): HTMLElement | null {
  return menu.querySelector<HTMLElement>(ROWS);
}
