// Small typefaces for tests: each glyph is an empty square, or made of others.
import { buildCmap } from './cmap.ts';
import { nameTable } from './name-table.ts';
import { buildSfntFile, viewOf } from './sfnt.ts';

export interface TestFace {
  family?: string;
  weight?: number;
  italic?: boolean;
  /** The characters of the glyphs from number 1 on; a space for a glyph without one. */
  text?: string;
  /** The parts of glyphs that are made of others, by their numbers. */
  parts?: Record<number, number[]>;
  unitsPerEm?: number;
  maxPoints?: number;
  fsType?: number;
  /** The scripts that the face says it has, as bits. */
  scripts?: number;
  /** The weight that a variable face shows by itself. */
  variable?: number;
  extra?: Record<string, Uint8Array>;
}

export function testFace(face: TestFace = {}): Uint8Array {
  const { text = 'abc', parts = {}, unitsPerEm = 1000 } = face;
  const letters = [...text];
  const glyphs = [0, ...letters.keys().map((index) => index + 1)].map((number) => glyph(number, parts[number]));
  const loca = table(
    (glyphs.length + 1) * 2,
    ...glyphs.map((_, index) => [2 * index + 2, 16 * (index + 1)] as const),
  );
  const tables: Record<string, Uint8Array> = {
    head: table(54, [18, unitsPerEm], [44, (face.weight ?? 400) >= 700 ? 1 : 0]),
    maxp: table(32, [4, glyphs.length], [6, face.maxPoints ?? 4]),
    hhea: table(36, [34, 1]),
    hmtx: table(
      4 + letters.length * 2,
      [0, 600],
      ...letters.map((_, index) => [4 + index * 2, index + 1] as const),
    ),
    glyf: new Uint8Array(Buffer.concat(glyphs)),
    loca,
    cmap: buildCmap(
      new Map(
        letters.flatMap((letter, index) => (letter === ' ' ? [] : [[letter.codePointAt(0)!, index + 1]])),
      ),
    ),
    'OS/2': table(
      96,
      [0, 4],
      [4, face.weight ?? 400],
      [8, face.fsType ?? 0],
      [44, face.scripts ?? 1],
      [62, face.italic ? 1 : 0],
    ),
    name: nameTable([[3, 1, 1, face.family ?? 'Test Sans']]),
    ...face.extra,
  };
  if (face.variable) {
    const fvar = table(36, [4, 16], [8, 1], [10, 20], [24, face.variable]);
    fvar.set(Buffer.from('wght'), 16);
    tables.fvar = fvar;
  }
  return buildSfntFile(new Map(Object.entries(tables)));
}

/** 32 bytes each, so that short offsets can name them. */
function glyph(number: number, parts?: number[]): Uint8Array {
  const bytes = table(32, [0, parts ? 0xffff : 1], [2, number]);
  parts?.forEach((part, index) => {
    viewOf(bytes).setUint16(10 + index * 6, index < parts.length - 1 ? 0x20 : 0);
    viewOf(bytes).setUint16(12 + index * 6, part);
  });
  return bytes;
}

/** 16-bit values at their places. */
export function table(length: number, ...values: (readonly [at: number, value: number])[]): Uint8Array {
  const bytes = new Uint8Array(length);
  for (const [at, value] of values) viewOf(bytes).setUint16(at, value);
  return bytes;
}
