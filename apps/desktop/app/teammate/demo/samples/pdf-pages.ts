// Small PDF files, written on the spot. The file is plain ASCII, so that a place in the text is a place in its bytes.

export type PdfSize = readonly [width: number, height: number];

const LETTER: PdfSize = [612, 792];
export const SLIDE: PdfSize = [960, 540];

/** One page with a title and a line below it. */
export function tinyPdf(title: string, body: string): Uint8Array<ArrayBuffer> {
  const line = (text: string, size: number, y: number): string =>
    `BT /F1 ${size} Tf 72 ${y} Td (${escaped(text, '?')}) Tj ET`;
  return pdfFile([
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${LETTER.join(' ')}] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>`,
    stream(`${line(title, 20, 720)}\n${line(body, 12, 690)}`),
    font('Helvetica'),
  ]);
}

/** A page for each content; "F1" in them is Helvetica, "F2" its bold. */
export function pagesPdf(pages: readonly string[], size: PdfSize = SLIDE): Uint8Array<ArrayBuffer> {
  return pdfOfPages(pages, size, [font('Helvetica'), font('Helvetica-Bold')]);
}

/** The same with other fonts, which are "F1", "F2" and so on in their order. */
export function pdfOfPages(
  pages: readonly string[],
  size: PdfSize,
  fonts: readonly string[],
): Uint8Array<ArrayBuffer> {
  const first = 3 + fonts.length;
  const kids = pages.map((_, at) => `${first + 2 * at} 0 R`);
  const names = fonts.map((_, at) => `/F${at + 1} ${3 + at} 0 R`);
  return pdfFile([
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${kids.join(' ')}] /Count ${pages.length} >>`,
    ...fonts,
    ...pages.flatMap((content, at) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${size.join(' ')}] /Contents ${first + 2 * at + 1} 0 R /Resources << /Font << ${names.join(' ')} >> >> >>`,
      stream(content),
    ]),
  ]);
}

/** One of the fonts that every reader has. */
export function font(name: string, encoding?: 'WinAnsiEncoding'): string {
  return `<< /Type /Font /Subtype /Type1 /BaseFont /${name}${encoding ? ` /Encoding /${encoding}` : ''} >>`;
}

/** As it stands between the parentheses of a text. `other` takes the place of what isn't plain ASCII. */
export function escaped(text: string, other: '?' | '-'): string {
  return text.replace(/[\\()]/g, '\\$&').replace(/[^ -~]/gu, other);
}

function stream(content: string): string {
  return `<< /Length ${content.length} >>\nstream\n${content}\nendstream`;
}

function pdfFile(objects: readonly string[]): Uint8Array<ArrayBuffer> {
  let file = '%PDF-1.4\n';
  const places = objects.map((object, at) => {
    const place = file.length;
    file += `${at + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const count = objects.length + 1;
  const table = `xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}`;
  const trailer = `trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return new TextEncoder().encode(file + table + trailer);
}
