/*
 * Exports whole pages through the route and checks the answers: printed words, status codes,
 * messages and the header that tells what was left out. One set of exports is started before all
 * tests and ended after them, and pages are put into it by name, so a later test can overwrite a
 * page of an earlier one. The test with the endless script starts its own, with a shorter limit.
 * The time limits are part of what is checked, so a very slow machine can make tests fail.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { LEFT_OUT_HEADER } from '#shared/exports/export-route.ts';
import { sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { startExports, type TestExports } from './test-exports.ts';
import { wordsOfSheets } from './test-pdf.ts';

/**
 * Shared by all tests but the last, which needs limits of its own.
 */
let exports: TestExports;
beforeAll(async () => void (exports = await startExports()));
afterAll(() => exports.end());

const page = (body: string) => `<!doctype html><html lang="en"><title>Page</title><body>${body}</body></html>`;

// The paragraph "late" lies 3000 pixels down and changes only once it is seen, so the export has
// to bring it into view. Transparent text is printed if it has the class "reveal" and is otherwise
// left hidden, as an answer would be. The error is thrown last, after the fetch and the observer
// are set up, and must not stop the export.
test('a page is printed with its own files, what waits to be scrolled to, and what it keeps folded', async () => {
  exports.put('Notes/words.txt', 'from beside');
  exports.put(
    'Notes/Plan.html',
    page(`<p id="beside">…</p><details><summary>More</summary>inside</details>
      <div style="height:3000px"></div><p id="late">…</p>
      <div class="reveal" style="opacity:0">fades in</div><div style="opacity:0">the answer</div>
      <script>
        fetch('words.txt').then((r) => r.text()).then((t) => (document.querySelector('#beside').textContent = t));
        new IntersectionObserver(([seen]) => { if (seen.isIntersecting) seen.target.textContent = 'came by'; })
          .observe(document.querySelector('#late'));
        throw new Error('a fault of the page');
      </script>`),
  );
  const words = (await wordsOfSheets(await exports.file('Notes/Plan.html', { format: 'pdf' }))).join(' ');
  expect(words).toContain('from beside');
  expect(words).toContain('inside');
  expect(words).toContain('came by');
  expect(words).toContain('fades in');
  expect(words).not.toContain('the answer');
});

test('what can’t be exported is refused with a reason, and a file says what it lacks', async () => {
  exports.put('a.html', page('<p>Hello'));
  // The cast lets an unknown format past the type check, so that the route itself has to refuse
  // it.
  expect(await exports.ask('a.html', { format: 'exe' as 'pdf' })).toMatchObject({ status: 400 });
  const refused = await Promise.all([
    exports.ask('a.html', { format: 'xlsx' }),
    exports.ask('a.html', { format: 'pptx', html: page('') }),
  ]);
  expect(refused.map(({ status, body }) => [status, JSON.parse(String(body)).message])).toEqual([
    [422, 'This page holds no sheet.'],
    [422, 'This page is empty: there is nothing to put on slides.'],
  ]);
  // The page is exported although its picture can't be loaded; the header counts it.
  const { status, headers } = await exports.ask('a.html', { html: page('<p>Hello<img src="gone.png">') });
  expect([status, headers[LEFT_OUT_HEADER]]).toEqual([200, '{"slides":0,"pictures":1}']);
  const chart = '<figure data-lx-sheet-chart="" data-lx-chart-type="pie"><svg></svg></figure>';
  // In the replacement `$&` stands for the matched closing tag, so the chart is put inside the
  // sheet just before its end.
  const sheet = page(sheetTabHtml('Costs', '<tr><td>1</td></tr>').replace('</section>', `${chart}$&`));
  const workbook = await exports.ask('a.html', { format: 'xlsx', html: sheet });
  expect([workbook.status, workbook.headers[LEFT_OUT_HEADER]]).toEqual([200, '{"slides":0,"pictures":1}']);
});

// The comment holds 100,000 openings and no closing tag, some 800,000 characters. A search that
// ran to the end of the text from each opening would grow with the square of that number and miss
// the limit of five seconds.
test('a page that begins figures without end is a workbook as soon as any other', async () => {
  const sheet = sheetTabHtml('Costs', '<tr><td>1</td></tr>');
  const html = page(`${sheet}<!--${'<figure '.repeat(100_000)}-->`);
  const began = Date.now();
  expect(await exports.ask('a.html', { format: 'xlsx', html })).toMatchObject({ status: 200 });
  expect(Date.now() - began).toBeLessThan(5000);
});

test('a page whose script never ends is given up, and holds nobody else up', async () => {
  const hurried = await startExports({ mostMs: 12_000 });
  // The loop begins 100 ms after loading, so the page loads normally and then blocks its own
  // thread for good.
  const endless = page(`<p>Hello<script>onload = () => setTimeout(() => { for (;;); }, 100)</script>`);
  hurried.put('Endless.html', endless);
  hurried.put('Fine.html', page('<p>Fine'));
  expect(await hurried.ask('Endless.html', {})).toMatchObject({ status: 504 });
  // Asked only after the endless page was given up, this shows that the same exports still work.
  expect(await wordsOfSheets(await hurried.file('Fine.html', {}))).toEqual(['Fine']);
  // The test gets 60 seconds, since the first answer alone may take up the whole limit of 12.
  await hurried.end();
}, 60_000);
