/*
 * Checks by small examples when a page still has places to fill, and which design a search's
 * answer yields.
 */
import { expect, test } from 'vitest';
import { isKitSeed, topKit } from './top-kit.ts';

// The mark counts as an attribute inside a tag, also with an ending such as "-media", but not with
// "-css" or in running text.
test.each([
  ['<p data-lx-sk="title">Title</p>', true],
  ['<figure class="a" data-lx-sk-media></figure>', true],
  ['<style data-lx-sk-css>p {}</style><p data-lx-slot>Written</p>', false],
  ['<p>about data-lx-sk and more</p>', false],
])('%s is still to be filled: %s', (html, isSeed) => {
  expect(isKitSeed(html)).toBe(isSeed);
});

// An entry without a slug is no design, and enabled: false outweighs any results.
test('the first design that was found is taken, if designs are offered at all', () => {
  const results = [{ slug: 'report' }, { slug: 'poster' }];
  expect(topKit({ enabled: true, results })?.slug).toBe('report');
  expect([null, {}, { results: [{}] }, { enabled: false, results }].map(topKit)).toEqual([
    null,
    null,
    null,
    null,
  ]);
});
