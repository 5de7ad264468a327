// The least that is a Word document: its types and its text.
import { strToU8, zipSync } from 'fflate';

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
const WORDS = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const PART = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml';

/** A paragraph for each text; the first one is the title. */
export function mockDocx(paragraphs: readonly string[]): Uint8Array<ArrayBuffer> {
  const body = paragraphs.map((text, at) => {
    const style = at === 0 ? '<w:pPr><w:pStyle w:val="Title"/></w:pPr>' : '';
    // Without `preserve`, a reader may drop spaces at the beginning or end of the text.
    return `<w:p>${style}<w:r><w:t xml:space="preserve">${xmlText(text)}</w:t></w:r></w:p>`;
  });
  // The keys are the paths inside the zip. The Override must name the same path as the second key,
  // with a leading slash, or the text has no type. `strToU8` writes UTF-8, as the declaration
  // says.
  return zipSync({
    '[Content_Types].xml': strToU8(
      `${DECLARATION}<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="xml" ContentType="application/xml"/><Override PartName="/word/document.xml" ContentType="${PART}"/></Types>`,
    ),
    'word/document.xml': strToU8(
      `${DECLARATION}<w:document xmlns:w="${WORDS}"><w:body>${body.join('')}</w:body></w:document>`,
    ),
  });
}

export function xmlText(text: string): string {
  // The ampersand goes first; otherwise "<" would become "&lt;" and then "&amp;lt;". Quotes stay
  // as they are, so this suits text between tags, not attribute values.
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}
