/** Draws a document's charts anew when their tables have changed, whoever changed them, and when new content brings some. */
import { isElementLockedByAI } from '../core/ai-edits/ai-locks.ts';
import { __EDITOR_READONLY } from '../core/frame/frame-state.ts';
import { addUndoFollowers, afterHistoryStep } from '../core/history/undo-history.ts';
import { onElementsAdded, whenParsed } from '../core/hygiene/page-watch.ts';
import { chartsApart } from './follow-grid.ts';
import { learnColumns } from './kept-columns.ts';
import { followTables, onChartClick, renewChartStrip } from './table-charts.ts';
import { chartTableFor, TABLE_CHART } from './table-figure.ts';

export function installTableCharts(): void {
  // Before the page's own selecting, which may keep the click to itself.
  addEventListener('click', onChartClick, true);
  afterHistoryStep(renewChartStrip);
  addUndoFollowers(chartsApart);
  whenParsed(watchTables);
  onElementsAdded((el) => {
    if (!el.matches(ARRIVALS) && !el.querySelector(ARRIVALS)) return;
    watchTables();
    const figures = el.matches(TABLE_CHART) ? [el] : [...el.querySelectorAll(TABLE_CHART)];
    const tables = el.matches('table') ? [el] : [...el.querySelectorAll('table')];
    for (const each of [...figures, ...tables]) changed.add(each);
    if (changed.size) drawSoon();
  });
}

const ARRIVALS = `${TABLE_CHART}, table`;
/** Nobody looks at a chart while typing in its table. */
const QUIET_MS = 400;

/** Tables that have changed, and charts that have come. */
const changed = new Set<Element>();
const watched = new WeakSet<Element>();
let drawing = 0;

const observer = new MutationObserver((records) => {
  for (const { target } of records) {
    const table = (target instanceof Element ? target : target.parentElement)?.closest('table');
    if (table) changed.add(table);
  }
  if (changed.size) drawSoon();
});

/** Only tables that have a chart are watched. */
function watchTables(): void {
  for (const figure of document.querySelectorAll(TABLE_CHART)) {
    const table = chartTableFor(figure);
    if (table) learnColumns(figure, table);
    if (!table || watched.has(table)) continue;
    watched.add(table);
    observer.observe(table, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ['hidden'],
    });
  }
}

function drawSoon(): void {
  clearTimeout(drawing);
  drawing = window.setTimeout(() => {
    const isHeld = (table: Element | null) => table !== null && isElementLockedByAI(table);
    const figures = [...document.querySelectorAll(TABLE_CHART)].filter((figure) => {
      const table = chartTableFor(figure);
      return (changed.has(figure) || (table !== null && changed.has(table))) && !isHeld(table);
    });
    // While Vyr writes a table, half of its columns may be missing.
    const later = [...changed].filter(
      (el) => el.isConnected && isHeld(el.matches(TABLE_CHART) ? chartTableFor(el) : el),
    );
    changed.clear();
    for (const el of later) changed.add(el);
    if (later.length) drawSoon();
    if (figures.length && !__EDITOR_READONLY) followTables(figures);
  }, QUIET_MS);
}
