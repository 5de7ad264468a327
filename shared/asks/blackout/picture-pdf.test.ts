/*
 * Pins down the exact bytes of a written picture PDF and shows that the check accepts such a file
 * and nothing else. The fixtures are bare JPEG headers whose width sets the pages apart.
 */
import { expect, test } from 'vitest';
import { isPicturePdf, type PicturePage, writePicturePdf } from './picture-pdf.ts';

/** A JPEG header is all of a picture that the file needs. */
const picture = (width: number): Uint8Array =>
  Uint8Array.of(0xff, 0xd8, 0xff, 0xc0, 0, 17, 8, 0, 9, 0, width, 3, ...new Uint8Array(9), 0xff, 0xd9);
const page = (width: number): PicturePage => ({ jpeg: picture(width), widthPt: 612, heightPt: 791.999 });

test('a picture PDF says what it holds, and where', () => {
  const file = writePicturePdf([page(7), page(8)]);
  const text = Buffer.from(file).toString('latin1');
  expect(text).toMatch(/\/Count 2\/Kids\[3 0 R 6 0 R\]/);
  // The height 791.999 is rounded to two decimals and loses its trailing zeros, so it is written
  // as 792.
  expect(text).toContain('/MediaBox[0 0 612 792]');
  const table = Number(/startxref\n(\d+)/.exec(text)![1]);
  const places = text.slice(table).match(/\d{10}(?= 00000 n)/g)!;
  expect(places.map((place) => text.slice(Number(place)).split('\n', 1)[0])).toEqual(
    places.map((_, at) => `${at + 1} 0 obj`),
  );
});

test('a file with anything besides its pictures is no picture PDF', () => {
  const file = writePicturePdf([page(7), page(8)]);
  expect(isPicturePdf(file)).toBe(true);
  // The extra entry goes into the trailer, behind the offset table, so each offset stays right and
  // only the comparison with a rewritten file can tell.
  const titled = Buffer.from(file).toString('latin1').replace('/Root 1 0 R', '/Root 1 0 R/Info<</Title(x)>>');
  for (const other of [
    Buffer.from(titled, 'latin1'),
    Buffer.concat([file, Buffer.from(' ')]),
    Buffer.from('%PDF-1.4'),
  ])
    expect(isPicturePdf(other)).toBe(false);
  expect(() => writePicturePdf([{ ...page(7), jpeg: Uint8Array.of(1, 2) }])).toThrow('Page 1');
});
