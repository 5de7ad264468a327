/*
 * Checks repairedText on plain strings, with no service running. The table gives a text and its
 * edits and compares the new text, the number of changed places and the finds that matched
 * nothing. The last two tests look at what is reported beside the text: which finds are missing,
 * and the words on both sides of a place.
 */
import { expect, test } from 'vitest';
import { repairedText } from './repaired-text.ts';

test.each([
  ['all places', 'a-a-a', [{ find: 'a', replace: 'b' }], 'b-b-b', 3],
  ['as many as asked for, from the first', 'a-a-a', [{ find: 'a', replace: 'b', count: 2 }], 'b-b-a', 2],
  [
    'in order, so that one edit finds what another has written',
    'a',
    [
      { find: 'a', replace: 'bb' },
      { find: 'bb', replace: 'c' },
    ],
    'c',
    2,
  ],
  ['signs that mean something elsewhere', 'cost (5)', [{ find: '(5)', replace: "$&$'" }], "cost $&$'", 1],
  ['what it has just written isn’t changed again', 'aa', [{ find: 'a', replace: 'aa' }], 'aaaa', 2],
  ['the line ends of the page', 'x\r\ny\r\n', [{ find: 'x\ny', replace: 'y\nx' }], 'y\r\nx\r\n', 1],
])('%s', (_name, before, edits, after, places) => {
  const done = repairedText(before, edits);
  expect([done.text, done.places.length, done.missing]).toEqual([after, places, []]);
});

test('names what isn’t there', () => {
  // The first edit succeeds by deleting its match, so only the second is reported: one miss
  // doesn't stop the others.
  const edits = [
    { find: 'a', replace: '' },
    { find: 'z', replace: 'y' },
  ];
  expect(repairedText('abc', edits).missing).toEqual(['z']);
});

test('the words around a place are the same before and after the editor has marked the page', () => {
  const around = (page: string) => repairedText(page, [{ find: 'old', replace: 'new' }]).places;
  const marked =
    '<p data-lumivex-ele-id="e1">a<b data-lumivex-ele-id="e2">old</b></p><p data-lumivex-ele-id="e3">b';
  expect(around(marked)).toEqual(around('<p>a<b>old</b></p><p>b'));
});
