/*
 * Checks what withIdsOnce does with an id that stands twice: the paragraph matching the present
 * page keeps it and the other gets a new one, in either order, while a pair already doubled on the
 * page is left alone.
 */
import { expect, test } from 'vitest';
import { withIdsOnce } from './ids-once.ts';

/**
 * A bare word after p is shorthand for the id attribute.
 */
const page = (...lines: string[]) => lines.join('\n').replace(/<p (\w+)/g, '<p data-lumivex-ele-id="$1"');
const undone = (html: string, now: string) => withIdsOnce(html, now, () => 'new');

test('a join that is taken back leaves its id to the paragraph that somebody else has put back meanwhile', () => {
  const now = page('<p a>one two</p>', '<p b>theirs</p>');
  expect(undone(page('<p a>one</p>', '<p b>two</p>', '<p b>theirs</p>'), now)).toBe(
    page('<p a>one</p>', '<p new>two</p>', '<p b>theirs</p>'),
  );
  expect(undone(page('<p a>one</p>', '<p b>theirs</p>', '<p b>two</p>'), now)).toBe(
    page('<p a>one</p>', '<p b>theirs</p>', '<p new>two</p>'),
  );
});

test('lines that stood there with one id before stay as others have written them', () => {
  const now = page('<p a>one two</p>', '<p b>x</p>', '<p b>y</p>');
  const html = now.replace(' two', '');
  expect(undone(html, now)).toBe(html);
});
