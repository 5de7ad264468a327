/*
 * Checks how TeX formulas are found in ordinary text and how typed delimiters are taken off.
 * `marked` rebuilds a text from the spans found, so one string shows their places, contents and
 * display mode. A row of the first table with two equal sides says that nothing in it is a
 * formula.
 */
import { expect, test } from 'vitest';
import { findTexSpans, onlyDisplaySpan, stripTexDelimiters } from './tex-spans.ts';

/** Formulas in brackets, display ones in double brackets. */
function marked(text: string, dollars = true): string {
  // Relies on spans that come in order and don't overlap: the text between them is copied as it
  // stands.
  let shown = '';
  let from = 0;
  for (const { start, end, tex, display } of findTexSpans(text, { dollars })) {
    shown += text.slice(from, start) + (display ? `[[${tex}]]` : `[${tex}]`);
    from = end;
  }
  return shown + text.slice(from);
}

// In `$5 apples$ but $5a$` the first pair holds a number and a word of several letters, so it
// counts as money; a single letter behind the number is still a formula.
test.each([
  ['so $x$ and \\(y\\)', 'so [x] and [y]'],
  ['$$ a+b $$ or \\[c\nd\\]', '[[a+b]] or [[c\nd]]'],
  ['it costs $5 now and $10 later', 'it costs $5 now and $10 later'],
  ['$5 apples$ but $5a$', '$5 apples$ but [5a]'],
  ['$2\\pi r$', '[2\\pi r]'],
  ['\\$5 and $a\\$b$', '\\$5 and [a\\$b]'],
  ['$ x$, $x $, $x$5', '$ x$, $x $, $x$5'],
  ['=VLOOKUP(A2,$B$2:$D$9,3,0) and =SUM($B:$D)', '=VLOOKUP(A2,$B$2:$D$9,3,0) and =SUM($B:$D)'],
  ['$HOME/bin:$PATH', '$HOME/bin:$PATH'],
  ['=$A1+$B1, =A1*$B2*$C3', '=$A1+$B1, =A1*$B2*$C3'],
  ['`$name` or "$name" and "$value"', '`$name` or "$name" and "$value"'],
  ['die $A^*$-Algebra, 集合$K^*$的, $x<y$ und', 'die [A^*]-Algebra, 集合[K^*]的, [x<y] und'],
  ['Income ($) Cost ($), cost($)/use($)', 'Income ($) Cost ($), cost($)/use($)'],
  ['100$/month or 900$/year', '100$/month or 900$/year'],
  ['the $n$th, $a$-$b$, ($x$), 设$x$为', 'the [n]th, [a]-[b], ([x]), 设[x]为'],
  ['$a\nb$', '$a\nb$'],
  ['$$ $$ and \\( \\) \\(z\\)', '$$ $$ and \\( \\) [z]'],
])('%s', (text, shown) => {
  expect(marked(text)).toBe(shown);
});

test.each([
  [' $$ a\nb $$ ', { tex: 'a\nb', display: true }],
  ['\\[a\\]', { tex: 'a', display: true }],
  ['\\( a \\)', { tex: 'a', display: false }],
  ['$a$', { tex: 'a', display: false }],
  [' $$a$ ', { tex: '$$a$' }],
])('%s as typed', (typed, stripped) => {
  // Strict, because `display` must be absent, not undefined, when no delimiters were taken off, as
  // for `$$a$`.
  expect(stripTexDelimiters(typed)).toStrictEqual(stripped);
});

test('without dollars, and a text that is one formula', () => {
  expect(marked('$x$ \\(y\\)', false)).toBe('$x$ [y]');
  expect(onlyDisplaySpan(' $$x$$ ')?.tex).toBe('x');
  expect(onlyDisplaySpan('$$x$$ and')).toBe(null);
  expect(onlyDisplaySpan('$x$')).toBe(null);
});
