// Where black bars belong on the pages of a PDF, so that a copy of it shows none of its sensitive numbers. The plan says
// aloud what it couldn't read: a page without bars looks like a page without secrets.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { findHideable } from '#shared/asks/blackout/find-hideable.ts';
import type { HideKind } from '#shared/asks/blackout/finders.ts';
import { type PageLine, type PdfBox, spanRects } from '#shared/asks/blackout/page-lines.ts';
import { createLogger } from '../../core/log/logger.ts';
import { type ReadPage, readPage, type Unread } from './read-page.ts';

export interface PlannedPage {
  /** From 1. */
  n: number;
  widthPt: number;
  heightPt: number;
  unread?: Unread;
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
  const read: (ReadPage & { first: number })[] = [];
  const viewports = new Map<number, ReturnType<PDFPageProxy['getViewport']>>();
  for (let n = 1; n <= Math.min(pdf.numPages, BLACKOUT_MAX_PAGES); n++) {
    const page = await pdf.getPage(n);
    const viewport = page.getViewport({ scale: 1 });
    viewports.set(n, viewport);
    const reading = await readPage(pdf, page);
    const { unread } = reading;
    pages.push({ n, widthPt: viewport.width, heightPt: viewport.height, ...(unread && { unread }) });
    read.push({ ...reading, first: lines.length });
    for (const line of reading.lines) lines.push(line);
    page.cleanup();
  }

  const { spans, unread } = findHideable(lines);
  for (const line of unread) pages[lines[line]!.page - 1]!.unread ??= 'partly';
  for (const n of new Set(spans.map(({ line }) => lines[line]!.page))) {
    const { first, placed } = read[n - 1]!;
    for (const [at, line] of (await placed()).entries()) lines[first + at] = line;
  }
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
