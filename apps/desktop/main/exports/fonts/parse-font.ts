// A face with TrueType outlines, read glyph by glyph.
import { parseCmapToGlyphs } from './cmap.ts';
import { sfntTable, sfntTables, sniffFontFormat, type TablePlace, viewOf } from './sfnt.ts';

export interface ParsedFont {
  bytes: Uint8Array;
  tables: Map<string, TablePlace>;
  numGlyphs: number;
  unitsPerEm: number;
  /** Where each glyph begins in `glyf`, and where the last one ends. */
  loca: Uint32Array;
  glyf: TablePlace;
  /** The glyph of each code point. */
  cmap: Map<number, number>;
  metrics: (glyph: number) => GlyphMetrics;
}

export interface GlyphMetrics {
  advance: number;
  bearing: number;
}

/** The most that 16-bit glyph numbers can count. */
export const MAX_MERGED_GLYPHS = 0xffff;

/** Undefined for every other kind of font, and for a damaged one. */
export function parseFont(font: Uint8Array): ParsedFont | undefined {
  if (sniffFontFormat(font) !== 'ttf') return undefined;
  const tables = sfntTables(font);
  const glyf = tables.get('glyf');
  const maxp = sfntTable(font, 'maxp', 6);
  const head = sfntTable(font, 'head', 54);
  if (!glyf || !maxp || !head || !sfntTable(font, 'hhea', 36) || !tables.has('hmtx')) return undefined;
  const numGlyphs = viewOf(maxp).getUint16(4);
  if (!numGlyphs || numGlyphs > MAX_MERGED_GLYPHS) return undefined;
  const loca = parseLoca(font, numGlyphs);
  if (!loca) return undefined;
  const cmap = parseCmapToGlyphs(font);
  for (const [code, glyph] of cmap) if (glyph >= numGlyphs) cmap.delete(code);
  const unitsPerEm = viewOf(head).getUint16(18);
  return { bytes: font, tables, numGlyphs, unitsPerEm, loca, glyf, cmap, metrics: metricsOf(font, tables) };
}

export function parseLoca(font: Uint8Array, numGlyphs: number): Uint32Array | undefined {
  const head = sfntTable(font, 'head', 54);
  const isLong = head && viewOf(head).getInt16(50) === 1;
  const loca = sfntTable(font, 'loca', (numGlyphs + 1) * (isLong ? 4 : 2));
  if (!head || !loca) return undefined;
  const view = viewOf(loca);
  return Uint32Array.from({ length: numGlyphs + 1 }, (_, index) =>
    isLong ? view.getUint32(index * 4) : view.getUint16(index * 2) * 2,
  );
}

function metricsOf(font: Uint8Array, tables: Map<string, TablePlace>): ParsedFont['metrics'] {
  const view = viewOf(font);
  const hmtx = tables.get('hmtx')!.offset;
  const long = view.getUint16(tables.get('hhea')!.offset + 34);
  return (glyph) => {
    const at = hmtx + Math.min(glyph, long - 1) * 4;
    if (!long || at + 4 > font.length) return { advance: 0, bearing: 0 };
    const bearingAt = glyph < long ? at + 2 : hmtx + long * 4 + (glyph - long) * 2;
    return {
      advance: view.getUint16(at),
      bearing: bearingAt + 2 > font.length ? 0 : view.getInt16(bearingAt),
    };
  };
}

/** A copy of one glyph. Empty for a blank, and for one that lies outside the font. */
export function glyphBytes({ bytes, loca, glyf }: ParsedFont, glyph: number): Uint8Array {
  const start = loca[glyph] ?? 0;
  const end = loca[glyph + 1] ?? 0;
  return end > glyf.length || start > end
    ? new Uint8Array()
    : bytes.slice(glyf.offset + start, glyf.offset + end);
}

/** The glyphs that this one is made of, and where in its bytes each of them is named. */
export function componentRefs(glyph: Uint8Array): { position: number; glyph: number }[] {
  const refs: { position: number; glyph: number }[] = [];
  const view = viewOf(glyph);
  if (glyph.length < 10 || view.getInt16(0) >= 0) return refs;
  for (let at = 10; at + 4 <= glyph.length && refs.length < MOST_COMPONENTS; ) {
    const flags = view.getUint16(at);
    refs.push({ position: at + 2, glyph: view.getUint16(at + 2) });
    if (!(flags & MORE_COMPONENTS)) break;
    at += 4 + (flags & WORD_ARGUMENTS ? 4 : 2);
    at += flags & SCALE ? 2 : flags & TWO_SCALES ? 4 : flags & TWO_BY_TWO ? 8 : 0;
  }
  return refs;
}

const MOST_COMPONENTS = 64;
const WORD_ARGUMENTS = 0x1;
const SCALE = 0x8;
const MORE_COMPONENTS = 0x20;
const TWO_SCALES = 0x40;
const TWO_BY_TWO = 0x80;
