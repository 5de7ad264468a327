/*
 * Compares the text written into the pages with the English word lists, so that a page reads right
 * before its script has run.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DRIVE_PICKER_WORDS, PHOTO_LINK_WORDS } from '#shared/page/reader-words.ts';

test.each([
  ['photo-link', PHOTO_LINK_WORDS],
  ['drive-picker', DRIVE_PICKER_WORDS],
])('%s.html names only words that are there, and shows the English ones until then', (name, english) => {
  const html = readFileSync(join(import.meta.dirname, 'pages', `${name}.html`), 'utf8');
  const words: Record<string, string> = english;
  const shown = [...html.matchAll(/data-says="(\w+)"[^>]*>([^<]*)/g)].map(([, word, text]) => [word, text]);
  // A pattern that finds nothing would pass the comparison below with two empty lists.
  expect(shown.length).toBeGreaterThan(2);
  expect(shown).toEqual(shown.map(([word]) => [word, words[word!]]));
  // Finds only fields whose placeholder stands directly before data-hints.
  for (const [, hint, word] of html.matchAll(/placeholder="([^"]*)" data-hints="(\w+)"/g))
    expect(hint).toBe(words[word!]);
});
