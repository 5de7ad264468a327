/*
 * Checks how the time since a view is put into words and how a document gets its title.
 */
import { expect, test } from 'vitest';
import { documentTitle } from './document-title.ts';
import { ago } from './relative-time.ts';

test.each([
  [30, '30 seconds ago'],
  [90, '1 minute ago'],
  [150, '2 minutes ago'],
  [8 * 86_400, '1 week ago'],
])('%i seconds ago', (seconds, words) => {
  const now = Date.UTC(2026, 0, 1);
  const iso = new Date(now - seconds * 1000).toISOString();
  expect(ago(iso, new Intl.RelativeTimeFormat('en'), now)).toBe(words);
  expect(ago(iso, null, now)).toBe(iso.slice(0, 10));
});

// The title pattern takes 1 to 200 characters, so 201 fall back to the file name without its
// ending.
test.each([
  ['<TITLE>Q&amp;A </TITLE>', 'Q&A'],
  ['<title></title>', 'Plan'],
  [`<title>${'x'.repeat(201)}</title>`, 'Plan'],
])('%s is called %s', (html, title) => {
  expect(documentTitle(html, 'Plan.HTML')).toBe(title);
});
