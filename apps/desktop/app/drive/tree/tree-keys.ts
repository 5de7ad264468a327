// The keys of a tree, as every file manager has them.
import type { TreeRow } from './rules/tree-rows.ts';

/** A row's place to go to, or what to do with the row under the cursor. */
export type TreeKeyAnswer = number | 'toggle' | 'choose' | 'rename' | 'delete' | 'menu';

type Key = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>;

const PAGE_ROWS = 12;

/** Null for a key that is not the tree's. */
export function treeKey(
  event: Key,
  rows: readonly TreeRow[],
  at: number,
  isMirrored = false,
): TreeKeyAnswer | null {
  // An empty list has its cursor at -1, where there is no row, so each key then gets null. Ctrl
  // and Alt combinations are left to the system.
  const row = rows[at];
  if (!row || event.ctrlKey || event.altKey) return null;
  if (event.metaKey) return event.key === 'Backspace' ? 'delete' : null;
  const goTo = (place: number): number => Math.max(0, Math.min(place, rows.length - 1));
  switch (event.key) {
    case 'ArrowDown':
      return goTo(at + 1);
    case 'ArrowUp':
      return goTo(at - 1);
    case 'PageDown':
      return goTo(at + PAGE_ROWS);
    case 'PageUp':
      return goTo(at - PAGE_ROWS);
    case 'Home':
      return 0;
    case 'End':
      return rows.length - 1;
    case isMirrored ? 'ArrowLeft' : 'ArrowRight':
      if (!row.file && !row.isExpanded) return 'toggle';
      // A missing next row counts as depth 0. A folder at depth 1 followed by a row at depth 2
      // gives at + 1. If it has no child row, the answer is its own place.
      return (rows[at + 1]?.depth ?? 0) > row.depth ? at + 1 : at;
    case isMirrored ? 'ArrowRight' : 'ArrowLeft':
      if (row.isExpanded) return 'toggle';
      // The parent is the nearest shallower row above. With depths 0, 1, 2, 2 and the cursor at 3,
      // the answer is 1.
      return row.depth === 0 ? at : rows.findLastIndex(({ depth }, place) => place < at && depth < row.depth);
    case 'Enter':
    case ' ':
      return 'choose';
    case 'F2':
      return 'rename';
    case 'Delete':
      return 'delete';
    case 'ContextMenu':
      return 'menu';
    case 'F10':
      return event.shiftKey ? 'menu' : null;
    default:
      return event.key.length === 1 ? nextBeginningWith(event.key, rows, at) : null;
  }
}

function nextBeginningWith(letter: string, rows: readonly TreeRow[], at: number): number | null {
  // The search starts after the cursor and ends on the cursor's own row. With five rows and the
  // cursor at 3 it tries 4, 0, 1, 2, 3.
  for (let step = 1; step <= rows.length; step++) {
    const place = (at + step) % rows.length;
    const { label, name } = rows[place]!.entry;
    if ((label ?? name)[0]?.toLowerCase() === letter.toLowerCase()) return place;
  }
  return null;
}
