/** A chart that is copied with its table shows the copy. */
import { CHART_ATTRS, CHART_RANGES, chartTableId } from '#shared/charts/table/markers.ts';

/** A pasted element with the ids that its original had. */
export interface CopiedElement {
  element: Element;
  id: string;
  oldId: string;
}

export function rebindCopiedCharts(known: readonly CopiedElement[], idOf: (el: Element) => string): void {
  for (const { element: chart } of known) {
    const named = chartTableId(chart.getAttribute(CHART_ATTRS.source));
    const table = named && known.find(({ id, oldId }) => id === named || oldId === named)?.element;
    if (!table) continue;
    const now = table.id || idOf(table);
    for (const name of CHART_RANGES) {
      const ranges = chart.getAttribute(name);
      if (ranges)
        chart.setAttribute(
          name,
          ranges.replaceAll(`#${named}!`, () => `#${now}!`),
        );
    }
  }
}
