/*
 * Checks in a real browser how page content becomes the text handed to Vyr: entries and their
 * lines, decks, table cells, shortened documents, the words around a caret, the language and the
 * paper colour. Most cases build a small page through one helper, call the reader directly and
 * compare the exact result. The readers look at the live document, so cases share its body and its
 * lang attribute, and both are emptied after each one.
 */
import { afterEach, expect, test } from 'vitest';
import { atLineStart, markedBefore, splitAtCaret } from './caret-text.ts';
import { docAroundCaret } from './context-window.ts';
import { deckText } from './deck-text.ts';
import { entriesOf, joinEntries } from './page-entries.ts';
import { paperFor } from './paper.ts';
import { tableCell } from './table-cell.ts';
import { writtenLang } from './written-language.ts';

// The lang has to be reset along with the body, since writtenLang reads it from the document
// element and one case's language would leak into the next.
afterEach(() => {
  document.body.innerHTML = '';
  document.documentElement.lang = '';
});

/**
 * Replaces the whole body, so elements kept from an earlier call are no longer in the document.
 */
function page(html: string): HTMLElement {
  document.body.innerHTML = `<main>${html}</main>`;
  return document.querySelector('main')!;
}

const lines = (html: string) => entriesOf(page(html)).map(({ line }) => line);

// Each row holds a name, the html and the expected lines. Several leave li, th and td unclosed and
// rely on the parser to close them. The limits show in the numbers: a description of 120 letters
// is cut to 90, and two labels that differ only by an asterisk give one field.
test.each<[string, string, string[]]>([
  [
    'a heading and marks',
    '<h2>The <b>tide</b></h2><p>It <b>comes</b> in.</p>',
    ['## The tide', 'It **comes** in.'],
  ],
  ['numbers that begin at five', '<ol start="5"><li>a<li>b</ol>', ['5. a', '6. b']],
  ['numbers that begin at nought', '<ol start="0"><li>a</ol>', ['0. a']],
  ['lettered items', '<ul><li>Which?<ol type="A"><li>one<li>two</ol></ul>', ['- Which?\n   A) one\n   B) two']],
  [
    'a callout in a quotation',
    '<blockquote><p>said</p><aside><p>mind</p><p> </p></aside></blockquote>',
    ['> said', '> !> mind', ''],
  ],
  [
    'a table with a header',
    '<table data-lx-object data-lx-element="table"><tr><th>Name<th>Age<tr><td>A<td>1<tr><td>B<td>2</table>',
    ['::: table columns: Name, Age; 2 rows'],
  ],
  [
    'a table without one',
    '<table data-lx-object data-lx-element="table"><tr><td>Name<td>Age</table>',
    ['::: table 2 columns, 1 row, beginning Name, Age'],
  ],
  [
    'a placeholder',
    `<figure data-lx-pending="image"><figcaption>${'x'.repeat(120)}</figcaption></figure>`,
    [`::: image ${'x'.repeat(90)}`],
  ],
  [
    'a line to sign',
    '<figure data-lx-object data-lx-element="signature" data-lx-signature><p>x</p></figure>',
    ['::: signature Signature — not signed yet'],
  ],
  [
    'a form',
    '<form data-lx-object data-lx-element="form"><legend>Sign up</legend><label>Name *</label><label>Name</label></form>',
    ['::: form Sign up — Name'],
  ],
])('reads %s', (_name, html, expected) => expect(lines(html)).toEqual(expected));

// The text node is changed directly, with no input event, so the entries must follow the DOM
// itself. At the end there are four: the paragraph, two items and the heading, which counts
// although it is empty.
test('sees at once what was typed and what came', () => {
  const main = page('<p>one</p><ul><li>a<li>b</ul>');
  expect(joinEntries(entriesOf(main))).toBe('one\n\n- a\n- b');
  main.querySelector('p')!.firstChild!.nodeValue = 'two';
  expect(entriesOf(main)[0]!.line).toBe('two');
  main.append(document.createElement('h1'));
  expect(entriesOf(main)).toHaveLength(4);
});

test('a deck is read slide by slide', () => {
  page('<section data-lumivex-slide><h1>Tides</h1></section><section data-lumivex-slide></section>');
  expect(deckText(document)).toEqual({
    text: '[Slide 1 of 2]\n# Tides\n\n[Slide 2 of 2]\n(empty)',
    title: 'Tides',
  });
});

// The overlay row repeats the head between June and July and must appear neither in the count nor
// in the text. The longest cell above in the column is "Height" with 6 letters, and 6 × 1.5 = 9 is
// raised to the least room, 24. The cell itself is empty: the "5" comes from the argument.
test('a cell knows its column and what stands before it, also where a page begins with its row', () => {
  const head = '<tr data-veskarune-overlay="doc-table-head"><th>Month<th>Height';
  const main = page(`<table><tr><th>Month<th>Height<tr><td>June<td>4 m${head}<tr><td>July<td id="c"></table>`);
  expect(tableCell(main.querySelector('#c')!, '5')).toEqual({
    column: 'Height',
    room: 24,
    before: 'Month | Height\nJune | 4 m\nJuly | 5',
  });
});

// The thirty parts make about 15,500 characters, so a limit of 4000 forces most of the text out
// while every heading has to stay.
test('a long page keeps its headings and the text around the caret', () => {
  const section = (n: number) => `# Part ${n}\n${`words of ${n}. `.repeat(40)}`;
  const doc = Array.from({ length: 30 }, (_, n) => section(n)).join('\n');
  const cut = docAroundCaret(doc, '# Part 20', 4000);
  expect(cut.length).toBeLessThanOrEqual(4000);
  for (let n = 0; n < 30; n++) expect(cut).toContain(`# Part ${n}\n`.trimEnd());
  expect(cut).toContain('words of 20.');
  expect(cut).not.toContain('words of 3.');
  // "Part" also occurs in every heading, so by itself it can't tell where the caret is; the
  // paragraph before it, given as the last argument, does.
  const begun = doc.replace('# Part 21', 'All is said.\n\nPart\n\n# Part 21');
  expect(docAroundCaret(begun, 'Part', 4000, 'All is said.')).toContain('words of 20.');
  expect(docAroundCaret('short', '', 4000)).toBe('short');
});

// Seven kana are one short of the eight that decide, so the first row falls back to "en" and the
// second doesn't. The French row has many accented letters, yet none from the Vietnamese set.
test.each([
  ['あいうえおかき', '', 'en'],
  ['あいうえおかきく', '', 'ja'],
  ['潮水每天涨落两次并带走', 'zh-Hant', 'yue'],
  ['潮水每天涨落两次并带走', 'zh', 'zh'],
  ['La forêt où l’âme rêve, le rôle du château, la fête à Nîmes, être tôt', 'fr', 'en'],
])('%s on a page in "%s" is %s', (text, lang, expected) => {
  document.documentElement.lang = lang;
  // Only "en" has a lexicon here, which is why the page marked "fr" ends up as "en" too.
  expect(writtenLang(text, 'en', (one) => one === 'en')).toBe(expected);
});

test('the words around a caret', () => {
  const main = page('<p>One <b>two</b> <br>three</p>');
  const block = main.querySelector('p')!;
  const caret = document.createRange();
  // Offsets count the paragraph's child nodes: "One ", the b, a space, the br and "three". Offset
  // 3 is just before the break and 4 just behind it, where a new line starts.
  caret.setStart(block, 3);
  expect(splitAtCaret(block, caret)).toEqual({ before: 'One two ', after: 'three' });
  expect(markedBefore(block, caret, 'One two ')).toBe('One **two** ');
  expect(atLineStart(block, caret)).toBe(false);
  caret.setStart(block, 4);
  expect(atLineStart(block, caret)).toBe(true);
});

// The inks are also written as color-mix and oklch, whose computed values need not come as rgb();
// a colour that can't be parsed is taken for black and would get white paper.
test.each([
  ['white', '#111113'],
  ['color-mix(in srgb, white 90%, navy)', '#111113'],
  ['oklch(0.95 0.02 90)', '#111113'],
  ['color-mix(in srgb, black 90%, white)', '#fff'],
])('over a picture, %s words are laid on %s', (ink, paper) => {
  const slide = page(`<p style="color: ${ink}">Tides</p>`);
  // The picture lies on the parent, so it is found only by climbing from the words.
  slide.style.backgroundImage = 'linear-gradient(black, gray)';
  const words = slide.querySelector('p')!;
  expect(paperFor(words, getComputedStyle(words).color)).toBe(paper);
});
