// How a chart reads after rows or columns of its grid were inserted, deleted or moved: it goes on showing the same cells.
import { adjustFormulaRefs, type StructuralEdit } from '../../sheets/formula/adjust-references.ts';
import { parseRange, rangeText } from '../../sheets/formula/references.ts';
import type { SheetChartSpec } from './sheet-chart-spec.ts';

/** A chart whose cells are all gone has the range "#REF!": it keeps its last drawing. */
export function chartAfterEdit(spec: SheetChartSpec, edit: StructuralEdit): SheetChartSpec {
  const was = parseRange(spec.range);
  const range = adjustFormulaRefs(spec.range, edit);
  if (!was || range.includes('#REF!')) return { ...spec, range: was ? '#REF!' : spec.range };
  if (edit.kind === 'deleteRow') {
    // The row below the names would be read as names.
    return { ...spec, range, headers: spec.headers && edit.index !== was.r0 };
  }
  // Right below its last row, one more has its place. As long as that is empty, it isn't drawn.
  if (edit.kind === 'insertRow' && edit.index === was.r1 + 1)
    return { ...spec, range: rangeText({ ...was, r1: edit.index }) };
  if (edit.kind !== 'insertCol' && edit.kind !== 'deleteCol') return { ...spec, range };
  const start = parseRange(range)!.c0;
  /** Where a column of the range is now; null when it was the one that went. */
  const offsetAfter = (offset: number): number | null => {
    const col = was.c0 + offset;
    if (edit.kind === 'insertCol') return (col >= edit.index ? col + 1 : col) - start;
    return col === edit.index ? null : (col > edit.index ? col - 1 : col) - start;
  };
  return {
    ...spec,
    range,
    x: spec.x < 0 ? spec.x : (offsetAfter(spec.x) ?? -1),
    series: spec.series.map(offsetAfter).filter((offset) => offset !== null),
  };
}
