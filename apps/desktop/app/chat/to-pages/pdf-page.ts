// A PDF file as a deck page: each page is a picture on a slide, with its words unseen beside it.

import type { PDFDocumentProxy } from 'pdfjs-dist';
import { oneLine } from '#shared/text/one-line.ts';
import { base64Of } from '../../core/host/file-text.ts';
import { openPdfBytes } from '../../drive/viewer/renderers/pdf/open-pdf.ts';
import { esc, FOOT, HEAD } from './page-frames.ts';

export const MAX_PDF_PAGES = 60;
const PICTURE_WIDTH = 1600;
/** Browsers answer an empty picture for a canvas that is much higher. */
const HIGHEST = 8000;
const QUALITY = 0.88;
const MOST_CHARACTERS = 1200;

/** Fails when there are no pages, and as the PDF reader does. */
export async function pdfToDeckHtml(file: Blob, title: string): Promise<string> {
  const opening = openPdfBytes(new Uint8Array(await file.arrayBuffer()), true);
  try {
    const pdf = await opening.promise;
    const slides: string[] = [];
    for (let n = 1; n <= Math.min(pdf.numPages, MAX_PDF_PAGES); n++) slides.push(await slideOf(pdf, n));
    if (slides.length === 0) throw new Error('no pages');
    return HEAD(title) + slides.join('\n') + FOOT;
  } finally {
    await opening.destroy().catch(() => {});
  }
}

async function slideOf(pdf: PDFDocumentProxy, n: number): Promise<string> {
  const page = await pdf.getPage(n);
  const size = page.getViewport({ scale: 1 });
  const viewport = page.getViewport({ scale: Math.min(PICTURE_WIDTH / size.width, HIGHEST / size.height) });
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(viewport.width));
  canvas.height = Math.max(1, Math.round(viewport.height));
  // For the screen it would wait for frames, and a window in the background has none.
  await page.render({ canvas, viewport, intent: 'print' }).promise;
  const picture = await addressOf(canvas);
  canvas.width = 0;
  const { items } = await page.getTextContent();
  page.cleanup();
  const text = oneLine(items.map((item) => ('str' in item ? item.str : '')).join(' ')).slice(
    0,
    MOST_CHARACTERS,
  );
  const words = text && `<p class="sv-hidden-text">${esc(text)}</p>`;
  return (
    '<section data-lumivex-slide data-lumivex-canvas style="background:#f3f2ef">' +
    '<div data-lumivex-box style="left:0;top:0;width:100%;height:100%">' +
    `<img src="${picture}" alt="" style="width:100%;height:100%;object-fit:contain">${words}</div></section>`
  );
}

/** The window stays usable meanwhile. */
async function addressOf(canvas: HTMLCanvasElement): Promise<string> {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', QUALITY));
  if (!picture) throw new Error('the page is too large to draw');
  return `data:image/jpeg;base64,${await base64Of(picture)}`;
}
