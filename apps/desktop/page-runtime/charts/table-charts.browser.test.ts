/*
 * Checks in a real browser that charts drawn from document tables keep showing the right cells
 * while those tables change. Most tests write a page, draw its charts, change the table by typing,
 * a toolbar command, a streamed edit or plain DOM calls, and then compare the chart's source
 * reference and the titles of its marks. Redraws come after a delay, so results are polled for, or
 * awaited with a pause where nothing more should happen. The watchers are installed once and the
 * undo stack is shared, while the tests that need a page open their own. Matching of headings and
 * placing of popovers are tested as plain functions.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { installAiLocks } from '../core/ai-edits/ai-locks.ts';
import { installElementEdits } from '../core/ai-edits/element-edit.ts';
import { replaceHost } from '../core/frame/host-link.ts';
import { performUndo, undoManager } from '../core/history/undo-history.ts';
import { provideGrids } from '../editing/tables/grid-neighbour.ts';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { openPage } from '../editing/written-page.ts';
import { STRIP_ID } from './chart-strip.ts';
import { chartsFollowGrid } from './follow-grid.ts';
import { editsByHeadings } from './kept-columns.ts';
import { placeBelow } from './place-under.ts';
import { drawChartsFromTables } from './table-charts.ts';
import { chartAsLeft, paintChart } from './table-figure.ts';
import { installTableCharts } from './watch-tables.ts';

beforeAll(() => {
  openPage('');
  installTableCharts();
  installAiLocks();
  installElementEdits();
  // Column commands reach the charts through this hook, so a reference is moved by the command
  // itself and not only by the later comparison of headings.
  provideGrids({ reindexFormulas: chartsFollowGrid.follow });
});

/**
 * Sales is column B and Costs column C, with the headings in row 1, so C2:C3 holds 9 and 11. The
 * empty Done column and the totals in the footer are there to be left out of a chart.
 */
const TABLE =
  '<table id="sales"><thead><tr><th>Month</th><th>Sales</th><th>Costs</th><th>Done</th></tr></thead><tbody>' +
  '<tr><td>Jan</td><td>12</td><td>9</td><td></td></tr><tr><td>Feb</td><td>18</td><td>11</td><td></td></tr>' +
  '</tbody><tfoot><tr><td>All</td><td>30</td><td>20</td><td></td></tr></tfoot></table>';
/**
 * The caption holds only a space, which counts as no name, and its minimum height gives an undrawn
 * chart something to click on.
 */
const chart = (attrs: string) =>
  `<figure data-lx-object="" ${attrs}><figcaption style="min-height: 20px"> </figcaption></figure>`;

/** Nothing is drawn anew until the typing has been quiet for a moment. */
const settled = () => new Promise((done) => setTimeout(done, 600));
const figure = () => document.querySelector<HTMLElement>('figure[data-lx-viz]')!;
/**
 * Each mark carries its label and value in a title element, so the drawn data can be read without
 * measuring shapes.
 */
const shown = () => [...figure().querySelectorAll('title')].map(({ textContent }) => textContent);
const strip = () => document.getElementById(STRIP_ID);
const viz = () => figure().getAttribute('data-lx-viz');

test('a chart is drawn from its table, and follows what is typed there', async () => {
  openPage(`<p>^<br></p>${TABLE}${chart('data-lx-viz="bar" data-lx-source="#sales!C2:C3"')}`);
  expect(drawChartsFromTables(document)).toEqual([figure()]);
  expect(shown()).toEqual(['Jan: 9', 'Feb: 11']);
  // A second drawing from the same table changes nothing, so no figure is reported.
  expect(drawChartsFromTables(document)).toEqual([]);
  // The third body cell is January's Costs, and a 0 typed at its end turns 9 into 90.
  await userEvent.click(document.querySelectorAll('td')[2]!);
  await userEvent.keyboard('{End}0');
  await expect.poll(shown).toEqual(['Jan: 90', 'Feb: 11']);
  performUndo();
  await expect.poll(shown).toEqual(['Jan: 9', 'Feb: 11']);
});

// In the first table Team repeats A, and in the second the labels are numbers themselves. Both
// could be taken for another chart if the columns were chosen afresh after the correction.
test.each([
  ['Person|Team|Sales\nAnn|A|1\nBen|B|2\nCem|A|3', 'C', 'A'],
  ['Hours|Score\n9|1\n11|2\n13|3', 'B', 'A'],
])('a chart of %j stays the one that it was when a number is corrected', (text, source, labels) => {
  const [head, ...rows] = text.split('\n').map(
    (row) =>
      `<tr>${row
        .split('|')
        .map((cell) => `<td>${cell}</td>`)
        .join('')}</tr>`,
  );
  const marks = `data-lx-viz="bar" data-lx-source="#sales!${source}2:${source}4" data-lx-labels="#sales!${labels}2:${labels}4"`;
  openPage(
    `<p>^<br></p><table id="sales"><thead>${head}</thead><tbody>${rows.join('')}</tbody></table>${chart(marks)}`,
  );
  drawChartsFromTables(document);
  const [first, ...others] = shown();
  document.querySelector('tbody tr')!.lastElementChild!.textContent = '7';
  drawChartsFromTables(document);
  // The pattern is tied to the end of the title, so only the value changes: "Ann: 1" becomes "Ann:
  // 7".
  expect(shown()).toEqual([first!.replace(/1$/, '7'), ...others]);
  // Three marks in all, so the two people of team A were not added together.
  expect(others).toHaveLength(2);
});

test('a chart of a German table shows its thousands, in its own currency', () => {
  const euros = 'data-lx-grid-format="currency" data-lx-grid-currency="EUR"';
  // The heading row closes the thead and opens the tbody itself; the page text below adds the
  // outer two tags.
  const rows = `<tr><th>Monat</th><th>Miete</th><th>Strom</th></tr></thead><tbody><tr><td>Jan</td><td>1.200</td><td ${euros}>95</td></tr><tr><td>Feb</td><td>850</td><td>90</td></tr>`;
  const attrs = (column: string) =>
    `data-lx-viz="bar" data-lx-source="#sales!${column}2:${column}3" data-lx-labels="#sales!A2:A3"`;
  // With the table's language, 1.200 is twelve hundred and not 1.2. Only January's cell in column
  // C names a currency, yet February is shown in euros too, while column B stays without one.
  for (const [column, titles] of [
    ['B', ['Jan: 1.2k', 'Feb: 850']],
    ['C', ['Jan: €95', 'Feb: €90']],
  ] as const) {
    openPage(`<p>^<br></p><table lang="de" id="sales"><thead>${rows}</tbody></table>${chart(attrs(column))}`);
    drawChartsFromTables(document);
    expect(shown()).toEqual(titles);
  }
});

test('in an Arabic document, the texts of a chart lie where they do elsewhere', () => {
  const places = ['ltr', 'rtl'].map((dir) => {
    openPage(
      `<p>^<br></p><div dir="${dir}">${TABLE}${chart('data-lx-viz="pie" data-lx-source="#sales!C2:C3"')}</div>`,
    );
    drawChartsFromTables(document);
    // Places are measured from the drawing's own left edge, since the whole figure may lie
    // elsewhere in a page that runs from right to left.
    const { left } = figure().querySelector('svg')!.getBoundingClientRect();
    return [...figure().querySelectorAll('text')].map((text) =>
      Math.round(text.getBoundingClientRect().left - left),
    );
  });
  // Without this, two drawings that have no texts at all would pass as equal.
  expect(places[0]!.length).toBeGreaterThan(2);
  expect(places[1]).toEqual(places[0]);
});

test('a merged cell speaks for the rows that it covers', () => {
  const rows =
    '<tr><th rowspan="2">Region</th><th colspan="2">Sold</th></tr><tr><th>Kind</th><th>Tons</th></tr></thead><tbody>' +
    '<tr><td rowspan="2">North</td><td>Tea</td><td>5</td></tr><tr><td>Rice</td><td>7</td></tr>' +
    '<tr><td colspan="3">Abroad</td></tr><tr><td>South</td><td>Tea</td><td>4</td></tr>';
  const attrs = 'data-lx-viz="bar" data-lx-source="#sales!C2:C5" data-lx-labels="#sales!A2:A5"';
  openPage(`<p>^<br></p><table id="sales"><thead>${rows}</tbody></table>${chart(attrs)}`);
  const { x, y, series } = chartAsLeft(figure(), document.querySelector('table')!).spec;
  expect([x!.name, y!.name, series]).toEqual(['Region', 'Tons', null]);
  paintChart(figure(), chartAsLeft(figure(), document.querySelector('table')!));
  // Rice has no region cell of its own and takes North from the cell that spans both rows. Abroad
  // spans the Tons column as well, where its text is no number, so it is drawn as 0.
  expect(shown()).toEqual(['North: 5', 'North: 7', 'Abroad: 0', 'South: 4']);
});

// The table's id looks like a cell address and must stay as it is while the columns behind it
// move. Deleting column 2 takes the chart's own column away, and the chart then shows Sales, its
// neighbour on the left.
test.each([
  ['insertColumnLeft', 1, '#A1!D2:D3', ['Jan: 9', 'Feb: 11']],
  ['deleteColumn', 1, '#A1!B2:B3', ['Jan: 9', 'Feb: 11']],
  ['deleteColumn', 2, '#A1!B2:B3', ['Jan: 12', 'Feb: 18']],
])('after %s at column %d a chart shows %s', async (command, col, source, titles) => {
  const attrs = 'data-lx-viz="bar" data-lx-source="#A1!C2:C3" data-lx-labels="#A1!A2:A3"';
  openPage(`<p>^<br></p>${TABLE.replace('sales', 'A1')}${chart(attrs)}`);
  drawChartsFromTables(document);
  getSelection()!.collapse(document.querySelectorAll('td')[col]!, 0);
  applyToolbarAction({ command: command as CommandName });
  await expect.poll(() => [figure().getAttribute('data-lx-source'), shown()]).toEqual([source, titles]);
  // The delayed comparison of headings must not move a reference a second time that the command
  // has already moved.
  await settled();
  expect([figure().getAttribute('data-lx-source'), shown()]).toEqual([source, titles]);
  performUndo();
  expect(figure().getAttribute('data-lx-source')).toBe('#A1!C2:C3');
  await expect.poll(shown).toEqual(['Jan: 9', 'Feb: 11']);
});

test('a chart on another tab than its table follows in the same step, and is told', async () => {
  const { tab, posted } = openPage(`<p>^<br></p>${TABLE}`);
  const attrs = 'data-lx-viz="bar" data-lx-source="#sales!C2:C3" data-lx-labels="#sales!A2:A3"';
  const other = `<section data-lx-doc-tab data-lumivex-ele-id="other">${chart(attrs)}</section>`;
  tab.insertAdjacentHTML('afterend', other);
  drawChartsFromTables(document);
  const source = () => figure().getAttribute('data-lx-source');
  const told = () => JSON.stringify(posted.findLast(({ channel }) => channel === 'operation'));
  getSelection()!.collapse(document.querySelectorAll('td')[1]!, 0);
  applyToolbarAction({ command: 'insertColumnLeft' });
  // One entry on the undo stack holds both the new column and the chart's new reference, so a
  // single undo restores both.
  expect([source(), undoManager.undoStack.length]).toEqual(['#sales!D2:D3', 1]);
  expect(told()).toContain('#sales!D2:D3');
  performUndo();
  expect(source()).toBe('#sales!C2:C3');
  await settled();
  expect([source(), shown()]).toEqual(['#sales!C2:C3', ['Jan: 9', 'Feb: 11']]);
});

test('a chart keeps its column when Vyr puts one in before it, and when that is taken back', async () => {
  const attrs = 'data-lx-viz="bar" data-lx-source="#sales!C2:C3" data-lx-labels="#sales!A2:A3"';
  openPage(`<p>^<br></p>${TABLE}${chart(attrs)}`);
  drawChartsFromTables(document);
  const source = () => figure().getAttribute('data-lx-source');
  await settled();
  // A heading that was renamed before is known by its new name.
  const renamed = TABLE.replace('Month', 'When');
  document.querySelector('th')!.textContent = 'When';
  await settled();
  // Puts a Tax column after the first one, with a 5 in each body and footer row. That makes five
  // columns and moves Costs from C to D.
  const wider = renamed
    .replace('<th>Sales', '<th>Tax</th><th>Sales')
    .replace(/(<td>(?:Jan|Feb|All)<\/td>)/g, '$1<td>5</td>');
  const table = () => document.querySelector('table')!;
  const posted: string[] = [];
  const tell = replaceHost((channel) => posted.push(channel));
  const ask = { selector: 'table', sessionId: 's' };
  tell('acquire-ai-lock', [ask]);
  // What has come so far has only one column.
  for (const newHtml of ['<table id="sales"><tr><th>Month</th></tr></table>', wider]) {
    tell('apply-ai-edit', [{ cssSelector: 'table', newHtml, sessionId: 's' }]);
    await settled();
    // While the edit is still coming in, the reference stays, even after the pause and even with
    // the wider table. Following the one-column table would have lost the chart's column.
    expect(source()).toBe('#sales!C2:C3');
  }
  expect(table().rows[0]!.cells.length).toBe(5);
  tell('apply-ai-edit-done', [{ sessionId: 's' }]);
  // Emptied so that the message looked for below can only be one sent after the edit was done.
  posted.length = 0;
  await expect.poll(source).toBe('#sales!D2:D3');
  expect([shown(), posted.includes('content-changed')]).toEqual([['Jan: 9', 'Feb: 11'], true]);
  performUndo();
  await expect.poll(source).toBe('#sales!C2:C3');
  expect(shown()).toEqual(['Jan: 9', 'Feb: 11']);
});

test('a chart whose column is taken away without a word shows it again when that comes back', async () => {
  const attrs = 'data-lx-viz="bar" data-lx-source="#sales!B2:B3" data-lx-labels="#sales!A2:A3"';
  openPage(`<p>^<br></p>${TABLE}${chart(attrs)}`);
  drawChartsFromTables(document);
  await settled();
  const narrower = TABLE.replace('<th>Sales</th>', '').replace(/<td>(?:12|18|30)<\/td>/g, '');
  // Replaced behind the editor's back, with no command to tell of it. Without Sales, column B is
  // Costs, hence 9 and 11.
  document.querySelector('table')!.outerHTML = narrower;
  await expect.poll(shown).toEqual(['Jan: 9', 'Feb: 11']);
  document.querySelector('table')!.outerHTML = TABLE;
  await expect.poll(shown).toEqual(['Jan: 12', 'Feb: 18']);
});

// Each letter is a heading, and the edits apply in turn: x at 0 makes xabc, then y at 3 makes
// xabyc. Deletions run from the right, so that an earlier one doesn't shift a later index. Where a
// heading was swapped for another, no edit is reported, even if a column was added too.
test.each([
  ['abc', 'xabyc', 'insertCol 0, insertCol 3'],
  ['abcd', 'bd', 'deleteCol 2, deleteCol 0'],
  ['aab', 'aaab', 'insertCol 2'],
  ['abc', 'axc', ''],
  ['abc', 'axcd', ''],
])('columns %s that are %s now have had %s', (before, after, edits) => {
  const found = editsByHeadings([...before], [...after]);
  expect(found.map(({ kind, index }) => `${kind} ${index}`).join(', ')).toBe(edits);
});

test('a chart that is clicked stays as it was left, and says why', async () => {
  const left =
    'data-lx-viz="bar" data-lx-source="#sales!B2:B3" data-lx-labels="#sales!A2:A3" data-lx-limit="1"';
  openPage(`<p>^<br></p>${TABLE}${chart(left)}`);
  // Painted directly, so no build is remembered for this figure and the click has to read the
  // chart from its attributes.
  paintChart(figure(), chartAsLeft(figure(), document.querySelector('table')!));
  const steps = undoManager.undoStack.length;
  await userEvent.click(figure().querySelector('figcaption')!);
  expect(strip()!.textContent).toContain('Bars');
  expect(figure().getAttribute('data-lx-limit')).toBe('1');
  expect(undoManager.undoStack.length).toBe(steps);

  const why = strip()!.querySelector<HTMLElement>('[data-lx-chart-why]')!;
  await userEvent.click(why);
  const panel = document.querySelector('[data-veskarune-overlay="chart-why-panel"]')!;
  expect(panel.querySelector('.lxk-why-title')!.textContent).toBe('As the chart was left.');
  expect(panel.textContent).toContain('"Done" is not plotted — ');
  expect(panel.textContent).toContain('The totals row is a <tfoot>, so it is not plotted.');
  expect(panel.querySelectorAll('[data-role="measure"]')).toHaveLength(2);
  await userEvent.click(why);
  expect(why.getAttribute('aria-expanded')).toBe('false');

  // Another kind is one step, takes what it doesn't need away and names a chart that had no name.
  await userEvent.click(strip()!.querySelector('.lxk-chart-chip')!);
  const items = [...document.querySelectorAll<HTMLElement>('[role="menuitemradio"]')];
  await userEvent.click(items.find(({ textContent }) => textContent === 'Area')!);
  expect([viz(), figure().hasAttribute('data-lx-limit')]).toEqual(['area', false]);
  // The blank caption is filled with the name of the measure within the same step, which is why
  // the stack grows by just one.
  expect(figure().querySelector('figcaption')!.textContent).toBe('Sales');
  expect(undoManager.undoStack.length).toBe(steps + 1);
  performUndo();
  expect([viz(), figure().getAttribute('data-lx-limit')]).toEqual(['bar', '1']);
  // The open strip goes back with the undo and names the old kind again.
  expect(strip()!.textContent).toContain('Bars');
  await userEvent.click(strip()!.querySelector('.lxk-chart-chip')!);
  await userEvent.click(document.querySelector('[role="menuitemradio"][aria-checked="false"]')!);
  expect(viz()).not.toBe('bar');

  await userEvent.click(document.querySelector('p')!);
  expect(strip()).toBeNull();
});

// The first names no element, the second lacks the # and the third names a paragraph, not a table.
// All are told to the person in the same way.
test.each(['#gone!B2:B3', 'sales!B2:B3', '#note!B2:B3'])('a chart of %s has no table', async (source) => {
  const attrs = `data-lx-viz="bar" data-lx-source="${source}"`;
  openPage(`<p data-lumivex-ele-id="note">^<br></p>${TABLE}${chart(attrs)}`);
  expect(drawChartsFromTables(document)).toEqual([]);
  await userEvent.click(figure().querySelector('figcaption')!);
  await expect.poll(() => document.body.textContent).toContain('The table this chart was drawn from is gone.');
  expect(figure().querySelector('svg')).toBeNull();
});

// In the last case neither side has much room, so the larger one is taken and the height stays at
// 120, more than the 60 that is there.
test.each([
  // room below, room above, whether it opens upwards, its greatest height
  [600, 100, '0%', null],
  [300, 100, '0%', 300],
  [100, 300, '100%', 300],
  [50, 60, '100%', 120],
])('a popover of 500 with %d below and %d above', (below, above, side, maxHeight) => {
  // The 14 is the gap of 6 and a margin of 8. The view's height adds the same two below the anchor
  // and the reserved 40, so the rooms come out as the case gives them.
  const top = above + 14;
  const anchor = { left: 400, right: 480, top, bottom: top + 30 };
  const view = { width: 600, height: anchor.bottom + 6 + below + 8 + 40 };
  const place = placeBelow(anchor, { width: 220, height: 500 }, 6, { view, reserved: 40, isRtl: false });
  expect(place.origin.split(' ')[1]).toBe(side);
  expect(place.maxHeight).toBe(maxHeight);
  // Starting at the anchor's 400, a width of 220 would end at 620, outside the view. It is moved
  // back to 600 - 220 - 8.
  expect(place.left).toBe(372);
});
