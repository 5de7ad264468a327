import { expect, test } from 'vitest';
import { parseFileBundle } from './file-bundle.ts';
import { blockStreamParts } from './reply-sections.ts';
import {
  BODY_SLOT,
  composeStreamPreview,
  derivePreview,
  extractPartialHtml,
  extractStreamPreview,
  previewBaseHref,
} from './stream-preview.ts';
import { chooseLane } from './writing-lane.ts';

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

test('a head that is still being written hides nothing of the body', () => {
  const page = extractPartialHtml(reply('BODY: <p>1</p>|HEAD: <meta name="a"><title>New pa'));
  expect(page).toBe('<!doctype html><head><meta name="a"></head><body><p>1</p>');
});

test('files', () => {
  const text =
    'Hi\n=== FILE: a.html ===\n<p>a\n===FILE:a.html===\n<p>b\n=== FILE: c.html ===\n```html\n<p>c\n=== FI';
  expect(parseFileBundle(text)?.completed).toEqual(['a.html', 'a.html']);
  expect(derivePreview(text, 'folder')).toEqual({
    previewSrcdoc: '<p>c',
    completedFiles: ['a.html', 'a.html'],
    currentFileName: 'c.html',
  });
  expect(derivePreview('Wait: <p>one page', 'folder')).toEqual({
    previewSrcdoc: '<p>one page',
    completedFiles: [],
    currentFileName: null,
  });
});

test.each([
  ['', ''],
  ['I will write a page.', ''],
  ['=== FILE: a.css ===\np{}\n=== FILE: b.html ===\n```html\n<h1>B</h1>\n```', '<h1>B</h1>'],
  ['<body><h1>A</h1><script>while (tr', '<body><h1>A</h1>'],
])('a raw reply %j', (text, page) => {
  expect(extractStreamPreview(text).trim()).toBe(page);
});

test('a page shell takes head, styles and body as they are written', () => {
  const shell = `<html><head><title>T</title></head><body><main>${BODY_SLOT}</main></body></html>`;
  expect(composeStreamPreview(shell, reply('HEAD: <meta>|CSS: p{}|BODY: $& $1'))).toBe(
    '<html><head><title>T</title><meta><style data-lx-page>p{}</style></head><body><main>$& $1</main></body></html>',
  );
  expect(composeStreamPreview(shell, reply('CSS: p{}'))).toBe('');
  expect(composeStreamPreview(shell, '<p>')).toBeNull();
  expect(composeStreamPreview('<html>', reply('BODY: b'))).toBeNull();
});

test.each([
  ['/team/My folder/a.html', 'http://x/api/v1/preview/team/My%20folder/'],
  ['a.html', 'http://x/api/v1/preview/'],
  ['', null],
])('the folder of %j', (path, address) => {
  expect(previewBaseHref(path, 'http://x')).toBe(address);
});

test.each([
  ['the page on screen still grows', 'a', { a: 95, b: 99 }, 'a'],
  ['it has gone quiet', 'a', { a: 50, b: 99 }, 'b'],
  ['all are quiet', 'a', { a: 50, b: 60 }, 'a'],
  ['all are quiet and none is shown', null, { a: 50, b: 60 }, 'b'],
  ['two grow alike', null, { a: 99, b: 99 }, 'a'],
  ['none has begun', 'a', {}, 'a'],
])('which page to watch when %s', (_, current, lastAt, page) => {
  expect(chooseLane({ current, lastAt: new Map(Object.entries(lastAt)), now: 100, quietMs: 10 })).toBe(page);
});
