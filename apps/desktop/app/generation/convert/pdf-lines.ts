// The lines of text of a PDF file, in the order in which they were written.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type PdfAnnotation, withAnswers } from './form-answers.ts';
import { inReadingOrder } from './reading-order.ts';

export interface PdfLine {
  text: string;
  /** In points, as all lengths; the largest on the line. */
  size: number;
  /** Of the baseline: the larger, the higher on the page. */
  y: number;
  /** From 1. */
  page: number;
  /** Where the line begins and ends. */
  x: number;
  end: number;
}

/** A piece of text as the reader gives it. */
export interface PdfPiece {
  str: string;
  transform?: number[];
  width: number;
  height: number;
  hasEOL: boolean;
}

export const MOST_PAGES = 500;
/** A gap of this part of the letters' size is a space. */
const SPACE = 0.15;

/** Of the first pages; `onCut` hears when there are more. */
export async function readPdfLines(
  bytes: Uint8Array,
  onCut?: (read: number, pages: number) => void,
): Promise<PdfLine[]> {
  const { openPdfBytes } = await import('../../drive/viewer/renderers/pdf/open-pdf.ts');
  const opening = openPdfBytes(bytes);
  try {
    return await linesOf(await opening.promise, onCut);
  } finally {
    await opening.destroy().catch(() => {});
  }
}

export async function linesOf(
  pdf: Pick<PDFDocumentProxy, 'numPages' | 'getPage'>,
  onCut?: (read: number, pages: number) => void,
): Promise<PdfLine[]> {
  const lines: PdfLine[] = [];
  const last = Math.min(pdf.numPages, MOST_PAGES);
  for (let number = 1; number <= last; number++) {
    const page = await pdf.getPage(number);
    const { items } = await page.getTextContent();
    const annotations: PdfAnnotation[] = await page.getAnnotations().catch(() => []);
    lines.push(...pageLines(withAnswers(items as PdfPiece[], annotations), number));
    page.cleanup();
  }
  if (last < pdf.numPages) onCut?.(last, pdf.numPages);
  return lines;
}

/** Pieces at the same height are one line, until the reader says that it ends. */
export function pageLines(pieces: readonly PdfPiece[], page: number): PdfLine[] {
  const lines: PdfLine[] = [];
  let open: OpenLine | null = null;
  const close = (): void => {
    if (open) {
      const { texts, ...line } = open;
      const text = inReadingOrder(texts).join('');
      if (text.trim()) lines.push({ ...line, text });
    }
    open = null;
  };
  for (const { str, transform = [1, 0, 0, 1, 0, 0], width = 0, height = 0, hasEOL } of pieces) {
    const [, , c = 0, d = 0, x = 0, y = 0] = transform;
    const size = Math.hypot(c, d) || height;
    const text = str?.replace(/\p{Cc}/gu, '');
    if (open && Math.abs((open as OpenLine).y - y) > Math.max((open as OpenLine).size, size) / 2) close();
    if (text) {
      open ??= { texts: [], size, y, page, x, end: x };
      addPiece(open, { text, size, x, end: x + width });
    }
    if (hasEOL) close();
  }
  close();
  return lines;
}

type OpenLine = Omit<PdfLine, 'text'> & { texts: string[] };

function addPiece(line: OpenLine, piece: Pick<PdfLine, 'text' | 'size' | 'x' | 'end'>): void {
  const before = line.texts.at(-1) ?? ' ';
  const isApart = piece.x - line.end > SPACE * piece.size;
  if (isApart && !/\s$/.test(before) && !/^\s/.test(piece.text)) line.texts.push(' ');
  line.texts.push(piece.text);
  line.size = Math.max(line.size, piece.size);
  line.end = piece.end;
}
