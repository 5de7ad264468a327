/**
 * Which cells the formulas of a live table read. It is worked out for the first edit and kept until a formula is written
 * anew or the table's shape changes: the formulas of a long sheet are not read again for each figure.
 */
import type { CellAddress } from '#shared/sheets/formula/values.ts';
import type { ReaderIndex } from '#shared/sheets/grid/dependents.ts';
import { readersIn } from '#shared/sheets/grid/recalculation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { gridSourceOf } from './dom-io.ts';
import { addressMapOf } from './table-views.ts';

export function formulaReadersOf(table: HTMLTableElement): ReaderIndex {
  const map = addressMapOf(table);
  const known = kept.get(table);
  if (known && known.map === map && !known.observer.takeRecords().length && !known.isOld) return known.readers;
  known?.observer.disconnect();
  const formulas: CellAddress[] = [];
  for (const cell of table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`)) {
    const place = map.anchor.get(cell);
    if (place) formulas.push(place);
  }
  const entry: Kept = {
    map,
    readers: readersIn(gridSourceOf(table), formulas),
    isOld: false,
    observer: new MutationObserver(() => {
      entry.isOld = true;
    }),
  };
  entry.observer.observe(table, { subtree: true, attributeFilter: [GRID_ATTRS.formula] });
  kept.set(table, entry);
  return entry.readers;
}

interface Kept {
  /** The places of the cells when the formulas were read. */
  map: object;
  readers: ReaderIndex;
  isOld: boolean;
  observer: MutationObserver;
}

const kept = new WeakMap<HTMLTableElement, Kept>();
