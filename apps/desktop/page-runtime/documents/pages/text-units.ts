/**
 * The units of a tab's text with their heights as they are without page ends. All are measured once; afterwards only those
 * that changed, and what stands next to them.
 */
import { BREAK_ATTR } from '#shared/documents/document-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { flowBlocks, isDisplayed, pageFlowUnits } from './flow-units.ts';
import type { FlowUnit } from './page-ends.ts';
import { lineEdges } from './text-lines.ts';

export class TextUnit implements FlowUnit {
  readonly el: HTMLElement;
  readonly endsPage: boolean;
  readonly keepsWithNext: boolean;
  parts: FlowUnit['parts'];
  top = 0;
  bottom = 0;
  height = 0;
  /** The space between the unit before, or the top of the tab, and this one. */
  above = 0;
  left = 0;
  right = 0;
  /** Its words begin so far below its top. Null where something else stands before them, or nothing was asked yet. */
  inset: number | null = null;
  /** Its lines, from its own top. */
  #edges: readonly number[] | null = null;

  constructor(el: HTMLElement) {
    this.el = el;
    this.endsPage = el.localName === 'hr' && el.getAttribute(BREAK_ATTR) === 'page';
    this.keepsWithNext = KEPT_WITH_NEXT.has(el.localName);
  }

  /** Takes over where the element stands now. No page end may lie in it. */
  measure({ down, across }: Places): void {
    const { top, bottom, left, right } = this.el.getBoundingClientRect();
    this.height = down(bottom) - down(top);
    this.left = across(left);
    this.right = across(right);
    this.#edges = null;
  }

  /** The first time, no page end may lie in it. */
  lines(): readonly number[] {
    if (!this.#edges) {
      const { top, height } = this.el.getBoundingClientRect();
      const scale = height / this.height || 1;
      this.#edges = lineEdges(this.el).map((edge) => (edge - top) / scale);
      this.inset = this.#edges.length ? insetOf(this.el) : null;
    }
    return this.#edges.map((edge) => this.top + edge);
  }
}

function insetOf(el: HTMLElement): number | null {
  const { content } = getComputedStyle(el, '::before');
  if (content !== 'none' && content !== 'normal') return null;
  return el.clientTop + Number.parseFloat(getComputedStyle(el).paddingTop);
}

const KEPT_WITH_NEXT = new Set(['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'caption', 'thead', 'dt']);

export type Places = ReturnType<typeof placesIn>;

/** Turns places in the window into places in the tab. The shell may show the page larger or smaller. */
export function placesIn(tab: HTMLElement) {
  const box = tab.getBoundingClientRect();
  // The browser tells the tab's own width in whole pixels only.
  const drawn = box.width / tab.offsetWidth || 1;
  const scale = Math.abs(drawn - 1) < 0.01 ? 1 : drawn;
  return {
    down: (y: number) => (y - box.top) / scale,
    across: (x: number) => (x - box.left) / scale,
    height: box.height / scale,
  };
}

/** Measures every unit. Page ends must be out of the way. */
export function measureUnits(tab: HTMLElement): TextUnit[] {
  const places = placesIn(tab);
  const units = elementsOf(tab).map((el) => new TextUnit(el));
  for (const unit of units) unit.measure(places);
  units.forEach((unit, at) => {
    unit.above = distance(units[at - 1]?.el, unit.el, places);
  });
  return placed(units);
}

/**
 * The units after a change inside these nodes. `withoutEndsAt` runs a measurement without the page ends that lie before or
 * in the given units. Null when there is so much to measure that it had better be everything.
 */
export function updateUnits(
  tab: HTMLElement,
  old: readonly TextUnit[],
  changed: Iterable<Node>,
  withoutEndsAt: (units: ReadonlySet<HTMLElement>, measure: () => void) => void,
): TextUnit[] | null {
  const known = new Map<Element, TextUnit>();
  const before = new Map<Element, Element | undefined>();
  old.forEach((unit, at) => {
    known.set(unit.el, unit);
    before.set(unit.el, old[at - 1]?.el);
  });
  const touched = touchedUnits(tab, known, changed);
  const elements = elementsOf(tab, (el) => (known.has(el) && !touched.has(el)) || isDisplayed(el));
  const isFresh = (el: Element | undefined) => el !== undefined && (touched.has(el) || !known.has(el));
  const stale = new Set<HTMLElement>();
  elements.forEach((el, at) => {
    const previous = elements[at - 1];
    if (isFresh(el) || isFresh(previous) || before.get(el) !== previous) stale.add(el);
  });
  if (stale.size > MOST_AT_ONCE) return null;
  const units = elements.map((el) => known.get(el) ?? new TextUnit(el));
  withoutEndsAt(stale, () => {
    const places = placesIn(tab);
    units.forEach((unit, at) => {
      if (!stale.has(unit.el)) return;
      if (isFresh(unit.el)) unit.measure(places);
      unit.above = distance(units[at - 1]?.el, unit.el, places);
      // Later, page ends may lie in it.
      if (isFresh(unit.el)) unit.lines();
    });
  });
  return placed(units);
}

const MOST_AT_ONCE = 400;

function elementsOf(tab: HTMLElement, isShown?: (el: Element) => boolean): HTMLElement[] {
  const isDrawn = (el: Element) => el.hasAttribute(OVERLAY_ATTR);
  return pageFlowUnits(flowBlocks(tab, isDrawn, isShown), isDrawn, isShown);
}

function distance(before: HTMLElement | undefined, el: HTMLElement, { down }: Places): number {
  return down(el.getBoundingClientRect().top) - (before ? down(before.getBoundingClientRect().bottom) : 0);
}

function placed(units: TextUnit[]): TextUnit[] {
  let end = 0;
  for (const unit of units) {
    unit.top = end + unit.above;
    end = unit.bottom = unit.top + unit.height;
  }
  return units;
}

/** A change in one cell can move the columns of all rows. */
function touchedUnits(
  tab: Element,
  known: ReadonlyMap<Element, unknown>,
  changed: Iterable<Node>,
): Set<Element> {
  const touched = new Set<Element>();
  for (const node of changed) {
    let at = node instanceof Element ? node : node.parentElement;
    while (at && at !== tab && !known.has(at)) at = at.parentElement;
    if (!at || at === tab) continue;
    touched.add(at);
    const table = at.closest('table');
    if (!table || !tab.contains(table)) continue;
    for (const row of table.querySelectorAll('*')) if (known.has(row)) touched.add(row);
  }
  return touched;
}
