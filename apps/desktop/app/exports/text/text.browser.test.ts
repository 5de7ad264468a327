/*
 * Runs small pieces of markup through the exports and checks what comes out. Markdown, plain text
 * and web pages are mostly compared as strings, while pages with forms are loaded into a frame and
 * clicked, for which a real browser is needed. The tests that write files into a page put a table
 * of answers in place of `fetch` first. Frames, styles and stubs are taken away again through
 * `onTestFinished`, which also runs when an expectation fails.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { scriptFromPage } from '#shared/motion/explainer/dom/script-from-page.ts';
import { explainerPage } from '#shared/motion/explainer/page-markup.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { PREVIEW_RELAY_ATTR } from '#shared/page/editor-marks.ts';
import { titledAsNamed } from '../render-export.ts';
import { captureElementHtml } from './element-capture.ts';
import { inlinePageFiles } from './inline-page-files.ts';
import { docToMarkdown } from './markdown.ts';
import { docToPlainText } from './plain-text.ts';
import { countSendingForms } from './unsent-forms.ts';
import { docToWebPage } from './web-page.ts';

/**
 * Shows which source was read: x^{2} can only come from the TeX attribute of the helper below, x^2
 * from these elements, and x2 from their bare letters.
 */
const MATH = '<math><msup><mi>x</mi><mn>2</mn></msup></math>';
const equation = (kind: string) => `<span data-lx-equation="${kind}" data-lx-tex="x^{2}">${MATH}</span>`;

// Each row holds the page, its Markdown and its plain text, the last two without the closing line
// break. Many tags are left open, and the parser closes them. Of lists in a row, the second takes
// ")" so that it doesn't go on with the first. The third has ")" above it and takes "." again, as
// empty paragraphs and page breaks don't part lists.
test.each([
  ['<p><b>Hello </b>world<b> </b>', '**Hello** world', 'Hello world'],
  ['<p><b>a <i>b</i> <strong>c</strong></b>', '**a *b* c**', 'a b c'],
  ['<p><b>a</b><strong>b</strong> <i>c</i><i>d</i>', '**ab** *cd*', 'ab cd'],
  ['<p>2 * 3 * 4 and _a_ [x](y)', '2 * 3 * 4 and _a_ [x](y)', '2 * 3 * 4 and _a_ [x](y)'],
  ['<p><a href="https://a.b/c">d </a>e <a href="#f">f</a>', '[d](https://a.b/c) e f', 'd (https://a.b/c) e f'],
  ['<p><a href=" https://a.b/c d">e</a>', '[e](https://a.b/c%20d)', 'e (https://a.b/c%20d)'],
  ['<p><img src="a.png" alt="A (b)"><img alt="c">', '![A (b)](a.png)', 'A (b)'],
  ['<p>a<br>b<sup>c</sup><sub>d</sub><s>e</s>', 'a  \nb^c^~d~~~e~~', 'a  \nb^c^~d~e'],
  [
    '<p>a <del data-lx-suggestion="1">b</del><ins data-lx-suggestion="1">c</ins></p><p><ins data-lx-suggestion="2">d</ins></p><p>e <ins>f</ins></p>',
    'a ~~b~~c\n\nd\n\ne f',
    'a b\n\ne f',
  ],
  [`<p>${equation('inline')}`, '$x^{2}$', 'x^2'],
  [`<p>${MATH}`, 'x2', 'x2'],
  ['<h3>a</h3><hr><blockquote><p>b<p># c</blockquote>', '### a\n\n---\n\n> b\n> \n> # c', 'a\n\nb\n\n# c'],
  [
    '<pre><code class="language-js"># a\n\n\n\n```\n| b |</code></pre>',
    '````js\n# a\n\n\n\n```\n| b |\n````',
    '# a\n\n\n\n```\n| b |',
  ],
  [
    '<table><tr><th>a<th>b|c<tr><td>d<br>e<td><ul><li>f<li>g</ul></table>',
    '| a | b\\|c |\n| --- | --- |\n| d e | • f • g |',
    'a\tb|c\nd e\t• f • g',
  ],
  [
    '<ol start="9"><li>a<ul data-lx-list="check"><li data-lx-checked>b<li>c</ul><li>d</ol>',
    '9. a\n   - [x] b\n   - [ ] c\n10. d',
    '9. a\n   - [x] b\n   - [ ] c\n10. d',
  ],
  [
    '<ol><li>a</ol><p><br></p><ol><li>b<ol start="3"><li>c</ol></ol><hr data-lx-break="page"><ol><li>d</ol>',
    '1. a\n\n1) b\n\n   3. c\n\n1. d',
    '1. a\n\n1) b\n\n   3. c\n\n1. d',
  ],
  ['<ruby>漢字<rt>かんじ</rt></ruby>', '漢字(かんじ)', '漢字(かんじ)'],
])('%j as Markdown and as text', (html, markdown, text) => {
  // The code with three backticks in it gets a fence of four, max(3, 3 + 1), or its own line would
  // close the block. Below "9. " the inner list is indented by three, the width of that mark.
  expect(docToMarkdown(html)).toBe(`${markdown}\n`);
  // The page's own signs outlast the removal of marks because they are swapped for codes
  // meanwhile: the star of "2 * 3" is U+FDD2 until the end. Suggested insertions are left out
  // here, but an `ins` without a suggestion stays.
  expect(docToPlainText(html)).toBe(`${text}\n`);
});

test('tabs begin with their names, and running heads with page numbers are left out', () => {
  const tab = (title: string, words: string) =>
    `<section data-lx-doc-tab data-lx-doc-tab-title="${title}">${words}</section>`;
  const footer = '<footer data-lx-doc-footer>Page <span data-lx-field="page">1</span></footer>';
  // A single tab gets no heading, though it has a title.
  expect(docToMarkdown(tab('Intro', '<p>a'))).toBe('a\n');
  // The footer goes as a whole, the word "Page" included. The second tab has an empty title, so no
  // heading is written for it.
  expect(docToMarkdown(tab('Intro', `<p>a</p>${footer}`) + tab('', 'b'))).toBe('# Intro\n\na\n\nb\n');
});

test('a web page keeps its scripts, without the marks of the editor', () => {
  const page = docToWebPage(
    `<p data-lumivex-ele-id="a" contenteditable="true">a</p><i data-veskarune-overlay></i><script>b</script>${equation('inline')}`,
  );
  // The style for equations is there only when the page holds one, as the last line of this test
  // shows.
  expect(page).toMatch(/^<!doctype html>\n<html><head><style data-lx-math-css="">/);
  expect(page).toContain('<p>a</p><script>b</script>');
  expect(docToWebPage('<p>a')).not.toContain('data-lx-math-css');
});

test('a web page keeps what its scripts show later; what a document hides is no part of it', () => {
  // `hidden=""` is spelled the way a browser writes the attribute out, so that the whole string
  // can be found again in the page.
  const quiz = '<p hidden="">Paris</p><button>Answer</button><script>b</script>';
  expect(docToWebPage(quiz)).toContain(quiz);
  expect(docToWebPage(`<article data-lx-doc>${quiz}</article>`)).not.toContain('Paris');
  // Rows that somebody has filtered out come by no script.
  const sheet = '<table data-lx-grid><tr><td>Ada<tr hidden><td>Grace</table>';
  // The script that kept the hidden answer above doesn't keep a hidden row of a grid.
  expect(docToWebPage(`${sheet}<script>b</script>`)).not.toContain('Grace');
});

/** On the scripts that the program adds to a page. */
const earlyMark = `<script ${PREVIEW_RELAY_ATTR}></script>`;

test.each([
  ['<form data-lx-form="a"><input name="n"><button>Send</button></form><script>1</script>', true],
  ['<form><input name="n"><button>Send</button></form>', true],
  ['<input data-lx-model="a.n"><button type="button" data-lx-save="a">Send</button>', true],
  ['<form action="https://a.test/in"><input name="n"><button>Send</button></form>', false],
  // A calculator.
  ['<form onsubmit="return false"><input name="n"><button>Send</button></form><script>1</script>', false],
])('whoever sends the form %s from a file hears that nobody gets it', async (form, isTold) => {
  const file = docToWebPage(form);
  expect(countSendingForms(form)).toBe(Number(isTold));
  expect(countSendingForms(file)).toBe(Number(isTold));
  // Exporting the file once more must not add a second note. One note splits the text into two
  // pieces, none leaves it in one.
  expect(docToWebPage(file).split('<script data-lx-unsent-note').length).toBe(isTold ? 2 : 1);
  const frame = document.createElement('iframe');
  onTestFinished(() => frame.remove());
  frame.srcdoc = file;
  document.body.append(frame);
  // The content of `srcdoc` loads later, and only then have its scripts run and can the button be
  // clicked.
  await new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  const page = frame.contentDocument!;
  // The rows without a note end here, before a click could send their form.
  if (!isTold) return expect(page.querySelector('script[data-lx-unsent-note]')).toBeNull();
  page.querySelector('input')!.value = 'Ada';
  page.querySelector('button')!.click();
  // The second click must not add a second message: the list below has exactly one.
  page.querySelector('button')!.click();
  expect([...page.querySelectorAll('p[role=alert]')].map((note) => note.textContent)).toEqual([
    expect.stringContaining('Nothing was sent'),
  ]);
  expect(page.querySelector('input')!.value).toBe('Ada');
});

test.each([
  ['<form data-lx-form="a">', '', true],
  ['<form method="post" data-lx-form="a">', '', false],
  ['<form data-lx-form="a">', earlyMark, false],
])('on a site, %s%s says that nothing is sent: %s', (form, served, isTold) => {
  const frame = document.createElement('iframe');
  onTestFinished(() => frame.remove());
  document.body.append(frame);
  const page = frame.contentDocument!;
  // It has the address of this page then.
  page.open();
  // What the program adds goes to the very start of the head, so it stands before the scripts of
  // the exported page.
  page.write(docToWebPage(`${form}<button>Send</button></form>`).replace('<head>', `<head>${served}`));
  page.close();
  // Makes sure that the frame counts as a site. With `srcdoc` the protocol would be "about:", and
  // the rows would prove nothing about served pages.
  expect(page.location.protocol).toBe('http:');
  // Keeps forms that get no note from really being sent, which would load another page into the
  // frame.
  page.addEventListener('submit', (event) => event.preventDefault());
  page.querySelector('button')!.click();
  expect(page.querySelector('p[role=alert]') !== null).toBe(isTold);
});

test('a part of the screen takes its styles along', async () => {
  const style = document.head.appendChild(document.createElement('style'));
  onTestFinished(() => style.remove());
  style.textContent = '.captured { color: teal }';
  const el = document.createElement('p');
  const page = await captureElementHtml(el, { title: 'A & B' });
  // The rule is taken along although the element has no such class and was never put into the
  // document.
  for (const part of ['<title>A &amp; B</title>', '.captured { color: teal }', '<body><p></p></body>'])
    expect(page).toContain(part);
});

test('the files of a page are written into it, and those of others keep their address', async () => {
  const base = '/api/v1/preview/ada/Report/';
  // `letter.html` lies in a folder that may be read but has the wrong type, and the profile lies
  // outside the folders that may be read. Both scripts must keep their address.
  const files: Record<string, string> = {
    [`${base}look/page.css`]: '@import "more.css" print; p { background: url(../a.png) }',
    [`${base}look/more.css`]: '@font-face { font-family: Unused; src: url(unused.woff2) } b { color: red }',
    [`${base}a.png`]: 'A',
    [`${base}b.js`]: 'B',
    [`${base}c.vtt`]: 'C',
    [`${base}letter.html`]: 'Private',
    '/api/v1/account/profile': 'Private',
  };
  // Looked up by what follows the first dot of the path. Anything else is served as text/html,
  // which isn't written into pages.
  const types = { css: 'text/css', png: 'image/png', js: 'text/javascript', vtt: 'text/vtt' } as Record<
    string,
    string
  >;
  // The address is parsed without a base, so a relative one would throw here.
  vi.stubGlobal('fetch', async (address: string) => {
    const { pathname } = new URL(address);
    const headers = { 'Content-Type': types[pathname.split('.')[1]!] ?? 'text/html' };
    return new Response(files[pathname] ?? '', { status: files[pathname] ? 200 : 404, headers });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { html, lostPictures } = await inlinePageFiles(
    '<head><link rel="stylesheet" href="look/page.css"></head><img src="a.png" srcset="a.png 2x"><img src="gone.png"><img src="https://a.invalid/b.png"><script src="b.js"></script><script src="letter.html"></script><script src="/api/v1/account/profile"></script><video><track src="c.vtt"></video>',
    'ada/Report/index.html',
  );
  const page = new DOMParser().parseFromString(html, 'text/html');
  const css = page.querySelector('style')!.textContent.replace(/\s+/g, ' ');
  // `../a.png` is resolved from the sheet in `look/`, not from the page. The typeface that no
  // letter is set in is gone. "A" is one byte, QQ== in base64.
  expect(css).toBe('@media print { b { color: red }} p { background: url("data:image/png;base64,QQ==") }');
  const sources = [...page.querySelectorAll('[src]')].map((el) => el.getAttribute('src'));
  expect(sources).toEqual([
    ...[
      'data:image/png;base64,QQ==',
      'gone.png',
      'https://a.invalid/b.png',
      'data:text/javascript;base64,Qg==',
    ],
    ...['letter.html', '/api/v1/account/profile', 'data:text/vtt;base64,Qw=='],
  ]);
  // Only `gone.png` counts as lost: the picture on the other host was never the workspace's, and
  // the refused scripts are no pictures. A `srcset` left in place could win over the new `src`.
  expect([lostPictures, html.includes('srcset')]).toEqual([1, false]);
});

test('an exported explainer speaks and has its films, and a film that is too large is named', async () => {
  // A Response can be read only once, so this holds only as long as each file is asked for once.
  const files: Record<string, Response> = {
    'one.mp3': new Response('1', { headers: { 'Content-Type': 'audio/mpeg' } }),
    'two.mp4': new Response('2', { headers: { 'Content-Type': 'video/mp4' } }),
    'long.mp4': new Response(new Uint8Array(26 * 1024 * 1024), { headers: { 'Content-Type': 'video/mp4' } }),
  };
  vi.stubGlobal('fetch', async (address: string) => {
    const { pathname } = new URL(address);
    return files[pathname.replace('/api/v1/preview/ada/Tides/media/', '')] ?? new Response('', { status: 404 });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const script: ExplainerScript = {
    v: 1,
    title: 'Tides',
    lang: 'en',
    theme: 'sky',
    scenes: [
      { id: 'a', narration: 'Two tides a day.', audio: 'media/one.mp3', audioDur: 2 },
      { id: 'b', film: { src: 'media/two.mp4', dur: 3 } },
      { id: 'c', film: { src: 'media/long.mp4', dur: 900 } },
    ],
  };
  const { html, lostMedia } = await inlinePageFiles(
    docToWebPage(explainerPage(script)),
    'ada/Tides/index.html',
  );
  const page = new DOMParser().parseFromString(html, 'text/html');
  // Reading the script back shows that it still parses with the data written into it, since these
  // addresses stand in its text and not in attributes.
  const { scenes } = scriptFromPage(page.querySelector('[data-lxm-root]')!);
  expect([scenes[0]?.audio, scenes[1]?.film?.src, scenes[2]?.film?.src]).toEqual([
    'data:audio/mpeg;base64,MQ==',
    'data:video/mp4;base64,Mg==',
    'media/long.mp4',
  ]);
  // The long film keeps its address and is counted, so that the person can be told.
  expect(lostMedia).toBe(1);
});

// Only titles that the program gave itself make way for the name, with or without a number. The
// name is escaped on its way into the markup.
test.each([
  ['<title>Untitled document</title>', '<title>Tides &amp; boats</title>'],
  ['<title>Untitled presentation 2</title>', '<title>Tides &amp; boats</title>'],
  ['<title>Harbour hours</title>', '<title>Harbour hours</title>'],
])('%s becomes %s in the file of a page with a name', (html, titled) => {
  expect(titledAsNamed(html, 'Tides & boats')).toBe(titled);
});
