// The words of a PDF in reading order, and where on its pages each of them is drawn.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { createLogger } from '../../../core/log/logger.ts';

export interface TextLayer {
  text: string;
  /** In the order of the text. */
  runs: TextRun[];
  /** Where each page begins in the text. */
  pageStart: number[];
  /** The document has more pages. */
  partial: boolean;
}

/** A stretch of text that is drawn at once. Places are shares of the page's width and height, from its top left. */
export interface TextRun {
  start: number;
  end: number;
  /** From 1. */
  page: number;
  /** Where its baseline begins. */
  ox: number;
  oy: number;
  /** How its baseline runs on to its end. */
  ax: number;
  ay: number;
  /** The way from its baseline up to the top of its letters. */
  ux: number;
  uy: number;
  rtl: boolean;
  font: string;
}

export interface HitBox {
  page: number;
  x: number;
  y: number;
  w: number;
  h: number;
}

export const MOST_PAGES = 400;
export const EMPTY_LAYER: TextLayer = { text: '', runs: [], pageStart: [], partial: false };

/** The logger of everything that searches in a file. */
export const log = createLogger('TeammatePeekFind');

/** Null when nobody wants it any more. Pages that can't be read are left without text. */
export async function readLayer(
  pdf: Pick<PDFDocumentProxy, 'numPages' | 'getPage'>,
  isWanted: () => boolean,
): Promise<TextLayer | null> {
  const { Util } = await import('pdfjs-dist');
  const runs: TextRun[] = [];
  const pageStart: number[] = [];
  const count = Math.min(pdf.numPages, MOST_PAGES);
  let text = '';
  for (let n = 1; n <= count; n++) {
    if (!isWanted()) return null;
    pageStart.push(text.length);
    const page = await pdf.getPage(n).catch(() => null);
    if (!page) continue;
    const { width, height, transform } = page.getViewport({ scale: 1 });
    const { items, styles } = await itemsOn(page);
    for (const line of linesOf(items)) {
      for (const item of logicalOrder(line.filter(({ str }) => str))) {
        const [start, end] = [text.length, text.length + item.str.length];
        const matrix = Util.transform(transform, item.transform) as Matrix;
        const family = styles[item.fontName]?.fontFamily || 'sans-serif';
        const font = `"${item.fontName.replaceAll('"', '')}", ${family}`;
        runs.push({
          start,
          end,
          page: n,
          ...placeOf(matrix, item.width, width, height),
          rtl: item.dir === 'rtl',
          font,
        });
        text += item.str;
      }
      if (line.at(-1)!.hasEOL) text += '\n';
    }
    text += '\n\n';
    page.cleanup();
  }
  return { text, runs, pageStart, partial: pdf.numPages > count };
}

type PageText = Awaited<ReturnType<PDFPageProxy['getTextContent']>>;
type TextItem = Extract<PageText['items'][number], { str: string }>;
type Matrix = [a: number, b: number, c: number, d: number, e: number, f: number];

async function itemsOn(page: PDFPageProxy): Promise<{ items: TextItem[]; styles: PageText['styles'] }> {
  try {
    const { items, styles } = await page.getTextContent();
    return { items: items.filter((item) => 'str' in item), styles };
  } catch (error) {
    log.warn('[find-pdf] text not read', { page: page.pageNumber, error: (error as Error).name });
    return { items: [], styles: {} };
  }
}

/** As shares of the page. */
function placeOf([a, b, c, d, e, f]: Matrix, itemWidth: number, width: number, height: number) {
  const along = (itemWidth || Math.hypot(c, d) || 10) / (Math.hypot(a, b) || 1);
  return {
    ox: e / width,
    oy: f / height,
    ax: (a * along) / width,
    ay: (b * along) / height,
    ux: c / width,
    uy: d / height,
  };
}

export interface LineItem {
  str: string;
  dir: string;
}

function linesOf<Item extends { hasEOL: boolean }>(items: readonly Item[]): Item[][] {
  const lines: Item[][] = [];
  let open: Item[] | null = null;
  for (const item of items) {
    if (!open) lines.push((open = []));
    open.push(item);
    if (item.hasEOL) open = null;
  }
  return lines;
}

/** Puts the pieces of a line, as they are drawn from left to right, into the order in which they are read. */
export function logicalOrder<Item extends LineItem>(line: readonly Item[]): Item[] {
  const strong = line.filter(isStrong);
  const lengthOf = (items: readonly Item[]): number => items.reduce((sum, { str }) => sum + str.length, 0);
  const rtlLength = lengthOf(strong.filter(({ dir }) => dir === 'rtl'));
  if (rtlLength === 0) return [...line];
  const isRtl = 2 * rtlLength >= lengthOf(strong);
  const levels = levelsOf(line, isRtl);
  return turned(turned([...line.keys()], levels, 1), levels, 2).map((at) => line[at]!);
}

const isStrong = ({ str }: LineItem): boolean => /\S/.test(str);

/** 1 for what reads from right to left, 2 for what reads the other way within it. Blanks go with what is on both sides. */
function levelsOf(line: readonly LineItem[], isRtl: boolean): number[] {
  const own = line.map((item) => (isStrong(item) ? (item.dir === 'rtl' ? 1 : isRtl ? 2 : 0) : null));
  const before = carried(own);
  const after = carried(own.toReversed()).toReversed();
  return own.map((level, at) => level ?? (before[at] === after[at] ? before[at] : null) ?? Number(isRtl));
}

/** Each gap holds what stands before it. */
function carried(levels: readonly (number | null)[]): (number | null)[] {
  let last: number | null = null;
  return levels.map((level) => (last = level ?? last));
}

/** Turns every longest stretch of places whose level is at least the given one. */
function turned(places: readonly number[], levels: readonly number[], least: number): number[] {
  const result: number[] = [];
  let stretch: number[] = [];
  for (const place of places) {
    if (levels[place]! >= least) {
      stretch.push(place);
      continue;
    }
    result.push(...stretch.reverse(), place);
    stretch = [];
  }
  return result.concat(stretch.reverse());
}
