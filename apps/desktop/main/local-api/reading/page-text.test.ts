/*
 * Checks how a page's markup becomes plain text, a title and passages, and when values in the
 * memory store run out. The text cases feed small pieces of HTML straight to the functions,
 * without a disk or a store. The store gets a clock that the test moves by hand, so nothing waits
 * for real time.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../../../scripts/worked-ms.ts';
import { MemoryKeyValueStore } from './memory-kv.ts';
import { PASSAGE_CHARS, pageText, pageTitle, passages, withLetters } from './page-text.ts';

// Named and decimal references that `pageText` doesn't know become spaces, while the hexadecimal
// `&#xe9;` stays as written.
test.each([
  ['<h1>Plan</h1>\n\n<p>One<br>two</p>', 'Plan\nOne\ntwo'],
  ['a<!-- <p>no</p> -->b<script>if (a < b) x()</script>c<template><p>no</p></template>d', 'a b c d'],
  [
    'Tom&nbsp;&amp;&nbsp;Ann &lt;3 &quot;x&quot; &#39;y&#39; &eacute; &#233; &#xe9;',
    'Tom & Ann <3 "x" \'y\' &#xe9;',
  ],
  ['C:&#92;Scans', 'C:\\Scans'],
  ['2 < 3 and <b>so</b> on', '2 < 3 and so on'],
  ['before<!-- never closed <p>no</p>', 'before'],
])('the text of %j', (html, text) => {
  expect(pageText(html)).toBe(text);
});

// Openings that never close, 200,000 in a row: a pattern that searched to the end again from each
// one would take far longer than the limit.
test.each(['<!--', '<script', '<script>', '<br', '</p', '<a ', '&a'])(
  'a page of %j alone is read at once',
  (piece) => {
    const started = workedMs();
    pageText(piece.repeat(200_000));
    expect(workedMs() - started).toBeLessThan(2000);
  },
);

// `withLetters` runs first and must leave `&lt;` alone: "&lt;b&gt;" turned into signs too early
// would be cut out as a tag.
test('letters that are written as references are letters, and signs of the markup stay signs', () => {
  expect(pageText(withLetters('<p>caf&eacute; &#1087;&#x43e;: 1 &lt; 2 &amp; 3'))).toBe('café по: 1 < 2 & 3');
});

test('a page’s title', () => {
  expect(pageTitle('<head><title lang="en">Tom &amp; Ann\n</title>')).toBe('Tom & Ann');
  expect(pageTitle('<p>none')).toBe('');
});

test('passages hold whole lines as far as they fit', () => {
  const line = 'x'.repeat(PASSAGE_CHARS / 2);
  expect(passages(`a\n\n b \n${line}\n${line}`)).toEqual([`a b ${line}`, line]);
  // 1500 characters are over 960, so 600 are cut off; the 900 left are under it and stay whole.
  expect(passages('y'.repeat(PASSAGE_CHARS * 2.5)).map((passage) => passage.length)).toEqual([600, 900]);
});

test('a value runs out when its time is over', async () => {
  let now = 0;
  const values = new MemoryKeyValueStore(() => now);
  await values.set('short', 'a', 2);
  await values.set('long', 'b');
  now = 1999;
  expect(await values.get('short')).toBe('a');
  // The end itself is already too late: a value set at 0 for 2 seconds is there at 1999 and gone
  // at 2000.
  now = 2000;
  expect([await values.get('short'), await values.get('long')]).toEqual([null, 'b']);
  await values.del('long');
  expect(await values.get('long')).toBeNull();
  await values.set('none', 'c', 0);
  expect(await values.get('none')).toBeNull();
});
