// The lines of a PDF's page, of the pieces of text that its reader reports, with the place on the page of every
// character: so that a bar can be laid over exactly what a line says.

/** A piece of text, as the PDF reader gives it. */
export interface PdfTextItem {
  str: string;
  /** The text matrix; its last two numbers are where the baseline begins. In points, from the bottom left. */
  transform: readonly number[];
  width: number;
  height: number;
  fontName?: string;
}

export interface PdfBox {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export interface PdfTextRun {
  str: string;
  x: number;
  y: number;
  /** Of the font, in points. */
  size: number;
  width: number;
  rotated: boolean;
  bbox: PdfBox;
  fontName?: string;
}

export interface PageLine {
  text: string;
  /** From 1. */
  page: number;
  /** One for each unit of the text; none for what the page doesn't show. */
  boxes: (PdfBox | null)[];
}

/** The width of each character of a run, in any unit. `length` is the run's own, in sizes of its font. */
export type Measure = (text: string, fontName?: string, length?: number) => readonly number[] | undefined;

/** Pieces of text that are read of one page. */
export const MAX_ITEMS = 20_000;

const BELOW = 0.3;
const SAME_LINE = 0.4;
const WORD_GAP = 0.15;
const COLUMN_GAP = 2.5;
/** Columns may stand as near as that where several rows go on at the same place. */
const ALIGNED_GAP = 0.6;
/** And as that, where the row beside it has as many pieces at the same places. */
const CELL_GAP = 0.4;

export function runOf({ str, transform, width, height, fontName }: PdfTextItem): PdfTextRun | null {
  if (typeof str !== 'string' || !str || !(transform?.length >= 6)) return null;
  const [a, b, c, d, e, f] = transform as [number, number, number, number, number, number];
  if (![a, b, c, d, e, f].every(Number.isFinite)) return null;
  const size = Math.max(1, Math.hypot(c, d) || height || Math.hypot(a, b) || 10);
  const length = width > 0 ? width : 0;
  const isTurned = Math.abs(b) > 0.001 * (Math.abs(a) || 1) || Math.abs(c) > 0.001 * (Math.abs(d) || 1);
  const along = unit(a, b, [1, 0]);
  const up = unit(c, d, [0, 1]);
  const reach = length || 0.6 * size * str.length;
  const corners = [0, reach].flatMap((right) =>
    [-BELOW * size, size].map(
      (top) => [e + along[0] * right + up[0] * top, f + along[1] * right + up[1] * top] as const,
    ),
  );
  const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
  return {
    str,
    x: e,
    y: f,
    size,
    width: length,
    rotated: isTurned || a < 0 || d < 0,
    bbox: { x0: Math.min(...xs), y0: Math.min(...ys), x1: Math.max(...xs), y1: Math.max(...ys) },
    ...(fontName !== undefined && { fontName }),
  };
}

/** One box for each unit of the run; a turned run has the same box for all. */
export function charBoxes(run: PdfTextRun, measure?: Measure): PdfBox[] {
  const units = run.str.split('');
  if (run.rotated) return units.map(() => ({ ...run.bbox }));
  const weights = widthsOf(run, measure) ?? units.map(() => 1);
  const width = run.width || run.bbox.x1 - run.bbox.x0;
  const scale = width / Math.max(1e-6, sumOf(weights));
  let x = run.x;
  return weights.map((weight) => {
    const x0 = x;
    x += weight * scale;
    return { x0, y0: run.y - BELOW * run.size, x1: x, y1: run.y + run.size };
  });
}

/** The page's lines from top to bottom, then its turned runs. None where the page can't be read. */
export function pageLines(page: number, items: readonly PdfTextItem[], measure?: Measure): PageLine[] {
  try {
    return readPageLines(page, items, measure);
  } catch {
    return [];
  }
}

/** The same, but fails where the page can't be read. */
export function readPageLines(page: number, items: readonly PdfTextItem[], measure?: Measure): PageLine[] {
  const runs = items.slice(0, MAX_ITEMS).flatMap((item) => {
    const run = runOf(item);
    return run?.str.trim() ? run : [];
  });
  const upright = runs
    .filter(({ rotated }) => !rotated)
    .sort((one, other) => other.y - one.y || one.x - other.x);
  const rows = inRows(upright);
  const starts = new Map<number, number>();
  for (const [, ...more] of rows)
    for (const { x } of more) starts.set(Math.round(x), (starts.get(Math.round(x)) ?? 0) + 1);
  const gaps = new Map<PdfTextRun, number>();
  for (const [at, row] of rows.entries()) {
    const gap = cellGap(row, rows[at - 1]) ?? cellGap(row, rows[at + 1]);
    if (gap !== undefined) for (const run of row) gaps.set(run, gap);
  }
  const isColumn = ({ x }: PdfTextRun): boolean =>
    [-1, 0, 1].reduce((count, off) => count + (starts.get(Math.round(x) + off) ?? 0), 0) > 1;
  const gapOf = (run: PdfTextRun): number => gaps.get(run) ?? (isColumn(run) ? ALIGNED_GAP : COLUMN_GAP);
  return [
    ...rows.map((row) => lineOf(page, row, gapOf, measure)),
    ...runs
      .filter(({ rotated }) => rotated)
      .map((run) => composed({ text: run.str, page, boxes: charBoxes(run) })),
  ];
}

/** The place of [start, end) on the page, a little larger than its characters. */
export function spanRects({ boxes }: PageLine, start: number, end: number, pad = 2, padEm = 0.15): PdfBox[] {
  const held = boxes.slice(start, end).filter((box) => box !== null);
  if (held.length === 0) return [];
  const box = held.reduce(united);
  const height = box.y1 - box.y0;
  const beside = 0.75 * pad + 0.4 * padEm * height;
  const above = Math.min(pad + padEm * height, 0.1 * height + pad);
  return [{ x0: box.x0 - beside, y0: box.y0 - above, x1: box.x1 + beside, y1: box.y1 + above }];
}

/** Runs on one baseline, from left to right. They come from top to bottom. */
function inRows(runs: readonly PdfTextRun[]): PdfTextRun[][] {
  const largest = runs.reduce((most, { size }) => Math.max(most, size), 0);
  const rows: PdfTextRun[][] = [];
  let open = 0;
  for (const run of runs) {
    while (open < rows.length && rows[open]![0]!.y - run.y > SAME_LINE * largest) open++;
    let row: PdfTextRun[] | undefined;
    for (let at = open; at < rows.length && !row; at++) {
      const [first] = rows[at]!;
      if (Math.abs(first!.y - run.y) <= SAME_LINE * Math.max(first!.size, run.size)) row = rows[at];
    }
    if (row) row.push(run);
    else rows.push([run]);
  }
  return rows.map((row) => row.sort((one, other) => one.x - other.x));
}

/**
 * From which gap on the pieces of a row are cells: it has as many as the row beside it, each above or below one of those. A heading is
 * often centred, and may fill its cells.
 */
function cellGap(row: readonly PdfTextRun[], other: readonly PdfTextRun[] = []): number | undefined {
  const beside = piecesOf(other);
  const isBeside = (cells: readonly [number, number][]): boolean =>
    cells.length > 1 &&
    cells.length === beside.length &&
    cells.every(([from, to], at) => from < beside[at]![1] && beside[at]![0] < to);
  if (isBeside(piecesOf(row))) return CELL_GAP;
  return isBeside(row.map(({ x, bbox }) => [x, bbox.x1])) ? WORD_GAP : undefined;
}

/** Where the pieces of a row begin and end that stand apart. */
function piecesOf(row: readonly PdfTextRun[]): [from: number, to: number][] {
  const pieces: [number, number][] = [];
  for (const { x, size, bbox } of row) {
    const last = pieces.at(-1);
    if (last && x - last[1] <= CELL_GAP * size) last[1] = Math.max(last[1], bbox.x1);
    else pieces.push([x, bbox.x1]);
  }
  return pieces;
}

function lineOf(
  page: number,
  row: readonly PdfTextRun[],
  /** From which gap on a run begins a column, in sizes of its font. */
  gapOf: (run: PdfTextRun) => number,
  measure?: Measure,
): PageLine {
  let text = '';
  const boxes: PageLine['boxes'] = [];
  let right = Number.NEGATIVE_INFINITY;
  for (const run of row) {
    const gap = text ? run.x - right : 0;
    let space = '';
    if (gap > gapOf(run) * run.size) space = '   ';
    else if (gap > WORD_GAP * run.size && !/\s$/.test(text) && !/^\s/.test(run.str)) space = ' ';
    text += space + run.str;
    for (const _ of space) boxes.push(null);
    for (const box of charBoxes(run, measure)) boxes.push(box);
    right = Math.max(right, run.bbox.x1);
  }
  return composed({ text, page, boxes });
}

const WITH_MARKS = /[^\p{M}]\p{M}+/gu;

/** Letters that are written as a letter and its marks become one, as all words are that they are held against. */
function composed(line: PageLine): PageLine {
  if (line.text.normalize('NFC') === line.text) return line;
  let text = '';
  const boxes: PageLine['boxes'] = [];
  let from = 0;
  const copy = (to: number): void => {
    text += line.text.slice(from, to);
    for (let at = from; at < to; at++) boxes.push(line.boxes[at]!);
  };
  for (const { 0: letter, index } of line.text.matchAll(WITH_MARKS)) {
    copy(index);
    from = index + letter.length;
    const form = letter.normalize('NFC');
    const held = line.boxes.slice(index, from).filter((box) => box !== null);
    text += form;
    boxes.push(...Array.from({ length: form.length }, () => (held.length > 0 ? held.reduce(united) : null)));
  }
  copy(line.text.length);
  return { ...line, text, boxes };
}

function widthsOf(
  { str, fontName, width: length, size }: PdfTextRun,
  measure: Measure | undefined,
): readonly number[] | undefined {
  try {
    const widths = measure?.(str, fontName, length > 0 ? length / size : undefined);
    const isUsable =
      Array.isArray(widths) &&
      widths.length === str.length &&
      widths.every((width) => Number.isFinite(width) && width >= 0) &&
      sumOf(widths) > 0;
    return isUsable ? widths : undefined;
  } catch {
    return undefined;
  }
}

function united(one: PdfBox, other: PdfBox): PdfBox {
  return {
    x0: Math.min(one.x0, other.x0),
    y0: Math.min(one.y0, other.y0),
    x1: Math.max(one.x1, other.x1),
    y1: Math.max(one.y1, other.y1),
  };
}

function unit(x: number, y: number, otherwise: readonly [number, number]): readonly [number, number] {
  const length = Math.hypot(x, y);
  return length === 0 ? otherwise : [x / length, y / length];
}

function sumOf(numbers: readonly number[]): number {
  return numbers.reduce((sum, number) => sum + number, 0);
}
