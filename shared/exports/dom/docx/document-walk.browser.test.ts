/*
 * Lays out small pieces of HTML in a real page and checks which blocks `extractDocxModel` reads
 * from them. `walk` puts the markup into the document and returns the model. For most cases
 * `lines` and `said` turn its blocks into short strings that can be compared at a glance, while
 * details such as spacing, colours and anchors are matched on the blocks themselves. The tests
 * share one document, so `walk` replaces its head and body at each call and a hook clears up after
 * each test.
 */
import { afterEach, expect, test } from 'vitest';
import type { DocxBlock, DocxRun, DocxSection } from '../../docx-model.ts';
import { extractDocxModel } from './document-walk.ts';

/**
 * Expected values rest on these measures: 16px are 12pt, which gives the 24 half points in the
 * runs, and the line height of 1.5 comes back as `line`. The classes `row` and `grid` put children
 * side by side in equal widths.
 */
const PAGE_CSS = `
  body { margin: 0; font: 16px/1.5 sans-serif; width: 600px }
  .row { display: flex; gap: 10px } .row > * { flex: 1 }
  .grid { display: grid; grid-template-columns: 1fr 1fr; gap: 10px }`;

/**
 * The markup goes through the browser's parser, so cases may leave tags open. Styles have to be in
 * place before the call, because the walk reads computed styles and boxes.
 */
function walk(html: string) {
  document.head.innerHTML = `<style>${PAGE_CSS}</style>`;
  document.body.innerHTML = html;
  return extractDocxModel({
    rasterTags: ['img', 'svg'],
    rasterSelectors: [],
    refAttr: 'data-ref',
    composeAffordances: true,
    cardRows: true,
    contentWidthIn: 6.5,
  });
}

// The direction is an attribute of the body, which new inner HTML doesn't reset. Without this, a
// test from right to left would turn the ones after it.
afterEach(() => {
  document.body.innerHTML = '';
  document.body.dir = '';
});

/** A line for each block: "h2 Title", "ol1 Second row", "table [a|b][c|d]", "cards [one|two]". */
function lines(blocks: readonly DocxBlock[]): string[] {
  return blocks.map((block) => {
    if (block.kind === 'section') return 'section';
    if (block.kind === 'table') {
      const rows = block.rows.map(({ cells }) => {
        // A cell with blocks shows them joined by a plus sign, one without them shows its runs.
        // Spans follow the words and are left out when they are 1, so "a↕2" is a cell over two
        // rows.
        const written = cells.map(({ runs, blocks: held, colSpan, rowSpan = 1 }) => {
          const spans = (colSpan > 1 ? `↔${colSpan}` : '') + (rowSpan > 1 ? `↕${rowSpan}` : '');
          return (held ? lines(held).join(' + ') : said(runs)) + spans;
        });
        return `[${written.join('|')}]`;
      });
      return `${block.layout ?? 'table'} ${rows.join('')}`;
    }
    const { heading, list, quote, code, equation, rule } = block;
    // A heading wins over a list here, and the line below lets a quote win over code and both over
    // this kind. A block with several of these marks therefore shows just one of them.
    const kind = heading ? `h${heading}` : list ? `${list.ordered ? 'ol' : 'ul'}${list.level}` : 'p';
    if (equation) return `equation ${equation.number ?? ''}`.trim();
    return rule ? 'rule' : `${quote ? 'quote' : code ? 'code' : kind} ${said(block.runs)}`;
  });
}

function said(runs: readonly DocxRun[]): string {
  // A note is written through `lines` again, and the slice takes off the "p " of its first
  // paragraph: "p c" becomes "†c".
  return runs
    .map((run) =>
      run.note ? `†${lines(run.note).join().slice(2)}` : run.imageRef ? '▣' : run.math ? 'ƒ' : run.text,
    )
    .join('');
}

// The svg is as wide as its figure, so the margins of the figure alone decide where it stands.
// With free room on both sides it is centred, with free room on the left it is at the right, and
// with none the alignment stays unset.
test.each([
  ['0 auto', 'center'],
  ['0 0 0 auto', 'right'],
  ['0', undefined],
])('a sign in a narrow figure with the margins %s stands there in the file, too: %s', (margin, align) => {
  const { blocks } = walk(
    `<figure style="width:44pt;margin:${margin}"><svg width="44pt" height="44pt" style="display:block"></svg></figure><p>Ada`,
  );
  expect(blocks[0]).toMatchObject({ kind: 'paragraph', runs: [{ text: '' }] });
  expect((blocks[0] as { align?: string }).align).toBe(align);
});

test('entries of the contents and rows of a table tell how far apart they stand', () => {
  const { blocks } = walk(
    `<nav data-lx-toc><a href="#a" style="display:flex;padding-block:2pt">A</a></nav><h2 id="a">A</h2>
    <table style="line-height:2"><tr><td>a</td><td>b</td></tr></table>`,
  );
  // The entry has 2pt above and 2pt below. Together they are 4pt, or 80 twips, and the whole of it
  // is expected after the paragraph.
  expect(blocks[0]).toMatchObject({ contents: 1, line: 1.5, space: { before: 0, after: 80 } });
  expect(blocks[2]).toMatchObject({ rows: [{ cells: [{ lineHeight: 2 }, { lineHeight: 2 }] }] });
});

test('the lines of a table have the colour that is seen', () => {
  // Half black and half white is 127.5 for each channel, which rounds to 128. The border is on the
  // first cell of a row alone, and the table still reports its colour.
  const row = '<tr><td style="border:1px solid color-mix(in srgb, black 50%, white)">a</td><td>b</td></tr>';
  const { blocks } = walk(`<table>${row}${row}</table>`);
  expect(blocks).toMatchObject([{ kind: 'table', lines: 'rgb(128, 128, 128)' }]);
});

const MATH = '<math><mi>x</mi></math>';

// Some cases mark a limit. Five ordered lists inside a bulleted one would reach level 5, but the
// last two items both say "ol4". An opacity of .01 still counts as seen, 0 doesn't. A colspan of
// "x" counts as 1. Empty lines are kept within a document tab, yet dropped at its end and in
// ordinary pages. One empty card turns the row into plain paragraphs.
test.each<[what: string, html: string, expected: string[]]>([
  [
    'headings, quotes and code',
    '<h2>A</h2><blockquote><p>B</p><p>C</p></blockquote><pre>x\n  y</pre>',
    ['h2 A', 'quote B', 'quote C', 'code x\n  y'],
  ],
  [
    'reading aids behind their signs',
    '<p><ruby>漢字<rt>かんじ</rt></ruby>, <ruby>東京<rp>(</rp><rt>とうきょう</rt><rp>)</rp></ruby></p>',
    ['p 漢字(かんじ), 東京(とうきょう)'],
  ],
  ['spaces as they are seen', '<p>  one\n <b> two </b> three<br>four <br></p>', ['p one two three\nfour']],
  [
    'empty lines between those of a document',
    '<p>a</p><p><br></p><div data-lx-doc-tab><p>b</p><p><br></p><p><br></p><p>c</p><p><br></p></div>',
    ['p a', 'section', 'p b', 'p ', 'p ', 'p c'],
  ],
  [
    'empty lines in the cells and quotes of a document',
    `<div data-lx-doc-tab><table><tr><td><p>Fee</p><p><br></p><p>Tax</p></td><td><p><br></p><p>60</p></td>
    <td><p><br></p></td></tr><tr><td><p>Fee</p><p><b><br></b></p><div><br></div><p>Tax</p></td></tr></table><blockquote><p>a</p><p><br></p><p>b</p></blockquote></div>`,
    [
      'section',
      'table [p Fee + p  + p Tax|p  + p 60|][p Fee + p  + p  + p Tax]',
      'quote a',
      'quote ',
      'quote b',
    ],
  ],
  [
    'lines and items to write on',
    `<div data-lx-doc-tab><p>Name: <u>\u2003\u2003</u></p><p><u>\u00a0 \u00a0</u></p><p>\u00a0</p>
    <ol><li>a</li><li><br></li><li hidden>b</li><li>c</li></ol></div>`,
    ['section', 'p Name: \u2003\u2003', 'p \u00a0 \u00a0', 'p ', 'ol0 a', 'ol0 ', 'ol0 c'],
  ],
  [
    'loose words around a block',
    '<div>before <i>it</i><p>inside</p>after</div>',
    ['p before it', 'p inside', 'p after'],
  ],
  [
    'nested lists, down to the fifth level',
    `<ul><li>a${'<ol><li>b'.repeat(5)}</ol></ul>`,
    ['ul0 a', 'ol1 b', 'ol2 b', 'ol3 b', 'ol4 b', 'ol4 b'],
  ],
  ['an item goes on below its list', '<ul><li>a<ul><li>b</li></ul>c</li></ul>', ['ul0 a', 'ul1 b', 'p c']],
  [
    'what nobody sees',
    `<p style="display:none">a</p><p style="opacity:0">b</p><p style="text-indent:-9999px">c</p>
    <p style="clip-path:inset(50%)">d</p><p style="opacity:.01">e</p>`,
    ['p e'],
  ],
  [
    'wrappers without a box',
    `<div style="display:contents"><p>a</p></div>
    <div style="height:0"><p style="float:left">b</p></div><div style="height:0;overflow:hidden"><p>c</p></div>`,
    ['p a', 'p b'],
  ],
  [
    'a table with spans',
    `<table><tr><th rowspan="2">a</th><td colspan="x">b</td></tr><tr><td>c</td></tr>
    <tr><td colspan="2">d</td></tr></table>`,
    ['table [a↕2|b][c][d↔2]'],
  ],
  [
    'a table in a table',
    `<table><tr><th rowspan="2">a</th><td>b</td></tr>
    <tr><td>c<table><tr><td>d</td><td>e</td></tr></table>f</td></tr></table>`,
    ['table [a↕2|b][p c + table [d|e] + p f]'],
  ],
  [
    'a table that only holds things in place',
    '<table><tr><td><p>a</p><p>b</p></td></tr></table>',
    ['p a', 'p b'],
  ],
  [
    'a note in a table that only holds things in place',
    `<table><tr><td><p>a<sup data-lx-fn="n"></sup></p><p>b</p></td></tr></table>
    <section data-lx-footnotes><p data-lx-fn-note="n">c</p></section>`,
    ['p a†c', 'p b'],
  ],
  [
    'cards, a text, and cards again',
    `<div class="grid"><p>a</p><p>b</p><p style="grid-column:1/-1">c</p><p>d</p><p>e</p></div>`,
    ['cards [p a|p b]', 'p c', 'cards [p d|p e]'],
  ],
  ['cards with an empty one', '<div class="row"><p>a</p><div style="height:9px"></div></div>', ['p a']],
  ['only formulas', `<p>${MATH}</p><div data-lx-equation="block">${MATH}</div>`, ['p ƒ', 'equation']],
  [
    'pictures in a line and alone',
    `<p>a <svg width="16" height="16"></svg></p><p>b<svg width="99" height="99"></svg>c</p>`,
    ['p a ▣', 'p b', 'p ▣', 'p c'],
  ],
  [
    'choices and their names',
    '<label style="display:inline-flex"><input type="radio"><span>a</span></label>',
    ['p ▣ a'],
  ],
  [
    'generated words',
    `<style>ol.own{list-style:none;counter-reset:n}.own li::before{counter-increment:n;content:counter(n,upper-roman) ". "}</style>
    <ol class="own"><li>a</li><li>b</li></ol>`,
    ['ol0 I. a', 'ol0 II. b'],
  ],
])('%s', (_, html, expected) => {
  // The whole list is compared, so a block too many fails as surely as a missing one.
  expect(lines(walk(html).blocks)).toEqual(expected);
});

// In a flex row from right to left, the first child stands at the right. The cells keep the
// reading order a, b, and `rtl` on the table tells that they run from the right.
test('where a page reads from right to left, the first card is the one on the right', () => {
  document.body.dir = 'rtl';
  const [cards] = walk('<div class="row"><p>a</p><p>b</p></div>').blocks;
  expect(lines([cards!])).toEqual(['cards [p a|p b]']);
  expect(cards).toMatchObject({ rtl: true });
});

// A background or rounded corners make the link a button, size alone doesn't, and at a height of
// 130px it is no longer one. The last case has a background that isn't given as `rgb()`.
test.each<[style: string, isPicture: boolean]>([
  ['background:red;width:120px;height:36px', true],
  ['border-radius:6px;width:120px;height:36px', true],
  ['width:120px;height:36px', false],
  ['background:red;width:120px;height:130px', false],
  ['background:color-mix(in oklch, red, blue);width:120px;height:36px', true],
])('a link with the style %s is a button: %s', (style, isPicture) => {
  const { rasterRefs } = walk(
    `<p><a href="https://example.org" style="display:inline-block;${style}">Go</a></p>`,
  );
  // No other element here could be pictured, so a reference means that the link itself was taken
  // as a picture.
  expect(rasterRefs.length > 0).toBe(isPicture);
});

test('runs carry their look and where they lead', () => {
  const [paragraph] =
    walk(`<p style="color:rgb(10 20 30)"><a href="https://example.org/"><b>a</b></a><a href="javascript:x">b</a>
    <s>c<sup>d</sup></s><mark style="background:#ff0">e</mark>
    <a href="tel:+49301234">f</a></p>`).blocks;
  // Runs of mere white space between the elements are left out, so that the places 0 to 5 belong
  // to the letters a to f.
  const runs = paragraph!.kind === 'paragraph' ? paragraph!.runs.filter(({ text }) => text.trim()) : [];
  expect(runs).toMatchObject([
    { text: 'a', bold: true, link: 'https://example.org/', sizeHalfPt: 24, fontStack: 'sans-serif' },
    { text: 'b' },
    { text: 'c', strike: true, color: 'rgb(10, 20, 30)' },
    { text: 'd', strike: true, superScript: true, sizeHalfPt: 24 },
    { text: 'e', shade: 'rgb(255, 255, 0)' },
    { text: 'f', link: 'tel:+49301234' },
  ]);
  // `toMatchObject` ignores properties it wasn't asked about, so the missing link of the script
  // address needs a check of its own.
  expect(runs[1]).not.toHaveProperty('link');
});

test('a link to a table leads to its caption, or to a line above it where it has none', () => {
  const table = (id: string, inside: string) =>
    `<table id="${id}">${inside}<tbody><tr><td>a</td><td>b</td></tr></tbody></table>`;
  const { blocks } = walk(
    `<p><a href="#t">one</a><a href="#u">two</a></p>${table('t', '<caption>Prices</caption>')}<p>x</p>${table('u', '')}`,
  );
  expect(lines(blocks)).toEqual(['p onetwo', 'p Prices', 'table [a|b]', 'p x', 'p ', 'table [a|b]']);
  // For tables the expression stops at the comparison and gives false. For paragraphs without
  // anchors it gives undefined.
  expect(blocks.map((block) => block.kind === 'paragraph' && block.anchors?.join())).toEqual([
    undefined,
    't',
    false,
    undefined,
    'u',
    false,
  ]);
});

// Only the blank line between two written ones survives in the header. The footer has nothing but
// a blank line, so its list is empty rather than holding one empty paragraph.
test('empty lines stay within a letterhead, and none is left of a footer that is empty', () => {
  const [section] =
    walk(`<section data-lx-doc-tab><header data-lx-doc-header><p>Name</p><p><br></p><p>Street</p><p><br></p></header>
    <p>a</p><footer data-lx-doc-footer><p><br></p></footer></section>`).blocks;
  const { header, footer } = (section as DocxSection).heads!;
  expect([lines(header), lines(footer)]).toEqual([['p Name', 'p ', 'p Street'], []]);
});

test('a document’s tabs, heads and notes', () => {
  const { blocks } = walk(`<article data-lx-doc>
    <section data-lx-doc-tab><header data-lx-doc-header>Head</header><p>Tides<sup data-lx-fn="n"></sup></p>
      <hr data-lx-break="page"><p>Next</p><section data-lx-footnotes><p data-lx-fn-note="n">Twice a day.</p></section></section>
    <section data-lx-doc-tab data-lx-page-numbering="restart"><p>Annex</p></section></article>`);
  expect(lines(blocks)).toEqual(['section', 'p Tides†Twice a day.', 'p Next', 'section', 'p Annex']);
  // The page break leaves no block of its own but marks the paragraph after it. The note moves
  // into its run, and its section isn't written again. The bare object at the end stands for the
  // fifth block, since the number of blocks must match.
  expect(blocks).toMatchObject([
    { heads: { header: [{ runs: [{ text: 'Head' }] }], footer: [] } },
    { runs: [{}, { note: [{ runs: [{ text: 'Twice a day.' }] }] }] },
    { pageBreakBefore: true },
    { newPage: true, pageNumbers: { restart: true } },
    {},
  ]);
});
