/*
 * Checks the makers of sample files and people by reading their results back: PDFs through their
 * own table of places, Word documents through the app's `docxText`, the rest by plain comparison.
 * No test depends on another. They run without a page, which is why a picture can't be drawn here.
 */
import { expect, test } from 'vitest';
import { docxText } from '../../thread/previews/docx-text.ts';
import { p } from './box-entries.ts';
import { mockCandidateBlob } from './candidate-blob.ts';
import { mockDeckPdf } from './deck-pdf.ts';
import { mockDocx } from './docx.ts';
import { mockFace } from './faces.ts';
import { marks } from './marks.ts';
import { mockMime } from './mock-mime.ts';
import { pagesPdf, tinyPdf } from './pdf-pages.ts';
import { person } from './sample-person.ts';

const text = (bytes: Uint8Array): string => new TextDecoder().decode(bytes);

test.each([
  ['one page', tinyPdf('Lease (signed)', 'Café')],
  ['three pages', pagesPdf(['', '0 g', ''])],
  ['a deck', mockDeckPdf('Größe', '(draft)')],
])('every place that %s names is right', (_, bytes) => {
  const file = text(bytes);
  // Only ASCII may occur: the places are counted in characters but used as bytes, and a single "é"
  // would shift all that follow.
  expect(file).toMatch(/^[\n -~]+$/);
  const start = Number(/startxref\n(\d+)\n%%EOF\n$/.exec(file)![1]);
  // The limit keeps the line "xref", the line with the count, and one line for each entry.
  // `tinyPdf` has five objects, so its Size is 6 and 8 lines are kept.
  const [, first, ...entries] = file.slice(start).split('\n', Number(/\/Size (\d+)/.exec(file)![1]) + 2);
  expect(first).toBe(`0 ${entries.length}`);
  // Entry 0 is the head of the free list and points to no object. In the others the first ten
  // digits are the place where "n 0 obj" must begin.
  for (const [at, entry] of entries.entries())
    if (at > 0) expect(file.slice(Number(entry.slice(0, 10)))).toMatch(new RegExp(`^${at} 0 obj\n`));
  // The line breaks around the content don't count towards its length, so an empty page has length
  // 0.
  for (const [, length, content] of file.matchAll(/\/Length (\d+) >>\nstream\n([\s\S]*?)\nendstream/g))
    expect(content).toHaveLength(Number(length));
});

test('what is no plain letter gives way, and a parenthesis stays one', () => {
  expect(text(tinyPdf('Lease (signed)', 'Café'))).toMatch(/\(Lease \\\(signed\\\)\)[\s\S]*\(Caf\?\)/);
  // Each letter that isn't ASCII becomes one dash, so "öß" gives two.
  expect(text(mockDeckPdf('Größe', ''))).toContain('(Gr--e)');
  // The catalog, the page list and two fonts are objects 1 to 4. Each page then takes two, itself
  // and its content, so the pages are 5, 7 and 9.
  expect(text(pagesPdf(['', '', '']))).toContain('/Kids [5 0 R 7 0 R 9 0 R] /Count 3');
});

test('a Word document has its paragraphs, the first as the title', () => {
  const bytes = mockDocx(['Offer & terms', 'a < b']);
  // The text comes back unescaped, so "&" and "<" were neither lost nor escaped twice.
  expect(docxText(bytes)).toBe('Offer & terms\na < b');
  expect(docxText(mockDocx(['One']))).toBe('One');
});

test('a face is a picture', () => {
  expect(mockFace('#abc', '#123456', '#654321')).toMatch(/^data:image\/svg\+xml;utf8,%3Csvg/);
});

test.each([
  [
    'Tax, taxes and TAX',
    ['tax'],
    [
      [0, 3],
      [15, 18],
    ],
  ], // prettier-ignore
  ['a.b, aXb', ['a.b', ''], [[0, 3]]],
  ['Éa a', ['a'], [[3, 4]]],
  [
    'one two one',
    ['two', 'one'],
    [
      [0, 3],
      [4, 7],
      [8, 11],
    ],
  ], // prettier-ignore
] satisfies [string, string[], number[][]][])('"%s" has %j as whole words', (line, words, places) => {
  // "taxes" is passed over because a letter follows "tax", and the "a" in "Éa" because "É" counts
  // as a letter too. The dot in "a.b" stands for itself, and an empty word finds nothing. Places
  // are sorted by where they begin, not by the order of the words.
  expect(marks(line, words)).toEqual(places);
});

test('pictures are numbered as a camera does', () => {
  expect(p(1, '', '')).toMatchObject({ id: 'fb-e1', name: 'IMG_4137.HEIC', asset: 'everyday-01.webp' });
  // 4100 + 37 × 24 is 4988; the asset has the plain number, padded to two digits.
  expect(p(24, '', '')).toMatchObject({ name: 'IMG_4988.HEIC', asset: 'everyday-24.webp' });
});

test('a person has a browser, and a computer where one answers for them', () => {
  const devices = (agent: boolean) => person('ben', 'Ben', true, agent, false, (id) => `key of ${id}`).devices;
  expect(devices(true).map(({ id, publicKey }) => [id, publicKey])).toEqual([
    ['d-ben-web', 'key of d-ben-web'],
    ['d-ben-mac', 'key of d-ben-mac'],
  ]);
  expect(devices(false)).toHaveLength(1);
});

test('files that nobody has written are made of their names', async () => {
  // "plan" has no dot, so the whole name is looked up as an ending and isn't found.
  expect(['A.PDF', 'plan', 'b.xlsx'].map(mockMime)).toEqual([
    'application/pdf',
    'application/octet-stream',
    'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ]);
  const made = (name: string, kind: string) => mockCandidateBlob({ name, kind });
  // The content of the PDF isn't compressed, so the title can be found in its text.
  expect(await (await made('Lease 2.PDF', 'pdf'))!.text()).toContain('(Lease 2)');
  const contract = await made('Contract.docx', 'doc');
  expect(contract!.type).toBe(mockMime('a.docx'));
  expect(docxText(await contract!.bytes())).toMatch(/^Contract\n/);
  expect([await made('Plans.zip', 'archive'), await made('Beach.jpg', 'image')]).toEqual([null, null]);
});
