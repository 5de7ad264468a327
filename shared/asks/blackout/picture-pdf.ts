// A PDF that holds one picture a page and nothing else: no text, no title, no trace of the document that the pictures
// were taken of.

import { jpegInfo } from './jpeg-info.ts';

export interface PicturePage {
  /** The page as a JPEG picture. */
  jpeg: Uint8Array;
  /** The size of the page in points. */
  widthPt: number;
  heightPt: number;
}

const COLOURS = { 1: '/DeviceGray', 3: '/DeviceRGB', 4: '/DeviceCMYK' } as const;
const HEAD = '%PDF-1.4\n%\u00e2\u00e3\u00cf\u00d3\n';

/** Fails for a page that is no JPEG picture, or has no size. */
export function writePicturePdf(pages: readonly PicturePage[]): Uint8Array<ArrayBuffer> {
  const file = new PdfBytes();
  file.text(HEAD);
  file.object(1, '<</Type/Catalog/Pages 2 0 R>>');
  const kids = pages.map((_, at) => `${3 + at * 3} 0 R`).join(' ');
  file.object(2, `<</Type/Pages/Count ${pages.length}/Kids[${kids}]>>`);
  for (const [at, { jpeg, widthPt, heightPt }] of pages.entries()) {
    const info = jpegInfo(jpeg);
    if (!info || !(widthPt > 0 && heightPt > 0))
      throw new Error(`Page ${at + 1} of a picture PDF is no picture`);
    const [width, height] = [points(widthPt), points(heightPt)];
    const id = 3 + at * 3;
    const box = `/MediaBox[0 0 ${width} ${height}]`;
    file.object(
      id,
      `<</Type/Page/Parent 2 0 R${box}/Resources<</XObject<</P ${id + 2} 0 R>>>>/Contents ${id + 1} 0 R>>`,
    );
    file.stream(id + 1, '', latin1(`q ${width} 0 0 ${height} 0 0 cm /P Do Q`));
    const size = `/Width ${info.width}/Height ${info.height}`;
    const look = `/ColorSpace${COLOURS[info.components]}/BitsPerComponent 8/Filter/DCTDecode`;
    file.stream(id + 2, `/Type/XObject/Subtype/Image${size}${look}`, jpeg);
  }
  return file.end();
}

/** Whether a file is such a PDF, byte for byte. */
export function isPicturePdf(bytes: Uint8Array): boolean {
  try {
    const pages = picturesOf(bytes);
    const same = pages.length > 0 ? writePicturePdf(pages) : undefined;
    return same?.length === bytes.length && same.every((byte, at) => byte === bytes[at]);
  } catch {
    return false;
  }
}

const PAGE = /^\/Type\/Page\/Parent 2 0 R\/MediaBox\[0 0 ([\d.]{1,12}) ([\d.]{1,12})\]/;

/** The pictures and sizes that the file gives for its pages. Whether there is anything besides, this doesn't tell. */
function picturesOf(bytes: Uint8Array): PicturePage[] {
  const pages: PicturePage[] = [];
  let at = 0;
  for (;;) {
    const page = after(bytes, '0 obj\n<</Type/Page/', at);
    if (page < 0) return pages;
    const size = PAGE.exec(textAt(bytes, page - '/Type/Page/'.length, 80));
    const picture = after(bytes, '/Filter/DCTDecode/Length ', page);
    const length = /^(\d{1,12})>>\nstream\n/.exec(textAt(bytes, picture, 40));
    if (!size || picture < 0 || !length) return [];
    const start = picture + length[0].length;
    at = start + Number(length[1]);
    pages.push({ jpeg: bytes.subarray(start, at), widthPt: Number(size[1]), heightPt: Number(size[2]) });
  }
}

/** Where the text ends that stands next from a place on; -1 where it doesn't. */
function after(bytes: Uint8Array, text: string, from: number): number {
  const wanted = latin1(text);
  for (let at = bytes.indexOf(wanted[0]!, from); at >= 0; at = bytes.indexOf(wanted[0]!, at + 1)) {
    if (wanted.every((byte, next) => bytes[at + next] === byte)) return at + wanted.length;
  }
  return -1;
}

class PdfBytes {
  readonly #parts: Uint8Array[] = [];
  readonly #places: number[] = [];
  #length = 0;

  text(text: string): void {
    this.#add(latin1(text));
  }

  object(id: number, content: string): void {
    this.#places[id] = this.#length;
    this.text(`${id} 0 obj\n${content}\nendobj\n`);
  }

  stream(id: number, entries: string, content: Uint8Array): void {
    this.#places[id] = this.#length;
    this.text(`${id} 0 obj\n<<${entries}/Length ${content.length}>>\nstream\n`);
    this.#add(content);
    this.text('\nendstream\nendobj\n');
  }

  end(): Uint8Array<ArrayBuffer> {
    const table = this.#length;
    const places = this.#places.slice(1).map((place) => `${String(place).padStart(10, '0')} 00000 n \n`);
    this.text(`xref\n0 ${places.length + 1}\n0000000000 65535 f \n${places.join('')}`);
    this.text(`trailer\n<</Size ${places.length + 1}/Root 1 0 R>>\nstartxref\n${table}\n%%EOF\n`);
    const file = new Uint8Array(this.#length);
    let at = 0;
    for (const part of this.#parts) {
      file.set(part, at);
      at += part.length;
    }
    return file;
  }

  #add(bytes: Uint8Array): void {
    this.#parts.push(bytes);
    this.#length += bytes.length;
  }
}

function points(size: number): string {
  return String(Number(size.toFixed(2)));
}

function latin1(text: string): Uint8Array {
  return Uint8Array.from(text, (character) => character.charCodeAt(0));
}

function textAt(bytes: Uint8Array, at: number, length: number): string {
  return String.fromCharCode(...bytes.subarray(at, at + length));
}
