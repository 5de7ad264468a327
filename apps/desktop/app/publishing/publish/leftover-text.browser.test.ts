/*
 * Feeds short HTML strings to the text reader and to the finder built on it, and compares exact
 * results. It runs in a browser because the finder parses the page with DOMParser. The cases pin
 * both sides: what is reported, how often and in which order, and what stays out, such as
 * references and words to visitors.
 */
import { expect, test } from 'vitest';
import { findLeftoverText, visibleText } from './leftover-text.ts';

test.each([
  ['<p>Hello&nbsp;<b>you</b></p>', '\nHello you\n'],
  ['a<br>b<img src="x">c<ul><li>d</ul>', 'a\nb\nc\nd\n'],
  ['5 &lt; 6 &amp;nbsp; &quot;so&quot;', '5 &lt; 6 &nbsp; "so"'],
  ['x<!-- <p>no</p> -->y<SCRIPT>if (a<b) "<p>"</SCRIPT >z', 'x y z'],
  ['one < two <section>three', 'one < two\nthree'],
  ['left <!-- open', 'left <!-- open'],
])('people read of %j', (html, text) => {
  expect(visibleText(html)).toBe(text);
});

// The key ignores case, so "[Your name]" and "[your name]" make 2 under the first spelling. "[x]"
// holds one character where the pattern wants two.
test('what was meant to be replaced is found, the most frequent first', () => {
  const page = `<h1>[Your name]</h1><p>Lorem ipsum dolor sit amet</p><p>[your name] [x] TODO {{price}}</p>
    <p>Add your own text here</p>`;
  const found = findLeftoverText(page);
  expect(found[0]).toEqual({ text: '[Your name]', count: 2 });
  expect(new Set(found.map(({ text }) => text))).toEqual(
    new Set(['[Your name]', '{{price}}', 'Lorem ipsum dolor sit amet', 'Add your own text here', 'TODO']),
  );
  // The lines of 8, 5 and 4 underscores become one finding that stays at 1. At equal counts, the
  // order of the patterns decides.
  const sheet =
    '<p>As in [12] and [3, 4], [7, p. 12], [5, S. 3–4]: “so [...] it [sic] is”</p><p>[  ] done</p><p>Name: ________</p><p>_____</p><p>____</p><p>Lorem ipsum</p>';
  expect(findLeftoverText(sheet)).toEqual([
    { text: 'Lorem ipsum', count: 1 },
    { text: '____', count: 1 },
  ]);
  expect(findLeftoverText(page, 1)).toHaveLength(1);
  expect(findLeftoverText('')).toEqual([]);
});

test('what Vyr is still asked for is found', () => {
  const card = '<figure data-lx-pending="picture"><figcaption>The boats in the evening</figcaption></figure>';
  expect(findLeftoverText(`<p>Our boats</p>${card}`)).toEqual([{ text: 'The boats in the evening', count: 1 }]);
});

test('what a page says to its visitors is no leftover', () => {
  expect(
    findLeftoverText(`<label>Write your message here</label><p>Type your answers here</p><p>The list of your results will appear here</p>
      <script>note.textContent = "Type your answers  here"</script><p>Call us, or write to ada@lumivex.test</p>`),
  ).toEqual([]);
});

// If a search that found nothing were repeated at each of the 60,000 openings, the time would grow
// with their square.
test('a page of nothing but open tags is read at once', () => {
  const start = performance.now();
  for (const tag of ['<!--', '<script>', '<a ', '[', '{{', 'add your ']) findLeftoverText(tag.repeat(60_000));
  expect(performance.now() - start).toBeLessThan(4000);
});
