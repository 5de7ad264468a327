// The letters of the fonts that every reader of PDFs has: how wide they are, and how they are written into a file.
import { font } from '../../../samples/pdf-pages.ts';

export type Face = 'sans' | 'sansBold' | 'serif' | 'serifBold' | 'mono';

const FONTS: Readonly<Record<Face, string>> = {
  sans: 'Helvetica',
  sansBold: 'Helvetica-Bold',
  serif: 'Times-Roman',
  serifBold: 'Times-Bold',
  mono: 'Courier',
};

/** In thousandths of the size, from the space to the tilde. Courier's are all alike. */
const WIDTHS: Readonly<Record<Exclude<Face, 'mono'>, readonly number[]>> = {
  sans: widths(
    '278 278 355 556 556 889 667 191 333 333 389 584 278 333 278 278 556 556 556 556 556 556 556 556 556 556 278 278 584 584 584 556 1015 667 667 722 722 667 611 778 722 278 500 667 556 833 722 778 667 778 722 667 611 722 667 944 667 667 611 278 278 278 469 556 333 556 556 500 556 556 278 556 556 222 222 500 222 833 556 556 556 556 333 500 278 556 500 722 500 500 500 334 260 334 584',
  ),
  sansBold: widths(
    '278 333 474 556 556 889 722 238 333 333 389 584 278 333 278 278 556 556 556 556 556 556 556 556 556 556 333 333 584 584 584 611 975 722 722 722 722 667 611 778 722 278 556 722 611 833 722 778 667 778 722 667 611 722 667 944 667 667 611 333 278 333 584 556 333 556 611 556 611 556 333 611 611 278 278 556 278 889 611 611 611 611 389 556 333 611 556 778 556 556 500 389 280 389 584',
  ),
  serif: widths(
    '250 333 408 500 500 833 778 180 333 333 500 564 250 333 250 278 500 500 500 500 500 500 500 500 500 500 278 278 564 564 564 444 921 722 667 667 722 611 556 722 722 333 389 722 611 889 722 722 556 722 667 556 611 722 722 944 722 722 611 333 278 333 469 500 333 444 500 444 500 444 333 500 500 278 278 500 278 778 500 500 500 500 333 389 278 500 500 722 500 500 444 480 200 480 541',
  ),
  serifBold: widths(
    '250 333 555 500 500 1000 833 278 333 333 500 570 250 333 250 278 500 500 500 500 500 500 500 500 500 500 333 333 570 570 570 500 930 722 667 722 722 667 611 778 778 389 500 778 667 944 722 778 611 778 722 556 667 722 722 1000 722 722 667 333 278 333 581 500 333 500 556 444 556 444 333 500 556 278 333 556 278 833 556 500 556 556 444 389 333 556 500 722 500 500 444 394 220 394 520',
  ),
};

/** Letters that are as wide as a plain one. */
const ALIKE: Readonly<Record<string, string>> = {
  '€': '0',
  '–': '0',
  '‘': 'i',
  '’': 'i',
  '“': 'r',
  '”': 'r',
  '•': 'r',
  '·': ' ',
  '²': 'r',
  '°': 'r',
  '×': '+',
  ß: 'b',
  ø: 'o',
  æ: 'm',
};

/** Where they stand in the encoding of the fonts; what Latin 1 has stands in its own place. */
const PLACES: Readonly<Record<string, number>> = {
  '€': 0x80,
  '…': 0x85,
  '‘': 0x91,
  '’': 0x92,
  '“': 0x93,
  '”': 0x94,
  '•': 0x95,
  '–': 0x96,
  '—': 0x97,
};

const FACES = Object.keys(FONTS) as Face[];

/** For `pdfOfPages`. */
export const FACE_FONTS: readonly string[] = FACES.map((face) => font(FONTS[face], 'WinAnsiEncoding'));

/** As the contents of a page call it. */
export function fontName(face: Face): string {
  return `F${FACES.indexOf(face) + 1}`;
}

export function widthOf(text: string, face: Face, size: number): number {
  let sum = 0;
  for (const letter of text) {
    const [plain = letter] = (ALIKE[letter] ?? letter).normalize('NFD');
    sum += face === 'mono' ? 600 : (WIDTHS[face][plain.charCodeAt(0) - 32] ?? 556);
  }
  return (sum * size) / 1000;
}

/** What stands between the parentheses of a text. */
export function encoded(text: string): string {
  return text.replace(/[\\()]/g, '\\$&').replace(/[^ -~]/gu, (letter) => {
    const place = PLACES[letter] ?? letter.charCodeAt(0);
    return place > 255 ? '?' : `\\${place.toString(8).padStart(3, '0')}`;
  });
}

/** Lines no wider than that, broken between words. */
export function wrapped(text: string, face: Face, size: number, width: number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const word of text.split(' ')) {
    const longer = line ? `${line} ${word}` : word;
    if (line && widthOf(longer, face, size) > width) {
      lines.push(line);
      line = word;
    } else line = longer;
  }
  return [...lines, line];
}

function widths(list: string): number[] {
  return list.split(' ').map(Number);
}
