// What a Word or PDF file says. On this computer the window reads it, for a model that only reads words.
import { extensionOf } from '#shared/files/file-kind.ts';
import { withAnswers } from '../../generation/convert/form-answers.ts';
import type { PdfPiece } from '../../generation/convert/pdf-lines.ts';

const MOST_BYTES = 25 * 2 ** 20;
const MOST_PAGES = 300;
const MOST_CHARACTERS = 400_000;
const PATIENCE_MS = 30_000;

/** Null for a file that isn't read or says nothing. Fails when it can't be read, or takes too long. */
export async function extractLocalText(file: Blob, fileName: string): Promise<string | null> {
  const ending = extensionOf(fileName).toLowerCase();
  const read = { docx: docxText, pdf: pdfText }[ending];
  if (!read || file.size > MOST_BYTES) return null;
  const late = AbortSignal.timeout(PATIENCE_MS);
  const given = Promise.withResolvers<never>();
  late.onabort = () => given.reject(new Error('the file takes too long'));
  const bytes = new Uint8Array(await file.arrayBuffer());
  const text = await Promise.race([read(bytes, late), given.promise]);
  return text.replaceAll('\0', '').trim().slice(0, MOST_CHARACTERS) || null;
}

async function docxText(bytes: Uint8Array): Promise<string> {
  const { readDocx } = await import('./read-docx.ts');
  const page = new DOMParser().parseFromString(await readDocx(bytes, ''), 'text/html');
  for (const end of page.querySelectorAll('br')) end.replaceWith('\n');
  const blocks = [...page.querySelectorAll('p, h1, h2, h3, h4, h5, h6, li, pre, td, th')];
  const lines = blocks
    .filter((block) => !block.querySelector('p, li, td, th'))
    .map((block) => block.textContent);
  return lines.join('\n');
}

async function pdfText(bytes: Uint8Array, late: AbortSignal): Promise<string> {
  const { openPdfBytes } = await import('../../drive/viewer/renderers/pdf/open-pdf.ts');
  const opening = openPdfBytes(bytes);
  try {
    const pdf = await opening.promise;
    const pages: string[] = [];
    let length = 0;
    for (let n = 1; n <= Math.min(pdf.numPages, MOST_PAGES) && length < MOST_CHARACTERS; n++) {
      late.throwIfAborted();
      const page = await pdf.getPage(n);
      const { items } = await page.getTextContent();
      // Of a form, the answers count most.
      const pieces = withAnswers(items as PdfPiece[], await page.getAnnotations().catch(() => []));
      const text = pieces.map(({ str = '', hasEOL }) => str + (hasEOL ? '\n' : ' ')).join('');
      length += text.length;
      pages.push(text.trim());
    }
    return pages.join('\n\n');
  } finally {
    await opening.destroy().catch(() => {});
  }
}
