/*
 * Runs startOf on what a person may type and checks how it is taken apart: an address, an address
 * with words after it, or a sentence kept whole. A row holds the text, then the expected name,
 * address and goal.
 */
import { expect, test } from 'vitest';
import { startOf } from './start-company.ts';

test.each<[string, name: string, websiteUrl?: string, founderGoal?: string]>([
  ['acme.com', 'acme.com', 'https://acme.com'],
  ['https://www.acme.com/shop', 'acme.com', 'https://www.acme.com/shop'],
  ['httpbin.org', 'httpbin.org', 'https://httpbin.org'],
  ['bäckerei.de', 'bäckerei.de', 'https://bäckerei.de'],
  ['acme.com.', 'acme.com', 'https://acme.com'],
  ['acme.com, a bakery', 'acme.com', 'https://acme.com', 'a bakery'],
  ['acme.com — a bakery', 'acme.com', 'https://acme.com', 'a bakery'],
  ['www.acme.com bakes bread', 'acme.com', 'https://www.acme.com', 'bakes bread'],
  ['Next.js agency', 'Next.js agency', undefined, 'Next.js agency'],
  ['St.Gallen tours', 'St.Gallen tours', undefined, 'St.Gallen tours'],
  ['e.g. a bakery in Lyon', 'e.g. a bakery in Lyon', undefined, 'e.g. a bakery in Lyon'],
  [
    'Sheet music for choirs that travel',
    'Sheet music for choirs that…',
    undefined,
    'Sheet music for choirs that travel',
  ],
])('%s', (text, name, websiteUrl, founderGoal) => {
  const { subject, ...start } = startOf(text);
  // A field that is expected as undefined may be absent from the result, since toEqual makes no
  // difference between the two.
  expect(start).toEqual({ name, websiteUrl, founderGoal });
  // A sentence is its own subject here because the rows are short enough not to be cut, even where
  // the name is.
  expect(subject).toBe(websiteUrl ? name : text);
});
