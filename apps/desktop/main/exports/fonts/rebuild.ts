// A face written anew from a list of glyphs.
import { buildCmap } from './cmap.ts';
import {
  componentRefs,
  type GlyphMetrics,
  glyphBytes,
  MAX_MERGED_GLYPHS,
  type ParsedFont,
} from './parse-font.ts';
import { aligned, buildSfntFile, viewOf } from './sfnt.ts';

/** A glyph of the new face; its place in the list is its number. */
export interface NewGlyph extends GlyphMetrics {
  bytes: Uint8Array;
}

export const MAX_COMPONENT_DEPTH = 8;

/**
 * Copies glyphs of one face to the end of `glyphs`, each once and with all its parts, and answers their new numbers.
 * What finds no room is number 0, the sign for a missing character.
 */
export function glyphCopier(face: ParsedFont, glyphs: NewGlyph[]): (glyph: number) => number {
  const copied = new Map<number, number>();
  const copy = (glyph: number, depth: number): number => {
    const known = copied.get(glyph);
    if (known !== undefined) return known;
    if (depth > MAX_COMPONENT_DEPTH || glyphs.length >= MAX_MERGED_GLYPHS) return 0;
    const bytes = glyphBytes(face, glyph);
    const number = glyphs.push({ bytes, ...face.metrics(glyph) }) - 1;
    copied.set(glyph, number);
    for (const part of componentRefs(bytes)) {
      viewOf(bytes).setUint16(part.position, copy(part.glyph, depth + 1));
    }
    return number;
  };
  return (glyph) => copy(glyph, 0);
}

/** Tables that name no glyph, so that they stay true whatever the glyphs' numbers are. */
const GLYPH_FREE_TABLES = ['head', 'maxp', 'hhea', 'OS/2', 'name', 'cvt ', 'fpgm', 'prep', 'gasp'];

/** Rules for joining and moving glyphs, by their numbers. */
const SHAPING_TABLES = ['GDEF', 'GSUB', 'GPOS'];

/**
 * Undefined when the base lacks a table that every face has. `sources` are all the faces that gave glyphs. Only where the
 * base's glyphs have kept their numbers can its shaping rules be kept.
 */
export function rebuild(
  base: ParsedFont,
  glyphs: readonly NewGlyph[],
  cmap: ReadonlyMap<number, number>,
  sources: readonly ParsedFont[] = [base],
  { keepsShaping = false } = {},
): Uint8Array | undefined {
  const tables = new Map<string, Uint8Array>();
  for (const tag of keepsShaping ? [...GLYPH_FREE_TABLES, ...SHAPING_TABLES] : GLYPH_FREE_TABLES) {
    const table = copyOf(base, tag);
    if (table) tables.set(tag, table);
  }
  const [head, maxp, hhea] = ['head', 'maxp', 'hhea'].map((tag) => tables.get(tag));
  if (!head || head.length < 54 || !maxp || maxp.length < 6 || !hhea || hhea.length < 36) return undefined;

  const { glyf, loca } = outlines(glyphs);
  tables.set('glyf', glyf).set('loca', loca).set('hmtx', widths(glyphs));
  tables.set('cmap', buildCmap(cmap)).set('post', postFormat3(copyOf(base, 'post')));
  viewOf(head).setInt16(50, 1);
  viewOf(hhea).setUint16(34, glyphs.length);
  viewOf(maxp).setUint16(4, glyphs.length);
  if (maxp.length >= 32) {
    const all = [base, ...sources].map((face) => copyOf(face, 'maxp')!).filter(({ length }) => length >= 32);
    for (const field of MAXP_BOUNDS) {
      viewOf(maxp).setUint16(field, Math.max(...all.map((table) => viewOf(table).getUint16(field))));
    }
  }
  const os2 = tables.get('OS/2');
  if (os2) for (const face of sources) addScripts(os2, copyOf(face, 'OS/2'));
  return buildSfntFile(tables);
}

/** What programs set aside to draw the largest glyph: points, contours, instructions and parts. */
const MAXP_BOUNDS = [6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30];

/** Office programs write a script in another face when this one doesn't say that it has it. */
function addScripts(os2: Uint8Array, other: Uint8Array = os2): void {
  for (const [start, end] of SCRIPT_BITS) {
    if (Math.min(os2.length, other.length) < end) return;
    for (let at = start; at < end; at++) os2[at]! |= other[at]!;
  }
}

/** Ranges of characters and, from version 1 of the table on, code pages. */
const SCRIPT_BITS = [
  [42, 58],
  [78, 86],
] as const;

function copyOf({ bytes, tables }: ParsedFont, tag: string): Uint8Array | undefined {
  const place = tables.get(tag);
  return place && bytes.slice(place.offset, place.offset + place.length);
}

function outlines(glyphs: readonly NewGlyph[]): { glyf: Uint8Array; loca: Uint8Array } {
  const glyf = new Uint8Array(glyphs.reduce((size, { bytes }) => size + aligned(bytes.length), 0));
  const loca = new Uint8Array((glyphs.length + 1) * 4);
  const places = viewOf(loca);
  let offset = 0;
  glyphs.forEach(({ bytes }, number) => {
    glyf.set(bytes, offset);
    offset += aligned(bytes.length);
    places.setUint32((number + 1) * 4, offset);
  });
  return { glyf, loca };
}

function widths(glyphs: readonly NewGlyph[]): Uint8Array {
  const hmtx = new Uint8Array(glyphs.length * 4);
  const view = viewOf(hmtx);
  glyphs.forEach(({ advance, bearing }, number) => {
    view.setUint16(number * 4, Math.min(Math.max(advance, 0), 0xffff));
    view.setInt16(number * 4 + 2, Math.min(Math.max(bearing, -0x8000), 0x7fff));
  });
  return hmtx;
}

/** Without the glyphs' names. The slant, the underline and whether all are of one width stay. */
export function postFormat3(post?: Uint8Array): Uint8Array {
  const table = new Uint8Array(32);
  if (post) table.set(post.subarray(4, 16), 4);
  viewOf(table).setUint32(0, 0x00030000);
  return table;
}
