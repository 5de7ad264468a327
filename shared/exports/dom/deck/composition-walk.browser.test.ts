/*
 * Lays out small pieces of HTML in a browser and checks which words are lifted out of the picture,
 * and with which sizes, places and line breaks. Most tests go through `lift`, which fills the
 * body, runs the whole extraction and returns its items; `wordsOf` then makes them short enough to
 * compare. Others call the measuring helpers directly on what `show` returns. All share one
 * document, so each call of `show` throws away the elements of the one before. The expected
 * numbers come from real layout and computed styles, which a document without layout can't give.
 */
import { afterEach, expect, test } from 'vitest';
import type { LiftedItem } from '../../deck/composition.ts';
import { extractComposition } from './composition-walk.ts';
import { isSiteChromeOnly, mathOf, visible } from './element-tests.ts';
import { isLifted, showForPicture } from './picture-view.ts';
import { hexOf, inkRect, paintScale } from './text-measures.ts';

// The view is put back while the elements still stand in the page, and then they are removed, so
// that the next test starts from an empty body.
afterEach(() => {
  showForPicture('all');
  document.body.innerHTML = '';
});

/**
 * Gives the first element, whatever follows it. HTML without an element would give null in spite
 * of the cast.
 */
function show(html: string): HTMLElement {
  document.body.innerHTML = html;
  return document.body.firstElementChild as HTMLElement;
}

function lift(html: string, maxTexts = 100): LiftedItem[] {
  show(html);
  return extractComposition({ maxTexts }).items;
}

/** A list's items are parted by "/", an equation is "=". */
function wordsOf(item: LiftedItem): string {
  if (item.kind === 'equation') return '=';
  // Runs are joined without a sign between them, so a space that got lost between two runs shows
  // up as a failure.
  return item.paragraphs.map(({ runs }) => runs.map(({ text }) => text).join('')).join('/');
}

// Alpha is dropped unless it is zero. Too large a channel is cut to 255 and fractions are rounded:
// 12.6 becomes 13, which is 0D, and half of 255 becomes 80. A negative channel gives no colour at
// all.
test.each([
  ['rgba(0, 0, 0, 0)', undefined],
  ['transparent', undefined],
  ['', undefined],
  ['rgb(255 128 0 / 0.5)', 'FF8000'],
  ['rgb(300, 0, 12.6)', 'FF000D'],
  ['rgb(-1, 0, 0)', undefined],
  ['color(srgb 1 0.5 0)', 'FF8000'],
  ['oklch(1 0 0)', 'FFFFFF'],
])('the colour %j is %s', (colour, hex) => {
  expect(hexOf(colour)).toBe(hex);
});

// The limit of opacity lies between 0.04 and 0.06. The last two have no box, or none with a
// height, but their paragraph is still painted.
test.each([
  ['opacity: 0.04', false],
  ['opacity: 0.06', true],
  ['text-indent: -9999px', false],
  ['clip-path: inset(50%)', false],
  ['position: absolute; clip: rect(0 0 0 0)', false],
  ['width: 1px; height: 1px; overflow: hidden', false],
  ['display: contents', true],
  ['height: 0', true],
])('an element with %j is seen: %s', (style, isSeen) => {
  expect(visible(show(`<div style="${style}"><p>Words</p></div>`))).toBe(isSeen);
});

test('formulas are read with their source, but for those that another script has set', () => {
  const math = '<math display="block"><mi>x</mi></math>';
  const ours = show(`<div data-lx-equation="block" data-lx-tex="x">${math}</div>`);
  expect(mathOf(ours)).toMatchObject({
    mathml: expect.stringContaining('<mi>x</mi>'),
    tex: 'x',
    display: true,
  });
  // `toEqual` passes over keys that are undefined, so this holds whether `tex` is absent or
  // undefined.
  expect(mathOf(show(math))).toEqual({ mathml: expect.any(String), display: true });
  expect(mathOf(show(`<span class="katex">${math}</span>`).firstElementChild!)).toBeNull();
});

// Some cases come in pairs. Three words side by side are three texts, but once one of them runs on
// to a second line, the paragraph is a single one. A plain list is one item, nested levels
// included; a paragraph between its entries or a picture inside one makes each entry a text of its
// own.
test.each([
  ['<div><h3>Title</h3><p>Text</p>Loose words</div>', ['Title', 'Text', 'Loose words']],
  ['<p><b>One</b> <i>Two</i> <u>Three</u></p>', ['One', 'Two', 'Three']],
  [
    '<p style="width:9em"><b>One</b> <i>that goes on to a second line</i></p>',
    ['One that goes on to a second line'],
  ],
  ['<ul><li>One</li><li>Two<ol><li>Three</li></ol></li></ul>', ['One/Two/Three']],
  ['<ul><li>One</li><p>Two</p><li>Three</li></ul>', ['One', 'Two', 'Three']],
  ['<ul><li>One</li><li><img width="9" height="9">Two</li></ul>', ['One', 'Two']],
  ['<a href="https://a.b"><h3>Title</h3><p>Text</p></a>', ['Title', 'Text']],
  ['<h1>Plain <span style="background:red;background-clip:text">gradient</span></h1><p>Text</p>', ['Text']],
  ['<div style="display:contents"><p>One</p></div><div style="height:0"><p>Two</p></div>', ['One', 'Two']],
  ['<p>Where <math><mi>x</mi></math> is</p><math display="block"><mi>x</mi></math>', ['Where x is', '=']],
  ['<p>  Some   white\n space </p><pre>a\n  b</pre>', ['Some white space', 'a\n  b']],
  ['<p style="text-transform:uppercase">Loud<br>words<br></p>', ['LOUD\nWORDS']],
  ['<p>Seen <span style="display:none">hidden</span><svg><text y="9">drawn</text></svg></p>', ['Seen']],
  ['<div style="width:5em;overflow:hidden;white-space:nowrap;text-overflow:ellipsis">Much too long</div>', []],
  ['<div style="transform:rotateY(180deg)">Back side</div>', []],
])('of %s the texts %j are lifted', (html, texts) => {
  // The order counts, too: it is that of the document.
  expect(lift(html).map(wordsOf)).toEqual(texts);
});

test.each([
  ['<div style="background:#fff"></div>', false],
  ['<img>', false],
  ['<div></div>', true],
  ['<div style="background:#fff;opacity:0.2"></div>', true],
  ['<svg><path d="M0 0H9" stroke="red"></path></svg>', true],
])('words under %s are lifted: %s', (cover, isLifted) => {
  const place = 'position:absolute;left:0;top:1500px;width:200px;height:40px';
  // Puts the place into the style that the cover has, or gives it one: `<img>` becomes `<img
  // style="…;">`, while a background already there follows after the semicolon. Both thus lie on
  // the same spot, with the cover later in the document and so on top.
  const over = cover.replace(
    /^<(\w+)( style=")?/,
    (_, tag, style) => `<${tag} style="${place};${style ? '' : '"'}`,
  );
  const items = lift(`<p style="${place}">Words that are somewhere below</p>${over}`);
  expect(items).toHaveLength(isLifted ? 1 : 0);
});

test('no more is lifted than a file can hold', () => {
  expect(lift('<p>1</p><p>2</p><p>3</p>', 2).map(wordsOf)).toEqual(['1', '2']);
});

test('what is lifted leaves the picture, and nothing else does', () => {
  const items = lift(`<main><h1>Heading with <em>stress</em> and <code>code</code></h1>
    <ul><li>First</li><li>Second<ul><li>Inner</li></ul></li></ul><table><tr><td>Cell</td><td>Other</td></tr></table>
    <p>Text <button>Press</button> more <select><option>Chosen</option></select></p>
    <p style="writing-mode:vertical-rl">Upright</p><div>Loose<p>Block</p><b>Bold</b> end</div>
    <svg width="90" height="20"><text y="15">Drawn</text></svg></main>`);
  // Every text node goes to one side or the other. The words of the lifted nodes must be those of
  // the items, so that none is seen twice or lost.
  const lifted: string[] = [];
  const left: string[] = [];
  const all = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let node = all.nextNode() as Text | null; node; node = all.nextNode() as Text | null)
    (isLifted(node) ? lifted : left).push(node.data);
  // Sorted, because items and text nodes may come in a different order; the slash is what
  // `wordsOf` puts between paragraphs.
  const words = (text: string) =>
    text
      .split(/[\s/]+/)
      .filter(Boolean)
      .sort();
  expect(words(items.map(wordsOf).join(' '))).toEqual(words(lifted.join(' ')));
  // What stays is the choice of a `select`, the text of a drawing and the upright line; the
  // button's word is lifted.
  expect(words(left.join(' '))).toEqual(['Chosen', 'Drawn', 'Upright']);
});

test('a turned text is told as if it stood straight, around the place where it is', () => {
  const turned =
    'position:absolute;left:300px;top:200px;width:200px;height:40px;font:20px/40px Arial;text-align:center';
  const [item] = lift(`<div style="${turned};transform:rotate(90deg) scale(1.5)">Two words</div>`);
  // The box is 200 by 40 from 300 and 200, so its middle is at 400 and 220, and turning or scaling
  // leaves it there. The width still runs along the words, though on the screen they stand
  // upright, and letters of 20 pixels scaled by 1.5 have 30.
  const box = item!.box;
  expect(item!.rotation).toBeCloseTo(90, 1);
  expect(box.x + box.w / 2).toBeCloseTo(400, 0);
  expect(box.y + box.h / 2).toBeCloseTo(220, 0);
  expect(box.w).toBeGreaterThan(box.h);
  expect(item).toMatchObject({ kind: 'text', paragraphs: [{ runs: [{ size: 30 }] }] });
});

test('in its frame, a text breaks its lines as on the page, also when its letters are a little wider', () => {
  const text = 'The quick brown fox jumps over the lazy dog and runs on through the field until it is dark';
  const [item] = lift(`<p style="width:300px;font:16px/24px Arial;text-wrap:balance">${text}</p>`);
  const linesIn = (size: number) => {
    const copy = show(`<p style="width:${item!.box.w}px;font:${size}px/24px Arial">${text}</p>`);
    const range = document.createRange();
    let [lines, top] = ['', 0];
    for (const word of text.matchAll(/\S+/g)) {
      range.setStart(copy.firstChild!, word.index);
      range.setEnd(copy.firstChild!, word.index + 1);
      const at = range.getBoundingClientRect().top;
      lines += `${at > top + 9 && lines ? '|' : ' '}${word[0]}`;
      top = at;
    }
    return lines;
  };
  // An item that isn't a text fails here, as splitting gives at least one part and never 0.
  expect(linesIn(16).split('|')).toHaveLength(item!.kind === 'text' ? item!.lines : 0);
  expect(linesIn(16.1)).toBe(linesIn(16));
});

test('words that are larger than their list have lines of their own height', () => {
  const [list] = lift(
    '<ul style="font-size:10px;line-height:1.2"><li><span style="font-size:30px">Large</span></li><li>Small</li></ul>',
  );
  // The factor applies to the letters' own size: 30 × 1.2 is 36, and 10 × 1.2 is 12.
  expect(list).toMatchObject({ paragraphs: [{ lineHeight: 36 }, { lineHeight: 12 }] });
});

test('lengths are measured as they are painted', () => {
  const scaled = (by: number) =>
    show(`<div style="transform:scale(${by})"><p style="scale:0.5">Words</p></div>`);
  // Scales multiply along the ancestors: 2 × 0.5 is 1, and 3 × 0.5 is 1.5. The 40 that comes of 80
  // × 0.5 is not believed and counts as 1.
  expect(paintScale(scaled(2).firstElementChild!)).toBe(1);
  expect(paintScale(scaled(80).firstElementChild!)).toBe(1);
  expect(paintScale(scaled(3).firstElementChild!)).toBe(1.5);
  // Larger letters start higher up, yet they belong to the line of their neighbours.
  expect(inkRect(show('<p>One<br><big>Two</big> three<br>Four</p>'))?.lines).toBe(3);
  expect(inkRect(show('<p></p>'))).toBeNull();
});

test.each([
  ['<header><b>Logo</b><nav><a>Menu</a></nav></header>', true],
  ['<section><nav>Menu</nav><p>Text</p></section>', false],
  ['<section><nav>Menu</nav><img></section>', false],
  ['<div> <nav></nav> </div>', false],
  ['<div><script>var a</script><footer role="contentinfo">Imprint</footer></div>', true],
])('%s holds nothing but a menu or the like: %s', (html, isChrome) => {
  expect(isSiteChromeOnly(show(html))).toBe(isChrome);
});

test.each(['Ann Lee<br>Main Street 5<br><br>20095 Hamburg', '<pre style="margin:0">a\nb\n\n\nc</pre>'])(
  'an empty line in %j is as high as the others',
  (words) => {
    const [item] = lift(`<div style="font: 20px/30px sans-serif"><p style="margin:0">${words}</p></div>`);
    // An array must match in length, too, so the empty lines may not part the words into several
    // paragraphs.
    expect(item).toMatchObject({ paragraphs: [{ lineHeight: expect.closeTo(30, 0) }] });
  },
);

test('an Arabic line in an English document is read from the right on its slide, too', () => {
  // With `plaintext` the first strong letter decides the direction, while the computed `direction`
  // remains that of the English document.
  const [item] = lift('<p style="unicode-bidi: plaintext">قال أحمد: English ثم ذهب.</p>');
  expect(item).toMatchObject({ paragraphs: [{ rightToLeft: true, align: 'right' }] });
});
