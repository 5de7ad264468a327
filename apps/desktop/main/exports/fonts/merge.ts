// The files of one face, each for a range of characters, joined into one.
import { glyphBytes, parseFont } from './parse-font.ts';
import { glyphCopier, type NewGlyph, rebuild } from './rebuild.ts';

/**
 * Undefined when no file has TrueType outlines; a single one that has them is answered as it is. The letters of `shapedBy`,
 * one of the files, go on joining and stacking as their script wants it. Without it that is lost for all.
 */
export function mergeSubsets(files: readonly Uint8Array[], shapedBy?: Uint8Array): Uint8Array | undefined {
  const parsed = files.flatMap((file) => parseFont(file) ?? []);
  if (parsed.length < 2) return parsed[0]?.bytes;
  const shaping = parsed.find(({ bytes }) => bytes === shapedBy);
  const { unitsPerEm } = shaping ?? parsed[0]!;
  const faces = parsed
    .filter((face) => face.unitsPerEm === unitsPerEm)
    .sort((a, b) => Number(b === shaping) - Number(a === shaping) || b.cmap.size - a.cmap.size);

  const base = faces[0]!;
  // They keep their numbers, so what the base says about them stays true.
  const glyphs: NewGlyph[] = Array.from({ length: base.numGlyphs }, (_, glyph) => ({
    bytes: glyphBytes(base, glyph),
    ...base.metrics(glyph),
  }));
  const cmap = new Map(base.cmap);
  for (const face of faces.slice(1)) {
    const copy = glyphCopier(face, glyphs);
    for (const [code, glyph] of face.cmap) {
      const number = cmap.has(code) ? 0 : copy(glyph);
      if (number) cmap.set(code, number);
    }
  }
  if (glyphs.length === base.numGlyphs) return base.bytes;
  return rebuild(base, glyphs, cmap, faces, { keepsShaping: base === shaping });
}
