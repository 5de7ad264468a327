/*
 * Builds small PNG files by hand and checks what is read back from them. `png` encodes rows of
 * hexadecimal pixels and changes the filter from row to row, so the tests go through the decoding
 * of filters as well as through the answers about transparency and edges.
 */
import { crc32, deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { edgeColours, pngIsFullyTransparent } from './png-alpha.ts';

/** Each row of pixels is written with the filter of its place, as "rrggbbaa" or "rrggbb". */
function png(rows: string[][]): Uint8Array {
  // Taken from the first pixel, eight digits being four channels; all the others have to be as
  // long.
  const channels = rows[0]![0]!.length / 2;
  const width = rows[0]!.length;
  let above = Buffer.alloc(width * channels);
  const lines = rows.map((pixels, at) => {
    const row = Buffer.from(pixels.join(''), 'hex');
    // Rows 0 to 4 use the five filters in turn and row 5 starts over, so only a picture of five
    // rows or more covers them all.
    const filter = at % 5;
    const line = row.map((byte, i) => {
      const [left, up, corner] = [row[i - channels], above[i], above[i - channels]].map((one) => one ?? 0) as [
        number,
        number,
        number,
      ];
      const a = i < channels ? 0 : left;
      const c = i < channels ? 0 : corner;
      const guess = a + up - c;
      // Sorting keeps the order of equals, so a tie goes to left, then up, then corner, as PNG
      // demands.
      const near = [a, up, c].sort((x, y) => Math.abs(guess - x) - Math.abs(guess - y))[0]!;
      // Differences wrap around in a byte: 5 - 10 is stored as 251, and 251 + 10 gives 5 again.
      return byte - [0, a, up, (a + up) >> 1, near][filter]!;
    });
    // The next row is predicted from the plain bytes, not from the filtered ones.
    above = row;
    return Buffer.concat([Buffer.from([filter]), line]);
  });
  const chunk = (name: string, data: Buffer) => {
    const body = Buffer.concat([Buffer.from(name, 'latin1'), data]);
    const ends = Buffer.alloc(8);
    ends.writeUInt32BE(data.length);
    // The checksum covers name and data, while the length counts the data alone.
    ends.writeUInt32BE(crc32(body), 4);
    return Buffer.concat([ends.subarray(0, 4), body, ends.subarray(4)]);
  };
  // Width and height have one byte each here, so neither may exceed 255.
  const head = Buffer.from([0, 0, 0, width, 0, 0, 0, rows.length, 8, channels === 4 ? 6 : 2, 0, 0, 0]);
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(Buffer.concat(lines))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

const filled = (pixel: string, width = 3, height = 7) =>
  Array.from({ length: height }, () => Array(width).fill(pixel));

// The faint pixel is in row 4, so it has to survive the last of the filters. Pictures without
// alpha and bytes that are no PNG count as visible.
test('a picture with a single faint pixel is not empty', () => {
  const picture = filled('00000000');
  expect(pngIsFullyTransparent(png(picture))).toBe(true);
  picture[4]![2] = '00000001';
  expect(pngIsFullyTransparent(png(picture))).toBe(false);
  expect(pngIsFullyTransparent(png(filled('000000')))).toBe(false);
  expect(pngIsFullyTransparent(new Uint8Array(50))).toBe(false);
});

test.each<[what: string, first: string[], last: string[], expected: [string, string] | null]>([
  ['each edge its own', ['102030ff', '102030ff'], ['ff0000ff', 'ff0000ff'], ['102030', 'FF0000']],
  ['an upper edge of two colours', ['102030ff', 'ffffffff'], ['ff0000ff', 'ff0000ff'], ['FF0000', 'FF0000']],
  ['a lower edge of two colours', ['102030ff', '102030ff'], ['ff0000ff', '0000ffff'], ['102030', '102030']],
  ['no edge of one colour', ['102030ff', 'ffffffff'], ['ff0000ff', '0000ffff'], null],
  ['without see-through parts', ['0a0b0c', '0a0b0c'], ['0a0b0c', '0a0b0c'], ['0A0B0C', '0A0B0C']],
  ['see-through edges', ['0a0b0c80', '0a0b0c80'], ['0a0b0c80', '0a0b0c80'], null],
])('the colours around a picture: %s', (_, first, last, expected) => {
  // Four rows, so that the upper and the lower edge are told apart with rows between them.
  const colours = edgeColours(png([first, first, first, last]));
  expect(colours && [colours.above, colours.below]).toEqual(expected);
});
