// What an edit has written into the cells of a sheet counts as if a person had typed it there. A formatted amount has its number beside
// it: with the old one, the cell would show the old amount again.

import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { looksLikeFormula } from '#shared/sheets/formula/formula-text.ts';
import { numberWithComma, parseNumericText, withoutCurrency } from '#shared/sheets/formula/numeric-text.ts';
import { writtenMoment } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { Element } from '../source/page-tree.ts';
import { PatchableHtml } from '../source/patchable-html.ts';
import { elementChildren, tableRows } from './tree-grid.ts';

export function takeNewCellTexts(before: string, after: string): string {
  if (before === after || !after.includes(GRID_ATTRS.grid)) return after;
  const [earlier, page] = [new PatchableHtml(before), new PatchableHtml(after)];
  const known = new Map(cellsOf(earlier).map(([key, cell]) => [key, held(earlier, cell)]));
  for (const [key, cell] of cellsOf(page)) {
    const was = known.get(key);
    const { text, number } = held(page, cell);
    if (text === was?.text || page.attr(cell, GRID_ATTRS.formula) !== null) continue;
    if (looksLikeFormula(text)) page.setAttr(cell, GRID_ATTRS.formula, text);
    // The edit may have brought the new number, too.
    if (number === null || number !== was?.number) continue;
    const typed = looksLikeFormula(text) ? null : numberIn(text, was.text, Number(number));
    if (typed === null) page.removeAttr(cell, GRID_ATTRS.value);
    else page.setAttr(cell, GRID_ATTRS.value, String(typed));
  }
  return page.serialize();
}

function held(page: PatchableHtml, cell: Element): { text: string; number: string | null } {
  return { text: page.text(cell).trim(), number: page.attr(cell, GRID_ATTRS.value) };
}

/** By their ids, or else by their places. */
function cellsOf(page: PatchableHtml): [key: string, cell: Element][] {
  return page.all(`table[${GRID_ATTRS.grid}]`).flatMap((table, at) =>
    tableRows(table).flatMap((row, r) =>
      elementChildren(row)
        .filter(({ name }) => name === 'td' || name === 'th')
        .map((cell, c): [string, Element] => [page.attr(cell, ELEMENT_ID_ATTR) ?? `${at} ${r} ${c}`, cell]),
    ),
  );
}

/** Written as the old text was, which stood there for that number. */
function numberIn(text: string, old: string, number: number): number | null {
  const typed = withoutCurrency(text);
  const [withCommas, withPoints] = [numberWithComma(typed), parseNumericText(typed)];
  // A translation writes it as the other language does.
  if (withCommas === number || withPoints === number) return number;
  const amount = (numberWithComma(old) === number ? withCommas : null) ?? withPoints;
  if (amount === null) return writtenMoment(text, [[old, String(number)]]);
  return old.endsWith('%') && !text.endsWith('%') ? amount / 100 : amount;
}
