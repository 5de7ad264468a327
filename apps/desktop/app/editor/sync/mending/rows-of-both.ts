// Two people put rows into a sheet, or take some out, before either knows of the other. Each has changed the totals for their own rows
// alone. Whoever still has a change on its way when they hear of the other's lets them count both.

import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { formulasOfBoth } from '#shared/sheets/formula/formulas-of-both.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import type { SeenByAuthor } from '../recent-changes.ts';
import { type Changes, haveChanged } from './changed-places.ts';

/** Whether the changes have put in or taken away rows, or formulas. */
export function changeFormulas(changes: Changes, what: 'rows' | 'any' = 'any'): boolean {
  return haveChanged(changes, what === 'rows' ? ROW : ROW_OR_FORMULA);
}

/** The marks of the rows that a change has taken away. Null when it has changed no rows and no formulas. */
export function rowsGone(before: string, now: string): string[] | null {
  const edit = computeMinimalEdit(before, now);
  if (!edit) return null;
  const start = Math.max(0, before.lastIndexOf('<', edit.index));
  const end = before.indexOf('>', edit.index + edit.deleteCount) + 1 || before.length;
  const changed = [before.slice(start, end), now.slice(start, end + now.length - before.length)];
  const [old, next] = changed.map((text) => Array.from(text.match(ROWS_AND_FORMULAS) ?? [])) as [
    string[],
    string[],
  ];
  if (String(old) === String(next)) return null;
  const marks = new Set(next.flatMap((row) => row.match(ID_IN_TAG) ?? []));
  return old.flatMap((row) => row.match(ID_IN_TAG) ?? []).filter((mark) => !marks.has(mark));
}

/** Rows that somebody has moved may not have heard of a new column yet: their formulas say already what it will be. */
export function haveSameColumns(text: string, now: string): boolean {
  const [old, next] = [text, now].map(
    (page) => new Map(Array.from(page.matchAll(WHOLE_ROW), ([row, mark]) => [mark!, row.match(CELL)?.length])),
  ) as [Map<string, number>, Map<string, number>];
  const more = Array.from(old).flatMap(([mark, cells]) => (next.has(mark) ? next.get(mark)! - cells : []));
  return new Set(more).size < 2;
}

/** With its mark as the first group. */
export const WHOLE_ROW = new RegExp(`<tr\\b[^<>]*(${ID_IN_TAG.source}).*?</tr>`, 'gis');
const CELL = /<t[dh]\b/gi;

const FORMULA = ` ${GRID_ATTRS.formula}="`;
const ROW = /<tr\b/i;
const ROW_OR_FORMULA = new RegExp(`<tr\\b|${FORMULA}`, 'i');
const ROWS_AND_FORMULAS = new RegExp(`<tr\\b[^<>]*|${FORMULA}[^"]*`, 'gi');

/** What lets the formulas of `now` count the rows of both, from its end to its start. `mine` is what this window had until then. */
export function formulasBeside({ before, after }: SeenByAuthor, mine: string, now: string): TextSplice[] {
  return formulasOfBoth(before, mine, after, now).map((formula) => withAttribute(formula, now));
}

/** As people change it, and with what two have put there at once: it is known by this what this one counts. */
export function withAttribute(formula: TextSplice, now: string): TextSplice {
  const index = formula.index - FORMULA.length;
  const [old] = FORMULAS.exec(now.slice(index))!;
  return { index, deleteCount: old.length, insert: `${FORMULA}${formula.insert}"` };
}

const FORMULAS = new RegExp(`^(?:${FORMULA}[^"]*")+`);
