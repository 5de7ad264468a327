/** Keeps charts on their cells while rows and columns of a table come and go. */
import { chartAfterEdit } from '#shared/charts/sheet/follow-lines.ts';
import { type SheetChartSpec, sheetChartAttrs } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { CHART_RANGES } from '#shared/charts/table/markers.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { adjustFormulaRefs, type StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';
import { buildElementReplaceOp } from '../core/identity/element-operations.ts';
import { emitOperation } from '../core/operations/emit-operation.ts';
import { editingElement } from '../editing/session/editing-state.ts';
import type { GridFollowers } from '../sheets/edits/grid-followers.ts';
import { SHEET_CHART, specOf } from './sheet-figure.ts';
import { chartTableFor, TABLE_CHART } from './table-figure.ts';

/** The charts that have followed, with their markup of before. */
const followed = new Map<Element, string>();

export const chartsFollowGrid: GridFollowers = {
  follow(table, edit) {
    followColumns(table, edit);
    for (const figure of chartsOver(table)) {
      const spec = specOf(figure);
      if (spec) describe(figure, chartAfterEdit(spec, edit));
    }
  },
  followCells(table, moved) {
    const going = chartsOver(table).flatMap((figure) => {
      const spec = specOf(figure);
      const range = spec && moved(spec.range);
      return spec && range && range !== spec.range ? [{ figure, spec: { ...spec, range } }] : [];
    });
    const go = () => {
      for (const { figure, spec } of going) describe(figure, spec);
    };
    return going.length ? go : null;
  },
  takeSteps(table) {
    return chartsOver(table).flatMap((figure) => {
      const before = followed.get(figure);
      followed.delete(figure);
      return before === undefined ? [] : [buildElementReplaceOp(figure, before, 'Chart')];
    });
  },
};

function describe(figure: Element, spec: SheetChartSpec): void {
  const before = figure.outerHTML;
  for (const [name, value] of sheetChartAttrs(spec)) figure.setAttribute(name, value);
  if (figure.outerHTML !== before && !followed.has(figure)) followed.set(figure, before);
}

function chartsOver(table: HTMLTableElement): Element[] {
  const tab = table.matches('[data-lx-sheet-tab] > table') ? table.parentElement! : null;
  return tab ? [...tab.querySelectorAll(`:scope > ${SHEET_CHART}`)] : [];
}

/** A document's chart names its columns only: it shows all rows, however many there are. */
function followColumns(table: HTMLTableElement, edit: StructuralEdit): void {
  if (edit.kind !== 'insertCol' && edit.kind !== 'deleteCol') return;
  for (const figure of document.querySelectorAll(TABLE_CHART)) {
    if (chartTableFor(figure) !== table) continue;
    const before = figure.outerHTML;
    followColumn(figure, edit);
    // The step of the table holds the element around it, or the text that is open.
    if (!(editingElement ?? table.parentElement)?.contains(figure) && !apart.has(figure))
      apart.set(figure, before);
  }
}

/** The charts of documents that have followed a table elsewhere, for the step in which that has changed. */
export function chartsApart(): UndoEntry[] {
  const steps = [...apart].flatMap(([figure, before]) =>
    figure.isConnected && figure.outerHTML !== before ? buildElementReplaceOp(figure, before, 'Chart') : [],
  );
  apart.clear();
  for (const step of steps) emitOperation(step);
  return steps;
}

const apart = new Map<Element, string>();

/** The chart of a document names the same columns as before the edit. */
export function followColumn(figure: Element, edit: StructuralEdit): void {
  for (const name of CHART_RANGES) {
    const ranges = figure.getAttribute(name);
    // The name of the table stands before each range, and may look like a cell.
    const followed = ranges?.replace(/![^,]*/g, (range) => adjustFormulaRefs(range, edit));
    if (followed && followed !== ranges) figure.setAttribute(name, followed);
  }
}
