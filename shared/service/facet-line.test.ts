/*
 * Holds the reading of a facet line to whole results: each row's tags are joined into one string,
 * so a missing, extra or reordered tag fails it.
 */
import { expect, test } from 'vitest';
import { readFacetLine } from './facet-line.ts';

const read = (line: string) => readFacetLine(line).map(({ axis, value }) => `${axis}: ${value}`);

// Of the first four parts, three must be known: "baroque" alone loses its own tag, "baroque" with
// "everyone" empties the answer. A palette of 49 characters, one over the limit, goes alone.
test.each([
  [
    'Business · Adult · minimal · airy · deep blue and sand · white background\nA calm deck',
    'register: business, audience: adult, artDirection: minimal, density: airy, palette: deep blue and sand, background: white',
  ],
  // No palette, and one word that nobody knows.
  [
    'business · adult · baroque · airy · dark background',
    'register: business, audience: adult, density: airy, background: dark',
  ],
  [
    'business · adult · minimal · airy · sand · loud background',
    'register: business, audience: adult, artDirection: minimal, density: airy, palette: sand',
  ],
  ['business · adult · minimal', ''],
  ['business · everyone · baroque · airy', ''],
  [
    `business · adult · minimal · airy · ${'x'.repeat(49)}`,
    'register: business, audience: adult, artDirection: minimal, density: airy',
  ],
  ['', ''],
])('the line %j is read', (line, tags) => {
  expect(read(line).join(', ')).toBe(tags);
});
