/*
 * Checks how a partial AI reply becomes a preview: which section each piece of text lands in, what
 * page is built from the sections, and which folder its addresses are read against. The section
 * tests write replies in a shorthand that `reply` expands into marker lines; the raw cases pass
 * their text on unchanged.
 */
import { expect, test } from 'vitest';
import { blockStreamParts } from './reply-sections.ts';
import { extractPartialHtml, previewBaseHref } from './stream-preview.ts';

/** "BODY: <p>" is the marker line of a section and its text; "|" ends a line. */
const reply = (text: string) =>
  text
    .replace(/(?:^|\|)([A-Za-z ]+): /g, '\n=== $1 ===\n')
    .replaceAll('|', '\n')
    .trimStart();

test.each([
  ['prose before the first marker', 'Sure.|BODY: <p>1</p>', '', '', '<p>1</p>'],
  ['names in lower case', 'css: p{}|body: <p>1', '', 'p{}', '<p>1'],
  ['fences, the last one still open', 'CSS: ```css|p{}|```|BODY: ```html|<p>1', '', 'p{}', '<p>1'],
  ['a page that is started over', 'HEAD: <a>|CSS: a{}|BODY: <p>1</p>tw|HEAD: <b>', '<b>', 'a{}', '<p>1</p>'],
  ['the new body takes over', 'BODY: <p>1</p>|BODY: <p>2', '', '', '<p>2'],
  ['styles of one draft', 'SHARED CSS: s{}|CSS: c{}|PAGE CSS: p{}|BODY: b', '', 's{}\np{}', 'b'],
  ['newer styles win', 'PAGE CSS: p{}|BODY: b|BODY: b|CSS: c{}', '', 'c{}', 'b'],
  ['an empty body gives way to HTML', 'BODY: |HTML: <p>', '', '', '<p>'],
  ['a section that is not shown', 'BODY: <p>1</p>|PAGE JS: go()', '', '', '<p>1</p>'],
])('sections: %s', (_, text, head, css, body) => {
  expect(blockStreamParts(reply(text))).toEqual({ head, css, body });
});

test('two marks or an unknown name are no sections', () => {
  expect(blockStreamParts('== BODY ==\n<p>')).toBeNull();
  expect(blockStreamParts('=== NOTES ===\n<p>')).toBeNull();
});

// An unclosed title would make the HTML parser read the body markup after it as title text, so the
// expected head ends before it. The body opens with a plain `<p>`, which is why doctype, head and
// `<body>` are put around it.
test('a head that is still being written hides nothing of the body', () => {
  const page = extractPartialHtml(reply('BODY: <p>1</p>|HEAD: <meta name="a"><title>New pa'));
  expect(page).toBe('<!doctype html><head><meta name="a"></head><body><p>1</p>');
});

test.each([
  ['', ''],
  ['I will write a page.', ''],
  ['Wait: <p>one page', '<p>one page'],
  ['```html\n<h1>B</h1>\n```', '<h1>B</h1>'],
])('a raw reply %j', (text, page) => {
  expect(extractPartialHtml(text).trim()).toBe(page);
});

// For "a.html" there is no slash, so the -1 from `lastIndexOf` is raised to 0 and the folder is
// empty.
test.each([
  ['/team/My folder/a.html', 'http://x/api/v1/preview/team/My%20folder/'],
  ['a.html', 'http://x/api/v1/preview/'],
  ['', null],
])('the folder of %j', (path, address) => {
  expect(previewBaseHref(path, 'http://x')).toBe(address);
});
