// What a person waits for a PDF, against the browser printing the same page as it comes.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { CAPTURE_SCRIPT } from '#shared/exports/capture-routines.ts';
import type { Measure } from '#shared/measure.ts';
import { DIST } from '../../../../../scripts/folders.ts';
import { findBrowser } from '../../../platform/find-browser.ts';
import { HiddenPages } from '../../../platform/windows/hidden-pages.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import { servedLocalHtml } from '../../served-pages/served-html.ts';
import { exportLocalPdf } from './export-pdf.ts';

const URL_OF_PAGE = 'http://app.lxlocal.localhost/api/v1/preview/~local/Report.html';
/**
 * An odd number, so that the sorted times have one in the middle: 5 >> 1 is 2, the third of five.
 */
const ROUNDS = 5;

export const measures: Measure[] = [
  {
    name: 'a document of 20 pages to PDF, against the browser’s bare print of it, ms',
    async run() {
      const profile = join(DIST, 'bench-profile');
      const pages = new HiddenPages({ program: findBrowser(), profile, windowBrowser: () => null });
      const layoutSource = await readFile(join(DIST, 'static', CAPTURE_SCRIPT), 'utf8');
      const html = longReport();
      // Both ways get their pages from the same HiddenPages and the same static files, so the
      // difference is what the export adds to a bare print.
      const ours = () =>
        exportLocalPdf(URL_OF_PAGE, html, {
          html,
          layoutSource,
          answer: staticFile,
          openHiddenPage: (options) => pages.open(options),
        });
      const bare = async () => {
        // An A4 sheet at 96 pixels to the inch: 8.27in are 794 pixels and 11.69in are 1123.
        const page = await pages.open({ width: 794, height: 1123, answer: staticFile });
        await page.load({ html: servedLocalHtml(html, 'capture'), url: URL_OF_PAGE });
        await page.toPdf({ background: true, pageSizeFromStyles: true });
        await page.close();
      };
      const took = async (print: () => Promise<unknown>) => {
        const start = performance.now();
        await print();
        return performance.now() - start;
      };
      try {
        // One print goes untimed, so that what the first one alone costs falls on neither side.
        await bare();
        const times: [number, number][] = [];
        // The two take turns within a round, so a slow spell of the machine tends to hit both and
        // not one of them.
        for (let round = 0; round < ROUNDS; round++) times.push([await took(ours), await took(bare)]);
        // Takes one side of the pairs, 0 for ours and 1 for the bare print. The sort needs its
        // comparison, because without one numbers are ordered as text.
        const median = (at: 0 | 1) => times.map((time) => time[at]).sort((a, b) => a - b)[ROUNDS >> 1]!;
        return { ours: median(0), reference: median(1), aim: { times: 1.3 } };
      } finally {
        // Runs also when a print throws, so that no browser is left behind.
        await pages.end();
      }
    },
  },
];

/**
 * Answers for addresses under /static/ with files of the build, and null for others. A file that
 * doesn't exist makes it reject.
 */
async function staticFile(address: string): Promise<Response | null> {
  const { pathname } = new URL(address);
  if (!pathname.startsWith('/static/')) return null;
  const headers = { 'content-type': mediaTypeOf(pathname), 'access-control-allow-origin': '*' };
  return new Response(await readFile(join(DIST, ...pathname.split('/'))), { headers });
}

/**
 * Parts 1 to 24 have six paragraphs and a table of five rows each, and the footer holds a page
 * number. The text is the same on every run, so times can be compared.
 */
function longReport(): string {
  const words =
    'The quay belonged to the makers of the harbour, and somebody counted who came through the gate. ';
  const section = (n: number) => `<h2>Part ${n}</h2>${`<p>${words.repeat(4)}</p>`.repeat(6)}
    <table><tbody>${`<tr><td>Stall ${n}</td><td>45</td></tr>`.repeat(5)}</tbody></table>`;
  return `<!doctype html><html lang="en"><head><title>Report</title><link rel="stylesheet" href="/static/doc/doc-widget.css"></head>
    <body><article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged" data-lx-page-size="a4"><section data-lx-doc-tab>
    <h1>Report</h1>${Array.from({ length: 24 }, (_, n) => section(n + 1)).join('')}
    <footer data-lx-doc-footer><p><span data-lx-field="page">1</span></p></footer></section></article></body></html>`;
}
