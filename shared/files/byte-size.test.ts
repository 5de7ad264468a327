import { expect, test } from 'vitest';
import { byteSize, ROUND_SIZE, SHORT_SIZE } from './byte-size.ts';

test.each([
  ['en', ['500 B', '1.5 KB', '12 KB', '1023 MB']],
  ['de', ['500 B', '1,5 KB', '12 KB', '1023 MB']],
  ['mr', ['५०० B', '१.५ KB', '१२ KB', '१०२३ MB']],
])('in %s, all sizes have the same figures', (locale, sizes) => {
  const short = [500, 1536, 12 * 1024].map((bytes) => byteSize(bytes, SHORT_SIZE, locale));
  expect([...short, byteSize(1023 * 1024 ** 2, ROUND_SIZE, locale)]).toEqual(sizes);
});
