/** Tells why a chart looks as it does: the reason for it, what it leaves out, and the part that each column has in it. */
import type { ChartBuild } from '#shared/charts/table/build-chart.ts';
import { h } from '../core/tool-kit/tool-elements.ts';
import { openToolPopover, type ToolPopover } from '../core/tool-kit/tool-popover.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { installStripLook, STRIP_ID, WHY_ATTR } from './chart-strip.ts';
import { placeUnder } from './place-under.ts';

/**
 * The order counts: showChartWhy makes the first reason that isn't blank its title, so the reason
 * for the chart itself leads, and the columns left out, the totals row and the aggregate follow.
 */
export function chartReasons({ spec, profile }: ChartBuild): string[] {
  const reasons = [spec.why];
  if (spec.detail) reasons.push(spec.detail);
  for (const { name, role, why } of profile.columns) {
    if (role === 'ignore') reasons.push(`"${name}" is not plotted — ${why}.`);
  }
  if (profile.hasFooter) reasons.push('The totals row is a <tfoot>, so it is not plotted.');
  if (spec.aggregate) reasons.push(`${capitalised(spec.aggregate.why)}.`);
  return reasons;
}

/** A second call closes it. */
export function showChartWhy(
  doc: Document,
  figure: Element,
  { profile }: ChartBuild,
  reasons: readonly string[],
): void {
  // One panel serves all charts, so a call for another figure closes the open one, too, and does
  // not move it there.
  if (panel?.isOpen()) {
    panel.close();
    return;
  }
  installStripLook();
  const label = tr('toolDialogs.chart.whyTitle');
  const setExpanded = (isOpen: boolean) =>
    doc.querySelector(`[${WHY_ATTR}]`)?.setAttribute('aria-expanded', String(isOpen));
  const opened = openToolPopover({
    overlay: 'chart-why-panel',
    className: 'lxk-chart-why',
    role: 'dialog',
    ariaLabel: label,
    // The strip is looked up at each placing, and the figure stands in where there is none.
    place: (el) => placeUnder(doc.getElementById(STRIP_ID) ?? figure, el, 8),
    closeOnEscape: true,
    onClose: () => setExpanded(false),
  });
  panel = opened;
  setExpanded(true);
  opened.el.addEventListener('mousedown', (event) => event.stopPropagation());

  // Blank reasons are dropped first, so that none becomes a lone full stop. If nothing is left,
  // the label is the title.
  const [first, ...more] = reasons.filter((reason) => reason.trim());
  opened.el.append(written('lxk-why-title', first ? sentence(first) : label));
  for (const reason of more) opened.el.append(written('lxk-why-more', sentence(reason)));
  const columns = h('div', 'lxk-why-cols');
  columns.append(h('span', 'lxk-why-label', tr('toolDialogs.chart.columns')));
  for (const { name, role, why } of profile.columns) {
    const row = h('div', 'lxk-why-row');
    const part = h('span', 'lxk-why-role', tr(`toolDialogs.chart.role.${role}`));
    part.setAttribute('data-role', role);
    row.append(written('lxk-why-name', name), part);
    if (why) row.append(written('lxk-why-text', sentence(why)));
    columns.append(row);
  }
  opened.el.append(columns);
  opened.place();
}

/**
 * It keeps the last panel after that was closed, which is why isOpen() is asked and not only null.
 */
let panel: ToolPopover | null = null;

function written(className: string, text: string): HTMLElement {
  const el = h(className === 'lxk-why-name' || className === 'lxk-why-text' ? 'span' : 'p', className, text);
  // Column names may be in any script, so each text takes its direction from its own letters.
  el.dir = 'auto';
  return el;
}

function sentence(reason: string): string {
  const text = capitalised(reason.trim());
  // "too many rows" becomes "Too many rows.", while a text that ends in "!", "?" or "…" keeps its
  // ending.
  return /[.!?…]$/.test(text) ? text : `${text}.`;
}

function capitalised(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}
