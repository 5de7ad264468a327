// The headings of a table, where they stand so near each other that the PDF reader takes them for one run of text: the row beside
// it tells where each of them begins. So it is with values that fill their cells.
import type { PdfTextItem } from '#shared/asks/blackout/page-lines.ts';

/** In heights of the text. */
const FARTHEST_BELOW = 2.4;
const OFF = 0.45;
const LEAST_GAP = 0.7;
/** "1 284,50" */
const IN_NUMBER = /(?<!\d)\d{1,3} $/;

export function withHeadingsApart(items: readonly PdfTextItem[]): PdfTextItem[] {
  return cellsApart(cellsApart(items, true), false);
}

/** Headings are told by the row below them, and the values by their headings. */
function cellsApart(items: readonly PdfTextItem[], areHeadings: boolean): PdfTextItem[] {
  const rows = new Map<number, PdfTextItem[]>();
  for (const item of items) {
    if (item.str.trim()) rows.set(heightOf(item), [...(rows.get(heightOf(item)) ?? []), item]);
  }
  const heights = [...rows.keys()].sort((one, other) => other - one);
  const places = new Map(heights.map((height, at) => [height, at]));
  return items.flatMap((item) => {
    const at = places.get(heightOf(item));
    if (at === undefined || hasNumber(item) === areHeadings) return item;
    const row = rows.get(heights[areHeadings ? at + 1 : at - 1]!) ?? [];
    return row.length > 1 && row.some(hasNumber) === areHeadings ? apart(item, row) : item;
  });
}

function heightOf({ transform }: PdfTextItem): number {
  return Math.round(transform[5]!);
}

function hasNumber({ str }: PdfTextItem): boolean {
  return /\d{2}/.test(str);
}

function apart(item: PdfTextItem, row: readonly PdfTextItem[]): PdfTextItem[] {
  const [left, top] = [item.transform[4]!, item.transform[5]!];
  const size = item.height || Math.abs(item.transform[3]!) || 10;
  if (
    !/\S \S/.test(item.str) ||
    /[,;!?:]\s|[.,;!?]$/.test(item.str) ||
    Math.abs(top - heightOf(row[0]!)) > FARTHEST_BELOW * size
  )
    return [item];
  const columns = row.map(({ transform }) => transform[4]!);
  // What is centred, or ends below its heading, begins anywhere.
  if (!columns.some((x) => Math.abs(x - left) < size / 3)) return [item];
  const starts = columns.filter((x) => x > left + size && x < left + item.width - size / 2);
  if (starts.length === 0) return [item];
  const widths = item.str.split('').map(widthOf);
  const scale = item.width / widths.reduce((sum, width) => sum + width, 0);
  const words: { at: number; x: number }[] = [];
  let x = left;
  for (const [at, letter] of item.str.split('').entries()) {
    if (
      letter !== ' ' &&
      item.str[at - 1] === ' ' &&
      !(IN_NUMBER.test(item.str.slice(0, at)) && /^\d{3}(?!\d)/.test(item.str.slice(at)))
    )
      words.push({ at, x });
    x += widths[at]! * scale;
  }
  const cuts = starts.flatMap(
    (start) =>
      words.find(
        (word) => Math.abs(word.x - start) <= OFF * size && !/^[\p{Ll}(]{1,3}\s/u.test(item.str.slice(word.at)),
      )?.at ?? [],
  );
  // A sentence above a table has its words anywhere.
  if (cuts.length < starts.length || new Set(cuts).size < cuts.length) return [item];
  return [0, ...cuts].map((from, at) => {
    const begin = at === 0 ? left : starts[at - 1]!;
    const end = starts[at] ?? left + item.width + LEAST_GAP * size;
    return {
      ...item,
      str: item.str.slice(from, cuts[at]).trim(),
      width: Math.max(1, end - begin - LEAST_GAP * size),
      transform: [...item.transform.slice(0, 4), begin, top],
    };
  });
}

/** Roughly, as most fonts have them. */
function widthOf(letter: string): number {
  if (/[ijl.,:;'|! ]/.test(letter)) return 0.26;
  if (/[frtI()-]/.test(letter)) return 0.33;
  if (/[mwMW@]/.test(letter)) return 0.84;
  return /\p{Lu}/u.test(letter) ? 0.69 : 0.53;
}
