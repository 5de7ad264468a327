import { expect, test } from 'vitest';
import { sampleLibrary } from '../../apps/desktop/app/teammate/demo/library/sample-library.ts';
import { PAPERS } from './papers.ts';

const NOW = Date.parse('2026-12-28T12:00:00Z');

/** Words and numbers, however they are set. */
const wordsOf = (text: string): string[] =>
  text
    .replace(/<[^>]*>/g, ' ')
    .replaceAll('&amp;', '&')
    .replaceAll('&nbsp;', ' ')
    .toLowerCase()
    .match(/[\p{L}\d]+(?:[.,:-][\p{L}\d]+)*/gu) ?? [];

const photos = sampleLibrary(NOW).filter(({ picture }) => picture);

test.each(photos.map(({ picture, text }) => [picture!, text] as const))(
  'what the library says of %s can be read on it',
  (picture, text) => {
    const papers = Object.values(PAPERS).filter(({ photo }) => `${photo}.webp` === picture);
    const printed = new Set(papers.flatMap(({ body }) => wordsOf(body)));
    // The first line says what one sees.
    const read = wordsOf(text.slice(text.indexOf('\n')));
    expect(read.length).toBeGreaterThan(0);
    expect(read.filter((word) => !printed.has(word))).toEqual([]);
  },
);
