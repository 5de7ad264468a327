/**
 * The units of a tab's text with their heights as they are without page ends. All are measured once; afterwards only those
 * that changed, and what stands next to them.
 */
import { BREAK_ATTR } from '#shared/documents/document-markup.ts';
import {
  breaksBetweenEntries,
  flowBlocks,
  isDisplayed,
  pageFlowUnits,
  partedUnits,
} from '#shared/documents/dom/flow-units.ts';
import { isChromeAttrName, isElementIdAttr, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { FLOATS, outermost } from './flow-units.ts';
import type { FlowUnit } from './page-ends.ts';
import { FLOWN_AROUND, PAGE_FILL, PAGE_GAP } from './page-gaps.ts';
import { sheetOf } from './sheet-of-paper.ts';
import { haveSameColumns } from './table-columns.ts';
import { lineEdges } from './text-lines.ts';

export class TextUnit implements FlowUnit {
  readonly el: HTMLElement;
  readonly endsPage: boolean;
  parts: FlowUnit['parts'];
  top = 0;
  bottom = 0;
  height = 0;
  /** The space between the unit before, or the top of the tab, and this one. */
  above = 0;
  before: TextUnit | undefined;
  /** It has changed since it was measured. */
  isStale = true;
  headHeight = 0;
  lead = 0;
  trail = 0;
  left = 0;
  right = 0;
  /** Its words begin so far below its top. Null where something else stands before them, or nothing was asked yet. */
  inset: number | null = null;
  /** Its lines, from its own top. */
  #edges: readonly number[] | null = null;

  constructor(el: HTMLElement) {
    this.el = el;
    this.endsPage = el.localName === 'hr' && el.getAttribute(BREAK_ATTR) === 'page';
  }

  /** Of most tables, the first row tells what stands in the others. */
  get keepsWithNext(): boolean {
    return KEPT_WITH_NEXT.has(this.el.localName) || (this.el.localName === 'tr' && beginsItsRows(this.el));
  }

  /** Takes over where the element stands now. No page end may lie in it. */
  measure({ long, across, tab }: Places): void {
    const { top, bottom, height, left, right } = this.el.getBoundingClientRect();
    const begun = outermost(this.el, tab);
    const ended = outermost(this.el, tab, 'nextElementSibling');
    this.height = long(height);
    this.lead =
      begun === this.el ? marginOf(this.el, 'marginTop') : long(top - begun.getBoundingClientRect().top);
    this.trail =
      ended === this.el
        ? marginOf(this.el, 'marginBottom')
        : long(ended.getBoundingClientRect().bottom - bottom);
    this.left = across(left);
    this.right = across(right);
    this.#edges = null;
    this.isStale = false;
  }

  get knowsLines(): boolean {
    return this.#edges !== null;
  }

  /** The first time, no page end may lie in it. */
  lines(): readonly number[] {
    if (!this.#edges) {
      this.#edges = lineEdges(this.el, this.height);
      this.inset = this.#edges.length ? insetOf(this.el) : null;
    }
    return this.#edges.map((edge) => this.top + edge);
  }
}

/** What text flows around keeps it also at the edge of a page. */
function marginOf(el: HTMLElement, side: 'marginTop' | 'marginBottom'): number {
  return el.matches(FLOATS) ? Number.parseFloat(getComputedStyle(el)[side]) || 0 : 0;
}

function insetOf(el: HTMLElement): number | null {
  const { content } = getComputedStyle(el, '::before');
  if (content !== 'none' && content !== 'normal') return null;
  return el.clientTop + Number.parseFloat(getComputedStyle(el).paddingTop);
}

function beginsItsRows(row: Element): boolean {
  let above = row.previousElementSibling;
  while (above && isDrawn(above)) above = above.previousElementSibling;
  return above === null;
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
    tab,
    down: (y: number) => (y - box.top) / scale,
    across: (x: number) => (x - box.left) / scale,
    /** Places far down are told less exactly than lengths. */
    long: (length: number) => length / scale,
    height: box.height / scale,
  };
}

/** Measures every unit. Page ends must be out of the way. */
export function measureUnits(tab: HTMLElement): TextUnit[] {
  const units = elementsOf(tab).map((el) => new TextUnit(el));
  const canMove = getComputedStyle(tab).position === 'relative';
  let up = 0;
  let moved: Animation | undefined;
  let places = placesIn(tab);
  units.forEach((unit, at) => {
    const { top } = unit.el.getBoundingClientRect();
    if (canMove && Math.abs(top) > EXACT_PX) {
      up += Math.round(top);
      moved?.cancel();
      moved = tab.animate({ top: `${-up}px` }, { duration: 0, fill: 'forwards' });
      places = placesIn(tab);
    }
    unit.measure(places);
    unit.before = units[at - 1];
    unit.above = distanceAbove(unit, places);
  });
  moved?.cancel();
  return placed(units);
}

/** Further from the window, the browser tells places less exactly than it lays out lines. The text comes there to be measured. */
const EXACT_PX = 200_000;

/** The page ends that stand in a text while it is measured. */
export interface StandingEnds {
  /** Those right above a unit. */
  above(unit: HTMLElement): readonly HTMLElement[];
  /** Runs a measurement without these, and without those that lie in these units. */
  hide(ends: readonly HTMLElement[], inside: readonly HTMLElement[], measure: () => void): void;
}

/** The units after a change inside these nodes. Null when there is so much to measure that it had better be everything. */
export function updateUnits(
  tab: HTMLElement,
  old: readonly TextUnit[],
  changed: Iterable<Node>,
  ends: StandingEnds,
): TextUnit[] | null {
  const spliced = splicedUnits(tab, old, changed);
  const units = spliced ?? relistedUnits(tab, old, changed);
  const stale = units.filter(({ isStale }) => isStale);
  // A block can be higher than a page now, or no longer.
  const isOther = !spliced && units.some((unit, at) => unit !== old[at]);
  if (isOther && [...old, ...units].some(({ el }) => isInHighBlock(el, tab))) return null;
  const inTheWay: HTMLElement[] = [];
  /** Also those that only have another unit above them. */
  const moved: { unit: TextUnit; before: TextUnit | undefined; above: number | null }[] = [];
  units.forEach((unit, at) => {
    const before = units[at - 1];
    if (!unit.isStale && !before?.isStale && unit.before === before) return;
    const between = ends.above(unit.el);
    const above = between.length ? likeDistance(unit, before, units[at + 1]) : null;
    if (above === null || (unit.isStale && between.some((end) => end.matches(FLOWN_AROUND))))
      inTheWay.push(...between);
    moved.push({ unit, before, above });
  });
  if (moved.length > MOST_AT_ONCE) return null;
  const measured = stale.map(({ el }) => el);
  ends.hide(inTheWay, measured, () => {
    const places = placesIn(tab);
    for (const unit of stale) unit.measure(places);
    for (const { unit, before, above } of moved) {
      unit.before = before;
      unit.above = above ?? distanceAbove(unit, places);
    }
    // Later, page ends may lie in them.
    for (const unit of stale) unit.lines();
  });
  return placed(units);
}

/**
 * Without a page end for a moment, the whole text has to be laid out. There is no need where two lines meet as others like them
 * did: the same two with other words, or the one of which a new line was made.
 */
function likeDistance(unit: TextUnit, before: TextUnit | undefined, next: TextUnit | undefined): number | null {
  const like = [unit, next].find(
    (other) => other?.height && isLike(other.el, unit.el) && isLike(other.before?.el, before?.el),
  );
  return like?.above ?? null;
}

/** Whether both keep the same distance from others: lines without words keep none. */
function isLike(line: Element | undefined, other: Element | undefined): boolean {
  if (!line || !other) return line === other;
  const hasLine = (el: Element) => /\S/.test(el.textContent) || el.querySelector('br') !== null;
  return [line, other].every((el) => el.matches(LINES) && hasLine(el)) && lookOf(line) === lookOf(other);
}

const LINES = 'p, h1, h2, h3, h4, h5, h6';

function lookOf(el: Element): string {
  const authored = [...el.attributes].filter(({ name }) => !isChromeAttrName(name) && !isElementIdAttr(name));
  return [el.localName, ...authored.map(({ name, value }) => `${name}=${value}`)].join(' ');
}

const MOST_AT_ONCE = 400;

/**
 * The units where only lines of the tab itself have changed or come, as nearly always while somebody writes: all others are
 * where they were. Null when there was more.
 */
function splicedUnits(tab: HTMLElement, old: readonly TextUnit[], changed: Iterable<Node>): TextUnit[] | null {
  const lines = new Set<Element>();
  for (const node of changed) {
    if (node === tab || !(node instanceof Element || tab.contains(node))) continue;
    let at: Node | null = node;
    while (at && at.parentNode !== tab) at = at.parentNode;
    if (!(at instanceof Element)) {
      if (!at) return null;
    } else if (!isDrawn(at)) {
      if (!at.matches(LINES) || lines.add(at).size > FEW) return null;
    }
  }
  const units = [...old];
  const placeOf = (el: Element) => units.findIndex((unit) => unit.el === el);
  const known = new Map<Element, TextUnit>();
  for (const line of lines) {
    const at = placeOf(line);
    if (at >= 0) known.set(line, units.splice(at, 1)[0]!);
  }
  const inOrder = [...lines].sort((a, b) =>
    a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
  );
  for (const line of inOrder) {
    let above = line.previousElementSibling;
    while (above && isDrawn(above)) above = above.previousElementSibling;
    const at = above ? placeOf(above) + 1 : 0;
    if ((above && !at) || !flowBlocks(line, isDrawn).length) return null;
    const unit = known.get(line) ?? new TextUnit(line as HTMLElement);
    unit.isStale = true;
    units.splice(at, 0, unit);
  }
  return units;
}

const isDrawn = (el: Element) => el.hasAttribute(OVERLAY_ATTR);

/** More of them are looked for all together. */
const FEW = 8;

function relistedUnits(tab: HTMLElement, old: readonly TextUnit[], changed: Iterable<Node>): TextUnit[] {
  const known = new Map<Element, TextUnit>();
  for (const unit of old) known.set(unit.el, unit);
  noteChanges(tab, known, changed);
  return elementsOf(tab, known).map((el) => known.get(el) ?? new TextUnit(el));
}

/** What is known to stand in the text isn't asked about again. */
function elementsOf(tab: HTMLElement, known?: ReadonlyMap<Element, TextUnit>): HTMLElement[] {
  const isKnown = (el: Element) => known?.get(el)?.isStale === false;
  const isShown = (el: Element) => isKnown(el) || isDisplayed(el);
  const elements: HTMLElement[] = [];
  const places = placesIn(tab);
  const { room } = sheetOf(tab);
  const isHigh = (el: Element) => !isKnown(el) && heightAlone(el, places) > room;
  for (const child of tab.children) {
    if (isKnown(child)) elements.push(child as HTMLElement);
    else {
      const units = pageFlowUnits(flowBlocks(child, isDrawn, isShown), isDrawn, isShown);
      elements.push(...partedUnits(units, isHigh, isDrawn, isShown));
    }
  }
  return elements;
}

/** Others are blocks of the tab itself, or entries of its lists and tables. */
function isInHighBlock(el: Element, tab: Element): boolean {
  let around = el.parentElement;
  if (around !== tab && around && breaksBetweenEntries(around)) around = around.parentElement;
  if (around?.localName === 'table') around = around.parentElement;
  return around !== tab && around !== null;
}

/** Without the page ends in it. */
function heightAlone(el: Element, { long }: Places): number {
  const parts = [el, ...el.querySelectorAll(`${PAGE_GAP}, ${PAGE_FILL}:not(${FLOWN_AROUND})`)];
  const [all = 0, ...ends] = parts.map((part) => long(part.getBoundingClientRect().height));
  return ends.reduce((height, end) => height - end, all);
}

function distanceAbove({ el, before }: TextUnit, { down }: Places): number {
  return down(el.getBoundingClientRect().top) - (before ? down(before.el.getBoundingClientRect().bottom) : 0);
}

function placed(units: TextUnit[]): TextUnit[] {
  let end = 0;
  let head: TextUnit | null = null;
  for (const unit of units) {
    if (unit.el.localName === 'thead') head = unit;
    else if (head && !head.el.parentElement!.contains(unit.el)) head = null;
    unit.headHeight = head && head !== unit ? head.height : 0;
    unit.top = end + unit.above;
    end = unit.bottom = unit.top + unit.height;
  }
  return units;
}

/** A change in one cell can move the columns of all rows. */
function noteChanges(tab: Element, known: ReadonlyMap<Element, TextUnit>, changed: Iterable<Node>): void {
  for (const node of changed) {
    let at = node instanceof Element ? node : node.parentElement;
    while (at && at !== tab && !known.has(at)) at = at.parentElement;
    if (!at || at === tab) continue;
    known.get(at)!.isStale = true;
    const table = at.closest('table');
    if (!table || !tab.contains(table) || haveSameColumns(table)) continue;
    for (const row of table.querySelectorAll('*')) {
      const unit = known.get(row);
      if (unit) unit.isStale = true;
    }
  }
}
