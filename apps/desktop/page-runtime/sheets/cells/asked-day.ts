/**
 * Where a formula names a day that may be two, as 1/2/2026 is, or is about such days, and nothing in the sheet says which, whoever has written
 * it is asked.
 */
import { heldText } from '#shared/documents/dom/held-text.ts';
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { bothDaysOf, dayOrderAmong, type ShownCell } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { gridLocaleOf } from './dom-io.ts';
import { previewFormula } from './ranges.ts';
import { addressMapOf } from './table-views.ts';

/** `cell` has a formula that can't be worked out. There are other reasons for that, of which nothing is said. */
export function askWhichDay(table: HTMLTableElement, cell: HTMLTableCellElement): void {
  const formula = cell.getAttribute(GRID_ATTRS.formula) ?? '';
  let asked: AskedDay | null = null;
  const sure = formula.replace(IN_CONDITION, (day) => {
    const [one, other] = bothDaysOf(day) ?? [];
    if (!one || !other) return day;
    asked ??= { day, one, other };
    return one;
  });
  if (!asked) asked = dayAmong(table, formula);
  else if (previewFormula(table, cell, sure) === '#VALUE!') return;
  if (asked) showToast(tr('toolDialogs.grid.whichDay', asked));
}

/** The first such day in what the formula reads. */
function dayAmong(table: HTMLTableElement, formula: string): AskedDay | null {
  if (gridLocaleOf(table).dayOrder) return null;
  const { at } = addressMapOf(table);
  for (const { r0, r1, c0, c1 } of formulaRefRects(formula)) {
    for (let col = c0; col <= c1; col++) {
      const cells = at.slice(r0, r1 + 1).flatMap((slots) => slots[col] ?? []);
      const texts = cells
        .filter((cell) => !cell.hasAttribute(GRID_ATTRS.value))
        .map((cell) => heldText(cell).trim());
      const day = texts.find(bothDaysOf);
      if (day && dayOrderAmong(texts.map((text): ShownCell => [text])) === null) {
        const [one, other] = bothDaysOf(day)!;
        return { day, one, other };
      }
    }
  }
  return null;
}

interface AskedDay extends Record<string, string> {
  day: string;
  one: string;
  other: string;
}

const IN_CONDITION = /(?<="[<>=\s]*)\d{1,2}[/-]\d{1,2}[/-]\d{2,4}(?=\s*")/g;
