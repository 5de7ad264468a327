/*
 * Checks the way of a translation through the DOM: a document is cut into segments, these are
 * grouped into portions, and answers are written back into the same document. The write-back tests
 * make up their answers in place, while the last test runs `translateDocument` against a stubbed
 * `fetch`. Results are compared with exact HTML strings, so whitespace and the order of attributes
 * count.
 */
import { expect, test, vi } from 'vitest';
import { batchSegments, translationSegments } from './segments.ts';
import { translateDocument } from './translate-document.ts';
import { applyTranslations } from './write-back.ts';

/**
 * The parser closes the open tags at the end. Each document made here has one tab title with
 * spaces around it and a bare ampersand, so a title segment `t0` follows those of the content.
 */
function documentOf(content: string): Document {
  const html = `<html><body><article data-lx-doc><section data-lx-doc-tab-title=" A & B ">${content}`;
  return new DOMParser().parseFromString(html, 'text/html');
}

/** The content once every segment was answered by `answer`. */
function written(content: string, answer: (html: string) => string | null, to = 'de') {
  // The cut holds the elements of this very document, so the answers have to be applied to the
  // same `doc`.
  const doc = documentOf(content);
  const cut = translationSegments(doc);
  const answers = cut.segments.flatMap(({ key, html }) => {
    const said = answer(html);
    // Null leaves the segment out of the answers altogether, whereas a blank string is handed on
    // as an answer without words.
    return said === null ? [] : [{ key, html: said }];
  });
  const counts = applyTranslations(doc, cut, answers, to);
  return { doc, counts, html: doc.querySelector('section')!.innerHTML };
}

// The blockquote and the first cell give way to the paragraph inside them, so their words are not
// sent twice. The outer row has words of its own before its list, and these become `b2`, apart
// from `b3` below. A paragraph with only a picture or a space has no text and takes no key.
test('every text is a segment once, with the markup in it; what is no language is left out', () => {
  const { segments } = translationSegments(
    documentOf(
      `<h1> Title </h1><blockquote><p>said <b>so</b></p></blockquote><ul><li>row <i>one</i><ul><li>below</li></ul></li></ul>
      <table><tr><td><p>cell</p></td><td>bare</td></tr></table><p><img src="a.png"></p><p> </p><pre>code</pre>
      <nav data-lx-toc><p>contents</p></nav><figure data-lx-signature><figcaption>Ada</figcaption></figure>`,
    ),
  );
  expect(segments.map(({ key, html }) => `${key} ${html}`)).toEqual([
    ...['b0 Title', 'b1 said <b>so</b>', 'b2 row <i>one</i>', 'b3 below', 'b4 cell', 'b5 bare'],
    't0 A &amp; B',
  ]);
});

// The limits are the defaults, 7000 characters and 60 segments. Two segments of 4000 would make
// 8000, so the second opens a new portion and has room for the 100 after it. One of 9000 is over
// the limit by itself and still travels, alone.
test.each([
  [Array(61).fill(1), [60, 1]],
  [
    [4000, 4000, 100],
    [1, 2],
  ],
  [
    [10, 9000, 10],
    [1, 1, 1],
  ],
])('segments of %j characters travel in portions', (lengths, counts) => {
  const segments = lengths.map((length: number, i) => ({ key: `b${i}`, html: 'x'.repeat(length) }));
  expect(batchSegments(segments).map((batch) => batch.length)).toEqual(counts);
});

// Each row holds the content, one answer that every segment receives, and the HTML expected
// afterwards. That is why both rows of the nested list become `eins`.
test.each([
  // The words of a row stand before the list below it.
  ['<ul><li>one<ul><li>one</li></ul></li></ul>', 'eins', '<ul><li>eins<ul><li>eins</li></ul></li></ul>'],
  // Attributes are those of the original, also where the order has changed; others go nowhere.
  [
    '<p><a href="1">x</a> <a href="2" class="k">y</a></p>',
    '<a href="2" class="k" onclick="bad()">Y</a> <a href="1">X</a>',
    '<p><a href="2" class="k">Y</a> <a href="1">X</a></p>',
  ],
  ['<p>a <b id="i">b</b></p>', '<b onmouseover="bad()" id="z">B</b> A', '<p><b id="i">B</b> A</p>'],
  // Formulas and code are not translated.
  ['<p>Let <code>the</code> be</p>', 'Sei <code>die</code>', '<p>Sei <code>the</code></p>'],
  // Other markup than the block's own: plain words, and what is no text stays.
  ['<p class="c">a <b>b</b></p>', '<i>A</i>\n  <script>bad()</script>B ', '<p class="c">A B</p>'],
  ['<p>a<img src="a.png"> <b>b</b></p>', 'A B', '<p>A B<img src="a.png"></p>'],
  ['<p>a<br><b>b</b></p>', 'A<br>B', '<p>A B</p>'],
  [
    '<p>a <del data-lx-suggestion="s">b</del><ins data-lx-suggestion="s">c</ins> <b>d</b></p>',
    'A <del>B</del><ins>C</ins> D',
    '<p>A B D</p>',
  ],
  // A list of another language begins on the other side, and a text in two languages is in one now.
  [
    '<ul dir="rtl"><li lang="he">a</li></ul><p data-lx-pair="p" data-lx-pair-lang="he">a</p>',
    'A',
    '<ul><li>A</li></ul><p>A</p>',
  ],
  // An empty answer takes no words away.
  ['<p>a</p>', ' ', '<p>a</p>'],
])('%s is answered by %s', (content, answer, html) => {
  expect(written(content, () => answer).html).toBe(html);
});

test('blocks are counted, titles are cut, and the document says its language and direction', () => {
  const { doc, counts } = written(
    '<p>a</p><p>b <b>c</b></p><p>d</p>',
    (html) => (html === 'd' ? null : html === 'a' ? 'A' : 'x '.repeat(80)),
    'ar',
  );
  // The first block matches its original, the second loses its `<b>` and becomes plain, and the
  // third gets no answer. The tab title counts in none of the three.
  expect(counts).toEqual({ formatted: 1, plain: 1, untouched: 1 });
  // The title's answer is 80 times `x` and a space, well over the 120 characters at which it is
  // cut.
  expect(doc.querySelector('section')!.dataset.lxDocTabTitle).toHaveLength(120);
  for (const root of [doc.documentElement, doc.querySelector('article')!])
    expect([root.lang, root.dir]).toEqual(['ar', 'rtl']);
});

// The title is matched against the heading's text before anything is written, and is set from the
// heading afterwards. The comparison uses text only, so the `<b>` does not stand in the way.
test('a document that is called like its heading is called like the translated one', () => {
  const doc = documentOf('<h1>Our <b>boats</b></h1>');
  doc.title = 'Our boats';
  const cut = translationSegments(doc);
  applyTranslations(doc, cut, [{ key: cut.segments[0]!.key, html: 'Unsere <b>Boote</b>' }], 'de');
  expect(doc.title).toBe('Unsere Boote');
});

// An empty list is a readable answer, so the error comes from the check after the last portion and
// not from reading the response.
test('a document of which nothing comes back is no translation', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ segments: [] }));
  const options = { signal: new AbortController().signal, onProgress() {} };
  await expect(translateDocument('<p>Boats</p>', 'de', options)).rejects.toThrow('nothing was translated');
  vi.unstubAllGlobals();
});
