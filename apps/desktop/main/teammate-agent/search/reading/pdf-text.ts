import { getDocument, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { type PdfList, textsOfList } from '#shared/asks/blackout/form-lists.ts';
import { type PdfTextItem, pageLines } from '#shared/asks/blackout/page-lines.ts';
import { MAX_SCAN } from '#shared/asks/sensitive/checks.ts';
import type { FileText } from './file-text.ts';
import { hasSidesOfLogo } from './logos.ts';
import { withHeadingsApart } from './merged-headings.ts';

const MOST_PAGES = 300;
const MOST_CHARS = 400_000;
/** About 500 by 500 points of a picture: more than a logo, and enough for a scan. */
const PICTURE_AREA = 250_000;

export async function pdfText(bytes: Uint8Array): Promise<FileText> {
  // The reader takes the bytes for itself.
  const hasPicture = holdsPicture(Buffer.from(bytes).toString('latin1'));
  const loading = getDocument({
    data: new Uint8Array(bytes),
    verbosity: VerbosityLevel.ERRORS,
    disableFontFace: true,
    useSystemFonts: false,
  });
  try {
    const document = await loading.promise;
    const pages: string[] = [];
    const form: Record<string, string> = {};
    let laidOut = '';
    let length = 0;
    for (let at = 1; at <= Math.min(document.numPages, MOST_PAGES) && length < MOST_CHARS; at++) {
      const page = await document.getPage(at);
      const { items } = await page.getTextContent();
      const printed = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('');
      const words = items.filter((item): item is typeof item & PdfTextItem => 'str' in item);
      const annotations = await page.getAnnotations();
      const typed = annotations.flatMap(wordsOf);
      // The text itself runs the columns of a table together.
      if (laidOut.length < MAX_SCAN) {
        const lines = [...pageLines(at, withHeadingsApart(words)).map(({ text }) => text), ...typed];
        laidOut += `${at > 1 ? '\f' : ''}${lines.join('\n')}`;
      }
      for (const { fieldName, fieldValue } of annotations) {
        if (typeof fieldName === 'string' && typeof fieldValue === 'string' && fieldValue)
          form[fieldName] = fieldValue;
      }
      const text = [printed, ...typed].join('\n');
      pages.push(text);
      length += text.length;
      page.cleanup();
    }
    // A page without a word was drawn, or is a picture.
    const hasFiles = (await document.getAttachments()) !== null;
    const whole =
      !hasPicture && !hasFiles && pages.length === document.numPages && pages.every((text) => text.trim());
    return {
      text: pages.join('\f'),
      laidOut,
      whole,
      pages: document.numPages,
      ...(Object.keys(form).length > 0 && { form }),
    };
  } finally {
    await loading.destroy();
  }
}

/** What was typed into a form or chosen in it, and notes. */
function wordsOf(annotation: PdfList & { contentsObj?: { str?: string } }): string[] {
  const { fieldValue, contentsObj } = annotation;
  const words: unknown[] = [...(textsOfList(annotation) ?? [fieldValue]), contentsObj?.str];
  return words.filter((word) => typeof word === 'string' && word !== '') as string[];
}

/** Pictures are streams of their own, and say plainly how large they are. */
function holdsPicture(pdf: string): boolean {
  for (const { index } of pdf.matchAll(/\/Subtype\s*\/Image\b/g)) {
    const about = pdf.slice(pdf.lastIndexOf('obj', index), pdf.indexOf('stream', index));
    const side = (name: string) =>
      Number(new RegExp(`/${name}\\s+(\\d+)(?!\\s+\\d+\\s+R)`).exec(about)?.[1] ?? Infinity);
    const sides = { width: side('Width'), height: side('Height') };
    if (sides.width * sides.height >= PICTURE_AREA || !hasSidesOfLogo(sides)) return true;
  }
  return false;
}
