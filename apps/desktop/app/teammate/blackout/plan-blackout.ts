// Where black bars belong on the pages of a PDF, so that a copy of it shows none of its sensitive numbers. The plan says
// aloud what it couldn't read: a page without bars looks like a page without secrets.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { hideSpans } from '#shared/asks/blackout/find-hideable.ts';
import type { HideKind } from '#shared/asks/blackout/finders.ts';
import {
  MAX_ITEMS,
  type PageLine,
  type PdfBox,
  type PdfTextItem,
  readPageLines,
  spanRects,
} from '#shared/asks/blackout/page-lines.ts';
import { createLogger } from '../../core/log/logger.ts';
import { annotationLines, LONGEST_VALUE, type PdfAnnotation, typedIn } from './annotation-lines.ts';
import { measurer } from './measurer.ts';
import { turnBack, turnUpright } from './turned-page.ts';

export interface PlannedPage {
  /** From 1. */
  n: number;
  widthPt: number;
  heightPt: number;
  /** Something on it couldn't be read, or only a picture of its words is there: somebody must look at it. */
  unread?: 'partly' | 'picture';
}

/** Shares of the page, from its top left corner. */
export type BarBox = [left: number, top: number, width: number, height: number];

export interface BlackoutBar {
  id: string;
  kind: HideKind;
  /** Equal for the same value on every page. */
  key: string;
  page: number;
  pdfRects: PdfBox[];
  boxes: BarBox[];
}

export interface BlackoutPlan {
  pages: PlannedPage[];
  bars: BlackoutBar[];
}

/** Later pages aren't planned, and no copy has them. */
export const BLACKOUT_MAX_PAGES = 60;

const log = createLogger('blackout');

/** Fails where a page can't be read at all. */
export async function planBlackout(pdf: PDFDocumentProxy): Promise<BlackoutPlan> {
  const began = performance.now();
  const pages: PlannedPage[] = [];
  const lines: PageLine[] = [];
  const viewports = new Map<number, ReturnType<PDFPageProxy['getViewport']>>();
  for (let n = 1; n <= Math.min(pdf.numPages, BLACKOUT_MAX_PAGES); n++) {
    const page = await pdf.getPage(n);
    const viewport = page.getViewport({ scale: 1 });
    viewports.set(n, viewport);
    const read = await readPage(page, n);
    pages.push({
      n,
      widthPt: viewport.width,
      heightPt: viewport.height,
      ...(read.unread && { unread: read.unread }),
    });
    for (const line of read.lines) lines.push(line);
    page.cleanup();
  }

  const { spans, unread } = hideSpans(lines);
  for (const line of unread) pages[lines[line]!.page - 1]!.unread ??= 'partly';
  const bars = spans.flatMap(({ kind, key, line, start, end }, at): BlackoutBar[] => {
    const { page } = lines[line]!;
    const pdfRects = spanRects(lines[line]!, start, end);
    const viewport = viewports.get(page)!;
    const boxes = pdfRects.map(({ x0, y0, x1, y1 }): BarBox => {
      const [left, top] = viewport.convertToViewportPoint(x0, y0) as [number, number];
      const [right, bottom] = viewport.convertToViewportPoint(x1, y1) as [number, number];
      return [
        Math.min(left, right) / viewport.width,
        Math.min(top, bottom) / viewport.height,
        Math.abs(right - left) / viewport.width,
        Math.abs(bottom - top) / viewport.height,
      ];
    });
    return pdfRects.length > 0 ? [{ id: `b${at}`, kind, key, page, pdfRects, boxes }] : [];
  });
  log.info('planned', {
    pages: pages.length,
    bars: bars.length,
    values: distinctValues(bars),
    kinds: hideKindCounts(bars),
    ms: Math.round(performance.now() - began),
  });
  return { pages, bars };
}

export function distinctValues(bars: readonly BlackoutBar[]): number {
  return new Set(bars.map(({ key }) => key)).size;
}

export function hideKindCounts(bars: readonly BlackoutBar[]): Partial<Record<HideKind, number>> {
  const counts: Partial<Record<HideKind, number>> = {};
  for (const { kind } of bars) counts[kind] = (counts[kind] ?? 0) + 1;
  return counts;
}

async function readPage(
  page: PDFPageProxy,
  n: number,
): Promise<{ lines: PageLine[]; unread?: PlannedPage['unread'] }> {
  const turn = page.rotate;
  const { items, styles } = await page.getTextContent();
  const texts = items.filter((item) => 'str' in item).map((item) => turnUpright(item as PdfTextItem, turn));
  const printed = readPageLines(n, texts, measurer(styles)).map((line) => ({
    ...line,
    boxes: line.boxes.map((box) => box && turnBack(box, turn)),
  }));
  const text = printed.map((line) => line.text).join('\n');
  let isWhole = texts.length <= MAX_ITEMS && isLegible(text);
  let typed: PageLine[] = [];
  try {
    const annotations: PdfAnnotation[] = await page.getAnnotations({ intent: 'display' });
    typed = annotationLines(n, annotations);
    if (annotations.some((annotation) => typedIn(annotation).length > LONGEST_VALUE)) isWhole = false;
  } catch (error) {
    log.warn('annotations unreadable', { page: n, error: (error as Error).name });
    isWhole = false;
  }
  const unread = (await isPictured(page, text)) ? 'picture' : isWhole ? undefined : 'partly';
  return { lines: [...printed, ...typed], ...(unread && { unread }) };
}

/** Some fonts don't tell which letters they draw. */
function isLegible(text: string): boolean {
  const strange = text.match(/[\ufffd\ue000-\uf8ff\0-\x08]/g)?.length ?? 0;
  return strange * 10 <= text.length;
}

/** What a scanned page has as text: nothing, or the name of the program that scanned it. */
const LITTLE_TEXT = 120;

async function isPictured(page: PDFPageProxy, text: string): Promise<boolean> {
  const letters = text.replace(/[^\p{L}\p{N}]/gu, '').length;
  if (letters > LITTLE_TEXT) return false;
  const { OPS } = await import('pdfjs-dist');
  const pictures = [OPS.paintImageXObject, OPS.paintInlineImageXObject, OPS.paintImageMaskXObject];
  // Without any text, also lines and curves may be letters.
  const signs = letters === 0 ? [...pictures, OPS.constructPath] : pictures;
  const { fnArray } = await page.getOperatorList();
  return fnArray.some((drawn) => signs.includes(drawn));
}
