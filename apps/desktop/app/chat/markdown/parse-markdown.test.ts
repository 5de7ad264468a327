// What becomes of markdown. Blocks are written down as lines: "p", "h2", "-", "3.", ">", "code", "math", "|" and "hr", with a dot for
// each list that they stand in. Within them stand <b>, <i>, <address|words>, `code`, $formula$, and ⏎ for a new line.
import { expect, test } from 'vitest';
import { toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { workedMs } from '../../../../../scripts/worked-ms.ts';
import { type Block, growingMarkdown, type Inline, parseMarkdown } from './parse-markdown.ts';

const words = (runs: Inline[]): string =>
  runs
    .map((run) => {
      // Text and code are the runs that hold their words in v; the rest hold tex, children or
      // nothing. Words aren't escaped, so a literal b tag in the source looks the same here as a
      // bold run.
      if ('v' in run) return run.t === 'code' ? `\`${run.v}\`` : run.v;
      if (run.t === 'math') return run.display ? `$$${run.tex}$$` : `$${run.tex}$`;
      if (run.t === 'br') return '⏎';
      if (run.t === 'link') return `<${run.href}|${words(run.c)}>`;
      return run.t === 'em' ? `<i>${words(run.c)}</i>` : `<b>${words(run.c)}</b>`;
    })
    .join('');
/**
 * Lists and tables give one line for each item or row, other blocks a single string. An ol counts
 * from its start, so items c and d with start 3 read "3. c" and "4. d".
 */
const line = (block: Block): string | string[] => {
  if (block.t === 'p') return `p ${words(block.c)}`;
  if (block.t === 'h') return `h${block.level} ${words(block.c)}`;
  if (block.t === 'quote') return `> ${words(block.c)}`;
  if (block.t === 'ul') return block.items.map((item) => `- ${words(item)}`);
  if (block.t === 'ol') return block.items.map((item, at) => `${block.start + at}. ${words(item)}`);
  if (block.t === 'code') return `code ${block.lang}: ${block.v}`;
  if (block.t === 'math') return `math ${block.tex}`;
  return block.t === 'table' ? block.rows.map((row) => `| ${row.map(words).join(' | ')}`) : 'hr';
};
/**
 * Wrapping the answer in an array and flattening it treats one line and many alike. Each line gets
 * a dot per level: a bullet b at depth 1 reads "·- b".
 */
const shown = (blocks: readonly Block[]) =>
  blocks.flatMap((block) => [line(block)].flat().map((text) => '·'.repeat(block.depth ?? 0) + text));
const read = (source: string) => shown(parseMarkdown(source, { keepLines: true }));

// Each case holds its name, the source and the lines expected of it. Blocks come as a flat row
// with depths, not as a tree: in "a list in a list" the item d is in a new ol with start 2, behind
// two deeper lists.
test.each<[what: string, source: string, ...blocks: string[]]>([
  ['words', '# A *new*\nday\n\nat **nine**', 'h1 A <i>new</i>', 'p day', 'p at <b>nine</b>'],
  ['new lines', 'Roses\nare  \nred', 'p Roses⏎are⏎red'],
  ['lists', '- a\n- b\n\n3. c\n4. d', '- a', '- b', '3. c', '4. d'],
  ['a list in a list', '1. a\n   - b\n     - c\n2. d', '1. a', '·- b', '··- c', '2. d'],
  [
    'code in a list',
    '1. Run\n   ```sh\n   npm i\n   ```\n   now\n2. b',
    '1. Run',
    '·code sh: npm i',
    '·p now',
    '2. b',
  ],
  ['paragraphs in an item', '- a\n\n  b\n\n- c', '- a⏎⏎b', '- c'],
  ['an item without words', '1. ```\n   x\n   ```\n2. b', '1. ', '·code : x', '2. b'],
  ['a quote', '> a\n>\n> b\n>\n> - c', '> a⏎⏎b', '- c'],
  ['a table', '| a | **b** |\n|---|--:|\n| 1 | `x|` |', '| a | <b>b</b>', '| 1 | `x'],
  [
    'figures',
    'Chairs: 4*25 = 100, tables: 2*80 = **160**, 2**3**2',
    'p Chairs: 4*25 = 100, tables: 2*80 = <b>160</b>, 2**3**2',
  ],
  [
    'formulas of sheets',
    'In C2 stands =A2*B2+D2*E2, so 3*x + 4*y; *this* is **new**, and 共*3*人',
    'p In C2 stands =A2*B2+D2*E2, so 3*x + 4*y; <i>this</i> is <b>new</b>, and 共<i>3</i>人',
  ],
  [
    'bold words without blanks',
    '**费用：**每人20元。これは**「重要」**です',
    'p <b>费用：</b>每人20元。これは<b>「重要」</b>です',
  ],
  ['a line break in a cell', '| a |\n|---|\n| 1<br>2<b> |', '| a', '| 1⏎2<b>'],
  ['dollar signs', '=SUM($A:$A) or $HOME/$USER, and 设$x$为', 'p =SUM($A:$A) or $HOME/$USER, and 设$x$为'],
  ['an open fence', '```js title\nlet a\n\nb', 'code js: let a\n\nb'],
  ['a rule', 'a\n\n---', 'p a', 'hr'],
  [
    'marks that aren’t shown',
    '~~a~~ <b>b</b>\n\n<script>alert(1)</script>',
    'p ~~a~~ <b>b</b>',
    'p <script>alert(1)</script>',
  ],
])('%s', (_, source, ...blocks) => expect(read(source)).toEqual(blocks));

// Where an address isn't accepted, the words remain and the link goes: scripts, data, files and
// relative paths all end as plain words. Pictures become links to their address, and a picture
// inside a link gives only its words to the outer one. A link without words shows its address.
test.each([
  ['[a](https://b.c/d "e")', '<https://b.c/d|a>'],
  [
    'see https://b.c/d, notes.md and <a@b.c>',
    'see <https://b.c/d|https://b.c/d>, notes.md and <mailto:a@b.c|a@b.c>',
  ],
  ['![a cat](https://b.c/d.png)', '<https://b.c/d.png|a cat>'],
  ['[![a](https://b.c/d.png)](https://e.f)', '<https://e.f|a>'],
  ['[](https://b.c)', '<https://b.c|https://b.c>'],
  ['[a](javascript:alert(1)) [b](JAVASCRIPT:x) ![c](data:text/html,x)', 'a b c'],
  ['[a](//b.c) [b](/api) [c](Plan.html) [d](http:e) [e](file:///f) [f](https:/\\g)', 'a b c d e f'],
  ['[a][1]\n\n[1]: https://b.c', '<https://b.c|a>'],
])('links lead to the web or a mailbox: %s', (source, expected) =>
  expect(read(source)).toEqual([`p ${expected}`]),
);

// Prices must not turn into formulas, and stars inside a formula must not turn into emphasis. A
// display formula in the middle of a paragraph splits it into three blocks, but inside bold words
// it stays in the line as an ordinary run.
test.each<[source: string, ...blocks: string[]]>([
  ['so $a_1*b*c$ and \\(x\\)', 'p so $a_1*b*c$ and $x$'],
  ['$5 and $6, $5-$6, 5$ or 6$, \\$a$', 'p $5 and $6, $5-$6, 5$ or 6$, $a$'],
  ['`$a$` costs $x', 'p `$a$` costs $x'],
  ['a\n$$\nx\n= 1\n$$\nb', 'p a', 'math x\n= 1', 'p b'],
  ['\\[ x \\]', 'math x'],
  ['then $$x$$ holds', 'p then ', 'math x', 'p  holds'],
  ['- a\n  $$x$$', '- a', '·math x'],
  ['**$$x$$**', 'p <b>$x$</b>'],
  ['$$\nx\n\ny \\(z', 'p $$⏎x', 'p y (z'],
])('formulas: %s', (source, ...blocks) => expect(read(source)).toEqual(blocks));

test('marks are shown eight deep, and no word is lost below', () => {
  const [only] = read(`${'**a *b '.repeat(40)}${'c* d** '.repeat(40)}`);
  expect(only!.match(/<[bi]>/g)!.length).toBeGreaterThan(7);
  // Walks through the tags in order: an opening one adds a level, a closing one, where the slash
  // was caught, takes one away, and most keeps the highest level reached.
  const deepest = [...only!.matchAll(/<(\/?)[bi]>/g)].reduce(
    ({ now, most }, [, end]) => ({ now: now + (end ? -1 : 1), most: Math.max(most, now + (end ? -1 : 1)) }),
    { now: 0, most: 0 },
  );
  expect(deepest.most).toBe(8);
  // The source has 40 times a and b and 40 times c and d, which makes 160. The lookahead leaves
  // out the b in the bold tags, as that one stands right before a closing bracket.
  expect(only!.match(/[abcd]\b(?!>)/g)).toHaveLength(160);
});

// Openings that are never closed are costly for a reader that searches the rest of the text for
// each other half, as the work then grows with the square of the length. Each piece is repeated to
// about 30,000 characters: one of four characters comes 7,500 times.
test('hostile texts are read in a moment', () => {
  const hostile = [
    '\\(',
    '\\[\n',
    '$$\na\n',
    '$a ',
    '[a](',
    '**a ',
    '> ',
    '- ',
    '|',
    'http://',
    '`',
    '![',
    '[a]: ',
  ];
  for (const piece of hostile) {
    const source = piece.repeat(30_000 / piece.length);
    const begun = workedMs();
    parseMarkdown(source);
    expect(workedMs() - begun, JSON.stringify(piece)).toBeLessThan(3000);
  }
});

test('a text that grows reads as it does whole, and what is settled stays the same', () => {
  // A seed from the environment repeats a run that failed; otherwise each run draws a new one,
  // which the failure message hands on.
  const seed = Number(process.env.VITE_SEED ?? Math.floor(Math.random() * 2 ** 31));
  let state = seed;
  const below = (end: number) => {
    // The state stays below 2 to the 31st, so the product is far under 2 to the 53rd and is exact
    // as a double. The same seed therefore gives the same texts everywhere.
    state = (state * 48_271 + 11) % 2_147_483_647;
    return state % end;
  };
  // Line breaks stand here twice, single and double, and so are drawn twice as often as the other
  // pieces. The rest are marks that can change how earlier lines are read, such as an underline
  // for a heading or the address of a reference.
  const pieces = [
    ...[
      'a',
      'b *c*',
      '\n',
      '\n',
      '\n\n',
      '\n\n',
      '- ',
      '1. ',
      '2. ',
      '  ',
      '    ',
      '> ',
      '# ',
      '---',
      '===',
      '\r\n',
    ],
    ...[
      '```',
      '$$',
      '$',
      '\\[',
      '\\]',
      '| a | b |\n|---|---|\n',
      '| c ',
      '[a]',
      '[a]: http://b.c',
      '**',
      '`',
      '\t',
    ],
  ];
  for (let round = 0; round < 500; round++) {
    const source = Array.from({ length: 3 + below(25) }, () => pieces[below(pieces.length)]).join('');
    // A reader of its own for each round, because it remembers the text that it has read so far.
    const grow = growingMarkdown();
    for (let length = 0; length < source.length; ) {
      // The text grows by 1 to 6 characters, so it is also cut within a fence or between a
      // carriage return and its line feed. The limit makes the last step land on the whole text.
      length = Math.min(source.length, length + 1 + below(6));
      const text = source.slice(0, length);
      expect(grow(text), `${JSON.stringify(text)}: ${toldAgainBy(seed)}`).toEqual(parseMarkdown(text));
    }
  }
  const grow = growingMarkdown();
  const [first] = grow('One.\n\nTwo.\n\nThr');
  // The very same object is asked for here, not just an equal one: the memoized BlockView compares
  // by identity and would otherwise draw settled blocks again.
  expect(grow('One.\n\nTwo.\n\nThree.')[0]).toBe(first);
  // A text that doesn't continue the one before has to be read afresh, without anything left over
  // from it.
  expect(grow('Another.')).toEqual(parseMarkdown('Another.'));
});
