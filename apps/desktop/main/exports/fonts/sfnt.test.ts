/*
 * Checks how font files are recognised, taken apart, written and wrapped. Most fonts are built in
 * memory, so that single bytes, lengths and names can be made wrong on purpose; one test reads
 * real packaged fonts to compare two formats of the same face. Expected offsets and sums follow
 * from the file layouts, so a change to the order or padding of tables shows up here.
 */
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { cmapCoverage } from './cmap.ts';
import { toEot } from './eot.ts';
import { sfntFamilyName, sfntName, sfntWeight } from './face-names.ts';
import { nameTable } from './name-table.ts';
import { buildSfntFile, sfntTables, sniffFontFormat, tableChecksum, viewOf } from './sfnt.ts';
import { table, testFace } from './test-faces.ts';
import { toSfnt } from './woff.ts';

// Latin-1 turns each character into one byte, so the strings stand for exact signatures. "OTT" is
// one byte too short to be looked up.
test.each([
  ['\0\x01\0\0', 'ttf'],
  ['true', 'ttf'],
  ['typ1', 'ttf'],
  ['OTTO', 'otf'],
  ['wOFF', 'woff'],
  ['wOF2', 'woff2'],
  ['ttcf', 'collection'],
  ['<svg', undefined],
  ['OTT', undefined],
])('a file that begins with %j is %s', (start, format) => {
  expect(sniffFontFormat(Buffer.from(start, 'latin1'))).toBe(format);
});

test('a written file is read back, and its checksums are right', () => {
  const head = table(54, [8, 1234]);
  const odd = new Uint8Array([1, 2, 3, 4, 5]);
  const file = buildSfntFile(
    new Map([
      ['odd ', odd],
      ['head', head],
    ]),
    0x4f54544f,
  );
  // Tables are written in the order of their tags, so `head` comes first: 12 + 2 × 16 = 44. Its 54
  // bytes are padded to 56, which puts the next table at 100, while the directory keeps the
  // unpadded lengths.
  expect([...sfntTables(file)]).toEqual([
    ['head', { offset: 44, length: 54 }],
    ['odd ', { offset: 100, length: 5 }],
  ]);
  // 0x01020304 plus the last byte as 0x05000000. The whole file adds up to the fixed sum because
  // `head` holds the difference.
  expect(tableChecksum(odd)).toBe(0x06020304);
  expect(tableChecksum(file)).toBe(0xb1b0afba);
  expect(sniffFontFormat(file)).toBe('otf');
});

test('a directory that lies about the file names only what is there', () => {
  const file = testFace();
  // The length in the first directory record. Only that table is left out; the others are still
  // found.
  viewOf(file).setUint32(12 + 12, 1e9);
  expect(sfntTables(file).size).toBe(viewOf(file).getUint16(4) - 1);
  // A directory that doesn't fit and tables that end past the cut both lead to an empty map.
  expect(sfntTables(file.subarray(0, 100)).size).toBe(0);
});

/** With the tables of a web font: what is packed, and how long it claims to be. */
function woff(tables: Record<string, [bytes: Uint8Array, length: number]>): Uint8Array {
  // A 44-byte header, then 20 bytes for each table: tag, offset, packed length, full length and a
  // checksum, which stays zero here.
  const entries = Object.entries(tables);
  const header = Buffer.alloc(44 + entries.length * 20);
  header.write('wOFFOTTO', 'latin1');
  header.writeUInt16BE(entries.length, 12);
  let offset = header.length;
  entries.forEach(([tag, [bytes, length]], index) => {
    const at = 44 + index * 20;
    header.write(tag, at, 'latin1');
    [offset, bytes.length, length].forEach((value, field) => {
      header.writeUInt32BE(value, at + 4 + field * 4);
    });
    offset += bytes.length;
  });
  return Buffer.concat([header, ...entries.map(([, [bytes]]) => bytes)]);
}

test('a web font is unpacked, table by table', async () => {
  const text = Buffer.from('a'.repeat(100));
  const packed = deflateSync(text);
  // Equal lengths mean that a table is stored as it is, so `same` must come back still packed,
  // though its bytes could be inflated.
  const font = (await toSfnt(woff({ long: [packed, 100], same: [packed, packed.length] })))!;
  expect(sniffFontFormat(font)).toBe('otf');
  const [long, same] = [...sfntTables(font).values()].map(({ offset, length }) =>
    font.subarray(offset, offset + length),
  );
  expect(Buffer.from(long!).equals(text)).toBe(true);
  expect(Buffer.from(same!).equals(packed)).toBe(true);

  // Refused one after another: a length that is wrong by one, a packed table that breaks off, no
  // tables at all, and signatures with no usable font behind them.
  expect(await toSfnt(woff({ long: [packed, 99] }))).toBe(undefined);
  expect(await toSfnt(woff({ long: [packed.subarray(0, 5), 100] }))).toBe(undefined);
  expect(await toSfnt(woff({}))).toBe(undefined);
  expect(await toSfnt(Buffer.from('wOF2 and no font'))).toBe(undefined);
  expect(await toSfnt(Buffer.from('ttcf'))).toBe(undefined);
});

// All four are started together, so any state shared between unpackings would mix them up. The
// order is Inter as woff2 and woff, then Caveat likewise.
test('fonts that are unpacked at the same time stay themselves', async () => {
  const names = ['inter/files/inter-latin-700-normal', 'caveat/files/caveat-latin-400-normal'];
  const fonts = await Promise.all(
    names.flatMap((name) =>
      ['woff2', 'woff'].map(async (format) => {
        const path = fileURLToPath(import.meta.resolve(`@fontsource/${name}.${format}`));
        return (await toSfnt(await readFile(path)))!;
      }),
    ),
  );
  expect(fonts.map(sfntFamilyName)).toEqual(['Inter', 'Inter', 'Caveat', 'Caveat']);
  expect(fonts.map(sfntWeight)).toEqual([700, 700, 400, 400]);
  expect(cmapCoverage(fonts[0]!)).toEqual(cmapCoverage(fonts[1]!));
});

test('a face has the name of its whole family', () => {
  const named = (names: Parameters<typeof nameTable>[0]) => testFace({ extra: { name: nameTable(names) } });
  // Each entry is platform, encoding, name number and text. Number 16, the family across all
  // weights, wins over number 1 even from another platform. Other names keep their spaces, and a
  // missing one is empty.
  const face = named([
    [3, 1, 1, 'Plex Light'],
    [1, 0, 16, 'Pléx'],
    [3, 1, 2, ' Light '],
  ]);
  expect([sfntFamilyName(face), sfntName(face, 2), sfntName(face, 4)]).toEqual(['Pléx', ' Light ', '']);
  // The Windows Unicode entries (3, 1) go before the others, and the first of two wins.
  expect(
    sfntFamilyName(
      named([
        [0, 3, 1, 'A'],
        [3, 0, 1, 'B'],
        [3, 1, 1, 'C'],
        [3, 1, 1, 'D'],
      ]),
    ),
  ).toBe('C');
  expect(sfntFamilyName(named([[3, 1, 1, ' ']]))).toBe(undefined);
  // A variable font counts with its own default weight, not the one in OS/2. A 7 is read as 700,
  // and where OS/2 is too short the bold bit in `head` decides.
  expect(sfntWeight(testFace({ weight: 400, variable: 100 }))).toBe(100);
  expect(sfntWeight(testFace({ weight: 7 }))).toBe(700);
  expect(sfntWeight(testFace({ extra: { 'OS/2': table(4), head: table(54, [44, 1]) } }))).toBe(700);
});

test('a presentation gets the face in its container', () => {
  const face = testFace({ family: 'Ä', weight: 700, italic: true });
  const eot = Buffer.from(toEot(face)!);
  // The container's numbers are little-endian: whole size, font size, version and weight. Further
  // on, 82 holds the family's length in bytes, 2 for the single UTF-16 unit of "Ä".
  expect([0, 4, 8, 28].map((at) => eot.readUInt32LE(at))).toEqual([eot.length, face.length, 0x20001, 700]);
  expect([eot[27], eot.readUInt16LE(34), eot.readUInt16LE(82)]).toEqual([1, 0x504c, 2]);
  expect(eot.readUInt32LE(60)).toBe(viewOf(face).getUint32(sfntTables(face).get('head')!.offset + 8));
  // After the family: three names that the face doesn't have, and an address that it isn't bound to.
  expect(eot.subarray(84, -face.length)).toHaveLength(2 + 4 * 4);
  expect(eot.subarray(-face.length).equals(face)).toBe(true);
  expect(toEot(testFace({ extra: { 'OS/2': table(77) } }))).toBe(undefined);
});
