/** Where a condition names a day that may be two, as 1/2/2026 is, and nothing in the sheet says which, whoever has written it is asked. */
import { bothDaysOf } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { previewFormula } from './ranges.ts';

/** `cell` has a formula that can't be worked out. There are other reasons for that, of which nothing is said. */
export function askWhichDay(table: HTMLTableElement, cell: HTMLTableCellElement): void {
  const formula = cell.getAttribute(GRID_ATTRS.formula) ?? '';
  let asked: { day: string; one: string; other: string } | null = null;
  const sure = formula.replace(IN_CONDITION, (day) => {
    const [one, other] = bothDaysOf(day) ?? [];
    if (!one || !other) return day;
    asked ??= { day, one, other };
    return one;
  });
  if (asked && previewFormula(table, cell, sure) !== '#VALUE!')
    showToast(tr('toolDialogs.grid.whichDay', asked));
}

const IN_CONDITION = /(?<="[<>=\s]*)\d{1,2}[/-]\d{1,2}[/-]\d{2,4}(?=\s*")/g;
