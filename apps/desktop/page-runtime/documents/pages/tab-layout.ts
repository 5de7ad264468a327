/**
 * Lays one tab out in pages: measures its text as if there were none, works out where they end, and puts the ends into
 * the text. Everything is read before anything is written, and ends that stay where they were are used again.
 */
import { COLUMNS_ATTR, PAGE_COUNT_ATTR } from '#shared/documents/document-markup.ts';
import { besideIt, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { joinColumnParts, splitColumnSection } from './column-split.ts';
import { endsForNow, NEAR_PAGES, type RightUntil, rightUntil, type StandingEnd } from './far-pages.ts';
import { blocksBesideFloats, REACHED } from './flow-units.ts';
import { CUT_TEXT, hideCuts, type LineCut, showCuts } from './line-cuts.ts';
import { keepAwake, restAfterCuts, wakeText } from './long-text.ts';
import { type PageEnd, type PagesOfText, pageEnds, repeatedHead } from './page-ends.ts';
import {
  alignGapToSheet,
  DESK_PX,
  type EndKind,
  type EndMark,
  makeEndMark,
  makeFill,
  PAGE_FILL,
  PAGE_GAP,
  putBefore,
  removeMarks,
  setFillHeight,
  withoutMarks,
} from './page-gaps.ts';
import { headsKey, headsOf, paintRunning, paintRunningNumbers, paintStoredHeads } from './running-heads.ts';
import { type DrawnHead, drawHead, repeatHead } from './table-heads.ts';
import { measureUnits, placesIn, type TextUnit, updateUnits } from './text-units.ts';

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
    const { units, pages } = measure(tab, sheet);
    return planEnds(tab, sheet, units, pages, before);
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
  const hasMoved = writeEnds(tab, sheet, planEnds(tab, sheet, units, pages, before), before, true);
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

interface Sheet {
  /** How much text fits on a page. */
  room: number;
  top: number;
  foot: number;
  left: number;
  right: number;
  width: number;
}

/** An end of a page with the place that it gets in the text. */
interface PlacedEnd extends PageEnd, StandingEnd {
  mark: EndMark;
  unit: TextUnit;
  /** The block or row before which the mark stands. */
  place: HTMLElement;
  /** Where the cut before this one lies in the same text. */
  cutBefore: number | null;
  /** The unit above a whole one, and how much further down its page reaches. */
  previous: TextUnit | undefined;
  over: number;
  /** How high the head of its table is, which stands there again. */
  head: number;
  isNew: boolean;
  /** The margins around the mark are not known yet. */
  isUnsettled: boolean;
}

interface Plan {
  units: TextUnit[];
  pages: PagesOfText;
  ends: PlacedEnd[];
  left: EndMark[];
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

/** However wide somebody makes the margins, every page takes a few lines. */
const LOWEST_ROOM_PX = 48;

function sheetOf(tab: HTMLElement): Sheet {
  const style = getComputedStyle(tab);
  const pixels = (length: string) => Number.parseFloat(length) || 0;
  const top = pixels(style.paddingTop);
  const foot = pixels(style.paddingBottom);
  const height = pixels(style.minHeight);
  // Without the style of documents there is no paper, and so one long page.
  const room = height ? Math.max(LOWEST_ROOM_PX, height - top - foot) : Number.POSITIVE_INFINITY;
  return {
    room,
    top,
    foot,
    left: pixels(style.paddingLeft),
    right: pixels(style.paddingRight),
    width: tab.offsetWidth,
  };
}

function measure(tab: HTMLElement, sheet: Sheet): { units: TextUnit[]; pages: PagesOfText } {
  /** Sections that could not be parted where they are; then they go to the next page, and are tried once more. */
  const refused = new Map<Element, number>();
  for (;;) {
    const units = measureUnits(tab);
    for (const unit of units) {
      if (unit.el.hasAttribute(COLUMNS_ATTR)) unit.parts = PARTS[refused.get(unit.el) ?? 0];
    }
    const pages = pageEnds(units, sheet.top, sheet.room);
    if (!pages.parted) return { units, pages };
    const section = units[pages.parted.unit]!.el;
    if (!splitColumnSection(section, pages.parted.room)) refused.set(section, (refused.get(section) ?? 0) + 1);
  }
}

const PARTS = ['anywhere', 'alone'] as const;

/** Finds a mark for every end. Only reads: what it makes is not in the page yet. */
function planEnds(
  tab: HTMLElement,
  { room }: Sheet,
  units: TextUnit[],
  pages: PagesOfText,
  before?: TabLayout,
): Plan {
  const old = new Map<HTMLElement, EndMark[]>();
  const lost: EndMark[] = [];
  for (const { place, mark } of before?.ends ?? []) {
    if (standsBefore(mark, place)) old.set(place, [...(old.get(place) ?? []), mark]);
    else lost.push(mark);
  }
  const beside = blocksBesideFloats(tab);
  const places = pages.ends.map((end, at) => {
    const { el, inset } = units[end.next]!;
    const place = end.cut === null ? outermost(el, tab) : el;
    const isCutOnce = [at - 1, at + 1].every(
      (other) => pages.ends[other]?.next !== end.next || pages.ends[other]!.cut === null,
    );
    const kindOfCut = isCutOnce && inset !== null && !beside.has(blockOf(place, tab)) ? 'cut' : 'float';
    const kind: EndKind = end.cut !== null ? kindOfCut : IN_TABLE.has(place.localName) ? 'row' : 'block';
    const [mark] = old.get(place) ?? [];
    const isRight = mark?.kind === kind && isAsWide(mark, el);
    return { place, kind, known: isRight ? old.get(place)!.shift() : undefined };
  });
  // The others move to where pages end now. In their order, they mostly keep their page and what they show of it.
  const left = [...lost, ...[...old.values()].flat()];
  const free = left.filter(({ kind }) => kind !== 'row');
  const ends = pages.ends.map((end, at): PlacedEnd => {
    const unit = units[end.next]!;
    const { place, kind, known } = places[at]!;
    const isNew = !known;
    const moved = known || kind === 'row' ? undefined : free.shift();
    const mark = known ?? moved ?? makeEndMark(kind, kind === 'row' ? columnsOf(unit.el) : 1);
    if (moved) Object.assign(moved, { kind, above: 0, below: 0, size: '' });
    if (isNew && kind === 'block') {
      mark.above = marginOf(authoredBefore(place), 'margin-bottom');
      mark.below = marginOf(place, 'margin-top');
    }
    if (isNew && kind === 'cut') mark.above = marginOf(authoredBefore(place), 'margin-bottom') - unit.above;
    const earlier = pages.ends[at - 1];
    const cutBefore = earlier?.next === end.next ? earlier.cut : null;
    const previous = units[end.next - 1];
    const over = end.used - (previous?.bottom ?? 0);
    const isUnsettled = isNew || mark.behind !== previous?.el;
    mark.behind = previous?.el;
    const inUnit = end.cut === null ? null : end.cut - unit.top;
    const head = kind === 'row' ? repeatedHead(unit, room) : 0;
    return { ...end, mark, unit, inUnit, place, cutBefore, previous, over, head, isNew, isUnsettled };
  });
  return { units, pages, ends, left: left.filter((mark) => mark.kind === 'row' || free.includes(mark)) };
}

/** Also those that stand there for a text which has been replaced. */
function marksBefore(unit: HTMLElement, tab: HTMLElement): HTMLElement[] {
  const marks: HTMLElement[] = [];
  for (const place of new Set([unit, outermost(unit, tab)])) {
    let el = place.previousElementSibling;
    for (; el && isOverlayElement(el); el = el.previousElementSibling) marks.push(el as HTMLElement);
  }
  return marks;
}

/** An undo, or somebody else's change, can have moved the text away from its mark. */
function standsBefore({ nodes }: EndMark, place: Element): boolean {
  if (nodes.some((node, at) => !node.isConnected || (at > 0 && node.previousSibling !== nodes[at - 1])))
    return false;
  let next = nodes.at(-1)!.nextSibling;
  while (next instanceof Element && next.matches(`${PAGE_GAP}, ${PAGE_FILL}`)) next = next.nextSibling;
  return next === place;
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

/** So much below the last line before a cut, or rounding could push that line over. */
const CLEARANCE_PX = 1;

function bottomOf(el: HTMLElement, tab: HTMLElement): number {
  return placesIn(tab).down(el.getBoundingClientRect().bottom);
}

/** How much further down the gap, and the text behind it, stand than they should. */
function errorOf(end: PlacedEnd, down: (y: number) => number): [above: number, below: number] {
  const { mark, unit, cut, cutBefore, previous, over, head, used, room, isForced } = end;
  const top = down(unit.el.getBoundingClientRect().top);
  if (cut !== null) {
    if (cutBefore !== null) return [0, 0];
    const box = mark.kind === 'cut' ? mark.gap : mark.fill;
    const at = mark.kind === 'cut' ? box.getBoundingClientRect().top : box.getBoundingClientRect().bottom;
    return [down(at) - top - (cut - unit.top) - CLEARANCE_PX, 0];
  }
  const gap = mark.gap.getBoundingClientRect();
  const text = down(previous!.el.getBoundingClientRect().bottom) + over;
  return [down(gap.top) - text - room, top - down(gap.bottom) - head - (isForced ? unit.top - used : 0)];
}

/** Answers whether the mark has another size than before. */
function sizeEnd(end: PlacedEnd, sheet: Sheet, tab: HTMLElement): boolean {
  const { mark, unit, cut, cutBefore, room, isForced } = end;
  const { kind, fill, gap, above, below } = mark;
  const between = betweenPages(sheet);
  const isInTab = gap.parentElement === tab;
  const toCut =
    cut === null ? 0 : cut - (cutBefore ?? unit.top) - above + (cutBefore === null ? CLEARANCE_PX : 0);
  const size = {
    block: { fill: room - above, over: 0, gap: between, below: isForced ? 0 : -below },
    row: { fill: room - above - below, over: 0, gap: between, below: 0 },
    cut: { fill: 0, over: toCut, gap: room + between - CLEARANCE_PX, below: 0 },
    float: { fill: toCut, over: 0, gap: room + between - CLEARANCE_PX, below: 0 },
  }[kind];
  const left = isInTab ? -sheet.left : -unit.left;
  const right = isInTab ? -sheet.right : unit.right - sheet.width;
  const key = [size.fill, size.over, size.gap, size.below, left, right, sheet.top]
    .map((px) => px.toFixed(2))
    .join(' ');
  if (key === mark.size) return false;
  mark.size = key;
  setFillHeight(fill, size.fill);
  const width = kind === 'cut' ? `width: ${sheet.width}px; ` : '';
  gap.style.cssText = `${width}height: ${size.gap}px; margin: ${size.over}px ${right}px ${size.below}px ${left}px; --lxp-sheet-top: ${sheet.top}px; --lxp-sheet-foot: ${sheet.foot}px`;
  return true;
}

function lineCutOf({ unit, cut, room }: PlacedEnd, sheet: Sheet): LineCut {
  const from = cut! - unit.top - unit.inset! + CLEARANCE_PX;
  return { from, to: from + room + betweenPages(sheet) - CLEARANCE_PX };
}

function betweenPages({ top, foot }: Sheet): number {
  return foot + DESK_PX + top;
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

/** The child of the tab that holds an element. */
function blockOf(el: Node, tab: HTMLElement): HTMLElement {
  let block = el as HTMLElement;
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
  let before = authoredBefore(el);
  while (before?.localName === 'colgroup') before = authoredBefore(before);
  return before === null;
}

function authoredBefore(el: Element): Element | null {
  return besideIt(el, 'previousElementSibling');
}

const IN_TABLE = new Set(['tr', 'tbody', 'tfoot', 'thead', 'caption']);

/** Columns may have come to its table, or gone. */
function isAsWide({ nodes: [row] }: EndMark, el: HTMLElement): boolean {
  return !(row instanceof HTMLTableRowElement) || row.cells[0]!.colSpan === columnsOf(el);
}

function columnsOf(el: HTMLElement): number {
  const row = el.closest('table')!.rows[0];
  return [...(row?.cells ?? [])].reduce((sum, { colSpan }) => sum + colSpan, 0) || 1;
}

/** What is said in pixels is known without laying the text out, which other lengths need. */
function marginOf(el: Element | null, side: 'margin-top' | 'margin-bottom'): number {
  const said = el?.computedStyleMap?.().get(side);
  if (said && said instanceof CSSUnitValue && said.unit === 'px') return said.value;
  return el ? Number.parseFloat(getComputedStyle(el).getPropertyValue(side)) || 0 : 0;
}
