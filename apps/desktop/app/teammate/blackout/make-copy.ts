// Makes the copy that is sent in place of a PDF: a picture of each page with its bars painted in, so that nothing lies
// beneath them.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import type { HideKind } from '#shared/asks/blackout/finders.ts';
import type { PicturePage } from '#shared/asks/blackout/picture-pdf.ts';
import { drawPage, pictureOf } from '../pdf/draw-page.ts';
import type { BlackoutPlan } from './plan-blackout.ts';

export interface BlackoutCopy {
  pages: PicturePage[];
  /** Of the values that it hides. */
  keys: string[];
  kinds: HideKind[];
  /** Pages on which numbers may stand that nobody could look for. */
  unread: number[];
}

const DOTS_PER_POINT = 200 / 72;
const QUALITY = 0.85;
/** Phones refuse a larger canvas. */
const MOST_PIXELS = 16_000_000;

export interface CopyOptions {
  signal?: AbortSignal;
  onPage?(n: number): void;
  /** What the receiver reads on a last page of its own, where the file has more pages than the copy. */
  ending?: string;
}

/** It has the planned pages only. `kept` are the keys of the values that stay readable. */
export async function makeCopy(
  pdf: PDFDocumentProxy,
  { pages, bars }: BlackoutPlan,
  kept: ReadonlySet<string>,
  { signal, onPage, ending }: CopyOptions = {},
): Promise<BlackoutCopy> {
  const hidden = bars.filter(({ key }) => !kept.has(key));
  const pictures: PicturePage[] = [];
  for (const { n, widthPt, heightPt } of pages) {
    signal?.throwIfAborted();
    onPage?.(n);
    const scale = Math.min(DOTS_PER_POINT, Math.sqrt(MOST_PIXELS / (widthPt * heightPt)));
    const canvas = document.createElement('canvas');
    await drawPage(pdf, n, canvas, { width: widthPt }, scale, { withForms: true });
    paintBars(
      canvas,
      hidden.filter(({ page }) => page === n).flatMap(({ boxes }) => boxes),
    );
    pictures.push({ jpeg: await jpegOf(canvas), widthPt, heightPt });
  }
  if (ending && pages.length < pdf.numPages) pictures.push(await lastPage(ending));
  return {
    pages: pictures,
    keys: [...new Set(hidden.map(({ key }) => key))],
    kinds: [...new Set(hidden.map(({ kind }) => kind))],
    unread: pages.flatMap(({ n, unread }) => (unread ? n : [])),
  };
}

async function jpegOf(canvas: HTMLCanvasElement): Promise<Uint8Array> {
  const picture = await pictureOf(canvas, 'image/jpeg', QUALITY);
  return new Uint8Array(await picture.arrayBuffer());
}

async function lastPage(words: string): Promise<PicturePage> {
  const [widthPt, heightPt] = [612, 120];
  const canvas = document.createElement('canvas');
  canvas.width = widthPt * DOTS_PER_POINT;
  canvas.height = heightPt * DOTS_PER_POINT;
  const context = canvas.getContext('2d')!;
  context.scale(DOTS_PER_POINT, DOTS_PER_POINT);
  context.fillStyle = '#fff';
  context.fillRect(0, 0, widthPt, heightPt);
  context.fillStyle = '#000';
  context.font = '14px Helvetica, Arial, sans-serif';
  context.textAlign = 'center';
  context.fillText(words, widthPt / 2, heightPt / 2, widthPt - 40);
  return { jpeg: await jpegOf(canvas), widthPt, heightPt };
}

function paintBars(canvas: HTMLCanvasElement, boxes: readonly (readonly number[])[]): void {
  const context = canvas.getContext('2d')!;
  context.resetTransform();
  context.fillStyle = '#000';
  for (const [left, top, width, height] of boxes as [number, number, number, number][]) {
    const [x, y] = [Math.floor(left * canvas.width), Math.floor(top * canvas.height)];
    const right = Math.ceil((left + width) * canvas.width);
    const bottom = Math.ceil((top + height) * canvas.height);
    context.fillRect(x, y, right - x, bottom - y);
  }
}
