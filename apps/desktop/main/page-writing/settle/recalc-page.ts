// Works out the sheets of a saved page again, and draws their charts.
import { recalcGridIO } from '#shared/sheets/grid/recalculation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { Element } from '../source/page-tree.ts';
import { PatchableHtml } from '../source/patchable-html.ts';
import { type RedrawnCharts, redrawChartsOf } from './redraw-charts.ts';
import { treeGridIO } from './tree-grid.ts';

export interface PageRecalculation extends Partial<RedrawnCharts> {
  html: string;
  tables: number;
  changedCells: number;
  /** Formulas that show one. */
  errors: number;
}

/** A larger sheet is worked out when it is opened. */
const MAX_CELLS = 50_000;
const GRID = new RegExp(`(?<![\\w-])${GRID_ATTRS.grid}(?![\\w-])`, 'i');

export function recalcDocHtml(html: string): PageRecalculation {
  if (!html || !GRID.test(html)) return { html, tables: 0, changedCells: 0, errors: 0 };
  const page = new PatchableHtml(html);
  // A result is written bare first, and then in its format: only what it reads in the end counts.
  const before = new Map<Element, string>();
  const io = treeGridIO(page, (cell, text) => before.has(cell) || before.set(cell, text));
  const tables = page.all(`table[${GRID_ATTRS.grid}]`);
  const done = new Set<Element>();
  let errors = 0;
  for (const table of tables) {
    const cells = io.rows(table).reduce((count, row) => count + row.length, 0);
    if (cells > MAX_CELLS) continue;
    errors += recalcGridIO(io, table).errors;
    done.add(table);
  }
  const { charts, chartsSkipped } = redrawChartsOf(page, done);
  const changedCells = [...before].filter(([cell, text]) => page.text(cell) !== text).length;
  return {
    html: page.serialize(),
    tables: tables.length,
    changedCells,
    errors,
    ...(charts > 0 && { charts }),
    ...(chartsSkipped > 0 && { chartsSkipped }),
  };
}
