/**
 * What a sheet works out by itself, the results of its formulas and the drawings of its charts, changes with each figure that others write.
 * That is no change of theirs which a step would have to leave alone: it is worked out anew after each step.
 */
import { SHEET_CHART_ATTR } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '#shared/sheets/grid-attrs.ts';

/** One side of a step, with the results and drawings that stand there `now`. */
export function withResultsOf(now: string, html: string): string {
  if (now.startsWith('<figure') && CHART.test(now)) {
    const drawing = DRAWING.exec(now)?.[0];
    return drawing ? html.replace(DRAWING, () => drawing) : html;
  }
  if (!now.includes(FORMULA)) return html;
  const there = new Map(
    Array.from(now.matchAll(CELL), ([, tag, result]) => [idIn(tag!), { tag: tag!, result: result! }]),
  );
  return html.replace(CELL, (cell, tag: string) => {
    const id = idIn(tag);
    const is = id && there.get(id);
    if (!is) return cell;
    const formula = OWN_FORMULA.exec(tag)![0];
    const isSame = withoutResult(tag) === withoutResult(is.tag);
    return (isSame ? is.tag.replace(OWN_FORMULA, () => formula) : tag) + is.result;
  });
}

function idIn(tag: string): string | undefined {
  return ID.exec(tag)?.[1];
}

function withoutResult(tag: string): string {
  return tag.replace(OWN_FORMULA, '').replace(RESULT, '');
}

const CHART = new RegExp(`^<[^<>]* ${SHEET_CHART_ATTR}[ =>]`);
const DRAWING = /<svg\b.*<\/svg>/s;

const FORMULA = ` ${GRID_ATTRS.formula}="`;
/** With a formula: its tag, and what it shows. */
const CELL = new RegExp(
  `(<t[dh]\\b(?:[^<>"]|"[^"]*")*?${FORMULA}[^"]*"(?:[^<>"]|"[^"]*")*>)(.*?)(?=</t[dh]>)`,
  'gis',
);
const OWN_FORMULA = new RegExp(`${FORMULA}[^"]*"`);
const RESULT = new RegExp(` (?:${GRID_ATTRS.value}|${GRID_ATTRS.error}|${GRID_NUM_ATTR})="[^"]*"`, 'g');
const ID = new RegExp(` ${ELEMENT_ID_ATTR}="([^"]*)"`);
