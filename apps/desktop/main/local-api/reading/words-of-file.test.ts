/*
 * Reads real files from a temporary folder through a store, to pin down what a search gets when a
 * document is slow and when a page is huge. The first test asks for the same two files three
 * times, and the order of the calls matters: each later call relies on the reading that the first
 * one began.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { expect, onTestFinished, test } from 'vitest';
import { itemsBelow } from '../../workspace/items-below.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { wordsOfFile } from './words-of-file.ts';

test('a Word file that takes too long holds up no search, and the next one has its words', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-words-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const xml = '<w:document><w:body><w:p><w:r><w:t>Quay</w:t></w:r></w:p></w:body></w:document>';
  writeFileSync(join(root, 'Offer.docx'), zipSync({ 'word/document.xml': strToU8(xml) }));
  writeFileSync(join(root, 'page.html'), '<p>Harbour');
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const items = (await itemsBelow(store, '')).toSorted((a, b) => a.rel.localeCompare(b.rel));
  const read = (late: Promise<string>) => Promise.all(items.map((item) => wordsOfFile(store, item, late)));
  // The first is settled beforehand and so beats any reading that has yet to start; the second
  // never settles, so only the reading itself can end the wait.
  const [late, never] = [Promise.resolve(''), new Promise<string>(() => {})];
  expect(await read(late)).toEqual(['', 'Harbour']);
  expect(await read(never)).toEqual(['Quay', 'Harbour']);
  // The reading is kept and settled by now, and it stands first in the race, so it wins even
  // against a settled `late`.
  expect(await read(late)).toEqual(['Quay', 'Harbour']);
});

test('the words of a page are read however large its pictures are', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-words-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  // 21 MiB, just above the 20 MiB at which files other than pages are passed over.
  const picture = 'A'.repeat(21 * 2 ** 20);
  // Only the second picture has the base64 mark and is cut out before the page is parsed. The mark
  // in the sentence is followed by just "AA", far below the 1000 characters of a picture, so it
  // stays as text.
  const page = `<img src="data:,${picture}"><p>Harbour<img src="data:image/png;base64,${picture}==">, begins with ;base64,AA`;
  writeFileSync(join(root, 'deck.html'), page);
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const [deck] = await itemsBelow(store, '');
  expect(await wordsOfFile(store, deck!, Promise.resolve(''))).toBe('Harbour , begins with ;base64,AA');
});
