// Which characters a face draws, and with which glyphs.
import { sfntTables, viewOf } from './sfnt.ts';

/** The code points that the face says it has, also where it says so without a glyph. */
export function cmapCoverage(font: Uint8Array): Set<number> {
  const covered = new Set<number>();
  for (const [code] of charactersOf(font)) covered.add(code);
  return covered;
}

/** The glyph of each code point that has one. */
export function parseCmapToGlyphs(font: Uint8Array): Map<number, number> {
  const glyphs = new Map<number, number>();
  for (const [code, glyphOf] of charactersOf(font)) {
    // Glyph 0 stands for a missing character, so such codes stay out. Of two mentions with a
    // glyph, the later one wins.
    const glyph = glyphOf(code);
    if (glyph) glyphs.set(code, glyph);
  }
  return glyphs;
}

/** A damaged table can name the same characters over and over, so each mention counts. */
function* charactersOf(font: Uint8Array): Generator<[code: number, glyphOf: CharacterRun['glyphOf']]> {
  let left = MOST_CHARACTERS;
  for (const { start, end, glyphOf } of runsOf(font)) {
    for (let code = start; code <= end; code++) {
      if (!left--) return;
      yield [code, glyphOf];
    }
  }
}

const MOST_CHARACTERS = 200_000;
const MOST_SUBTABLES = 64;
const MOST_GROUPS = 100_000;

/** Neighbouring code points. */
interface CharacterRun {
  start: number;
  end: number;
  glyphOf: (code: number) => number;
}

/**
 * Subtables in formats other than 4 and 12 give no runs, so a face whose chosen subtable is one of
 * those counts as having no characters.
 */
function runsOf(font: Uint8Array): Iterable<CharacterRun> {
  const view = viewOf(font);
  const table = bestSubtable(font, view);
  if (table === undefined) return [];
  const format = view.getUint16(table);
  return format === 4 ? segments(view, table) : format === 12 ? groups(view, table) : [];
}

/** Where the subtable with the most characters begins. */
function bestSubtable(font: Uint8Array, view: DataView): number | undefined {
  const cmap = sfntTables(font).get('cmap');
  if (!cmap || cmap.length < 4) return undefined;
  const count = view.getUint16(cmap.offset + 2);
  if (count > MOST_SUBTABLES) return undefined;
  // Starts below the lowest score, so a subtable of an unranked kind is still taken when nothing
  // better is there. Between equal scores the first one stays.
  let best = -1;
  let place: number | undefined;
  for (let index = 0; index < count; index++) {
    const record = cmap.offset + 4 + index * 8;
    if (record + 8 > font.length) break;
    const table = cmap.offset + view.getUint32(record + 4);
    const score = reach(view.getUint16(record), view.getUint16(record + 2));
    if (table + 4 > font.length || score <= best) continue;
    best = score;
    place = table;
  }
  return place;
}

/**
 * Ranks a subtable by how many characters its kind can name: Windows full Unicode (3, 10) gets 4,
 * the Unicode platform from encoding 4 on gets 3, Windows 16-bit (3, 1) gets 2, lower Unicode
 * encodings get 1, and the rest 0.
 */
function reach(platform: number, encoding: number): number {
  if (platform === 3) return encoding === 10 ? 4 : encoding === 1 ? 2 : 0;
  return platform === 0 ? (encoding >= 4 ? 3 : 1) : 0;
}

/** Format 4, for characters up to U+FFFF. Its last segment ends at 0xFFFF and says nothing. */
function* segments(view: DataView, table: number): Generator<CharacterRun> {
  // The header holds twice the segment count, which is also the byte length of each of the four
  // arrays. With three segments `size` is 6: the ends begin at 14, the starts at 22 after two
  // bytes of padding, the deltas at 28 and the ranges at 34.
  const size = view.getUint16(table + 6) & ~1;
  const [ends, starts] = [table + 14, table + 16 + size];
  for (let at = 0; at < size; at += 2) {
    const start = view.getUint16(starts + at);
    const end = view.getUint16(ends + at);
    if (start > end || end === 0xffff) continue;
    const glyphOf = (code: number) => {
      const delta = view.getUint16(starts + size + at);
      const rangeAt = starts + 2 * size + at;
      const range = view.getUint16(rangeAt);
      if (!range) return (code + delta) & 0xffff;
      // The range counts bytes from its own field, not from the start of the table. A listed 0
      // means no glyph, so the delta must not be added to it.
      const glyph = view.getUint16(rangeAt + range + 2 * (code - start));
      return glyph && (glyph + delta) & 0xffff;
    };
    yield { start, end, glyphOf };
  }
}

/** Format 12, for all characters. */
function* groups(view: DataView, table: number): Generator<CharacterRun> {
  const count = view.getUint32(table + 12);
  if (count > MOST_GROUPS) return;
  for (let at = table + 16; at < table + 16 + count * 12 && at + 12 <= view.byteLength; at += 12) {
    const start = view.getUint32(at);
    const end = view.getUint32(at + 4);
    if (start > end || end - start >= MOST_CHARACTERS) continue;
    const first = view.getUint32(at + 8);
    yield { start, end, glyphOf: (code) => first + code - start };
  }
}

/** A `cmap` table that says what `glyphs` says, for readers of either format. */
export function buildCmap(glyphs: ReadonlyMap<number, number>): Uint8Array {
  const codes = [...glyphs.keys()].sort((a, b) => a - b);
  const { table: short, isWhole } = shortSubtable(codes, glyphs);
  // When the short form can't hold everything, the long one repeats all the characters. It is
  // recorded as encoding 10, which `reach` ranks higher, so reading back finds the full set.
  const subtables = isWhole ? [short] : [short, longSubtable(codes, glyphs)];
  const header = new Uint8Array(4 + subtables.length * 8);
  const view = viewOf(header);
  view.setUint16(2, subtables.length);
  let offset = header.length;
  subtables.forEach((subtable, index) => {
    const record = 4 + index * 8;
    view.setUint16(record, 3);
    view.setUint16(record + 2, index ? 10 : 1);
    view.setUint32(record + 4, offset);
    offset += subtable.length;
  });
  return new Uint8Array(Buffer.concat([header, ...subtables]));
}

/** Format 4 can't hold every character of a large face: it then has the first ones. */
function shortSubtable(codes: number[], glyphs: ReadonlyMap<number, number>) {
  // The table ends with 0xFFFF in a segment of its own, which readers pass over.
  const runs = runsBy(codes, (code, before) => code === before + 1 && code < 0xffff);
  const held: { run: number[]; isEven: boolean }[] = [];
  // The table's length must fit its 16-bit field. The 24 bytes set aside are 16 for the header
  // with its padding and 8 for the closing segment.
  let room = 0xffff - 24;
  for (const run of runs) {
    // Where the glyphs are neighbours, too, their distance from the characters is enough.
    const isEven = run.every((code, index) => glyphs.get(code) === glyphs.get(run[0]!)! + index);
    room -= isEven ? 8 : 8 + 2 * run.length;
    // Stopping here, instead of skipping one run, keeps `held` the first part of `runs`, so
    // comparing their lengths is enough to tell whether anything was left out.
    if (run[0]! >= 0xffff || room < 0) break;
    held.push({ run, isEven });
  }
  const list = held.filter(({ isEven }) => !isEven).flatMap(({ run }) => run.map((code) => glyphs.get(code)!));
  const count = held.length + 1;
  const table = new Uint8Array(16 + count * 8 + list.length * 2);
  const view = viewOf(table);
  const selector = Math.floor(Math.log2(count));
  [4, table.length, 0, count * 2, 2 ** (selector + 1), selector, 2 * count - 2 ** (selector + 1)].forEach(
    (value, index) => {
      view.setUint16(index * 2, value);
    },
  );
  const [ends, starts, deltas, ranges] = [14, 16 + count * 2, 16 + count * 4, 16 + count * 6];
  let listed = 0;
  held.forEach(({ run, isEven }, index) => {
    const at = index * 2;
    view.setUint16(ends + at, run.at(-1)!);
    view.setUint16(starts + at, run[0]!);
    // A negative distance is stored modulo 65536, and the reader's sum wraps back: code 97 with
    // glyph 1 gives -96, stored as 65440, and 97 + 65440 = 65537 comes out as 1.
    view.setUint16(deltas + at, isEven ? glyphs.get(run[0]!)! - run[0]! : 0);
    // The bytes from this field to the run's first glyph: the fields left in the array, this one
    // included, then the glyphs already listed. With three segments, index 1 and two glyphs
    // listed, that is (3 - 1 + 2) * 2 = 8.
    view.setUint16(ranges + at, isEven ? 0 : (count - index + listed) * 2);
    if (!isEven) listed += run.length;
  });
  view.setUint16(ends + held.length * 2, 0xffff);
  view.setUint16(starts + held.length * 2, 0xffff);
  // 0xFFFF plus 1 wraps to 0, so the closing segment leads to the missing glyph.
  view.setUint16(deltas + held.length * 2, 1);
  list.forEach((glyph, index) => {
    view.setUint16(16 + count * 8 + index * 2, glyph);
  });
  return { table, isWhole: held.length === runs.length };
}

/**
 * A group stores its first glyph alone, so the glyphs must run on together with the codes. Codes
 * 97, 98, 99 with glyphs 1, 2, 7 become two groups: 97 to 98 from glyph 1, and 99 from glyph 7.
 */
function longSubtable(codes: number[], glyphs: ReadonlyMap<number, number>): Uint8Array {
  const runs = runsBy(
    codes,
    (code, before) => code === before + 1 && glyphs.get(code) === glyphs.get(before)! + 1,
  );
  const table = new Uint8Array(16 + runs.length * 12);
  const view = viewOf(table);
  view.setUint16(0, 12);
  view.setUint32(4, table.length);
  view.setUint32(12, runs.length);
  runs.forEach((run, index) => {
    const at = 16 + index * 12;
    view.setUint32(at, run[0]!);
    view.setUint32(at + 4, run.at(-1)!);
    view.setUint32(at + 8, glyphs.get(run[0]!)!);
  });
  return table;
}

/**
 * The codes must be in ascending order, since each is compared with the end of the latest run
 * alone. A run is never empty, so callers can read its first and last code.
 */
function runsBy(codes: number[], belongs: (code: number, before: number) => boolean): number[][] {
  const runs: number[][] = [];
  for (const code of codes) {
    const run = runs.at(-1);
    if (run && belongs(code, run.at(-1)!)) run.push(code);
    else runs.push([code]);
  }
  return runs;
}
