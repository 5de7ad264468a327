/** Keeps the charts of a sheet on their cells while rows and columns of its grid come and go. */
import { chartAfterEdit } from '#shared/charts/sheet/follow-lines.ts';
import { sheetChartAttrs } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { buildElementReplaceOp } from '../core/identity/element-operations.ts';
import type { GridFollowers } from '../sheets/edits/grid-followers.ts';
import { SHEET_CHART, specOf } from './sheet-figure.ts';

/** The charts that have followed, with their markup of before. */
const followed = new Map<Element, string>();

export const chartsFollowGrid: GridFollowers = {
  follow(table, edit) {
    for (const figure of chartsOver(table)) {
      const spec = specOf(figure);
      if (!spec) continue;
      const before = figure.outerHTML;
      for (const [name, value] of sheetChartAttrs(chartAfterEdit(spec, edit))) figure.setAttribute(name, value);
      if (figure.outerHTML !== before && !followed.has(figure)) followed.set(figure, before);
    }
  },
  takeSteps(table) {
    return chartsOver(table).flatMap((figure) => {
      const before = followed.get(figure);
      followed.delete(figure);
      return before === undefined ? [] : [buildElementReplaceOp(figure, before, 'Chart')];
    });
  },
};

function chartsOver(table: HTMLTableElement): Element[] {
  const tab = table.matches('[data-lx-sheet-tab] > table') ? table.parentElement! : null;
  return tab ? [...tab.querySelectorAll(`:scope > ${SHEET_CHART}`)] : [];
}
