// Finds the mark and the place in the text for every end of a page. Marks that are there are used again.
import type { StandingEnd } from './far-pages.ts';
import { authoredBefore, blocksBesideFloats, outermost } from './flow-units.ts';
import { type PageEnd, type PagesOfText, repeatedHead } from './page-ends.ts';
import { type EndKind, type EndMark, makeEndMark, PAGE_FILL, PAGE_GAP } from './page-gaps.ts';
import type { Sheet } from './sheet-of-paper.ts';
import type { TextUnit } from './text-units.ts';

/** An end of a page with the place that it gets in the text. */
export interface PlacedEnd extends PageEnd, StandingEnd {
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

export interface Plan {
  units: TextUnit[];
  pages: PagesOfText;
  ends: PlacedEnd[];
  left: EndMark[];
}

/** Finds a mark for every end. Only reads: what it makes is not in the page yet. */
export function planEnds(
  tab: HTMLElement,
  { room }: Sheet,
  units: TextUnit[],
  pages: PagesOfText,
  before?: readonly PlacedEnd[],
): Plan {
  const old = new Map<HTMLElement, EndMark[]>();
  const lost: EndMark[] = [];
  for (const { place, mark } of before ?? []) {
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

/** An undo, or somebody else's change, can have moved the text away from its mark. */
function standsBefore({ nodes }: EndMark, place: Element): boolean {
  if (nodes.some((node, at) => !node.isConnected || (at > 0 && node.previousSibling !== nodes[at - 1])))
    return false;
  let next = nodes.at(-1)!.nextSibling;
  while (next instanceof Element && next.matches(`${PAGE_GAP}, ${PAGE_FILL}`)) next = next.nextSibling;
  return next === place;
}

/** The child of the tab that holds an element. */
export function blockOf(el: Node, tab: HTMLElement): HTMLElement {
  let block = el as HTMLElement;
  while (block.parentElement !== tab) block = block.parentElement!;
  return block;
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
