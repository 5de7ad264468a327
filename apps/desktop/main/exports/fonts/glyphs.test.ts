/*
 * Checks character tables, cut faces and merged faces by building small fonts in memory and
 * reading the results back with the parsers. Tables are compared as sorted pairs of code and
 * glyph. Cut and merged faces are turned by `drawn` into one line of text, where each glyph shows
 * the number it had in its source face, its parts show their new numbers, and the letters follow
 * after a bar.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../../../scripts/worked-ms.ts';
import { buildCmap, cmapCoverage, parseCmapToGlyphs } from './cmap.ts';
import { mergeSubsets } from './merge.ts';
import { componentRefs, glyphBytes, parseFont } from './parse-font.ts';
import { sfntTables, viewOf } from './sfnt.ts';
import { subsetFont } from './subset.ts';
import { testFace } from './test-faces.ts';

test('any map of characters is read back from its table', () => {
  const seed = Math.floor(Math.random() * 1e9);
  let state = seed;
  // The product stays below 2^53, so the arithmetic is exact and the seed named in a failure
  // repeats the same maps.
  const random = (below: number) => (state = (state * 48271 + 1) % 0x7fffffff) % below;
  for (let round = 0; round < 60; round++) {
    const glyphs = new Map<number, number>();
    const top = [0x300, 0x10000, 0x20000][round % 3]!;
    for (let run = random(round * 40); run >= 0; run--) {
      const start = random(top);
      // The limit is drawn anew at each step, so runs have uneven lengths, from none to eight
      // codes. Glyphs start at 1 because reading back drops glyph 0.
      for (let code = start; code < start + random(9); code++) glyphs.set(code, 1 + random(9));
    }
    // 0xFFFF can't go into the short subtable, so these rounds make the long one necessary.
    if (round % 2) glyphs.set(0xfffe, 3).set(0xffff, 4);
    const sorted = [...glyphs].sort(([a], [b]) => a - b);
    const face = testFace({ extra: { cmap: buildCmap(glyphs) } });
    expect([...parseCmapToGlyphs(face)], `seed ${seed}`).toEqual(sorted);
    expect([...cmapCoverage(face)], `seed ${seed}`).toEqual(sorted.map(([code]) => code));
  }
});

test('a table that names the same characters over and over costs no more than a large one', () => {
  const cmap = buildCmap(new Map(Array.from({ length: 8000 }, (_, index) => [index * 2, 1])));
  const view = viewOf(cmap);
  // Moves the end of all 8000 one-character segments to 0xFFFE. The first then covers 0 to 0xFFFE,
  // which is the 65,535 codes expected below, and the others just repeat parts of it.
  for (let at = 0; at < 16_000; at += 2) view.setUint16(12 + 14 + at, 0xfffe);
  const began = workedMs();
  expect(cmapCoverage(testFace({ extra: { cmap } })).size).toBe(0xffff);
  expect(workedMs() - began).toBeLessThan(1000);
});

/** Which square each glyph was, and what it is made of. */
function drawn(font: Uint8Array): string {
  const face = parseFont(font)!;
  const glyphs = Array.from({ length: face.numGlyphs }, (_, number) => {
    const bytes = glyphBytes(face, number);
    const { advance, bearing } = face.metrics(number);
    const parts = componentRefs(bytes).map(({ glyph }) => glyph);
    const name = viewOf(bytes).getUint16(2);
    return name + (parts.length ? `(${parts})` : '') + (advance === 600 && bearing === name ? '' : '!');
  });
  const letters = [...face.cmap].map(([code, glyph]) => String.fromCodePoint(code) + glyph);
  return `${glyphs.join(' ')} | ${letters.join(' ')}`;
}

// In the first case ä was glyph 2, made of 1 and 3. It becomes glyph 1 and its parts become 2 and
// 3, hence `2(2,3) 1 3`.
test.each([
  ['a part brings its parts', { text: 'aä¨', parts: { 2: [1, 3] } }, 'ä', '0 2(2,3) 1 3 | ä1'],
  ['what is shared comes once', { text: 'aäâ', parts: { 2: [1], 3: [1] } }, 'âäa', '0 3(2) 1 2(2) | a2 â1 ä3'],
  ['parts that lead back to themselves', { text: 'ab', parts: { 1: [2], 2: [1] } }, 'a', '0 1(2) 2(1) | a1'],
  ['what it lacks is left out', { text: 'ab' }, 'xb', '0 2 | b1'],
])('a cut face: %s', (_, face, text, result) => {
  const codes = [...text].map((letter) => letter.codePointAt(0)!);
  expect(drawn(subsetFont(testFace(face), codes)!)).toBe(result);
});

test('a face is not cut when nothing of it is needed, or when its outlines are of another kind', () => {
  expect(subsetFont(testFace(), [0x4e00])).toBe(undefined);
  const face = testFace();
  face.set(Buffer.from('OTTO'));
  expect(subsetFont(face, [0x61])).toBe(undefined);
});

test('the files of one face become one', () => {
  const latin = testFace({ text: 'abä', parts: { 3: [1] }, maxPoints: 9 });
  const cyrillic = testFace({ text: 'бaг ', parts: { 3: [4] }, maxPoints: 12, scripts: 0x200 });
  const other = testFace({ text: 'xyz', unitsPerEm: 2048 });
  const merged = mergeSubsets([latin, cyrillic, other])!;
  // The second file's б, г and the part of г become 4, 5 and 6, so the reference to 4 is rewritten
  // to 6. Its a is dropped, as the first file has one, and xyz is left out for its other units per
  // em.
  expect(drawn(merged)).toBe('0 1 2 3(1) 1 3(6) 4 | a1 b2 ä3 б4 г5');
  const { offset } = sfntTables(merged).get('maxp')!;
  expect(viewOf(merged).getUint16(offset + 6)).toBe(12);
  expect(viewOf(merged).getUint16(sfntTables(merged).get('OS/2')!.offset + 44)).toBe(0x201);
  expect(mergeSubsets([latin, new Uint8Array(20)])).toBe(latin);
  expect(mergeSubsets([latin, latin])).toBe(latin);
  expect(mergeSubsets([])).toBe(undefined);
});
