/*
 * Feeds small pages and scripts to the mends and compares the text that comes back. The rows for
 * fixPageOffline go through the page checks as well, so a mend shows only if its rule finds
 * something and the result passes the second check. The other functions are called directly. In
 * the first two tables null means that the input must come back unchanged.
 */
import { expect, test, vi } from 'vitest';
import { fixPageOffline } from './fix-page.ts';
import {
  dedupePageStyles,
  editSchemaContract,
  ensureContractAssets,
  ensureSlideMarkers,
} from './page-fix-ups.ts';
import { asyncifyStrayAwaits, strayAwaits } from './stray-awaits.ts';

const script = (code: string) => `<script>${code}</script>`;

test.each([
  ['nothing is wrong', '<p ID=a>x</p>', null],
  ['a comment never ends', '<p>a</p><!-- b -- c <p>', '<p>a</p><!-- b – c <p>-->'],
  ['a comment only looks open', '<!-- a <!-- b --><style>p{--x:1}</style>', null],
  [
    'ids come again, and nobody looks for them',
    `<p id="a">1</p><b\n id='a'>2</b><i id="A">3</i>${script('x.id = "a"')}`,
    `<p id="a">1</p><b\n id='a-2'>2</b><i id="A-3">3</i>${script('x.id = "a"')}`,
  ],
  ['a script looks for a doubled id', `<p id="a">1</p><p id="a">2</p>${script('go("#a .b")')}`, null],
  [
    'a sketch calls what only a canvas has',
    script('new p5((s) => { s.draw = () => s.fillText("a", 1, 1) }); ctx.fillText("b")'),
    script('new p5((s) => { s.draw = () => s.drawingContext.fillText("a", 1, 1) }); ctx.fillText("b")'),
  ],
])('%s', (_, html, mended) => {
  expect(fixPageOffline(html, '/a.html')).toBe(mended ?? html);
});

// The unchanged rows are an await outside a function, one in a getter, which can't be async in
// JavaScript, and one in a function that is async already.
test.each([
  [
    'function f() { await a(); list.map((x) => { await b(x) }) }',
    'async function f() { await a(); list.map(async (x) => { await b(x) }) }',
  ],
  [
    'const o = { go() { await a() } }; class C { static go() { await b } }',
    'const o = { async go() { await a() } }; class C { static async go() { await b } }',
  ],
  ['await a()', null],
  ['const o = { get x() { return await a() } }', null],
  ['async function f() { await a() }', null],
])('stray awaits: %s', (code, repaired) => {
  expect(asyncifyStrayAwaits(script(code))).toBe(script(repaired ?? code));
});

test('the places of stray awaits are those in the script', () => {
  // The masked text must be as long as the code, or a place found in one would not fit the other.
  const code = 'f(() => { await a; await b; await c })';
  const scan = strayAwaits(code, false)!;
  expect(scan.at).toHaveLength(3);
  expect(scan.masked).toHaveLength(code.length);
});

test('a written page gets what it lacks, once', () => {
  // The first and last styles differ in white space alone and still count as the same. The later
  // one stays, so its place in the cascade is kept.
  const warn = vi.fn();
  const styles = '<style>p { a }</style>1<style>b</style>2<style>p\n{ a }</style>';
  expect(dedupePageStyles(styles, warn)).toBe('1<style>b</style>2<style>p\n{ a }</style>');
  expect(warn).toHaveBeenCalledOnce();
  const deck =
    '<html><head></head><main data-lx-visual="presentation@v1"><section data-lumivex-canvas>a</section></main>';
  expect(ensureSlideMarkers(deck)).toContain('<section data-lumivex-slide data-lumivex-canvas>');
  const drawn = ensureContractAssets(deck);
  expect(drawn).toMatch(
    /<link [^>]*presentation-widget.css">\n<script [^>]*widget.js" defer><\/script>\n<\/head>/,
  );
  // A second run must find the assets present and add nothing.
  expect(ensureContractAssets(drawn)).toBe(drawn);
});

// What the page shows outranks the plan: a data-lx-model field gives the generic contract although
// the plan names its own. With both contracts named in the page, the assessment wins.
test.each([
  ['x assessmentEntry@v1 genericResponseEntry@v1', {}, 'assessmentEntry@v1'],
  ['<input data-lx-model="a">', { data_handling_schema: 'own@v1' }, 'genericResponseEntry@v1'],
  ['', { data_handling_schema: 'own@v1' }, 'own@v1'],
  ['', { data_handling_schema: 'none' }, null],
])('the contract under which an edited page saves: %s', (page, plan, contract) => {
  expect(editSchemaContract(page, plan)).toBe(contract);
});
