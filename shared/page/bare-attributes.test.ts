/*
 * Checks that bareAttributes finds just the unquoted values in markup, passing over quoted ones,
 * comments and the text of scripts, and that rewriteBareAttributes touches nothing else. Each row
 * of the table holds some markup and the values expected from it, joined by spaces.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../scripts/worked-ms.ts';
import { bareAttributes, rewriteBareAttributes } from './bare-attributes.ts';

const NAMES = new Set(['src', 'href']);

test.each([
  ['<img src=a.png><IMG alt=x SRC = b.png >', 'a.png b.png'],
  ['<img src="a.png"><img src=\'b.png\'><img src><img src=>', ''],
  ['<a title="x > y" href=c.html>src=no.png</a>', 'c.html'],
  ["<p title=don't><img src=a.png></p>", 'a.png'],
  ['<a href=x.html?a=1&b=2>x</a>', 'x.html?a=1&b=2'],
  ['<script>if (a<b) x.src=photo; y = "<img src=" + photo + ">"</script><img src=a.png>', 'a.png'],
  ['<style>a<b src=no></style><!-- <img src=no.png> --><img data-src=no src=a.png>', 'a.png'],
  ['<!--><img src=a.png><!-- --><img src=b.png>', 'a.png b.png'],
  ['<!---><img src=a.png>', 'a.png'],
  ['<!-- <img src=no.png> --!><img src=a.png>', 'a.png'],
  ['<iframe><img src=no.png></iframe><noframes><img src=no.png></noframes><img src=a.png>', 'a.png'],
  ['<img src=a.png><img alt="never ends src=no.png>', 'a.png'],
])('%s names %j without quotes', (html, values) => {
  const found = bareAttributes(html, NAMES);
  expect(found.map(({ value }) => value).join(' ')).toBe(values);
  // The rewriting cuts the markup at these places, so `at` has to count in the text as given.
  for (const { value, at } of found) expect(html.slice(at, at + value.length)).toBe(value);
  // With null for each value, the markup must come back unchanged to the letter.
  expect(rewriteBareAttributes(html, NAMES, () => null)).toBe(html);
});

test('what is written gets quotes, and all else stays', () => {
  const html = '<img src=a.png alt=x><a href=b.html>b</a>';
  const renamed = (value: string) => (value === 'a.png' ? 'my picture.png' : null);
  expect(rewriteBareAttributes(html, NAMES, renamed)).toBe(
    '<img src="my picture.png" alt=x><a href=b.html>b</a>',
  );
});

test('a long line of unfinished tags takes no time', () => {
  const started = workedMs();
  // Each piece opens something that it doesn't close. If the reader searched to the end anew from
  // each of the 100,000 repeats, the time would grow with the square of the length.
  for (const piece of ['<a ', '<a x="', '<!--', '<script>', '<a x = ', '<a x   ', '<'])
    bareAttributes(piece.repeat(100_000), NAMES);
  expect(workedMs() - started).toBeLessThan(2000);
});
