// What a face says about itself: its family, its weight and slant, and whether documents may carry it.
import { sfntTable, sfntTables, viewOf } from './sfnt.ts';

export function sfntStyle(font: Uint8Array): { bold: boolean; italic: boolean } {
  const os2 = sfntTable(font, 'OS/2', 64);
  const head = sfntTable(font, 'head', 46);
  const selection = os2 ? viewOf(os2).getUint16(62) : 0;
  const mac = !os2 && head ? viewOf(head).getUint16(44) : 0;
  return { bold: Boolean(selection & 0x20 || mac & 1), italic: Boolean(selection & 1 || mac & 2) };
}

/** From 100 to 900. A variable font has the weight that it shows by itself. */
export function sfntWeight(font: Uint8Array): number {
  const os2 = sfntTable(font, 'OS/2', 6);
  const said = defaultWeight(font) ?? (os2 ? viewOf(os2).getUint16(4) : 0);
  if (!said) return sfntStyle(font).bold ? 700 : 400;
  // Some old fonts count from 1 to 9.
  return said < 10 ? said * 100 : said;
}

/** One file for many weights. Office programs draw only the one that it shows by itself. */
export function isVariable(font: Uint8Array): boolean {
  return sfntTables(font).has('fvar');
}

function defaultWeight(font: Uint8Array): number | undefined {
  const fvar = sfntTable(font, 'fvar', 16);
  if (!fvar) return undefined;
  const view = viewOf(fvar);
  const axes = view.getUint16(4);
  const size = view.getUint16(10);
  for (let axis = 0; axis < view.getUint16(8); axis++) {
    const at = axes + axis * size;
    if (at + 12 > fvar.length) return undefined;
    if (view.getUint32(at) === WEIGHT_AXIS) return view.getInt32(at + 8) / 0x10000;
  }
  return undefined;
}

const WEIGHT_AXIS = 0x77676874; // "wght"

export type EmbeddingRight = 'subset' | 'whole' | 'none';

/** What the face's maker allows; a face that says nothing may be cut down. */
export function embeddingRight(font: Uint8Array): EmbeddingRight {
  const os2 = sfntTable(font, 'OS/2', 10);
  const type = os2 ? viewOf(os2).getUint16(8) : 0;
  if ((type & 0xf) === RESTRICTED || type & BITMAP_ONLY) return 'none';
  return type & NO_SUBSETTING ? 'whole' : 'subset';
}

const RESTRICTED = 2;
const NO_SUBSETTING = 0x100;
const BITMAP_ONLY = 0x200;

const FAMILY = 1;
const TYPOGRAPHIC_FAMILY = 16;

export function sfntFamilyName(font: Uint8Array): string | undefined {
  let best = -1;
  let family: string | undefined;
  for (const { platform, encoding, id, bytes } of nameRecords(font)) {
    if ((id !== FAMILY && id !== TYPOGRAPHIC_FAMILY) || !bytes.length) continue;
    const isUtf16 = platform === 3 || platform === 0;
    const text = (isUtf16 ? utf16(bytes) : Buffer.from(bytes).toString('latin1')).trim();
    const score = (id === TYPOGRAPHIC_FAMILY ? 10 : 0) + (platform !== 3 ? 0 : encoding === 1 ? 2 : 1);
    if (!text || score <= best) continue;
    best = score;
    family = text;
  }
  return family;
}

/** The first Windows name with this id, or the empty text. */
export function sfntName(font: Uint8Array, id: number): string {
  for (const record of nameRecords(font)) {
    if (record.platform === 3 && record.id === id) return utf16(record.bytes);
  }
  return '';
}

interface NameRecord {
  platform: number;
  encoding: number;
  id: number;
  bytes: Uint8Array;
}

function* nameRecords(font: Uint8Array): Generator<NameRecord> {
  const place = sfntTables(font).get('name');
  if (!place || place.length < 6) return;
  const view = viewOf(font);
  const count = view.getUint16(place.offset + 2);
  const strings = place.offset + view.getUint16(place.offset + 4);
  const first = place.offset + 6;
  if (count > MOST_NAMES || first + count * 12 > font.length) return;
  for (let at = first; at < first + count * 12; at += 12) {
    const start = strings + view.getUint16(at + 10);
    const end = start + view.getUint16(at + 8);
    if (end > font.length) continue;
    yield {
      platform: view.getUint16(at),
      encoding: view.getUint16(at + 2),
      id: view.getUint16(at + 6),
      bytes: font.subarray(start, end),
    };
  }
}

const MOST_NAMES = 4096;

function utf16(bytes: Uint8Array): string {
  return new TextDecoder('utf-16be', { ignoreBOM: true }).decode(bytes).replaceAll('\0', '');
}
