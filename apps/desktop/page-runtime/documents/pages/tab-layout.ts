/**
 * Lays one tab out in pages: measures its text as if there were none, works out where they end, and puts the ends into
 * the text. Everything is read before anything is written, and ends that stay where they were are used again.
 */
import { COLUMNS_ATTR, PAGE_COUNT_ATTR } from '#shared/documents/document-markup.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { joinColumnParts } from './column-split.ts';
import { endsForNow, NEAR_PAGES, type RightUntil, rightUntil } from './far-pages.ts';
import { blocksBesideFloats, outermost, REACHED } from './flow-units.ts';
import { CUT_TEXT, hideCuts, showCuts } from './line-cuts.ts';
import { keepAwake, restAfterCuts, wakeText } from './long-text.ts';
import { measurePages } from './measured-pages.ts';
import { type PagesOfText, pageEnds } from './page-ends.ts';
import {
  alignGapToSheet,
  makeFill,
  PAGE_FILL,
  PAGE_GAP,
  putBefore,
  removeMarks,
  setFillHeight,
  withoutMarks,
} from './page-gaps.ts';
import { blockOf, type PlacedEnd, type Plan, planEnds } from './placed-ends.ts';
import { headsKey, headsOf, paintRunning, paintRunningNumbers, paintStoredHeads } from './running-heads.ts';
import { type Sheet, sheetOf } from './sheet-of-paper.ts';
import { errorOf, lineCutOf, sizeEnd } from './size-ends.ts';
import { type DrawnHead, drawHead, repeatHead } from './table-heads.ts';
import { placesIn, type TextUnit, updateUnits } from './text-units.ts';

/**
 * Lays out a visible tab. One that is laid out already comes out as a cleared one would. Answers whether any page begins
 * with something else than before.
 */
export function paginateTab(tab: HTMLElement, _root?: HTMLElement): boolean {
  const scroller = document.scrollingElement;
  const scrolled = scroller?.scrollTop;
  wakeText(tab);
  joinColumnParts(tab);
  hideCuts(tab.querySelectorAll(CUT_TEXT));
  const sheet = sheetOf(tab);
  const before = layouts.get(tab);
  const plan = withoutMarks(tab, () => {
    const { units, pages } = measurePages(tab, sheet);
    return planEnds(tab, sheet, units, pages, before?.ends);
  });
  const hasMoved = writeEnds(tab, sheet, plan, before);
  // A page that was shorter for a moment has scrolled up.
  if (scroller && scroller.scrollTop !== scrolled) scroller.scrollTop = scrolled!;
  return hasMoved;
}

/** The same after a change inside these nodes, for much less. */
export function updateTab(tab: HTMLElement, changed: ReadonlySet<Node>): boolean {
  const before = layouts.get(tab);
  const oldLast = before?.units.at(-1);
  if (!before || !oldLast || !changed.size || tab.querySelector(`[${COLUMNS_ATTR}]`)) return paginateTab(tab);
  const isBottomKnown = oldLast.el.isConnected;
  const bottom = isBottomKnown ? bottomOf(oldLast.el, tab) : 0;
  const from = oldLast.bottom;
  let wereCut = false;
  let isBesideEnd = false;
  const units = updateUnits(tab, before.units, withTextBeside(tab, changed), {
    above(unit) {
      const nodes = marksBefore(unit, tab);
      isBesideEnd ||= nodes.length > 0;
      return nodes;
    },
    hide(nodes, inside, measure) {
      wereCut = hideCuts(inside);
      for (const el of inside) keepAwake(el);
      for (const node of nodes) node.style.setProperty('display', 'none', 'important');
      measure();
      for (const node of nodes) node.style.removeProperty('display');
    },
  });
  if (!units) return paginateTab(tab);
  // Something else has grown as well: a picture that has loaded, or what a style says about neighbours.
  const isExpected = Math.abs(bottom - before.lowest - (oldLast.bottom - from)) < UNKNOWN_PX;
  if (!(isBesideEnd || wereCut) && !(isBottomKnown && isExpected)) return paginateTab(tab);
  const now = { ...before, units };
  return !(isBottomKnown && isExpected && !wereCut && mayWait(tab, now)) && showNextPages(tab, now);
}

/** A line more beside a floating picture leaves less of the text below it beside the picture: that is as high as it then is. */
function withTextBeside(tab: HTMLElement, changed: ReadonlySet<Node>): ReadonlySet<Node> {
  const beside = blocksBesideFloats(tab);
  const all = new Set(changed);
  for (const node of beside.size ? changed : []) {
    if (node === tab || !tab.contains(node)) continue;
    let block: Element | null = blockOf(node as HTMLElement, tab);
    for (let left = REACHED; left > 0 && block && beside.has(block); left--, block = block.nextElementSibling)
      if (!isOverlayElement(block)) all.add(block);
  }
  return all;
}

/** After `updateTab`, the pages below the window may still have to follow. */
export function isLaidOutForNow(tab: HTMLElement): boolean {
  return Boolean(layouts.get(tab)?.until);
}

/** Whether such a page has come into the window. */
export function isWrongSeen(tab: HTMLElement): boolean {
  const layout = layouts.get(tab);
  return Boolean(layout?.until) && isSeen(tab, layout!, layout!.until!);
}

/** Lets the next ones follow. Answers the same as the others. */
export function followTab(tab: HTMLElement): boolean {
  return showNextPages(tab, layouts.get(tab)!);
}

/** Lets so many follow; all of them, unless it is said. */
export function finishTab(tab: HTMLElement, most = Number.POSITIVE_INFINITY): boolean {
  return showPages(tab, layouts.get(tab)!, () => most, most);
}

function showNextPages(tab: HTMLElement, before: TabLayout): boolean {
  const seenFrom = (page: number) => {
    const marks = before.ends.slice(page).map(({ mark }) => mark);
    const below = marks.findIndex(({ gap }) => gap.getBoundingClientRect().top > innerHeight);
    return below < 0 ? NEAR_PAGES : below + 1;
  };
  return showPages(tab, before, seenFrom);
}

function showPages(
  tab: HTMLElement,
  before: TabLayout,
  countFrom: (page: number) => number,
  most?: number,
): boolean {
  const { units, ends, sheet } = before;
  const forNow = endsForNow(units, ends, sheet.top, sheet.room, countFrom, most);
  const pages = forNow?.pages ?? pageEnds(units, sheet.top, sheet.room);
  const hasMoved = writeEnds(tab, sheet, planEnds(tab, sheet, units, pages, before.ends), before, true);
  layouts.get(tab)!.until = forNow?.until ?? null;
  return hasMoved;
}

/** In a long text, ends that stand wrong below the window stay where they are for now: moving them lays out the whole text. */
function mayWait(tab: HTMLElement, layout: TabLayout): boolean {
  const { units, ends, left, sheet } = layout;
  const last = units.at(-1);
  if (!last || ends.length <= 2 * NEAR_PAGES || !ends.every(({ mark }) => mark.gap.isConnected)) return false;
  const until = rightUntil(units, ends, left, sheet.top, sheet.room);
  if (until && isSeen(tab, layout, until)) return false;
  repeatHeads(ends);
  paintHeads(tab, ends);
  layouts.set(tab, { ...layout, until, lowest: bottomOf(last.el, tab) });
  return true;
}

/** Whether anything below this place is in the window. */
function isSeen(tab: HTMLElement, { ends, sheet }: TabLayout, { page, down }: RightUntil): boolean {
  const places = placesIn(tab);
  const above = ends[page - 1]?.mark.gap;
  const top = above ? places.down(above.getBoundingClientRect().bottom) : sheet.top;
  return top + down < places.down(innerHeight);
}

/** Learns the lines of a tab's texts as long as there is time. Answers whether all are known. */
export function learnLines(tab: HTMLElement, hasTime: () => boolean): boolean {
  return (layouts.get(tab)?.units ?? []).every((unit) => {
    if (!unit.knowsLines && hasTime()) unit.lines();
    return unit.knowsLines;
  });
}

/** Less than any line is high. */
const UNKNOWN_PX = 5;

/** Takes a tab's layout away and gives its text back as it was. */
export function clearPagination(tab: HTMLElement): void {
  joinColumnParts(tab);
  hideCuts(tab.querySelectorAll(CUT_TEXT));
  removeMarks(tab);
  layouts.delete(tab);
}

export function isLaidOut(tab: Element): boolean {
  return tab.querySelector(`${PAGE_GAP}, ${PAGE_FILL}`) !== null;
}

interface TabLayout {
  sheet: Sheet;
  units: TextUnit[];
  ends: PlacedEnd[];
  last: HTMLElement;
  /** The margin below the last block. */
  above: number;
  /** Where the last unit ends among the page ends. */
  lowest: number;
  /** What is left of the last page. */
  left: number;
  /** Null once all pages are right. */
  until: RightUntil | null;
}

const layouts = new WeakMap<HTMLElement, TabLayout>();

/** Also those that stand there for a text which has been replaced. */
function marksBefore(unit: HTMLElement, tab: HTMLElement): HTMLElement[] {
  const marks: HTMLElement[] = [];
  for (const place of new Set([unit, outermost(unit, tab)])) {
    let el = place.previousElementSibling;
    for (; el && isOverlayElement(el); el = el.previousElementSibling) marks.push(el as HTMLElement);
  }
  return marks;
}

/** `isUpdate` says that nothing but a little text is different: ends that stay are as right as they were. */
function writeEnds(tab: HTMLElement, sheet: Sheet, plan: Plan, before?: TabLayout, isUpdate = false): boolean {
  const { units, pages, ends, left } = plan;
  const layout: TabLayout = {
    sheet,
    units,
    ends,
    last: before?.last ?? makeFill(),
    above: before?.above ?? 0,
    lowest: 0,
    left: pages.room,
    until: null,
  };
  for (const mark of left) for (const node of mark.nodes) node.remove();
  for (const { isNew, place, mark } of ends) if (isNew) putBefore(place, mark);
  repeatHeads(ends);
  const resized = ends.filter((end) => sizeEnd(end, sheet, tab));
  const cuts = ends.filter(({ mark }) => mark.kind === 'cut');
  restAfterCuts(showCuts(tab, new Map(cuts.map((end) => [end.place, lineCutOf(end, sheet)]))));
  const last = units.at(-1);
  const lastBlock = last && blockOf(last.el, tab);
  if (!lastBlock) tab.append(layout.last);
  else if (lastBlock.nextSibling !== layout.last) lastBlock.after(layout.last);
  const isEndless = !Number.isFinite(pages.room);
  if (!isEndless) setFillHeight(layout.last, pages.room - layout.above);
  layouts.set(tab, layout);

  paintHeads(tab, ends);
  const unsettled = ends.filter((end) => end.isUnsettled);
  const isSettled = before?.units.at(-1)?.el === last?.el && !unsettled.length;
  if (isSettled) layout.lowest = last ? bottomOf(last.el, tab) : sheet.top;
  else settle(tab, layout, pages, isUpdate ? unsettled : ends);
  for (const { mark } of resized) alignGapToSheet(mark.gap, tab);
  return left.length > 0 || ends.some((end) => end.isNew);
}

/** Margins can come from blocks inside blocks. What they did is read off the layout that is about to be shown. */
function settle(tab: HTMLElement, layout: TabLayout, pages: PagesOfText, ends: readonly PlacedEnd[]): void {
  const { sheet, units } = layout;
  const { down, height } = placesIn(tab);
  const wrong = ends.filter((end) => {
    const [above, below] = errorOf(end, down);
    // Noted, a smaller one would have every page end written anew with the next change.
    if (Math.abs(above) <= TOLERANCE_PX && Math.abs(below) <= TOLERANCE_PX) return false;
    end.mark.above += above;
    end.mark.below += below;
    return true;
  });
  const last = units.at(-1);
  const lowest = last ? down(last.el.getBoundingClientRect().bottom) : sheet.top;
  const off = height - sheet.foot - lowest - (last ? pages.used - last.bottom : 0) - pages.room;
  for (const end of wrong) sizeEnd(end, sheet, tab);
  if (Number.isFinite(off) && Math.abs(off) > TOLERANCE_PX) {
    layout.above += off;
    setFillHeight(layout.last, pages.room - layout.above);
  }
  layout.lowest = wrong.length && last ? down(last.el.getBoundingClientRect().bottom) : lowest;
}

const TOLERANCE_PX = 0.3;

function bottomOf(el: HTMLElement, tab: HTMLElement): number {
  return placesIn(tab).down(el.getBoundingClientRect().bottom);
}

/** Shows the heads of its tables as they are now on all their pages, and the header and the footer. */
export function repeatHeadsOf(tab: HTMLElement): void {
  const layout = layouts.get(tab);
  if (!layout) return;
  repeatHeads(layout.ends);
  paintHeads(tab, layout.ends);
}

function repeatHeads(ends: readonly PlacedEnd[]): void {
  const drawn = new Map<HTMLTableSectionElement, DrawnHead>();
  const heads = ends.map(({ place, head }) => {
    // A table that has just gone is still in the layout.
    const stored = (head && place.closest('table')?.tHead) || null;
    if (stored && !drawn.has(stored)) drawn.set(stored, drawHead(stored));
    return stored && drawn.get(stored)!;
  });
  ends.forEach(({ mark }, at) => {
    if (mark.kind === 'row') repeatHead(mark, heads[at]!);
  });
}

/** Copies are made again only where they would show something else. */
function paintHeads(tab: HTMLElement, placed: readonly PlacedEnd[]): void {
  const total = placed.length + 1;
  if (tab.getAttribute(PAGE_COUNT_ATTR) !== String(total)) tab.setAttribute(PAGE_COUNT_ATTR, String(total));
  const heads = headsOf(tab);
  const key = headsKey(tab, heads);
  placed.forEach(({ mark }, at) => {
    const page = at + 1;
    const numbers = `${page}/${key.includes('"pages"') ? total : ''}`;
    if (mark.heads === key && mark.numbers === numbers) return;
    // The first page may have none.
    if (mark.heads === key && page > 1 && !mark.numbers.startsWith('1/')) {
      paintRunningNumbers(mark.gap, tab, page, total);
    } else paintRunning(mark.gap, tab, page, total, heads);
    mark.heads = key;
    mark.numbers = numbers;
  });
  paintStoredHeads(tab, total, heads);
}
