import { describe, expect, test } from 'vitest';
import { apaAuthors, chicagoAuthors } from './authors.ts';
import { bibliographyEntry, bibliographyHtml } from './bibliography.ts';
import { inTextForm, inTextNames } from './in-text.ts';
import { type CitationSource, type CitationStyle, readSources, SOURCE_FIELDS } from './sources.ts';

const people = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ first: 'Ann', last: `N${at + 1}` }));
const JOURNAL: CitationSource = {
  id: 'j',
  type: 'journal',
  title: 'On tides',
  authors: [
    { first: 'Ada Maria', last: 'Berg' },
    { first: 'Ben', last: 'Cole' },
  ],
  year: '2019',
  container: 'Sea Letters',
  volume: '12',
  issue: '3',
  pages: '4–9',
  doi: '10.1/x',
};
const BOOK: CitationSource = {
  id: 'b',
  type: 'book',
  title: 'Why boats?',
  authors: people(1),
  year: '2001',
  publisher: 'Quay Press',
};
const SITE: CitationSource = {
  id: 'w',
  type: 'website',
  title: 'Harbour hours',
  authors: [],
  year: '2024',
  month: '3',
  day: '5',
  container: 'Port of Oslo',
  url: 'https://port.example/hours/',
};
const VIDEO: CitationSource = {
  id: 'v',
  type: 'video',
  title: 'Knots',
  authors: people(1),
  year: '2020',
  container: 'Sailing',
};

/** Italic words stand between stars. */
const written = (source: CitationSource, style: CitationStyle) =>
  bibliographyEntry(source, style)
    .map(({ t, i }) => (i ? `*${t}*` : t))
    .join('');

test.each([
  [
    JOURNAL,
    'apa',
    'Berg, A. M., & Cole, B. (2019). On tides. *Sea Letters, 12*(3), 4–9. https://doi.org/10.1/x',
  ],
  [
    JOURNAL,
    'mla',
    'Berg, Ada Maria, and Ben Cole. “On tides.” *Sea Letters, *vol. 12, no. 3, 2019, pp. 4–9, https://doi.org/10.1/x.',
  ],
  [
    JOURNAL,
    'chicago',
    'Berg, Ada Maria, and Ben Cole. 2019. “On tides.” *Sea Letters* 12 (3): 4–9. https://doi.org/10.1/x.',
  ],
  [BOOK, 'apa', 'N1, A. (2001). *Why boats?* Quay Press.'],
  [BOOK, 'mla', 'N1, Ann. *Why boats?* Quay Press, 2001.'],
  [BOOK, 'chicago', 'N1, Ann. 2001. *Why boats?* Quay Press.'],
  [SITE, 'apa', '*Harbour hours.* (2024, March 5). Port of Oslo. https://port.example/hours/'],
  [SITE, 'mla', '“Harbour hours.” *Port of Oslo, *5 Mar. 2024, port.example/hours.'],
  [SITE, 'chicago', '“Harbour hours.” 2024. Port of Oslo. March 5, 2024. https://port.example/hours/.'],
  [VIDEO, 'apa', 'N1, A. (2020). *Knots* [Video]. Sailing.'],
] as const)('%j in %s', (source, style, entry) => {
  expect(written(source, style)).toBe(entry);
});

describe('authors', () => {
  test.each([
    ['apa', 2, 'N1 & N2'],
    ['apa', 3, 'N1 et al.'],
    ['mla', 2, 'N1 and N2'],
    ['chicago', 3, 'N1, N2, and N3'],
    ['chicago', 4, 'N1 et al.'],
    ['mla', 0, '“Why boats”'],
  ])('in the text, %s names %d as %s', (style, count, names) => {
    expect(inTextNames({ ...BOOK, authors: people(count) }, style)).toBe(names);
  });

  test('are cut where a list grows too long', () => {
    const source = (count: number) => ({ ...BOOK, authors: people(count) });
    expect(apaAuthors(source(20))).toMatch(/N19, A\., & N20, A\.$/);
    expect(apaAuthors(source(21))).toMatch(/N19, A\., … N21, A\.$/);
    expect(chicagoAuthors(source(10))).toMatch(/Ann N9, and Ann N10$/);
    expect(chicagoAuthors(source(11))).toMatch(/Ann N7, et al\.$/);
  });
});

test.each(['apa', 'mla', 'chicago'] as const)('an address stays as it is in %s', (style) => {
  const url = 'https://port.example/a..b';
  expect(written({ ...SITE, url }, style)).toContain('port.example/a..b');
});

test.each(Object.keys(SOURCE_FIELDS))(
  'all that is asked about a work of the type %s stands in a reference',
  (type) => {
    const bare: CitationSource = { id: 'a', title: 'A', authors: [], type };
    const isWritten = (field: string) =>
      (['apa', 'mla', 'chicago'] as const).some((style) =>
        written({ ...bare, [field]: '7' }, style).match(/7|July/),
      );
    expect(SOURCE_FIELDS[type]!.filter((field) => !isWritten(field))).toEqual([]);
  },
);

test('a day without a year', () => {
  expect(written({ ...SITE, year: '' }, 'chicago')).toContain('Port of Oslo. March 5. https');
});

test('a place in the work stands behind the names', () => {
  const { pre, sepOne, post } = inTextForm({ ...JOURNAL, year: '' }, 'apa');
  expect(`${pre}${sepOne}12${post}`).toBe('(Berg & Cole, n.d., p. 12)');
});

test('what can’t be read of the sources is left out', () => {
  const json = JSON.stringify([{ id: 'a', title: 'A', authors: [null, { last: 'B' }] }, { id: 'b' }, 7, null]);
  expect(readSources(json)).toEqual([{ id: 'a', title: 'A', authors: [{ first: '', last: 'B' }] }]);
  expect(readSources('{"a":1}')).toEqual([]);
  expect(readSources('[')).toEqual([]);
  expect(readSources(JSON.stringify(Array(301).fill({ id: 'a', title: 'A' })))).toHaveLength(300);
});

test('a bibliography is sorted, and markup in it is text', () => {
  const html = bibliographyHtml([{ ...BOOK, title: '<b>' }, JOURNAL], 'apa', 'References');
  expect(html.indexOf('"j"')).toBeLessThan(html.indexOf('"b"'));
  expect(html).toContain('<em>&lt;b&gt;.</em>');
});
