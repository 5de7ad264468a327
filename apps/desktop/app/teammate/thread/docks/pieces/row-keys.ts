// The keys with which a list of files is gone through.
import type { KeyboardEvent } from 'react';

/** The element that holds the rows of one list carries this. */
export const OPTIONS = 'data-options';

/** Space and Enter pick the row, the arrows lead to its neighbours, round from the last to the first. */
export function onRowKey(event: KeyboardEvent<HTMLElement>, pick: () => void): void {
  const { key, currentTarget: row } = event;
  if (key === ' ' || key === 'Enter') {
    event.preventDefault();
    pick();
  } else if (key === 'ArrowDown' || key === 'ArrowUp') {
    event.preventDefault();
    const list = row.closest(`[${OPTIONS}]`)!;
    const rows = [...list.querySelectorAll<HTMLElement>('[role="radio"], [role="checkbox"]')];
    const next = rows.at((rows.indexOf(row) + (key === 'ArrowDown' ? 1 : -1)) % rows.length)!;
    next.focus();
    if (next !== row && next.role === 'radio') next.click();
  }
}
