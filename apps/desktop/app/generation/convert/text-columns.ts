// Between which edges the lines of a printed page stand.
import type { PdfLine } from './pdf-lines.ts';

export interface Column {
  left: number;
  right: number;
}

/** Of a column, in sizes of its letters. Narrower is a text that has only short lines. */
const LEAST_WIDTH = 12;

/**
 * A column reaches as far as other lines of the text do, but never over a text that stands beside it. Lines of `heading` size
 * and above don't count.
 */
export function columnsOf(lines: readonly PdfLine[], heading: number): (line: PdfLine) => Column {
  const pages = Map.groupBy(lines, ({ page }) => page);
  const stacks = stacksOf(lines);
  const known = new Map<PdfLine, Column>();
  const measure = (line: PdfLine): Column => {
    const { x, end, y, page, size } = line;
    const beside = pages
      .get(page)!
      .filter((other) => stacks.get(other) !== stacks.get(line) && Math.abs(other.y - y) < 3 * size);
    const from = Math.max(-Infinity, ...beside.filter((it) => it.end <= x).map((it) => it.end));
    const to = Math.min(Infinity, ...beside.filter((it) => it.x >= end).map((it) => it.x));
    // A page may hold nothing but a list.
    const near = [page - 1, page, page + 1].flatMap((number) => pages.get(number) ?? []);
    const same = near.filter(
      (it) => it.size < heading && it.x >= from && it.end <= to && it.x < end && it.end > x,
    );
    const left = Math.min(x, ...same.map((it) => it.x));
    const right = Math.max(end, left + LEAST_WIDTH * size, ...same.map((it) => it.end));
    return { left, right: ownRight(pages.get(page)!, line, right) ?? right };
  };
  return (line) => {
    const column = known.get(line) ?? measure(line);
    known.set(line, column);
    return column;
  };
}

/** Lines that come one below the other have the same number. */
function stacksOf(lines: readonly PdfLine[]): Map<PdfLine, number> {
  const stacks = new Map<PdfLine, number>();
  let stack = 0;
  for (const [at, line] of lines.entries()) {
    const before = lines[at - 1];
    if (before && (before.page !== line.page || before.y < line.y)) stack++;
    stacks.set(line, stack);
  }
  return stacks;
}

/** How much of a line its first word takes, with the space before it. */
export function firstWordWidth({ text, x, end }: PdfLine): number {
  return ((end - x) * (text.trim().search(/\s|$/) + 1)) / text.length;
}

/** A quotation stands further in on both sides: all its lines break at an edge of its own. */
function ownRight(page: readonly PdfLine[], line: PdfLine, right: number): number | null {
  const at = page.indexOf(line);
  const isNext = (above: PdfLine | undefined, below: PdfLine | undefined, gap: number): boolean =>
    above !== undefined &&
    below !== undefined &&
    Math.abs(above.x - below.x) < 1 &&
    Math.abs(above.y - below.y - gap) < line.size / 10;
  const gaps = [page[at - 1]?.y ?? Number.NaN, page[at + 1]?.y ?? Number.NaN].map((y) => Math.abs(y - line.y));
  const gap = Math.min(...gaps.filter((one) => one > 0));
  let [from, to] = [at, at];
  while (isNext(page[from - 1], page[from], gap)) from--;
  while (isNext(page[to], page[to + 1], gap)) to++;
  const block = page.slice(from, to + 1);
  const own = Math.max(...block.map(({ end }) => end));
  if (block.length < 3 || own - line.x < 0.6 * (right - line.x)) return null;
  const areFull = block.slice(1).every((below, above) => block[above]!.end + firstWordWidth(below) > own);
  return areFull ? own : null;
}
