// What each key does in the folder picker. A key without an effect is left to the search field.
import type { DestinationNode, DestinationPlace } from './destinations.ts';

export interface PickerState {
  rows: readonly DestinationNode[];
  /** The place of the marked row. */
  cursor: number;
  /** A text is typed, so the rows are what was found. */
  isSearching: boolean;
  /** The current place lies below the root. */
  canGoBack: boolean;
  place: DestinationPlace;
  /** A folder of the typed name can be made in the current place. */
  canMake: boolean;
  /** Folders open to the left. */
  isMirrored?: boolean;
}

export type PickerStep =
  | { does: 'mark'; cursor: number }
  | { does: 'enter'; folder: DestinationNode }
  | { does: 'pick'; place: DestinationPlace }
  | { does: 'back' | 'make' | 'cancel' };

export function stepForKey(
  { key, metaKey, ctrlKey }: Pick<KeyboardEvent, 'key' | 'metaKey' | 'ctrlKey'>,
  state: PickerState,
): PickerStep | null {
  const { rows, cursor, isSearching, place, isMirrored = false } = state;
  const row = rows[cursor];
  switch (key) {
    case 'ArrowDown':
      return { does: 'mark', cursor: Math.max(0, Math.min(cursor + 1, rows.length - 1)) };
    case 'ArrowUp':
      return { does: 'mark', cursor: Math.max(0, cursor - 1) };
    case isMirrored ? 'ArrowLeft' : 'ArrowRight':
      return row?.children?.length && !isSearching ? { does: 'enter', folder: row } : null;
    case isMirrored ? 'ArrowRight' : 'ArrowLeft':
      return state.canGoBack && !isSearching ? { does: 'back' } : null;
    case 'Escape':
      return { does: 'cancel' };
    case 'Enter':
      if (isSearching && row) return { does: 'pick', place: row.path };
      if (metaKey || ctrlKey) return { does: 'pick', place };
      if (isSearching && state.canMake) return { does: 'make' };
      return row && !isSearching ? { does: 'enter', folder: row } : { does: 'pick', place };
    default:
      return null;
  }
}
