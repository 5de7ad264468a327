/*
 * Takes suggestions through reading, cutting and writing back. Markup becomes lines of runs
 * through parseSuggestion and inlineRuns, splitSuggestion divides them by a count of plain
 * characters, and toMarkdown and runsMd turn them into markup again. Several tests go the whole
 * way round, so a change to the reading side usually needs its match on the writing side. The
 * check for an open equation stands apart and looks only at the text before the caret.
 */
import { describe, expect, test } from 'vitest';
import { inlineRuns, runsMd, safeHref, spanAttrs } from './inline-runs.ts';
import { DEFAULT_HIGHLIGHT, type InlineRun, mergeRuns, plainOf, type SuggestionLine } from './lines.ts';
import { inOpenTex } from './open-tex.ts';
import { parseSuggestion } from './parse-suggestion.ts';
import { splitSuggestion } from './split-suggestion.ts';
import { toMarkdown } from './to-markdown.ts';

// Signs that belong to words, as in "C++" or "x==y", stay as they are, while a mark that never
// closes is dropped and its words are kept. A link with a refused address also leaves its words.
test.each([
  ['**The tide** comes in *twice* a day.', ['The tide|b', ' comes in ', 'twice|i', ' a day.']],
  ['***both*** and ~~gone~~ and ++below++', ['both|b|i', ' and ', 'gone|s', ' and ', 'below|u']],
  ['Let $x^2$ be', ['Let ', '\\(x^2\\)|math', ' be']],
  ['costs $5 and $6', ['costs $5 and $6']],
  ['an **open mark', ['an open mark']],
  ['an ++open mark', ['an open mark']],
  ['C++, D++ or C++17 and C++20', ['C++, D++ or C++17 and C++20']],
  ['a == b, x==y and y==z', ['a == b, x==y and y==z']],
  ['f(x)==0, a[i]==b[i] and (n)++;', ['f(x)==0, a[i]==b[i] and (n)++;']],
  ['3*4 and 5*6', ['3*4 and 5*6']],
  ['un++der++stood', ['un', 'der|u', 'stood']],
  ['这是==重点，很重要==的', ['这是', '重点，很重要|bg', '的']],
  ['注(a)==重点，很重要==的', ['注(a)', '重点，很重要|bg', '的']],
  ['[here](javascript:alert(1)) and [there](https://a.example/b_(c))', ['here and ', 'there|href']],
])('reads %s', (markup, expected) => {
  // A run is shown as its text and the names of its marks, so "both|b|i" also depends on the order
  // in which the marks were set.
  const read = inlineRuns(markup).map(({ text, ...marks }) => [text, ...Object.keys(marks)].join('|'));
  expect(read).toEqual(expected);
});

test('colours are colours, and a plain highlight is the usual one', () => {
  expect(inlineRuns('==sea==')).toEqual([{ text: 'sea', bg: DEFAULT_HIGHLIGHT }]);
  expect(inlineRuns('[sea]{color=#112233 bg="rgb(1, 2, 3)"}')).toEqual([
    { text: 'sea', color: '#112233', bg: 'rgb(1, 2, 3)' },
  ]);
  expect(spanAttrs('color=javascript:y bg=#0af')).toEqual({ bg: '#0af' });
  // The spaces move outside the signs, so that the signs touch the word.
  expect(runsMd([{ text: ' sea ', b: true }])).toBe(' **sea** ');
});

test.each(['java\nscript:x', ' JavaScript:x', 'data:text/html,x', 'file:///etc'])('%j is no link', (href) => {
  expect(safeHref(href)).toBeNull();
});

/**
 * This has a line of each kind that toMarkdown can write, in just the form that it writes: three
 * dashes in the rule, double quotes around attributes, letters from "a" on. Another spelling could
 * be read as well but would not come back the same.
 */
const SUGGESTION = `and it goes on.
## Low water
1. First \\(a|b\\)
a) one
b) two
2. Second
- a **bold** point
> said
!> mind this
::: chart Tides by month {source="generate" dataset="tides"}
| Month | Height |
| --- | --- |
| June \\| July | 4 |
\\[e=mc^2\\]
The end.`;

test('what was read is written back', () => {
  const lines = parseSuggestion(SUGGESTION);
  expect(lines.map(({ kind }) => kind)).toEqual([
    'text',
    'h',
    'ol',
    'ol',
    'ol',
    'ol',
    'ul',
    'quote',
    'callout',
    'special',
    'table',
    'math',
    'text',
  ]);
  expect(toMarkdown(lines)).toBe(SUGGESTION);
  expect(lines[9]!.special).toEqual({ kind: 'chart', attrs: { source: 'generate', dataset: 'tides' } });
  expect(lines[10]).toMatchObject({
    head: true,
    rows: [
      [{}, {}],
      [[{ text: 'June | July' }], {}],
    ],
  });
});

test('the first line is a block only in an empty line', () => {
  expect(parseSuggestion('5. Then')[0]).toEqual({ kind: 'text', runs: [{ text: '5. Then' }] });
  expect(parseSuggestion('5. Then', true)[0]).toMatchObject({ kind: 'ol', n: 5 });
  expect(plainOf(parseSuggestion('::: quiz On tides {data', true))).toBe('On tides');
});

describe('cutting', () => {
  const cut = (markup: string, count: number) => {
    const { head, rest } = splitSuggestion(parseSuggestion(markup), count);
    return [toMarkdown(head), toMarkdown(rest)];
  };
  // The break counts as one character. After 3 of 'One\n- two' it is still to come, so the rest
  // begins with an empty line; after 4 the bullet is in the head and the rest is bare text. An
  // equation that the cut falls into goes whole into the head, a table whole into the rest.
  test.each([
    ['Hello world', 6, ['Hello ', 'world']],
    ['One\n- two', 3, ['One', '\n- two']],
    ['One\n- two', 4, ['One\n- ', 'two']],
    ['see \\(a+b\\) now', 6, ['see \\(a+b\\)', ' now']],
    ['x\n| a | b |', 4, ['x', '\n| a | b |']],
    ['Hello', 99, ['Hello', '']],
  ])('%j after %i', (markup, count, expected) => expect(cut(markup, count)).toEqual(expected));

  test('anywhere loses no letter', () => {
    const lines = parseSuggestion(SUGGESTION).filter(({ kind }) => kind !== 'table' && kind !== 'math');
    const plain = plainOf(lines);
    for (let count = 1; count <= plain.length; count++) {
      const { head, rest } = splitSuggestion(lines, count);
      // An empty first line in the rest is not enough to tell a break, because a cut within an
      // equation at the end of its line leaves one too.
      const atBreak = rest[0]?.runs.length === 0 && plain[count] === '\n';
      expect(plainOf(head) + plainOf(rest)).toBe(plain);
      // With an equation in the head, the head can be longer than `count`, so its exact length is
      // checked only without one or at a break.
      if (!head.some(({ runs }) => runs.some(({ math }) => math)) || atBreak)
        expect(plainOf(head)).toBe(plain.slice(0, count));
    }
  });
});

test('any runs survive being written and read', () => {
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const marks: Partial<InlineRun>[] = [
    { b: true },
    { i: true },
    { b: true, i: true },
    { s: true, u: true },
    { bg: DEFAULT_HIGHLIGHT },
    { color: '#aa0000', b: true },
    { href: 'https://a.example/x' },
    { math: 'x_1', text: '\\(x_1\\)' },
  ];
  for (let round = 0; round < 300; round++) {
    const runs: InlineRun[] = [{ text: 'so ' }];
    // The marks are spread behind the text, so an equation puts its own text in place of the word.
    // The plain ' and ' keeps marked runs from touching.
    for (let at = 0; at < 5; at++)
      runs.push({ text: `word${at}`, ...marks[random(marks.length)] }, { text: ' and ' });
    expect(inlineRuns(runsMd(runs))).toEqual(mergeRuns(runs));
  }
});

// A digit behind a single dollar sign means a price, unless a sign such as ^ follows: 'price $5'
// is none, '$2^n' is one. An escaped dollar sign doesn't count.
test.each([
  ['see \\(a+b', true],
  ['let $x', true],
  ['$$ a', true],
  ['$2^n', true],
  ['price $5', false],
  ['after $a$ and', false],
  ['it costs \\$x', false],
])('%s: within an equation is %s', (before, open) => expect(inOpenTex(before)).toBe(open));

test('numbers go on behind lettered items, and begin anew behind a heading', () => {
  const item = (more: Partial<SuggestionLine> = {}): SuggestionLine => ({
    kind: 'ol',
    runs: [{ text: 'x' }],
    ...more,
  });
  const lines = [item(), item(), item({ sub: 'A' }), item(), { kind: 'h' as const, runs: [] }, item()];
  // The lettered item leaves the count at 2, so the next number is 3. The heading sets it back to
  // 0, and having no level it is written with two signs.
  expect(toMarkdown(lines)).toBe('1. x\n2. x\nA) x\n3. x\n## \n1. x');
});
