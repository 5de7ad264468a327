// Days and hours that somebody has typed stay texts in a sheet, and count there. In a workbook only numbers do.
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { valueOfCell } from '#shared/sheets/formula/read-value.ts';
import { isInRect } from '#shared/sheets/formula/references.ts';
import { type DayOrder, type GridLocale, WrittenNumber } from '#shared/sheets/formula/values.ts';
import { dayOrderAmong, type ShownCell } from '#shared/sheets/formula/written-days.ts';
import type { SheetCell } from '../read-sheet-tabs.ts';
import { momentFormat } from './moment-format.ts';
import type { TabLayout } from './tab-layout.ts';

/**
 * Reads the number of such a cell, and the format in which it looks as it is written. Null for all others, and for days that are better left texts:
 * those that may be two, and those among amounts that are added up, which a sheet passes over.
 */
export function momentsIn(
  { placed }: TabLayout,
  locale: GridLocale,
): (r: number, c: number, cell: SheetCell) => { number: number; format: string } | null {
  const orders = new Map<number, DayOrder | null>();
  const orderIn = (col: number) => {
    if (!orders.has(col)) {
      const written = placed.filter(({ c, cell }) => c === col && !cell.formula);
      orders.set(col, dayOrderAmong(written.map(({ cell }): ShownCell => [cell.text, cell.raw])));
    }
    return orders.get(col)!;
  };
  const added = placed.flatMap(({ cell }) =>
    Array.from(cell.formula?.matchAll(ADDING) ?? [], ([, cells]) => formulaRefRects(`=${cells}`)).flat(),
  );
  return (r, c, { text, raw, formula, format }) => {
    if (raw !== undefined || formula || format || !/\d\D\d/.test(text)) return null;
    const value = valueOfCell(text, locale, () => orderIn(c));
    if (!(value instanceof WrittenNumber && value.isMoment) || value.other !== undefined) return null;
    if (value.kind === 'day' && added.some((rect) => isInRect(rect, r, c))) return null;
    const shown = momentFormat(text, value.number);
    return shown ? { number: value.number, format: shown } : null;
  };
}

const ADDING = /\b(?:SUM|SUMPRODUCT|SUBTOTAL|AVERAGE|MEDIAN|PRODUCT|STDEVP?|VARP?)\s*\(([^()]*)\)/gi;
