// The arrow keys in the insert palette: over all its sections, the tiles are one list.

export const PALETTE_TEST_ID = 'toolbar-live-insert-palette';
export const GRID_COLS = 4;

const TILES = '[role="menuitem"]:not(:disabled)';

/** `from` has the keyboard. From the search field, the first tile gets it; above the first row, the search field. */
export function moveFocus(from: Element, step: number, isFromSearch = false): void {
  const sheet = from.closest(`[data-testid="${PALETTE_TEST_ID}"]`);
  const tiles = [...(sheet?.querySelectorAll<HTMLElement>(TILES) ?? [])];
  if (!sheet || !tiles.length) return;
  const next = isFromSearch ? 0 : tiles.indexOf(from as HTMLElement) + step;
  const goal = next < 0 ? sheet.querySelector('input') : (tiles[next] ?? tiles.at(-1));
  goal?.focus();
}
