// What stands on most pages of a printed text and belongs to none: running heads, footers and page numbers.
import { oneLine } from '#shared/text/one-line.ts';
import type { PdfLine } from './pdf-lines.ts';

const EDGE_LINES = 2;
const LEAST_PAGES = 3;
const USUAL_SIZE = 10;

/** The size in which most of the text is set. */
export function bodySize(lines: readonly PdfLine[]): number {
  const weights = new Map<number, number>();
  for (const { size, text } of lines) {
    const rounded = Math.round(size * 2) / 2;
    weights.set(rounded, (weights.get(rounded) ?? 0) + text.length);
  }
  let best = 0;
  for (const [size, weight] of weights) if (weight > (weights.get(best) ?? 0)) best = size;
  return best || USUAL_SIZE;
}

/** The keys of the lines that come again at the top or the foot of at least half of the pages. */
export function repeatedEdges(lines: readonly PdfLine[]): Set<string> {
  const pages = [...Map.groupBy(lines, ({ page }) => page).values()];
  if (pages.length < LEAST_PAGES) return new Set();
  const counts = new Map<string, number>();
  for (const page of pages)
    for (const key of new Set([...edgesOf(page)].map(edgeKey))) counts.set(key, (counts.get(key) ?? 0) + 1);
  const isRepeated = ([key, count]: [string, number]) =>
    key !== '' && count >= LEAST_PAGES && count * 2 >= pages.length;
  return new Set([...counts].filter(isRepeated).map(([key]) => key));
}

/** Only at an edge, and no larger than the text: a chapter's heading stays, and so does a number in the text. */
export function withoutPageEdges(lines: readonly PdfLine[]): PdfLine[] {
  const repeated = repeatedEdges(lines);
  if (repeated.size === 0) return [...lines];
  const largest = bodySize(lines) + 0.5;
  const edges = [...Map.groupBy(lines, ({ page }) => page).values()]
    .flatMap((page) => [...edgesOf(page)])
    .filter((line) => line.size <= largest && repeated.has(edgeKey(line)));
  // Words of the text can come again at an edge, but hardly ever at the same height.
  const places = Map.groupBy(edges, (line) => `${Math.round(line.y / 3)} ${edgeKey(line)}`);
  const dropped = new Set([...places.values()].filter(({ length }) => length >= LEAST_PAGES).flat());
  return lines.filter((line) => !dropped.has(line));
}

/** They can come first in a page's text, and last. */
function edgesOf(page: readonly PdfLine[]): Set<PdfLine> {
  const downwards = page.toSorted((a, b) => b.y - a.y);
  return new Set([...downwards.slice(0, EDGE_LINES), ...downwards.slice(-EDGE_LINES)]);
}

/** The same for "Page 3" and "Page 12". */
function edgeKey({ text }: PdfLine): string {
  return oneLine(text).replace(/\d+/g, '#');
}
