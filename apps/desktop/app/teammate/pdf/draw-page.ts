// Draws one page of a PDF into a canvas.
import type { PDFDocumentProxy } from 'pdfjs-dist';

export interface PageBox {
  /** In CSS pixels. */
  width: number;
  /** Without it, the page fills the width. */
  height?: number;
}

export interface DrawnSize {
  width: number;
  height: number;
}

const LETTER = { width: 612, height: 792 };
const SMALLEST_SCALE = 0.05;
/** Of the PDF reader: nothing but the page itself, or also what was typed into its forms and written on it. */
const ANNOTATION_MODE = { none: 0, drawn: 1 };

/** The page is fitted into the box. Answers the size that it has on the screen. */
export async function drawPage(
  pdf: Pick<PDFDocumentProxy, 'getPage'>,
  n: number,
  canvas: HTMLCanvasElement,
  box: PageBox,
  pixelRatio = 1,
  { withForms = false } = {},
): Promise<DrawnSize> {
  const page = await pdf.getPage(n);
  const natural = page.getViewport({ scale: 1 });
  const [width, height] = [natural.width || LETTER.width, natural.height || LETTER.height];
  const fit = Math.min(box.width / width, box.height ? box.height / height : Number.POSITIVE_INFINITY);
  const viewport = page.getViewport({ scale: Math.max(SMALLEST_SCALE, fit) * pixelRatio });
  canvas.width = Math.max(1, Math.floor(viewport.width));
  canvas.height = Math.max(1, Math.floor(viewport.height));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('[teammate-preview] no 2d context');
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  const annotationMode = withForms ? ANNOTATION_MODE.drawn : ANNOTATION_MODE.none;
  await page.render({ canvas, viewport, annotationMode }).promise;
  try {
    page.cleanup();
  } catch {
    // It is only memory, and goes with the document.
  }
  return { width: viewport.width / pixelRatio, height: viewport.height / pixelRatio };
}

/** The canvas as a picture file; the canvas is empty afterwards, for pages take much memory. */
export async function pictureOf(canvas: HTMLCanvasElement, type: string, quality?: number): Promise<Blob> {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  canvas.width = 0;
  canvas.height = 0;
  if (picture?.type !== type) throw new Error('[teammate-preview] canvas gave no image');
  return picture;
}
