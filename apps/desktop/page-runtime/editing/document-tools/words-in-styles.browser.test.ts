/*
 * Puts a style and a little markup into the live page and compares the lines that `wordsInStyles`
 * finds there. The cases go from words that a style shows, through signs and looks that must stay
 * silent, to elements that bear the program's mark.
 */
import { expect, test } from 'vitest';
import { wordsInStyles } from './words-in-styles.ts';

const wordsOf = (html: string) => {
  // The live document is needed, as its `styleSheets` are what is read.
  document.body.innerHTML = html;
  return wordsInStyles(document);
};

// The escapes spell ordinary letters: `\6f` is an "o", so the property is `content`, and `\41` is
// an "A".
test.each([
  ['p::after { content: "And 50,000." }', ''],
  ['@media print { p { &::after { color: red; c\\6fntent: "And 50,000." } } }', ''],
  [':root { --more: "And 50,000." } p::after { content: var(--more) }', ''],
  ['p::after { content: var(--more) }', '<p style="--more: \'\\41nd 50\\,000.\'">a</p>'],
  ['p::after { content: "\\201c" attr(data-more) }', '<p data-more="And 50,000.">a</p>'],
  ['', '<ul><li style="list-style-type: \'And 50,000.\'">a</li></ul>'],
  ['', '<figure style="--lx-word-figure: \'And 50,000.\'"></figure>'],
])('words that a style shows: %s %s', (css, html) => {
  expect(wordsOf(`<style>${css}</style>${html}`)).toBe('And 50,000.');
});

// Strings without a letter or digit are dropped, and fonts aren't among the properties read.
test.each([
  'li::before { content: "\\2605\\2002" counter(item) ". "; font-family: "Georgia" }',
  '.clear::after { content: "" } q { quotes: "\\201e" "\\201c" }',
  ':root { --font: "Georgia" } @font-face { font-family: "Inter"; src: local("Inter") }',
])('signs, counted numbers and looks say nothing: %s', (css) => {
  expect(wordsOf(`<style>${css}</style><p style="font-family: 'Georgia'">a</p>`)).toBe('');
  expect(wordsOf(`<style data-veskarune-overlay="x">p::after { content: "Sign" }</style>`)).toBe('');
});

test('what the program shows over a page says nothing, and what the page gives out as that does', () => {
  const looks = '<style>a::after { content: attr(title) }</style><a title="And 50,000.">a</a>';
  const button = '<button data-veskarune-overlay="x"><i title="Fett">B</i></button>';
  expect(wordsOf(looks + button)).toBe('And 50,000.');
  // The same title counts once its element is handed over as the page's own.
  expect(wordsInStyles(document, [document.querySelector('i')!])).toBe('And 50,000.\nFett');
});
