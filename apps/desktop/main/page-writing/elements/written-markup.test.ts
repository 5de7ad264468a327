/*
 * Checks the way of model-written markup from a raw reply to a finished element. The element is
 * cut out of the reply, its broken scripts are replaced, and it is closed under a class of its own
 * to which its styles are confined; the marks and the size rules for its root are checked after
 * that. The results are compared as exact strings, so a changed space or a different order of
 * attributes fails a test. No state passes from one test to the next.
 */
import { expect, it, test } from 'vitest';
import { ownCodeHidden } from './own-styles.ts';
import { dropEditability, markDocObject, markStage, pageSizesRoot } from './root-marks.ts';
import { closedInItself, extractElement, scriptsOf, spliceFixes } from './written-markup.ts';

it.each([
  ['```html\n<p>a</p>\n```', '<p>a</p>'],
  ['Here it is: <p>a</p> Enjoy!', '<p>a</p>'],
  ['<!doctype html><html><head><title>x</title></head><body class="a"><p>a</p></body></html>', '<p>a</p>'],
  ['It draws on a `<canvas>`:\n```html\n<p>a</p>\n```\nThe `<p>` is the label.', '<p>a</p>'],
  [
    '<html><head><style>p { top: 0 }</style><title>x</title></head><body><p>a</p></body></html>',
    '<style>p { top: 0 }</style><p>a</p>',
  ],
  ['<pre>\n```js\n1\n```\n</pre>', '<pre>\n```js\n1\n```\n</pre>'],
  ['I use a <canvas>:\n```html\n<p>a</p>\n```', '<p>a</p>'],
  ['Styles:\n```css\np { top: 0 }\n```\nMarkup:\n```html\n<p>a</p>\n```', '<p>a</p>'],
  ['<p>a</p>\n\nThe <p> is the label.', '<p>a</p>'],
  ['<html><head><script>go()</script></head><body><p>a</p></body></html>', '<script>go()</script><p>a</p>'],
  ['I can’t do that.', undefined],
  ['3 < 4 and 5 > 4', undefined],
  [undefined, undefined],
])('out of the reply %j comes %j', (reply, element) => {
  expect(extractElement(reply)).toBe(element);
});

test('broken scripts are mended in their places, and only by scripts that parse', () => {
  const markup =
    '<script>let a = ;</script><b>x</b><script type="module">if (</script><script>let c = 1</script>';
  expect(scriptsOf(markup).map(({ error }) => Boolean(error))).toEqual([true, true, false]);
  // One script is offered for two broken ones, so the second stays as it was. The "$&" has to
  // arrive literally, and the expected value uses a replacer function because a plain string would
  // expand it.
  expect(spliceFixes(markup, 'Sure: <script>let a = "$&"</script>')).toBe(
    markup.replace('= ;', () => '= "$&"'),
  );
  // Fixes pair with broken scripts by position. The first fix doesn't parse and uses up its turn,
  // and the second lands in the module script, whose own opening tag is kept.
  expect(spliceFixes(markup, '<script>let a = )</script><script>if (1) {}</script>')).toBe(
    markup.replace('if (', 'if (1) {}'),
  );
});

// A lone holder such as a div becomes the root itself, while several elements get a section around
// them. An lx-el- class that is already there stays instead of the new one. Nothing comes back
// when a raw-text element has no end tag, when styles don't parse, or when only code is left.
it.each([
  ['what was never closed', '<section><div><p>a', '<section class="lx-el-9"><div><p>a</p></div></section>'],
  ['what closes too much', '<div class="lx-el-x">a</div></div></section>', '<div class="lx-el-x">a</div>'],
  [
    'styles and scripts beside it',
    '<style>p{}</style><div>a</div><script>1</script>',
    '<div class="lx-el-9"><style>.lx-el-9 p{}</style>a<script>1</script></div>',
  ],
  ['several elements', '<p>a</p><p>b</p>', '<section class="lx-el-9"><p>a</p><p>b</p></section>'],
  [
    'what speaks for the page',
    '<div><base href="/x"><meta http-equiv="refresh"><link rel="stylesheet" href="x">a</div>',
    '<div class="lx-el-9">a</div>',
  ],
  [
    'a script that only runs as a module',
    '<div>a<script>await go()</script></div>',
    '<div class="lx-el-9">a<script type="module">await go()</script></div>',
  ],
  [
    'the name of a drawing',
    '<figure><svg><title>A</title></svg></figure>',
    '<figure class="lx-el-9"><svg><title>A</title></svg></figure>',
  ],
  ['an element that has no end', '<div>a<plaintext>b</div>', undefined],
  ['a script that never ends', '<div>a<script>let a</div>', undefined],
  ['a style that never ends', '<div><style>p{}</div>', undefined],
  ['styles that don’t parse', '<div><style>p { color: red</style>a</div>', undefined],
  ['nothing but code', '<style>p{}</style>', undefined],
])('written markup is closed in itself: %s', (_, markup, closed) => {
  expect(closedInItself(markup, '9')).toBe(closed);
});

it.each([
  ['p, .a > b', '.lx-el-9 p, .lx-el-9 .a > b'],
  ['body', '.lx-el-9'],
  ['html body.dark .card', '.lx-el-9.dark .card'],
  [':root > .x', '.lx-el-9 > .x'],
  ['.lx-el-9 p', '.lx-el-9 p'],
  ['.lx-el-9:hover', '.lx-el-9:hover'],
  // The root has this class itself.
  ['.game .x', '.lx-el-9 .game .x,.lx-el-9.game .x'],
  ['section', '.lx-el-9 section,section.lx-el-9'],
  ['*', '.lx-el-9 *,*.lx-el-9'],
  [':is(a, b) c', '.lx-el-9 :is(a, b) c, .lx-el-9:is(a, b) c'],
])('the selector %s becomes %s', (selector, confined) => {
  const css = `@media print{${selector}{color:red}}@keyframes a{from{top:0}}`;
  expect(
    closedInItself(`<section class="lx-el-9 game"><style>@import "x";${css}</style>a</section>`, '9'),
  ).toContain(`<style>${css.replace(selector, () => confined)}</style>`);
});

test('a finished element says what it is', () => {
  const markup = '<style>a{}</style><TABLE class="x">';
  expect(markDocObject(markup, 'table')).toBe(
    '<style>a{}</style><TABLE data-lx-object data-lx-element="table" class="x">',
  );
  // A mark that is already there isn't written twice; only the missing one is added.
  expect(markDocObject('<p data-lx-object>', 'form')).toBe('<p data-lx-element="form" data-lx-object>');
  expect(markStage('<p data-lx-element="a">', 'x y')).toBe('<p data-lx-stage data-lx-element="a">');
  expect(markStage('words', 'game')).toBe('words');
  // Only attributes inside a tag are dropped, quoted or not. The same words in the text stay.
  expect(
    dropEditability('<p contenteditable="true" data-lumivex-ele-id=a id="b">data-lumivex-ele-id="c"</p>'),
  ).toBe('<p id="b">data-lumivex-ele-id="c"</p>');
  expect(ownCodeHidden('<p><style>a{}</style><script src="a"></script></p>')).toBe(
    '<p><style style="display:none">a{}</style><script style="display:none" src="a"></script></p>',
  );
});

test('an element isn’t as large as a window', () => {
  // The second rule is for a paragraph within the element, and its 100vh must survive in every
  // case.
  const css = (body: string) => `<style>.lx-el-a{${body}}.lx-el-a p{height:100vh}</style>`;
  const element = (body: string) => `<div id="a" class="b lx-el-a">${css(body)}</div>`;
  // The semicolons inside the quoted address and the comment are traps for splitting the
  // declarations at each semicolon.
  const own =
    'background:url("data:image/svg+xml;utf8,a;b") /* a;b */; min-height: 100vh;height:100%; color:red';
  const kept = 'background:url("data:image/svg+xml;utf8,a;b"); ';
  expect(pageSizesRoot(element(own), 'doc')).toBe(element(`${kept}color:red;`));
  // On a slide height:100% stays, though min-height: 100vh goes there as well.
  expect(pageSizesRoot(element(own), 'deck')).toBe(element(`${kept}height:100%; color:red;`));
  expect(pageSizesRoot(element('position:fixed'), 'page')).toBe(element(''));
  // Without a class of the lx-el- kind on the element, nothing is touched.
  const other = `<div class="b">${css(own)}</div>`;
  expect(pageSizesRoot(other, 'doc')).toBe(other);
});
