// A face cut down to the characters that a document needs.
import { parseFont } from './parse-font.ts';
import { glyphCopier, type NewGlyph, rebuild } from './rebuild.ts';

/** Undefined for a face without TrueType outlines, and when it has none of the characters. */
export function subsetFont(font: Uint8Array, codePoints: Iterable<number>): Uint8Array | undefined {
  const face = parseFont(font);
  if (!face) return undefined;
  const glyphs: NewGlyph[] = [];
  const copy = glyphCopier(face, glyphs);
  copy(0);
  const cmap = new Map<number, number>();
  for (const code of codePoints) {
    const glyph = face.cmap.get(code);
    if (glyph) cmap.set(code, copy(glyph));
  }
  return cmap.size ? rebuild(face, glyphs, cmap) : undefined;
}
