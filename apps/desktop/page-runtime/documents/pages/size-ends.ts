// How high the marks at the ends of pages have to be, so that the text behind each begins on its page.
import type { LineCut } from './line-cuts.ts';
import { setFillHeight } from './page-gaps.ts';
import type { PlacedEnd } from './placed-ends.ts';
import { betweenPages, type Sheet } from './sheet-of-paper.ts';

/** So much below the last line before a cut, or rounding could push that line over. */
const CLEARANCE_PX = 1;

/** How much further down the gap, and the text behind it, stand than they should. */
export function errorOf(end: PlacedEnd, down: (y: number) => number): [above: number, below: number] {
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
  return [
    down(gap.top) - text - room,
    top - down(gap.bottom) - head - (isForced ? unit.top - used : unit.lead),
  ];
}

/** Answers whether the mark has another size than before. */
export function sizeEnd(end: PlacedEnd, sheet: Sheet, tab: HTMLElement): boolean {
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

export function lineCutOf({ unit, cut, room }: PlacedEnd, sheet: Sheet): LineCut {
  const from = cut! - unit.top - unit.inset! + CLEARANCE_PX;
  return { from, to: from + room + betweenPages(sheet) - CLEARANCE_PX };
}
