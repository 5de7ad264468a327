/*
 * Runs markup through `stripTransientEditorChrome` and compares the result letter for letter,
 * since what leaves the frame is text. The table covers single marks in short fragments. The tests
 * after it take the other routes through the cleaner: rows that the parser wraps in a group, whole
 * documents, event attributes that were taken away, and texts long enough to have their rows
 * handled apart. `retagFitWrappers` and `cleanEditorChromeFrom` are also called directly, where
 * the result of one step has to be seen.
 */
import { expect, test } from 'vitest';
import { cleanEditorChromeFrom, stripTransientEditorChrome } from './clean-markup.ts';
import { retagFitWrappers } from './fit-wrappers.ts';
import { takeHandler } from './taken-attributes.ts';

/**
 * An opening tag alone, so each case closes it with its own `</div>`. Inside a paragraph a parser
 * would end the `p` at this `div`, which is why the cleaner renames it before parsing.
 */
const FIT = '<div data-lxp-fit="" style="transform:scale(.9);transform-origin:0 0">';

// Each row is a name, the markup and what must come back. The unclosed first case shows that a
// text without chrome words is never parsed: a parser would close the `p` and rewrite `<br/>`.
// Where the rest of a case holds nothing to clean, `data-lxp-a` sends it through the parser
// anyway, as with the `pre`, whose first line break a parser swallows. The bare word `dashed`
// passes the word check too, but holds no element and is returned as it came.
test.each([
  ['a text without chrome, the very same', '<p class="">a<br/>b', '<p class="">a<br/>b'],
  ['an opened element', '<p class="editing-active" contenteditable="true">a</p>', '<p>a</p>'],
  ['a style with nothing in it', '<p style="">a</p>', '<p>a</p>'],
  ['its other classes', '<p class="x editing-active">a</p>', '<p class="x">a</p>'],
  [
    'what the author closed',
    '<p contenteditable="false" data-lxp-a="">a</p>',
    '<p contenteditable="false">a</p>',
  ],
  [
    'a spell check that the editor switched off',
    '<p spellcheck="false" data-lx-editor-nospell="">a</p>',
    '<p>a</p>',
  ],
  [
    'one that the author switched off',
    '<p spellcheck="false" data-lxp-a="">a</p>',
    '<p spellcheck="false">a</p>',
  ],
  ['chrome in the text', '<p>a<i data-veskarune-overlay="toast">!</i>b</p>', '<p>ab</p>'],
  [
    'older element ids',
    '<p data-veskarune-ele-id="a" data-lxp-a="">a</p>',
    '<p data-veskarune-ele-id="a">a</p>',
  ],
  [
    "what the author's embeds, forms and live data say",
    '<p data-lxp-a="" data-veskarune-img-fallback="1"><i data-veskarune-embed="youtube" data-veskarune-embed-width="9"></i><b data-veskarune-live-data="a" data-veska-rune-redirect="b"></b></p>',
    '<p><i data-veskarune-embed="youtube" data-veskarune-embed-width="9"></i><b data-veskarune-live-data="a" data-veska-rune-redirect="b"></b></p>',
  ],
  [
    'how a block is laid out',
    '<p title="a > b" data-lxp-awake="" data-lumivex-ele-id="p" data-lxp-held="20px">a</p>',
    '<p title="a > b" data-lumivex-ele-id="p">a</p>',
  ],
  ['subtitles', '<video data-lxp-a=""><track src="a.vtt"></video>', '<video><track src="a.vtt"></video>'],
  ['a picture on its way', '<p>a<img data-lxp-uploading="" src="blob:x"></p>', '<p>a</p>'],
  [
    'the outline of an AI edit',
    '<p style="outline: 2px dashed #0F766E; outline-offset: 2px">a</p>',
    '<p>a</p>',
  ],
  ['another outline', '<p style="outline: 2px dashed red;">a</p>', '<p style="outline: 2px dashed red;">a</p>'],
  [
    'a fit wrapper, and its paragraph whole',
    `<p data-lumivex-box="">a${FIT}<b>b</b></div>c</p>`,
    '<p data-lumivex-box="">a<b>b</b>c</p>',
  ],
  [
    'a fit wrapper inside a division',
    `<section><div>x${FIT}<div>y</div></div></div></section>`,
    '<section><div>x<div>y</div></div></section>',
  ],
  [
    'a fit wrapper that lost its mark',
    '<div data-lumivex-box=""><div style="transform-origin:0 0">a</div></div>',
    '<div data-lumivex-box="">a</div>',
  ],
  [
    'the prompt of an empty box',
    '<div data-lxp-ph="title" data-lxp-was="Titel"><h1 data-lxp-ph-t="">Titel</h1></div>',
    '<div><h1></h1></div>',
  ],
  [
    'a box that somebody wrote in',
    '<div data-lxp-ph="title" data-lxp-was="Titel"><h1>Mine</h1></div>',
    '<div><h1>Mine</h1></div>',
  ],
  [
    'the prompt of a line without its box',
    '<p data-lxp-ph-t="" data-lx-placeholder="Name">Name</p><li data-lxp-ph-t="">Click to add text</li>',
    '<p data-lx-placeholder="Name"></p><li></li>',
  ],
  ['a row out of sight', '<tr data-lxp-parked="" draggable="true"></tr>', '<tr draggable="true"></tr>'],
  [
    'a stand-in picture',
    '<img src="data:," data-lxp-standin-src="data:," data-lxp-authored-src="a.png">',
    '<img src="a.png">',
  ],
  ['rows', '<tr data-lxp-a=""><td>1</td></tr><tr><td>2</td></tr>', '<tr><td>1</td></tr><tr><td>2</td></tr>'],
  ['an empty first line of code', '<pre data-lxp-a="">\n\nx</pre>', '<pre>\n\nx</pre>'],
  ['a text that names chrome', 'dashed', 'dashed'],
])('cleans %s', (_what, html, clean) => {
  expect(stripTransientEditorChrome(html)).toBe(clean);
  // Cleaning twice must change nothing. Some clean results, such as `contenteditable="false"`,
  // still match the word check and are parsed again.
  expect(stripTransientEditorChrome(clean)).toBe(clean);
});

// A parser puts a `tr` that stands directly in a table into a `tbody` of its own. Taking out just
// the row would leave an empty group between the two real ones.
test('a page end between the groups of a table leaves no group of its own', () => {
  const table = '<table><thead><tr><th>a</th></tr></thead>|<tbody><tr><td>b</td></tr></tbody></table>';
  const html = table.replace('|', '<tr data-veskarune-overlay="doc-page-row"><td></td></tr>');
  expect(stripTransientEditorChrome(html)).toBe(table.replace('|', ''));
});

// The counterpart of the test before: here the emptied `tbody` was written in the markup and has
// to stay. The cleaner tells the two apart by the marks on the removed row.
test.each([
  ['spare rows', 'data-lxp-pad=""'],
  ['what stood for the rows out of sight', 'data-veskarune-overlay="sheet-window" data-lxp-spacer="bottom"'],
])('a sheet without rows keeps the place for them: %s', (_, mark) => {
  const html = `<table data-lx-grid=""><tbody><tr ${mark}><td></td></tr></tbody></table>`;
  expect(stripTransientEditorChrome(html)).toBe('<table data-lx-grid=""><tbody></tbody></table>');
});

test('a body comes back as a body, a document as its root without the doctype', () => {
  const body = '<body class="a"><p data-lxp-x="">a</p></body>';
  expect(stripTransientEditorChrome(body)).toBe('<body class="a"><p>a</p></body>');
  expect(stripTransientEditorChrome(`<!doctype html><html lang="en"><head></head>${body}</html>`)).toBe(
    '<html lang="en"><head></head><body class="a"><p>a</p></body></html>',
  );
});

// The first `</div>` closes nothing and must not upset the pairing: the wrapper takes the next end
// tag after its text, and the last one stays a `div`.
test('an end tag too many is left as it is', () => {
  expect(retagFitWrappers(`</div>${FIT}a</div></div>`)).toBe(
    `</div>${FIT.replace('<div', '<lx-fit-box')}a</lx-fit-box></div>`,
  );
});

test('event attributes come back, but never over newer ones', () => {
  const el = document.createElement('p');
  el.setAttribute('onmouseover', 'a()');
  el.setAttribute('onkeydown', 'b()');
  takeHandler(el, 'onmouseover');
  takeHandler(el, 'onkeydown');
  // Set after `b()` was taken, so giving back finds the name in use and must leave `c()` there.
  el.setAttribute('onkeydown', 'c()');
  expect(stripTransientEditorChrome(el.outerHTML)).toBe('<p onkeydown="c()" onmouseover="a()"></p>');
  cleanEditorChromeFrom(el);
  // Whatever `takeHandler` noted on the element has to be gone as well, so all names are compared,
  // sorted because their order doesn't matter here.
  expect(el.getAttributeNames().sort()).toEqual(['onkeydown', 'onmouseover']);
});

test('a long sheet is cleaned as a short one with the same rows', () => {
  const inTable = (rows: string) => `<table data-lx-grid="" data-lxp-hover=""><tbody>${rows}</tbody></table>`;
  // Rows that could trip up handling by text: escaped tags and marks named in words, `$1` and
  // `$&`, which a replacement string would expand, a line break between rows, tables within cells,
  // and rows that vanish whole.
  const kinds = [
    '<tr data-lxp-parked="" id="a"><td>1 &lt;tr&gt; data-lxp-parked=""</td><td data-lxp-padcol=""></td></tr>',
    '<tr id="a" title="$1 $&amp;" data-lxp-parked=""><td>$1 $&amp; rows-aside</td></tr>\n',
    '<tr><td class="editing-active">b</td><td data-lxp-padcol=""></td></tr>',
    '<tr><td><table><tbody><tr><td>in</td></tr><tr data-lxp-parked=""><td>it</td></tr></tbody></table></td></tr>',
    '<tr data-veskarune-overlay="sheet-window" data-lxp-spacer="top"><td></td></tr>',
    '<tr><td>plain</td></tr>',
    '<tr data-lxp-pad=""><td><table><tbody><tr><td>gone</td></tr></tbody></table></td></tr>',
  ];
  const short = kinds.map((row) => stripTransientEditorChrome(inTable(row)));
  const [start, end] = inTable('|').replace(' data-lxp-hover=""', '').split('|') as [string, string];
  // Cuts the table around each row away again. For the spacer and the spare row this leaves an
  // empty text, because their `tbody` is kept.
  const cleaned = short.map((table) => table.slice(start.length, -end.length));
  const times = 2000;
  const long = inTable(kinds.join('').repeat(times));
  // Below 500,000 characters the text would take the same route as the short ones, and the
  // comparison would prove nothing.
  expect(long.length).toBeGreaterThan(500_000);
  // Compared here and not in `toBe`, so that a failure doesn't print two huge texts.
  const isSame = stripTransientEditorChrome(long) === start + cleaned.join('').repeat(times) + end;
  expect(isSame).toBe(true);
});
