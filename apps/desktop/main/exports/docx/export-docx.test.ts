/*
 * Exports one dense page through the running export service and examines the Word file from two
 * sides. First the file is converted back to a page, which shows whether words, paper, links,
 * formulas and borders survive the round trip. Then single parts are unzipped, for what only the
 * raw markup shows, such as styles, header pictures, fields and embedded fonts. The service is
 * started once and ended after the test.
 */
import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { convertDocxToDoc } from '#shared/documents/docx/docx-to-page.ts';
import { LEFT_OUT_HEADER } from '#shared/exports/export-route.ts';
import { edgeColours } from '../pptx/png-alpha.ts';
import { startExports, type TestExports } from '../test-exports.ts';

let exports: TestExports;
beforeAll(async () => void (exports = await startExports()));
afterAll(() => exports.end());

/**
 * Each stands exactly once in REPORT, in places where text could get lost or doubled: a link,
 * nested lists, a cell over two rows, flex columns, a footnote. A word added here must not occur a
 * second time in the page.
 */
const WORDS = [
  ...['Harbour', 'opens', 'April', 'quay', 'lanterns', 'first', 'nested', 'second', 'baker', 'potter', 'north'],
  ...['south', 'counted', 'ferry', 'annex', 'wide'],
];

/** One red dot. */
const LOGO = 'data:image/gif;base64,R0lGODlhAQABAIAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==';

/**
 * The doubled backslashes leave single ones in the page, so the formula arrives there between its
 * usual delimiters.
 */
const REPORT = `<!doctype html><html lang="en"><head><title>Report</title>
  <link rel="stylesheet" href="/static/doc/doc-widget.css"></head><body>
  <article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged" data-lx-page-size="a5" data-lx-page-orientation="landscape"
    data-lx-watermark="DRAFT" data-lx-line-numbers="continuous" data-lx-page-color="#fff2cc" style="--lx-doc-paper:#fff2cc">
  <section data-lx-doc-tab>
    <header data-lx-doc-header>running <img src="${LOGO}" width="20" height="10"></header>
    <h1>Harbour</h1><p>It <a href="Price%20list.docx"><b>opens</b></a> in April<sup data-lx-fn="n"></sup> on the quay \\(x^2\\).</p>
    <blockquote><p>lanterns</p></blockquote>
    <p data-lx-border="box" style="border:2pt solid #c00000;padding:4pt">framed</p>
    <ol start="3"><li>first<ul><li>nested</li></ul></li><li>second</li></ol>
    <table><tr><th>Who</th><th>Where</th></tr><tr><td>baker</td><td rowspan="2">ferry</td></tr><tr><td>potter</td></tr></table>
    <div style="display:flex"><p style="flex:1;background:#123;color:#fff">north</p><p style="flex:1">south</p></div>
    <p><img src="missing.png" width="200" height="100"></p>
    <section data-lx-footnotes><p data-lx-fn-note="n">counted</p></section>
    <footer data-lx-doc-footer><p>Page <span data-lx-field="page">1</span></p></footer>
  </section>
  <section data-lx-doc-tab><h1>annex</h1><p style="border-block:1px solid color-mix(in srgb, #99aadd, #99aadd)">wide</p></section>
  </article></body></html>`;

test('a report as a Word file holds every word once, on its own paper, in its own typeface', async () => {
  exports.put('Report.html', REPORT);
  const { status, headers, body } = await exports.ask('Report.html', { format: 'docx' });
  expect(status).toBe(200);
  // The one picture left out is missing.png, which has no file behind it; the logo must not be
  // counted.
  expect(JSON.parse(new Headers(headers as Record<string, string>).get(LEFT_OUT_HEADER)!)).toMatchObject({
    pictures: 1,
  });
  exports.keep('Report.docx', body as Uint8Array);

  const { html } = convertDocxToDoc(body as Uint8Array, { title: 'Report', keepPicture: (name) => name });
  // The head is cut off, and annotations go along with their content, since they repeat a
  // formula's source. Tags become spaces so that words of neighbouring cells don't run together.
  const text = html.slice(html.indexOf('<section')).replace(/<annotation.*?<\/annotation>|<[^>]*>/gs, ' ');
  // A lost word gives null and a doubled one gives two matches, so both fail, with the word as the
  // message.
  for (const word of WORDS) expect(text.match(new RegExp(`\\b${word}\\b`, 'g')), word).toHaveLength(1);
  expect(html).toContain('data-lx-page-size="a5" data-lx-page-orientation="landscape"');
  expect(html).toContain(
    'data-lx-line-numbers="continuous" data-lx-page-color="#fff2cc" style="--lx-doc-paper:#fff2cc" data-lx-watermark="DRAFT"',
  );
  expect(html).toContain('<msup>');
  expect(html).toContain('<a href="Price%20list.docx">');

  expect(html).toContain('data-lx-border="box" style="border:2pt solid #c00000;padding:4pt"');

  const part = (name: string) => strFromU8(unzipSync(body as Uint8Array)[`word/${name}`]!);
  expect(part('document.xml')).toContain('<w:pStyle w:val="Heading1"/>');
  expect(part('document.xml')).toContain('<w:tblHeader/>');
  // Only top and bottom may appear, as border-block sets no sides. Mixing a colour with itself
  // yields that colour, hence 99AADD.
  expect(part('document.xml')).toMatch(
    /<w:pBdr><w:top [^>]*w:color="99AADD"[^>]*\/><w:bottom [^>]*\/><\/w:pBdr>/,
  );
  expect(part('header1.xml')).toContain('running');
  // The header has its own relationships part, whose targets are relative to the word folder.
  const logo = /media\/[^"]*/.exec(part('_rels/header1.xml.rels'))![0];
  expect(edgeColours(unzipSync(body as Uint8Array)[`word/${logo}`]!)?.above).toBe('FF0000');
  // Case matters here: the visible word Page can't satisfy it, only a field instruction can.
  expect(part('footer1.xml')).toMatch(/PAGE/);
  expect(part('fontTable.xml')).toMatch(/w:name="Inter".*<w:embedRegular .*<w:embedBold /s);
});
