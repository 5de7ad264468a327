/**
 * Lays one tab out in pages: measures its text as if there were none, works out where they end, and puts the ends into
 * the text. Everything is read before anything is written, and ends that stay where they were are used again.
 */
import { BREAK_ATTR, COLUMNS_ATTR, PAGE_COUNT_ATTR } from '#shared/documents/document-markup.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { joinColumnParts, splitColumnSection } from './column-split.ts';
import { flowBlocks, pageFlowUnits } from './flow-units.ts';
import { type FlowUnit, type PageEnd, type PagesOfText, pageEnds } from './page-ends.ts';
import {
  alignGapToSheet,
  DESK_PX,
  type EndKind,
  type EndMark,
  makeEndMark,
  makeFill,
  PAGE_FILL,
  PAGE_GAP,
  removeMarks,
  setFillHeight,
  withoutMarks,
} from './page-gaps.ts';
import { headsKey, paintRunning, paintStoredHeads } from './running-heads.ts';
import { lineEdges } from './text-lines.ts';

/**
 * Lays out a visible tab. One that is laid out already comes out as a cleared one would. Answers whether any page begins
 * with something else than before.
 */
export function paginateTab(tab: HTMLElement, _root?: HTMLElement): boolean {
  const scroller = document.scrollingElement;
  const scrolled = scroller?.scrollTop;
  joinColumnParts(tab);
  const sheet = sheetOf(tab);
  const { units, pages } = withoutMarks(tab, () => measure(tab, sheet));
  const hasMoved = writeEnds(tab, sheet, units, pages);
  // A page that was shorter for a moment has scrolled up.
  if (scroller && scroller.scrollTop !== scrolled) scroller.scrollTop = scrolled!;
  return hasMoved;
}

/** Takes a tab's layout away and gives its text back as it was. */
export function clearPagination(tab: HTMLElement): void {
  joinColumnParts(tab);
  removeMarks(tab);
  tab.removeAttribute(PAGE_COUNT_ATTR);
  layouts.delete(tab);
}

export function isLaidOut(tab: Element): boolean {
  return tab.querySelector(`${PAGE_GAP}, ${PAGE_FILL}`) !== null;
}

interface Sheet {
  /** How much text fits on a page. */
  room: number;
  top: number;
  foot: number;
  left: number;
  right: number;
}

interface PlacedUnit extends FlowUnit {
  readonly el: HTMLElement;
  readonly left: number;
  readonly right: number;
}

interface TabLayout {
  /** By the block before which they stand. */
  ends: Map<HTMLElement, EndMark[]>;
  last: HTMLElement;
  /** The margin below the last block. */
  above: number;
}

const layouts = new WeakMap<HTMLElement, TabLayout>();

/** However wide somebody makes the margins, every page takes a few lines. */
const LOWEST_ROOM_PX = 48;

function sheetOf(tab: HTMLElement): Sheet {
  const style = getComputedStyle(tab);
  const pixels = (length: string) => Number.parseFloat(length) || 0;
  const top = pixels(style.paddingTop);
  const foot = pixels(style.paddingBottom);
  const room = Math.max(LOWEST_ROOM_PX, pixels(style.minHeight) - top - foot);
  return { room, top, foot, left: pixels(style.paddingLeft), right: pixels(style.paddingRight) };
}

function measure(tab: HTMLElement, sheet: Sheet): { units: PlacedUnit[]; pages: PagesOfText } {
  /** Sections that could not be parted where they are; then they go to the next page, and are tried once more. */
  const refused = new Map<Element, number>();
  for (;;) {
    const units = unitsOf(tab, refused);
    const pages = pageEnds(units, sheet.top, sheet.room);
    if (!pages.parted) return { units, pages };
    const section = units[pages.parted.unit]!.el;
    if (!splitColumnSection(section, pages.parted.room)) refused.set(section, (refused.get(section) ?? 0) + 1);
  }
}

function unitsOf(tab: HTMLElement, refused: ReadonlyMap<Element, number>): PlacedUnit[] {
  const { down, across } = placesIn(tab);
  return pageFlowUnits(flowBlocks(tab, isOverlayElement), isOverlayElement).map((el) => {
    const { top, bottom, left, right } = el.getBoundingClientRect();
    return {
      el,
      top: down(top),
      bottom: down(bottom),
      left: across(left),
      right: across(right),
      endsPage: el.localName === 'hr' && el.getAttribute(BREAK_ATTR) === 'page',
      keepsWithNext: KEPT_WITH_NEXT.has(el.localName),
      parts: el.hasAttribute(COLUMNS_ATTR) ? PARTS[refused.get(el) ?? 0] : undefined,
      lines: () => lineEdges(el).map(down),
    };
  });
}

const PARTS = ['anywhere', 'alone'] as const;
const KEPT_WITH_NEXT = new Set(['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'caption', 'thead', 'dt']);

/** Turns places in the window into places in the tab. The shell may show the page larger or smaller. */
function placesIn(tab: HTMLElement) {
  const box = tab.getBoundingClientRect();
  // The browser tells the tab's own width in whole pixels only.
  const drawn = box.width / tab.offsetWidth || 1;
  const scale = Math.abs(drawn - 1) < 0.01 ? 1 : drawn;
  return {
    down: (y: number) => (y - box.top) / scale,
    across: (x: number) => (x - box.left) / scale,
    height: box.height / scale,
    width: box.width / scale,
  };
}

/** An end of a page with the place that it gets in the text. */
interface PlacedEnd extends PageEnd {
  mark: EndMark;
  unit: PlacedUnit;
  /** Where the cut before this one lies in the same text. */
  cutBefore: number | null;
}

function writeEnds(tab: HTMLElement, sheet: Sheet, units: PlacedUnit[], pages: PagesOfText): boolean {
  const before = layouts.get(tab);
  const layout: TabLayout = { ends: new Map(), last: before?.last ?? makeFill(), above: before?.above ?? 0 };
  const old = [...(before?.ends.values() ?? [])].flat();
  const placed = placeEnds(tab, units, pages.ends, before?.ends ?? new Map(), layout.ends);
  for (const end of placed) sizeEnd(end, sheet, tab);
  const last = units.at(-1);
  const lastBlock = last && blockOf(last.el, tab);
  if (!lastBlock) tab.append(layout.last);
  else if (lastBlock.nextSibling !== layout.last) lastBlock.after(layout.last);
  setFillHeight(layout.last, pages.room - layout.above);
  layouts.set(tab, layout);

  // Margins can come from blocks inside blocks. What they did is read off the layout that is about to be shown.
  const { down, height } = placesIn(tab);
  const bottomOf = (unit: PlacedUnit, used: number) =>
    down(unit.el.getBoundingClientRect().bottom) + used - unit.bottom;
  const wrong = placed.filter((end) => {
    const { mark, unit, next, used, room, isForced } = end;
    const fill = mark.fill.getBoundingClientRect();
    const gap = mark.gap.getBoundingClientRect();
    const top = down(unit.el.getBoundingClientRect().top);
    const [above, below] =
      mark.kind === 'cut'
        ? [end.cutBefore === null ? down(fill.bottom) - top - (end.cut! - unit.top) - CLEARANCE_PX : 0, 0]
        : [
            down(gap.top) - bottomOf(units[next - 1]!, used) - room,
            top - down(gap.bottom) - (isForced ? unit.top - used : 0),
          ];
    mark.above += above;
    mark.below += below;
    return Math.abs(above) > TOLERANCE_PX || Math.abs(below) > TOLERANCE_PX;
  });
  const lowest = last ? bottomOf(last, pages.used) : sheet.top;
  const off = height - sheet.foot - lowest - pages.room;
  for (const end of wrong) sizeEnd(end, sheet, tab);
  if (Math.abs(off) > TOLERANCE_PX) {
    layout.above += off;
    setFillHeight(layout.last, pages.room - layout.above);
  }
  for (const { mark } of placed) alignGapToSheet(mark.gap, tab);
  paintHeads(tab, placed);
  return old.length !== placed.length || placed.some(({ mark }, at) => mark !== old[at]);
}

const TOLERANCE_PX = 0.3;

/** So much below the last line before a cut, or rounding could push that line over. */
const CLEARANCE_PX = 1;

function placeEnds(
  tab: HTMLElement,
  units: PlacedUnit[],
  ends: readonly PageEnd[],
  old: Map<HTMLElement, EndMark[]>,
  now: Map<HTMLElement, EndMark[]>,
): PlacedEnd[] {
  const placed = ends.map((end, at): PlacedEnd & { place: HTMLElement; isNew: boolean } => {
    const unit = units[end.next]!;
    const place = end.cut === null ? outermost(unit.el, tab) : unit.el;
    const kind: EndKind = end.cut !== null ? 'cut' : IN_TABLE.has(place.localName) ? 'row' : 'block';
    const known = old.get(place);
    const isKnown = known?.[0]?.kind === kind && known[0].nodes[0]!.isConnected;
    const mark = isKnown ? known.shift()! : makeEndMark(kind, kind === 'row' ? columnsOf(unit.el) : 1);
    const previous = ends[at - 1];
    const cutBefore = previous?.next === end.next ? previous.cut : null;
    return { ...end, mark, unit, cutBefore, place, isNew: !isKnown };
  });
  for (const { mark, place, isNew } of placed) {
    if (isNew && mark.kind === 'block') {
      mark.above = marginOf(place.previousElementSibling, 'marginBottom');
      mark.below = marginOf(place, 'marginTop');
    }
  }
  for (const mark of [...old.values()].flat()) for (const node of mark.nodes) node.remove();
  for (const { mark, place, isNew } of placed) {
    if (isNew) place.before(...mark.nodes);
    now.set(place, [...(now.get(place) ?? []), mark]);
  }
  return placed;
}

function sizeEnd({ mark, unit, cut, cutBefore, room, isForced }: PlacedEnd, sheet: Sheet, tab: HTMLElement) {
  const { kind, fill, gap, above, below } = mark;
  const between = sheet.foot + DESK_PX + sheet.top;
  gap.style.setProperty('--lxp-sheet-top', `${sheet.top}px`);
  gap.style.setProperty('--lxp-sheet-foot', `${sheet.foot}px`);
  if (kind === 'cut') {
    setFillHeight(fill, cut! - (cutBefore ?? unit.top) - above + (cutBefore === null ? CLEARANCE_PX : 0));
    gap.style.height = `${room + between - CLEARANCE_PX}px`;
  } else {
    setFillHeight(fill, room - above - (kind === 'row' ? below : 0));
    gap.style.height = `${between}px`;
    gap.style.marginBottom = kind === 'row' || isForced ? '' : `${-below}px`;
  }
  const isInTab = gap.parentElement === tab;
  gap.style.marginLeft = `${isInTab ? -sheet.left : -unit.left}px`;
  gap.style.marginRight = `${isInTab ? -sheet.right : unit.right - tab.offsetWidth}px`;
}

/** Copies are made again only where they would show something else. */
function paintHeads(tab: HTMLElement, placed: readonly PlacedEnd[]): void {
  const total = placed.length + 1;
  if (tab.getAttribute(PAGE_COUNT_ATTR) !== String(total)) tab.setAttribute(PAGE_COUNT_ATTR, String(total));
  const key = headsKey(tab);
  placed.forEach(({ mark }, at) => {
    const heads = `${at + 1}/${key.includes('"pages"') ? total : ''} ${key}`;
    if (mark.heads === heads) return;
    mark.heads = heads;
    paintRunning(mark.gap, tab, at + 1, total);
  });
  paintStoredHeads(tab, total);
}

/** The child of the tab that holds an element. */
function blockOf(el: HTMLElement, tab: HTMLElement): HTMLElement {
  let block = el;
  while (block.parentElement !== tab) block = block.parentElement!;
  return block;
}

/** A page that begins with the first entry of a list begins with the list. */
function outermost(el: HTMLElement, tab: HTMLElement): HTMLElement {
  let block = el;
  while (block.parentElement !== tab && isFirst(block)) block = block.parentElement!;
  return block;
}

function isFirst(el: Element): boolean {
  let before = el.previousElementSibling;
  while (before && (isOverlayElement(before) || before.localName === 'colgroup')) {
    before = before.previousElementSibling;
  }
  return before === null;
}

const IN_TABLE = new Set(['tr', 'tbody', 'tfoot', 'thead', 'caption']);

function columnsOf(el: HTMLElement): number {
  const row = el.closest('table')!.rows[0];
  return [...(row?.cells ?? [])].reduce((sum, { colSpan }) => sum + colSpan, 0) || 1;
}

function marginOf(el: Element | null, side: 'marginTop' | 'marginBottom'): number {
  return el ? Number.parseFloat(getComputedStyle(el)[side]) || 0 : 0;
}
