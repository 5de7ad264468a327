// The layout of TrueType and OpenType files: which format a font has, where its tables lie, and a file made of tables.
// Nothing here reads outside the given bytes.

export type FontFormat = 'ttf' | 'otf' | 'woff' | 'woff2' | 'collection';

/** Undefined for what is no font. */
export function sniffFontFormat(font: Uint8Array): FontFormat | undefined {
  if (font.length < 4) return undefined;
  const start = tagAt(font, 0);
  return Object.hasOwn(FORMATS, start) ? FORMATS[start] : undefined;
}

const FORMATS: Readonly<Record<string, FontFormat>> = {
  '\x00\x01\x00\x00': 'ttf',
  true: 'ttf',
  typ1: 'ttf',
  OTTO: 'otf',
  wOFF: 'woff',
  wOF2: 'woff2',
  ttcf: 'collection',
};

/** Fonts with more tables are damaged. */
export const MOST_TABLES = 512;

export interface TablePlace {
  offset: number;
  length: number;
}

/** Where each table lies, by its tag. Empty when the directory can't be read. */
export function sfntTables(font: Uint8Array): Map<string, TablePlace> {
  const tables = new Map<string, TablePlace>();
  if (font.length < 12) return tables;
  const view = viewOf(font);
  const count = view.getUint16(4);
  if (count > MOST_TABLES || 12 + count * 16 > font.length) return tables;
  for (let at = 12; at < 12 + count * 16; at += 16) {
    const place = { offset: view.getUint32(at + 8), length: view.getUint32(at + 12) };
    if (place.offset + place.length <= font.length) tables.set(tagAt(font, at), place);
  }
  return tables;
}

/** One table's bytes, none of them copied. Undefined when the font has no such table, or a shorter one. */
export function sfntTable(font: Uint8Array, tag: string, least = 0): Uint8Array | undefined {
  const place = sfntTables(font).get(tag);
  return place && place.length >= least ? font.subarray(place.offset, place.offset + place.length) : undefined;
}

/** The sum of the big-endian 32-bit words; the last one is filled up with zeros. */
export function tableChecksum(table: Uint8Array): number {
  const view = viewOf(table);
  const whole = table.length & ~3;
  let sum = 0;
  for (let at = 0; at < whole; at += 4) sum = (sum + view.getUint32(at)) >>> 0;
  for (let at = whole; at < table.length; at++) sum = (sum + table[at]! * 2 ** (24 - 8 * (at - whole))) >>> 0;
  return sum;
}

/** At least one table. The checksums are made here, and the given `head` table is changed for them. */
export function buildSfntFile(tables: ReadonlyMap<string, Uint8Array>, flavour = TRUETYPE): Uint8Array {
  if (!tables.size) throw new RangeError('A font needs at least one table.');
  const tags = [...tables.keys()].sort();
  const head = tables.get('head');
  const hasHead = head !== undefined && head.length >= 12;
  if (hasHead) viewOf(head).setUint32(8, 0);

  const start = 12 + tags.length * 16;
  const file = new Uint8Array(tags.reduce((size, tag) => size + aligned(tables.get(tag)!.length), start));
  const view = viewOf(file);
  const selector = Math.floor(Math.log2(tags.length));
  const range = 16 * 2 ** selector;
  view.setUint32(0, flavour);
  view.setUint16(4, tags.length);
  view.setUint16(6, range);
  view.setUint16(8, selector);
  view.setUint16(10, tags.length * 16 - range);

  let offset = start;
  let headAt = 0;
  tags.forEach((tag, index) => {
    const table = tables.get(tag)!;
    const record = 12 + index * 16;
    for (let letter = 0; letter < 4; letter++) file[record + letter] = tag.charCodeAt(letter);
    view.setUint32(record + 4, tableChecksum(table));
    view.setUint32(record + 8, offset);
    view.setUint32(record + 12, table.length);
    file.set(table, offset);
    if (tag === 'head') headAt = offset;
    offset += aligned(table.length);
  });
  if (hasHead) view.setUint32(headAt + 8, (0xb1b0afba - tableChecksum(file)) >>> 0);
  return file;
}

export const TRUETYPE = 0x00010000;

/** The next multiple of four. */
export function aligned(length: number): number {
  return (length + 3) & ~3;
}

export function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}

/** The four letters by which formats and tables are named. */
export function tagAt(bytes: Uint8Array, at: number): string {
  return String.fromCharCode(bytes[at]!, bytes[at + 1]!, bytes[at + 2]!, bytes[at + 3]!);
}
