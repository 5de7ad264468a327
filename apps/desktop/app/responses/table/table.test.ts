/*
 * Checks the plain functions behind the table with small made-up values, without drawing anything.
 * Most cases sit right at a limit, so a changed constant or comparison shows up here. The ages are
 * measured from a fixed moment passed to `whenOf`, so they don't depend on the day of the run.
 */
import { expect, test } from 'vitest';
import type { FormSubmission } from '#shared/responses/submission.ts';
import { whenOf } from './cards.tsx';
import { columnFacts, moveColumn } from './column-facts.ts';
import { freshIds } from './fresh-rows.ts';
import { fileRef, linkOf, pictureOf } from './safe-links.ts';

const t = (key: string): string => key;
/**
 * Makes one row for each value, all under the key `v`, with only the `data` that `columnFacts`
 * reads.
 */
const rows = (...values: unknown[]) => values.map((v) => ({ data: { v } }) as unknown as FormSubmission);

// Nine letters are one more than the options allowed, and 41 characters one more than the longest.
// The mixed numbers come out as 1, 2, 10 because the sort compares digits by value; empty text and
// null don't count as options.
test.each([
  [rows('b', 'a', 'b'), 'text', 'enum', ['a', 'b']],
  [rows(10, '2', 1, '', null), 'number', 'enum', ['1', '2', '10']],
  [rows(...'abcdefghi'), 'text', 'text', []],
  [rows('x'.repeat(41)), 'text', 'text', []],
  [rows(['a']), 'multi', 'text', []],
  [rows('', null), 'text', 'text', []],
] as const)('%j as %s are an %s', (list, renderType, filterKind, options) => {
  expect(columnFacts({ name: 'v', label: 'V', renderType }, list, t)).toMatchObject({ filterKind, options });
});

test('a moved column takes the place of the one that it is dropped on', () => {
  expect(moveColumn(['a', 'b', 'c'], 'c', 'a')).toEqual(['c', 'a', 'b']);
  // Moving right lands behind the target: once a is taken out, c stands at 1, and a goes in at 2,
  // where c was.
  expect(moveColumn(['a', 'b', 'c'], 'a', 'c')).toEqual(['b', 'c', 'a']);
  expect([moveColumn(['a'], 'a', 'a'), moveColumn(['a'], 'x', 'a')]).toEqual([null, null]);
});

test('what is new is told from what was there', () => {
  expect([...freshIds(new Set(['a']), [{ id: 'b' }, { id: 'a' }, { id: 5 }])]).toEqual(['b']);
});

test('an answer tells its age for a week, then its date', () => {
  const now = Date.UTC(2026, 11, 24, 12);
  // A negative count gives a time after `now`, which the last case expects to see as a date.
  const hours = (count: number) => new Date(now - count * 3_600_000).toISOString();
  expect(whenOf(hours(7 * 24), 'en', now).when).toBe('12/17/2026');
  expect(whenOf(hours(7 * 24 - 1), 'en', now).when).not.toContain('/');
  expect(whenOf(hours(-1), 'en', now).when).toBe('12/24/2026');
});

test('only addresses that lead somewhere are links, and only pictures that came along are drawn', () => {
  expect(fileRef({ key: 'k', filename: 'a.png', type: 'image/png' })).toEqual({
    url: undefined,
    mime: 'image/png',
    name: 'a.png',
  });
  expect([fileRef(['a']), fileRef({ url: 5 }), fileRef('a')]).toEqual([null, null, null]);
  // The space before `mailto:` is trimmed away, while `//a.example` fails for want of a scheme.
  const addresses = [
    'https://a.example/b',
    ' mailto:a@b.c',
    'tel:123',
    'javascript:alert(1)',
    'JAVA\nscript:1',
    '//a.example',
  ];
  expect(addresses.map((address) => linkOf(address) !== null)).toEqual([true, true, true, false, false, false]);
  const pictures = [
    'data:image/png;base64,AA',
    'data:image/svg+xml,<svg/>',
    'https://a.example/a.png',
    'data:text/html,a',
  ];
  expect(pictures.map((address) => pictureOf(address) !== null)).toEqual([true, false, false, false]);
});
