import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../../workspace/local-store.ts';
import { searchPages } from './search.ts';

test('a page is found behind any number of newer notes', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-search-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  // These are more notes than the 20 results kept for documents; the page is still found because
  // pages are read in a pass of their own.
  for (let at = 0; at < 40; at++) writeFileSync(join(root, `${at}.md`), 'Quay');
  writeFileSync(join(root, 'page.html'), '<p>Quay');
  // One second after the start of 1970 makes the page the oldest file, so it sorts behind the
  // notes.
  utimesSync(join(root, 'page.html'), 1, 1);
  const found = await searchPages(new LocalStore(root, { moveToTrash: async () => {} }), 'quay');
  expect(found.at(-1)?.name).toBe('page.html');
});

test('a word is found in the last chapter of a book, however its accents are written', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-search-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  // 23 characters 30,000 times put 690,000 characters before the word that is looked for.
  const book = 'It rained on the quay. '.repeat(30_000);
  // NFD writes the ü as a u and a combining mark, while the query has it as one character.
  writeFileSync(join(root, 'book.html'), `<p>${book}<p>${'Müller'.normalize('NFD')} came back.`);
  const [found] = await searchPages(new LocalStore(root, { moveToTrash: async () => {} }), 'müller');
  expect(found?.snippet).toContain('\u0002Müller\u0003 came back.');
});

test('a page is found by what people type, whatever its signs and formats', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-search-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const words =
    '<p>Anna’s wedding isn’t in 2025–2026. She said “yes”: H<sub>2</sub>O, 80 m<sup>2</sup>, <b>T</b>otal, <b>Sum</b>: 500, «\u202Foui\u202F», 「はい」, Do<span style="color:red">nau</span>, Schiff&shy;fahrt';
  writeFileSync(join(root, 'a.html'), words);
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  for (const typed of [
    "Anna's wedding",
    "isn't",
    '2025-2026',
    '"yes"',
    'H2O',
    '80 m2',
    'total',
    'Sum: 500',
    '"oui"',
    '"はい"',
    'Donau',
    'Schifffahrt',
  ])
    expect((await searchPages(store, typed)).length, typed).toBe(1);
  // The snippet is cut from the page's text, so it keeps the curly apostrophe although a straight
  // one was typed.
  expect((await searchPages(store, "anna's"))[0]!.snippet).toContain('\u0002Anna’s\u0003');
});

test('a page is found by words that stand apart in it, after those in which they stand together', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-search-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const pages = { old: 'the harbour fee', apart: 'a fee for each boat in the harbour', other: 'a fee' };
  for (const [name, words] of Object.entries(pages)) writeFileSync(join(root, `${name}.html`), `<p>${words}`);
  // The oldest page must still come first: words that stand together count before the date.
  utimesSync(join(root, 'old.html'), 1, 1);
  const found = await searchPages(new LocalStore(root, { moveToTrash: async () => {} }), 'Harbour  fee');
  expect(found.map(({ name }) => name)).toEqual(['old.html', 'apart.html']);
  // Where the words stand apart, the longest is marked: "harbour" has seven letters, "fee" three.
  expect(found[1]!.snippet).toContain('\u0002harbour\u0003');
});
