import { expect, test, vi } from 'vitest';
import * as Y from 'yjs';
import { holdsSheet } from './shared-text.ts';
import { twoWriters } from './test-two-writers.ts';

test('a long page isn’t put together anew for each letter that somebody types in it', () => {
  const page = (words: string) =>
    `<main data-lumivex-ele-id="m"><p data-lumivex-ele-id="1">${words}</p></main>`;
  const { write, shared, exchange } = twoWriters(page(''));
  write(0, page('T'));
  const reading = vi.spyOn(Y.Text.prototype as { toString(): string }, 'toString');
  for (const words of ['Th', 'The', 'The ', 'The t']) write(0, page(words));
  expect(reading).not.toHaveBeenCalled();
  reading.mockRestore();
  exchange();
  expect(shared()).toBe(page('The t'));
});

test('a page of bare words that begin with a number gets its first paragraphs', () => {
  const { write, shared, exchange } = twoWriters('2027 was fine\n');
  const page = '<p data-lumivex-ele-id="b7">2027 was</p><p data-lumivex-ele-id="c8">fine</p>\n';
  write(0, page);
  exchange();
  expect(shared()).toBe(page);
});

test('a page becomes a sheet, and is none any more, by whoever changes it', () => {
  const [here, there] = [new Y.Doc(), new Y.Doc()];
  const [text, theirs] = [here, there].map((doc) => doc.getText('page')) as [Y.Text, Y.Text];
  here.on('update', (update: Uint8Array) => Y.applyUpdate(there, update));
  text.insert(0, '<body><p>Apples</p></body>');
  const areSheets = () => [text, theirs].map(holdsSheet);
  expect(areSheets()).toEqual([false, false]);
  text.insert(9, 'Ripe ');
  expect(areSheets()).toEqual([false, false]);
  const tab = '<section data-lx-sheet-tab=""><table></table></section>';
  text.insert(6, tab);
  expect(areSheets()).toEqual([true, true]);
  text.delete(6, tab.length);
  expect(areSheets()).toEqual([false, false]);
});
