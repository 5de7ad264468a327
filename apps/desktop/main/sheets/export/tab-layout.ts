// Where the cells of a tab stand, merged ones included.
import { isCode, parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import { isOfOurTime, showsDayOf } from '#shared/sheets/formula/written-days.ts';
import type { SheetCell, SheetTab } from '../read-sheet-tabs.ts';
import { momentFormat } from './moment-format.ts';

interface Place {
  r: number;
  c: number;
}

export interface TabLayout {
  placed: (Place & { cell: SheetCell })[];
  /** Both ends are included. */
  merges: { s: Place; e: Place }[];
  width: number;
  height: number;
}

export function layout({ rows }: SheetTab): TabLayout {
  const covered = new Set<number>();
  const found: TabLayout = { placed: [], merges: [], width: 0, height: rows.length };
  for (const [r, { cells }] of rows.entries()) {
    let c = 0;
    for (const cell of cells) {
      while (covered.has(r * WIDEST + c)) c++;
      const { colspan, rowspan } = cell;
      found.placed.push({ r, c, cell });
      // Tables of the web may have merged cells that cover each other, and Excel takes such a file for damaged.
      const isFree = Array.from({ length: colspan }, (_, at) => !covered.has(r * WIDEST + c + at)).every(
        Boolean,
      );
      if (isFree && (colspan > 1 || rowspan > 1)) {
        found.merges.push({ s: { r, c }, e: { r: r + rowspan - 1, c: c + colspan - 1 } });
        for (let row = r + 1; row < Math.min(rows.length, r + rowspan); row++) {
          for (let col = c; col < c + colspan; col++) covered.add(row * WIDEST + col);
        }
      }
      c += colspan;
      found.width = Math.max(found.width, c);
    }
  }
  return found;
}

/** The number that a cell holds; none for texts, also for those made of digits, such as "007" and "+49 30 1234". */
export function numberOf({ text, raw, format }: SheetCell): number | undefined {
  // 01.02.2026 begins as a code does, too, but has its number beside it.
  if (format?.kind === 'text' || (raw === undefined && isCode(text))) return undefined;
  const number = parseNumericText(raw ?? text);
  return number !== null && Number.isFinite(number) ? number : undefined;
}

/** The workbook format of a number that a cell without a format shows as a date or time; null for all others. */
export function momentOf({ text, raw, format }: SheetCell): string | null {
  if (format || raw === undefined) return null;
  const number = parseNumericText(raw);
  if (number === null) return null;
  // Of a day, "20.03" and "2026" are parts.
  const isDay = parseNumericText(text) === null || (isOfOurTime(number) && showsDayOf(text, number));
  return isDay ? momentFormat(text, number) : null;
}

const WIDEST = 2 ** 20;
