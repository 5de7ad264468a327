// The first page of a PDF as a small picture.
import { drawPage, pictureOf } from './draw-page.ts';
import { closePdf, openPdf } from './open-pdf.ts';

export interface FirstPage {
  /** The address of a PNG picture; whoever shows it gives it up again. */
  url: string;
  pages: number;
  /** Width by height. */
  aspect: number;
}

/** `size` is the side of the square that the page fits into, in CSS pixels. */
export async function pdfFirstPage(bytes: Uint8Array | ArrayBuffer, size = 160): Promise<FirstPage> {
  const pdf = await openPdf(bytes);
  try {
    const canvas = document.createElement('canvas');
    const { width, height } = await drawPage(pdf, 1, canvas, { width: size, height: size }, 2);
    const url = URL.createObjectURL(await pictureOf(canvas, 'image/png'));
    return { url, pages: pdf.numPages, aspect: width / Math.max(1, height) };
  } finally {
    await closePdf(pdf);
  }
}
