/*
 * Settles small pages given as strings, one as it was before an edit and one as it is after, and
 * reads the outcome from the returned HTML and counts. Many tests settle a page against an empty
 * one first, so that results, formats and drawings are in place before the edit is made on that
 * string. The edits are plain text replacements, which makes the exact markup of the samples part
 * of each test. The last test hands in steps of its own to watch the passes alone.
 */
import { expect, test } from 'vitest';
import { type SheetChartSpec, sheetChartAttrs } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { settleDocument, settleDocumentOffline } from './settle-document.ts';

/**
 * B2 holds the linked value v, and B4 adds 3 and 4. The sum sits inside a b element, so a test can
 * see that a new result keeps the markup around it.
 */
const GRID = `<table data-lx-grid id="g"><tbody>
<tr><th>Item</th><th>Price</th></tr>
<tr><td>Tea</td><td><span data-lx-var="v" data-lumivex-ele-id="a">3</span></td></tr>
<tr><td>Cake</td><td>4</td></tr>
<tr><td>Sum</td><td data-lx-grid-formula="=SUM(B2:B3)"><b>7</b></td></tr></tbody></table>`;
/**
 * Names its table by the plain id g. It has no drawing yet, so the first settling has to put one
 * in before the caption.
 */
const CHART = `<figure data-lx-viz="bar" data-lx-source="#g!B2:B4" data-lx-labels="#g!A2:A4"><!-- x --><figcaption>Prices</figcaption></figure>`;

// The first settling may write the format and the drawing; the second gets its own output and must
// find nothing to do. The last line has no grid, linked value or pair, so it returns early, with
// its capital tag and missing end tag as they were.
test('a page whose values hold comes back byte for byte', async () => {
  const priced = GRID.replace('"=SUM(B2:B3)"', '"=SUM(B2:B3)" data-lx-grid-format="currency"');
  const settled = (await settleDocumentOffline('', priced + CHART)).html;
  expect(settled).toContain('$7');
  const again = await settleDocumentOffline(settled, settled);
  expect(again).toMatchObject({ html: settled, recalculatedCells: 0, charts: 0, errors: 0 });
  expect(await settleDocumentOffline('<p>a', '<P>b')).toMatchObject({ html: '<P>b', updatedPlaces: 0 });
});

// A1 must not be read as 106, nor as 10 to be added: the sum is 5, from B1 alone, where the raised
// figure has nothing before it.
test('a figure that is raised behind others is no digit of theirs', async () => {
  const sheet = `<table data-lx-grid><tr><td>10<sup>6</sup></td><td><sup>5</sup></td><td data-lx-grid-formula="=SUM(A1:B1)">0</td></tr></table>`;
  const { html } = await settleDocumentOffline(sheet, sheet);
  expect(html).toContain('10<sup>6</sup>');
  expect(html).toMatch(/=SUM[^>]*>5</);
});

// The span goes from 3 to 5. "3 USD" takes the new number and keeps its unit, while "three" can't
// follow and is the one failure. The sum becomes 5 + 4 = 9, which changes the page and brings on a
// second pass; that pass must not count the failure again.
test('a changed value reaches its other places, the sum, and the chart', async () => {
  const text = `<P>Tea costs <i data-lx-var="v" data-lumivex-ele-id="b">3 USD</i>, or <i data-lx-var="v" data-lumivex-ele-id="c">three</i>.</P>`;
  const before = (await settleDocumentOffline('', text + GRID + CHART)).html;
  const edited = before.replace('>3</span>', '>5</span>');
  const result = await settleDocumentOffline(before, edited);
  expect(result).toMatchObject({ updatedPlaces: 1, failed: 1, errors: 0, charts: 1 });
  expect(result.html).toContain('>5 USD</i>, or');
  expect(result.html).toMatch(/<b>9<\/b>/);
  expect(result.html).toContain('<P>Tea costs');
  expect(result.html).toMatch(/data-lx-viz-plot[^>]*><svg[\s\S]*<\/div><figcaption>Prices/);
});

test.each([
  [
    'a formatted amount',
    'data-lx-grid-format="currency" data-lx-grid-value="1250">$1,250.00',
    '$1,300.00',
    '2600',
  ],
  [
    'an amount in Swiss francs',
    'data-lx-grid-format="currency" data-lx-grid-currency="CHF" data-lx-grid-value="1250">1,250.00 CHF',
    '1,300.00 CHF',
    '2600',
  ],
  ['an amount of a German file', 'data-lx-grid-value="12500">12.500', '13.000', '26000'],
  ['an amount put into German', 'data-lx-grid-value="1250">1,250', '1.250', '2500'],
  ['an amount put into English', 'data-lx-grid-value="1250">1.250', '1,250', '2500'],
  ['a share', 'data-lx-grid-format="percent" data-lx-grid-value="0.19">19%', '7%', '0.14'],
  ['a day of a workbook', 'data-lx-grid-value="45657">31.12.2024', '01.01.2025', '91316'],
  ['a formula', 'data-lx-grid-value="7">7.0', '=3*5', '30'],
])(
  '%s that an edit has changed in a sheet stays as it was written, and counts',
  async (_, cell, text, twice) => {
    const before = `<table data-lx-grid><tr><td ${cell}</td><td data-lx-grid-formula="=A1*2">0</td></tr></table>`;
    // The pattern has no groups, so the "$1" in "$1,300.00" is put in as it reads. A group added
    // here would swallow it.
    const after = before.replace(/>[^<>]+<\/td><td/, `>${text}</td><td`);
    const { html } = await settleDocumentOffline(before, after);
    const [first, second] = Array.from(html.matchAll(/<td[^>]*>([^<]*)/g), ([, shown]) => shown);
    // A formula typed as text is worked out, so =3*5 shows 15 and its double 30; other texts must
    // come back unchanged.
    expect([first, second]).toEqual([text.startsWith('=') ? '15' : text, twice]);
  },
);

// The copied row still carries 1200 behind the text $1,500.00. A total of 2700 shows that the text
// won there; going by the number would give 2400.
test('an amount that Vyr writes into a copy of another row counts as it is written', async () => {
  const row = (text: string) =>
    `<tr><td data-lx-grid-format="currency" data-lx-grid-value="1200">${text}</td></tr>`;
  const page = (...rows: string[]) =>
    `<table data-lx-grid><tr><td data-lx-grid-formula="=SUM(A2:A3)">1200</td></tr>${rows.map(row).join('')}</table>`;
  const { html } = await settleDocumentOffline(page('$1,200.00'), page('$1,200.00', '$1,500.00'));
  const shown = Array.from(html.matchAll(/<td[^>]*>([^<]*)/g), ([, text]) => text);
  expect(shown).toEqual(['2700', '$1,200.00', '$1,500.00']);
});

// Here the number behind the new row is to be kept. An empty text says nothing against it, and
// ($1,234.57) is the same amount rounded to two decimals, so -1234.567 stays and the text is
// written in the cell's own format.
test.each(['', '($1,234.57)'])('an amount that Vyr brings along in full beside "%s" stays so', async (text) => {
  const row = (number: number, shown: string) =>
    `<tr><td data-lx-grid-format="currency" data-lx-grid-value="${number}">${shown}</td></tr>`;
  const page = (...rows: string[]) => `<table data-lx-grid>${rows.join('')}</table>`;
  const first = row(5, '$5.00');
  const { html } = await settleDocumentOffline(page(first), page(first, row(-1234.567, text)));
  expect(html).toMatch(/data-lx-grid-value="-1234\.567"[^>]*>-\$1,234\.57</);
});

// Each row gives a name, the number behind both cells, the text of the old cell, the text of the
// added one, and the number that must count for the latter, or null for none. The number holds
// where the text can be a view of it, as $1,234.57 can of 1234.567 or January 2025 of a day in
// that month. Where it can't, the text decides: (7) beside -5 counts as -7, and May 2025 leaves no
// number.
test.each([
  ['shown with more digits', '1234.567', '$1,235', '$1,234.57', '1234.567'],
  ['shown with more digits, the last one rounded up', '2.675', '2.7', '2.68', '2.675'],
  ['shown with fewer digits', '5.4', '5.40', '5', '5'],
  ['below zero', '-5', '(5)', '(5.00)', '-5'],
  ['below zero, and another one', '-5', '(5)', '(7)', '-7'],
  ['a day shown as its month', '45672', '2025-01-15', 'January 2025', '45672'],
  ['a day in another month', '45672', '2025-01-15', 'May 2025', null],
  ['a word', '45672', '2025-01-15', 'open', null],
  ['a word in place of a large amount', '150000000', '150,000,000 ₫', 'open', null],
])('a number that Vyr adds stands elsewhere in the sheet: %s', async (_, number, there, here, counts) => {
  const row = (text: string) => `<tr><td data-lx-grid-value="${number}">${text}</td></tr>`;
  const page = (...rows: string[]) => `<table data-lx-grid>${rows.join('')}</table>`;
  const { html } = await settleDocumentOffline(page(row(there)), page(row(there), row(here)));
  // The greedy start runs on to the last row, which is the added one.
  const [, added = ''] = /.*<tr>(.*?)<\/tr>/s.exec(html) ?? [];
  const behind = /data-lx-grid-value="([^"]*)"/.exec(added)?.[1];
  expect(added).toContain(`>${here}<`);
  // Without a number behind it, a text counts for itself if it is plain digits, as "5" is; else
  // there is none.
  expect(behind ?? (/^-?[\d.]+$/.test(here) ? here : null)).toBe(counts);
});

// Brackets mean below zero because A1 shows -1250 that way. So (1,300.00) brings the total to
// -2550, and (7.00) to -1257 in spite of the 1500 left behind it. The letter in brackets is no
// number and leaves -1250.
test.each([
  ['', '(1,300.00)', '-2550'],
  ['data-lx-grid-value="1500"', '(7.00)', '-1257'],
  ['', '(a)', '-1250'],
])('Vyr writes an amount below zero as the others of its column are: %s %s', async (had, text, total) => {
  const page = (cell: string) =>
    `<table data-lx-grid><tr><td data-lx-grid-value="-1250">(1,250.00)</td></tr><tr>${cell}</tr><tr><td data-lx-grid-formula="=SUM(A1:A2)">0</td></tr></table>`;
  // A cell without a number behind it starts out empty; the other one starts with the text that
  // its 1500 belongs to.
  const { html } = await settleDocumentOffline(
    page(`<td ${had}>${had && '1,500.00'}</td>`),
    page(`<td ${had}>${text}</td>`),
  );
  expect(html).toContain(`>${total}</td>`);
});

// The point in 1.200 € groups thousands, so its double is 2400. The formula beside it keeps
// English signs in the same sheet: the point in 1.1 is a decimal one and the comma parts the
// arguments, which gives (1200 + 850) * 1.1 = 2255.
test('what Vyr writes into a German sheet counts as it reads there, formulas with English signs, too', async () => {
  const page = (cells: string) => `<table data-lx-grid lang="de"><tr>${cells}</tr></table>`;
  const formula = (text: string) => `<td data-lx-grid-formula="${text}">0</td>`;
  const before = page(`<td>1</td>${formula('=A1*2')}`);
  const after = page(`<td>1.200 €</td>${formula('=A1*2')}<td>850</td>${formula('=ROUND(SUM(A1,C1)*1.1, 0)')}`);
  const { html, errors } = await settleDocumentOffline(before, after);
  expect(errors).toBe(0);
  expect(Array.from(html.matchAll(/<td[^>]*>([^<]*)/g), ([, shown]) => shown)).toEqual([
    ...['1.200 €', '2400', '850', '2255'],
  ]);
});

// 1200 + 850 + 1250 = 3300; with the points read as decimal signs it would be 852.45. The second
// column isn't edited, and its text must stay as it is.
test('an amount that Vyr adds to an older German sheet is read as those above it, and all of them add up', async () => {
  const page = (...rows: string[]) =>
    `<table data-lx-grid lang="de">${rows.map((text) => `<tr><td>${text}</td><td>1.125</td></tr>`).join('')}<tr><td data-lx-grid-formula="=SUM(A1:A3)">0</td></tr></table>`;
  const { html } = await settleDocumentOffline(page('1.200', '850', ''), page('1.200', '850', '1.250'));
  expect(html).toMatch(/>3300<\/td>/);
  expect(html).toContain('<td data-lx-grid-num="">1.125</td>');
});

// Only the language or the decimals of the table differ between the two pages, while the text is
// still 1,234.57. It is shown anew from 1234.567, and the double stays 2469.134; taken from the
// text it would be 2469.14.
test.each([
  ['fewer decimals', 'en', '1,235'],
  ['another language', 'de', '1.235'],
])('a number stays in full when an edit only shows it with %s', async (_, lang, text) => {
  // Ends inside the open cell, whose text and end tag come from the string below.
  const page = (language: string, decimals: number) =>
    `<table data-lx-grid lang="${language}"><tr><td data-lx-grid-format="thousands" data-lx-grid-decimals="${decimals}" data-lx-grid-value="1234.567">`;
  const cells = '1,234.57</td><td data-lx-grid-formula="=A1*2">2469.134</td></tr></table>';
  const { html } = await settleDocumentOffline(page('en', 2) + cells, page(lang, 0) + cells);
  expect(html).toMatch(new RegExp(`data-lx-grid-value="1234\\.567"[^>]*>${text.replace('.', '\\.')}<`));
  expect(html).toMatch(/>2469[.,]134</);
});

// The redrawn page must equal one that was drawn with 700 from the start, so nothing of the old
// drawing may remain. Settling the result once more must leave it as it is.
test('the chart that floats over a sheet follows figures that Vyr has changed in the file', async () => {
  const spec: SheetChartSpec = {
    type: 'column',
    range: 'A1:B3',
    x: 0,
    series: [1],
    headers: true,
    title: '',
    legend: 'none',
  };
  const attrs = sheetChartAttrs(spec).map(([name, value]) => `${name}="${value}"`);
  const page = (march: string) =>
    `<section data-lx-sheet-tab><table data-lx-grid><tr><th>Month</th><th>Sold</th></tr><tr><td>March</td><td>${march}</td></tr><tr><td>April</td><td>9</td></tr></table><figure ${attrs.join(' ')} style="left:9px;width:500px;height:300px"></figure></section>`;
  const { html } = await settleDocumentOffline('', page('5'));
  expect(html).toContain('viewBox="0 0 498 298"');
  const changed = await settleDocumentOffline(html, html.replace('>5</td>', '>700</td>'));
  expect([changed.charts, changed.html]).toEqual([1, (await settleDocumentOffline('', page('700'))).html]);
  expect((await settleDocumentOffline(html, html)).html).toBe(html);
});

/** A sheet of rows such as "Sum =SUM(B2:B3)"; `hasIds` as one has that was written in here. */
function sheetOf(rows: readonly string[], hasIds: boolean): string {
  // The ids come from the first word of a row and the place of the cell, so they move with a row
  // that a test sorts. Rows that start with the same word would share them.
  const idOf = (name: string) => (hasIds ? ` data-lumivex-ele-id="${name}"` : '');
  const written = rows.map((row) => {
    // Cells are parted at spaces, so a formula in these rows can't contain one. Its cell starts
    // out empty and shows a result only after a settling.
    const cells = row.split(' ').map((text, at) => {
      const formula = text.startsWith('=') ? ` data-lx-grid-formula="${text}"` : '';
      return `<td${idOf(`${row.split(' ')[0]}-${at}`)}${formula}>${formula ? '' : text}</td>`;
    });
    return `<tr${idOf(row.split(' ')[0]!)}>${cells.join('')}</tr>`;
  });
  return `<section data-lx-sheet-tab><table data-lx-grid>${written.join('')}</table></section>`;
}

/**
 * Once settled, March shows 10 20, April 20 40, Sum 30 60 and Tax 3 6.
 */
const SALES = [
  'Month Sold Twice',
  'March 10 =B2*2',
  'April 20 =B3*2',
  'Sum =SUM(B2:B3) =SUM(C2:C3)',
  'Tax =B4*0.1 =C4*0.1',
];

// Each row gives a name, the place, what is put there, and the cells of Sum and Tax afterwards. A
// row at either edge of B2:B3 must join the sum as one in the middle does: 10 + 20 + 100 = 130,
// and the tax on it 13. The copied =B3*2 has to mean its own row, so May gives 200 and the second
// sum is 20 + 40 + 200 = 260.
test.each([
  [
    'a row above the total',
    /(?=<tr[^>]*><td[^>]*>Sum)/,
    '<tr><td>May</td><td>100</td><td></td></tr>',
    '130 60 13 6',
  ],
  [
    'two rows there',
    /(?=<tr[^>]*><td[^>]*>Sum)/,
    '<tr><td>May</td><td>100</td></tr><tr><td>June</td><td>1</td></tr>',
    '131 60 13.1 6',
  ],
  [
    'a row at the top of the list',
    /(?=<tr[^>]*><td[^>]*>March)/,
    '<tr><td>May</td><td>100</td><td></td></tr>',
    '130 60 13 6',
  ],
  [
    'two rows there',
    /(?=<tr[^>]*><td[^>]*>March)/,
    '<tr><td>May</td><td>100</td></tr><tr><td>June</td><td>1</td></tr>',
    '131 60 13.1 6',
  ],
  [
    'a row among them',
    /(?=<tr[^>]*><td[^>]*>April)/,
    '<tr><td>May</td><td>100</td><td>7</td></tr>',
    '130 67 13 6.7',
  ],
  [
    'a copy of a row',
    /(?=<tr[^>]*><td[^>]*>Sum)/,
    '<tr><td>May</td><td>100</td><td data-lx-grid-formula="=B3*2">40</td></tr>',
    '130 260 13 26',
  ],
  ['another row gone', /<tr[^>]*><td[^>]*>March.*?<\/tr>/, '', '20 40 2 4'],
  ['a column before the figures', /(<tr[^>]*><td[^>]*>[^<]*<\/td>)/g, '$1<td>x</td>', 'x 30 60 x 3 6'],
])('formulas go on naming their cells where Vyr has written %s', async (_, place, added, results) => {
  // Without ids, the rows have to be matched by what they contain, and the results must be the
  // same.
  for (const hasIds of [true, false]) {
    const before = (await settleDocumentOffline('', sheetOf(SALES, hasIds))).html;
    const { html } = await settleDocumentOffline(before, before.replace(place, added));
    const cells = Array.from(html.matchAll(/<td[^>]*>([^<]*)/g), ([, text]) => text);
    // Looks from the Sum row on and leaves out the two labels, as the rows above differ from case
    // to case.
    const shown = cells.slice(cells.indexOf('Sum')).filter((text) => !['Sum', 'Tax'].includes(text!));
    expect(shown.join(' '), `ids: ${hasIds}`).toBe(results);
  }
});

// June becomes row 2 and pushes the others down. The sum over the whole list grows to take it in,
// from B2:B4 to B2:B5, while the one over March and April only moves along, to B3:B4.
test('what only the first rows of a list are asked for stays with these when Vyr puts one in above them', async () => {
  const list = ['Month Sold', 'March 10', 'April 20', 'May 30', 'Sum =SUM(B2:B4)', 'Spring =SUM(B2:B3)'];
  const before = (await settleDocumentOffline('', sheetOf(list, true))).html;
  const after = before.replace(/(?=<tr[^>]*><td[^>]*>March)/, '<tr><td>June</td><td>100</td></tr>');
  const { html } = await settleDocumentOffline(before, after);
  expect(html.match(/=SUM\(B\d:B\d\)/g)).toEqual(['=SUM(B2:B5)', '=SUM(B3:B4)']);
});

// April moves up to row 2 with =B3*2, which would now read March's 10 and show 20. It has to show
// 40, so the formula must follow its row.
test.each([true, false])('rows that Vyr has sorted name their own cells, ids: %s', async (hasIds) => {
  const before = (await settleDocumentOffline('', sheetOf(SALES, hasIds))).html;
  const sorted = before.replace(/(<tr[^>]*><td[^>]*>March.*?<\/tr>)(.*?<\/tr>)/, '$2$1');
  const { html } = await settleDocumentOffline(before, sorted);
  const cells = Array.from(html.matchAll(/<td[^>]*>([^<]*)/g), ([, text]) => text);
  // Skips the three cells of the header.
  expect(cells.slice(3, 9).join(' ')).toBe('April 20 40 March 10 20');
});

// Each formula already names its own row. Taking the last two for moved rows would shift them a
// second time, so the page must come back unchanged.
test('formulas that Vyr has written for a new row among rows that are alike stay as they are written', async () => {
  const settled = async (...rows: string[]) => (await settleDocumentOffline('', sheetOf(rows, false))).html;
  const before = await settled('0 =A1*2', '0 =A2*2', '0 =A3*2', 'End');
  const after = await settled('0 =A1*2', '7 =A2*2', '0 =A3*2', '0 =A4*2', 'End');
  expect((await settleDocumentOffline(before, after)).html).toBe(after);
});

// The sum of the new sheet leaves out Deposit in row 4 and must go on doing so. It would grow if
// this table were taken for an edited form of the sales sheet that stood first before.
test('a new sheet before another one keeps the formulas with which it was written', async () => {
  const named = (sheet: string, id: string) => sheet.replace('<table', `<table data-lumivex-ele-id="${id}"`);
  const before = named(sheetOf(SALES, true), 'sales');
  const costs = sheetOf(['Item Cost', 'Rent 10', 'Food 20', 'Deposit 5', 'Sum =SUM(B2:B3)'], false);
  const { html } = await settleDocumentOffline(before, named(costs, 'costs') + before);
  expect(html.match(/=SUM\(B2:B\d\)/g)).toEqual(['=SUM(B2:B3)', '=SUM(B2:B3)']);
});

// The edit sets the sum to April and May, rows 3 and 4, and this one must not be moved or widened.
// The tax, which the edit didn't touch, follows its total from B4 to B5, and the chart's range
// takes in the new row 4.
test('a total that Vyr has written for the new rows stays as it is written, and the chart shows them', async () => {
  const spec: SheetChartSpec = {
    type: 'bar',
    range: 'A1:B3',
    x: 0,
    series: [1],
    headers: true,
    title: '',
    legend: 'none',
  };
  const attrs = sheetChartAttrs(spec).map(([name, value]) => `${name}="${value}"`);
  const sheet = sheetOf(SALES, true).replace('</section>', `<figure ${attrs.join(' ')}></figure></section>`);
  const before = (await settleDocumentOffline('', sheet)).html;
  const after = before
    .replace(/(?=<tr[^>]*><td[^>]*>Sum)/, '<tr><td>May</td><td>100</td><td></td></tr>')
    .replace('=SUM(B2:B3)', '=SUM(B3:B4)');
  const { html } = await settleDocumentOffline(before, after);
  expect(html).toContain('=SUM(B3:B4)');
  expect(html).toContain('=B5*0.1');
  expect(html).toContain('data-lx-chart-range="A1:B4"');
  expect(html).toContain('>May</text>');
});

// The copy in the table is the result of =A1, which is still 60, so it can't take on 99. That
// counts as a failure, and the edited text isn't set back to 60 either.
test('an edit of the text leaves what a table works out, and is left itself', async () => {
  const copy = (id: string, text: string) => `<b data-lx-var="v" data-lumivex-ele-id="${id}">${text}</b>`;
  const table = `<table data-lx-grid><tr><td>60</td><td data-lx-grid-formula="=A1">${copy('a', '60')}</td></tr></table>`;
  const before = (await settleDocumentOffline('', `<p>In all ${copy('b', '60')}</p>${table}`)).html;
  const after = before.replace('id="b">60', 'id="b">99');
  expect(await settleDocumentOffline(before, after)).toMatchObject({
    html: after,
    updatedPlaces: 0,
    failed: 1,
  });
});

// The new day has no number behind it. Read as the one above it, with 46101 for 20/03/2026, it
// counts as 46103, which is then the highest. The formula shows this as a date, and the written
// text stays.
test('a day that Vyr writes below those of a workbook counts as one', async () => {
  const row = (day: string, number = '') =>
    `<tr><td${number && ` data-lx-grid-value="${number}"`}>${day}</td></tr>`;
  const page = (...rows: string[]) =>
    `<table data-lx-grid><tr><td data-lx-grid-formula="=MAX(A2:A3)"></td></tr>${rows.join('')}</table>`;
  const first = row('20/03/2026', '46101');
  const { html } = await settleDocumentOffline(page(first), page(first, row('22/03/2026')));
  expect(html).toContain('data-lx-grid-value="46103" data-lx-grid-num="">Mar 22, 2026<');
  expect(html).toContain('>22/03/2026<');
});

test('a formula for a day that Vyr writes shows a day, and one that somebody has made a number stays one', async () => {
  // A cell is given from inside its open tag on, so ">" alone makes an empty one.
  const page = (...cells: string[]) =>
    `<table data-lx-grid><tr>${cells.map((cell, at) => `<td data-lumivex-ele-id="${at}"${cell}</td>`).join('')}</tr></table>`;
  const number = ' data-lx-grid-format="plain" data-lx-grid-formula="=DATE(2026,3,22)">46103';
  const { html } = await settleDocumentOffline(page('>', number), page('>=DATE(2026,3,20)', number));
  expect(html.match(/(?<=>)[^<>]+(?=<\/td>)/g)).toEqual(['Mar 20, 2026', '46103']);
});

// The copies now say 2, 3 and 1, and neither new value has a better claim, so the third place
// stays at 1.
test('a value that two places change at once is left to the person', async () => {
  const copy = (id: string, text: string) => `<b data-lx-var="v" data-lumivex-ele-id="${id}">${text}</b>`;
  const after = copy('a', '2') + copy('b', '3') + copy('c', '1');
  const result = await settleDocumentOffline(copy('a', '1') + copy('b', '1') + copy('c', '1'), after);
  expect(result).toMatchObject({ html: after, updatedPlaces: 0 });
});

// The recalculation adds a digit on every pass, so the page never settles and the limit of four
// ends it. Cells add up to 4 * 2 = 8 and failures to 4, the same key counts once, and errors are
// those of the last pass, 4, not the sum of 1 to 4.
test('passes end, also when each one changes the page', async () => {
  let passes = 0;
  const result = await settleDocument('', '<p data-lx-var="a">', {
    propagate: async (_, html) => ({ html, updatedKeys: ['k'], translatedKeys: [], failed: 1 }),
    recalc: (html) => ({ html: `${html}${passes++}`, tables: 1, changedCells: 2, errors: passes }),
  });
  expect(result).toMatchObject({ updatedPlaces: 1, recalculatedCells: 8, errors: 4, failed: 4 });
});
