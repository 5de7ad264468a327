/*
 * Gives withIdsOnce pages where two paragraphs share an id, and compares which of them gets the
 * fresh one.
 */
import { expect, test } from 'vitest';
import { withIdsOnce } from './ids-once.ts';

const page = (...lines: string[]) => lines.join('\n').replace(/<p (\w+)/g, '<p data-lumivex-ele-id="$1"');
const undone = (html: string, now: string) => withIdsOnce(html, now, () => 'new');

test('a join that is taken back leaves its id to the paragraph that somebody else has put back meanwhile', () => {
  const now = page('<p l>one two</p>', '<p d>theirs</p>');
  expect(undone(page('<p l>one</p>', '<p d>two</p>', '<p d>theirs</p>'), now)).toBe(
    page('<p l>one</p>', '<p new>two</p>', '<p d>theirs</p>'),
  );
  // Twins in the other order: the one whose whole markup stands in now keeps d, wherever it is.
  expect(undone(page('<p l>one</p>', '<p d>theirs</p>', '<p d>two</p>'), now)).toBe(
    page('<p l>one</p>', '<p d>theirs</p>', '<p new>two</p>'),
  );
});

test('lines that stood there with one id before stay as others have written them', () => {
  const now = page('<p l>one two</p>', '<p d>x</p>', '<p d>y</p>');
  // now already has d twice, so neither is renamed.
  const html = now.replace(' two', '');
  expect(undone(html, now)).toBe(html);
});
