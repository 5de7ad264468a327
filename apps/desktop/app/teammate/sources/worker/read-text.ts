// The words of a file, as far as a page can read it.
import { extensionOf } from '#shared/files/file-kind.ts';
import { openPdfBytes } from '../../../drive/viewer/renderers/pdf/open-pdf.ts';
import { docxText } from '../../thread/previews/docx-text.ts';

const MOST_BYTES = 25 * 2 ** 20;
const MOST_CHARS = 100_000;
const MOST_PAGES = 30;
const PLAIN = /^(?:txt|md|csv|tsv|json|eml|ics|log)$/;
const MARKUP = /^(?:html?|xml|svg|rtf)$/;

/** Whether its words can be read at all. */
function isReadable({ name, size }: Pick<File, 'name' | 'size'>): boolean {
  const ending = extensionOf(name);
  return size <= MOST_BYTES && (/^(?:pdf|docx)$/.test(ending) || PLAIN.test(ending) || MARKUP.test(ending));
}

/** Null for one that can't be read. `whole` says that no word is missing. */
export async function readText(file: File): Promise<{ text: string; whole: boolean } | null> {
  if (!isReadable(file)) return null;
  const ending = extensionOf(file.name);
  try {
    if (ending === 'pdf') return await pdfText(new Uint8Array(await file.arrayBuffer()));
    if (ending === 'docx') {
      const text = docxText(new Uint8Array(await file.arrayBuffer()), { maxChars: MOST_CHARS });
      // Its head and foot, and its pictures, aren't read.
      return text === null ? null : { text, whole: false };
    }
    const text = await file.slice(0, MOST_CHARS * 2).text();
    const isAll = file.size <= MOST_CHARS * 2;
    return { text: text.slice(0, MOST_CHARS), whole: isAll && text.length <= MOST_CHARS && PLAIN.test(ending) };
  } catch {
    return null;
  }
}

async function pdfText(bytes: Uint8Array): Promise<{ text: string; whole: boolean }> {
  const opening = openPdfBytes(bytes);
  try {
    const pdf = await opening.promise;
    let text = '';
    let isAll = pdf.numPages <= MOST_PAGES;
    for (let page = 1; page <= Math.min(pdf.numPages, MOST_PAGES) && text.length < MOST_CHARS; page++) {
      const { items } = await (await pdf.getPage(page)).getTextContent();
      const words = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : ' ') : '')).join('');
      // A page without words is a scan.
      isAll &&= words.trim() !== '';
      text += `${words}\n`;
    }
    return { text: text.slice(0, MOST_CHARS), whole: isAll && text.length <= MOST_CHARS };
  } finally {
    await opening.destroy().catch(() => {});
  }
}
