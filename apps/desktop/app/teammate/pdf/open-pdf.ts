// Opens a PDF that is held in memory: a file that has arrived, or one that is about to be sent. The reader is loaded
// with the first.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { createLogger } from '../../core/log/logger.ts';

export const log = createLogger('teammate-preview');

/** The bytes stay the caller's. Whoever opens a document closes it with `closePdf`. Fails for what is no PDF. */
export async function openPdf(bytes: Uint8Array | ArrayBuffer): Promise<PDFDocumentProxy> {
  const { openPdfBytes } = await import('../../drive/viewer/renderers/pdf/open-pdf.ts');
  return openPdfBytes(Uint8Array.from(new Uint8Array(bytes)), true).promise;
}

/** Never fails: what has been read stays read. */
export async function closePdf(pdf: PDFDocumentProxy): Promise<void> {
  try {
    await pdf.loadingTask.destroy();
  } catch (error) {
    log.warn('pdf destroy failed', error);
  }
}
