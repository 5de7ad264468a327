// What people have written as figures and days is what questions get, and what the sheet that is made from the same file adds up.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import { evaluateGridCell } from '#shared/sheets/grid/evaluator.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { gridSortOrder } from '#shared/sheets/grid/sort-and-filter.ts';
import { convertSpreadsheet } from '../../sheets/import/convert-spreadsheet.ts';
import { readSheetTabs } from '../../sheets/read-sheet-tabs.ts';
import { createDataEngine } from './data-engine.ts';

/**
 * One temporary folder serves all tests: made before the first, removed with everything in it
 * after the last. Its random ending keeps runs at the same time apart.
 */
let folder: string;
/**
 * Goes up with each call of `taken`, before anything is awaited, so that no two calls write to the
 * same CSV or Parquet file.
 */
let count = 0;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-figures-'));
});
afterAll(() => rm(folder, { recursive: true, force: true }));

/**
 * Takes the way of a real file: written to disk, ingested into Parquet, then queried. The rows
 * stop at 1000, so `most` asks the database for the largest `b` of the whole table. Every CSV
 * given here therefore needs a column named `b`. The rows come back as bare values in the order of
 * the columns, so `row[1]` is the second one.
 */
async function taken(csv: string, locale = 'en-GB', kind = 'csv') {
  const engine = createDataEngine({ locale });
  const name = join(folder, String(count++));
  await writeFile(`${name}.csv`, csv);
  const profile = await engine.ingest(`${name}.csv`, kind, `${name}.parquet`);
  const { data } = await engine.query(`${name}.parquet`, { limit: 1000 });
  const most = await engine.query(`${name}.parquet`, { aggregations: [{ mode: 'max', field: 'b' }] });
  return { profile, rows: data.map((row) => Object.values(row)), most: most.data[0]!.max_b };
}

/**
 * The sheet's side of the comparison: the header is dropped, and the second cell of each row is
 * read as a number. A cell's `raw` goes before its shown text; null comes back where neither reads
 * as a number.
 */
async function inSheet(csv: string, lang: string): Promise<(number | null)[]> {
  const { html } = await sheetOf(csv, lang);
  const [, ...rows] = readSheetTabs(html)[0]!.rows;
  return rows.map(({ cells }) => parseNumericText(cells[1]!.raw ?? cells[1]!.text));
}

function sheetOf(csv: string, lang: string) {
  const bytes = Buffer.from(csv);
  return convertSpreadsheet({
    name: 'a.csv',
    size: bytes.length,
    // `end` is the last byte wanted, while `subarray` stops before its end. Without the 1, a range
    // from 0 to 3 would give three bytes instead of four.
    readRange: async (start, end) => bytes.subarray(start, end + 1),
    readAll: async () => bytes,
    lang,
  });
}

/**
 * `semicolons('950', '1,250')` is "a;b", "x;950" and "x;1,250" on three lines. As semicolons part
 * the fields, a comma can stand in a number without quotes.
 */
const semicolons = (...numbers: string[]) => `a;b\n${numbers.map((number) => `x;${number}`).join('\n')}`;
const tabs = (...numbers: string[]) => semicolons(...numbers).replaceAll(';', '\t');
/**
 * `last` is given first but stands at the very end, below 2500 rows of 7,125. Those and 1,250 can
 * be read two ways; only 0,500 settles it, as no group of thousands follows a lone 0.
 */
const late = (last: string, ...numbers: string[]) => semicolons(...numbers, ...Array(2500).fill('7,125'), last);

// Each case holds the file, the language, the numbers expected of both readers, and whether a
// warning must say that the reading was assumed. Without the last, no warning of any kind may
// appear.
test.each<[string, string, number[], boolean?]>([
  // Nothing but the delimiter tells.
  [semicolons('1,250', '2,500', '12,125', '3,000'), 'en', [1.25, 2.5, 12.125, 3], true],
  [semicolons('1,250', '2,500', '12,125', '3,000'), 'de', [1.25, 2.5, 12.125, 3], true],
  // The other numbers tell.
  [semicolons('1,250', '0,500'), 'en', [1.25, 0.5]],
  [semicolons('950', '1,250', '3,000'), 'en', [950, 1250, 3000]],
  [semicolons('950', '1,250', '3,000'), 'de', [950, 1250, 3000]],
  [semicolons('1,250', '1.5'), 'en', [1250, 1.5]],
  [semicolons('0', '1.250'), 'en', [0, 1250]],
  [semicolons('1.255', '12.5'), 'de', [1.255, 12.5]],
  [semicolons('1.250', '2.500.000'), 'en', [1250, 2_500_000]],
  [semicolons('1,00,000', '50,000'), 'en', [100_000, 50_000]],
  [semicolons('12500,125', '1.250'), 'en', [12_500.125, 1250]],
  // So do the other columns.
  ['a;b\n3,50;1.250\n7,25;2.125', 'en', [1250, 2125]],
  ['a;b\n3.5;1,250\n7.25;2,125', 'de', [1250, 2125]],
  ['a;b\n05.03;1,250\n06.03;2,125', 'en', [1.25, 2.125], true],
  // A number far down tells of those above.
  [late('0,500', '1,250'), 'en', [1.25, ...Array(2500).fill(7.125), 0.5]],
  // Nothing but the person's language tells.
  [semicolons('1.250', '2.125'), 'de', [1250, 2125], true],
  [semicolons('1.250', '2.125'), 'en', [1.25, 2.125], true],
  [tabs('1,250', '2,125'), 'de', [1.25, 2.125], true],
  [tabs('1,250', '2,125'), 'en', [1250, 2125], true],
  // Where commas part the fields, a point stands before decimals.
  ['a,b\nx,1.250\ny,2.125', 'de', [1.25, 2.125]],
  ['a,b\nx,1.250\ny,95', 'en', [1.25, 95]],
  ['a,b\nx,1.250\ny,95', 'de', [1250, 95]],
  ['a,b\nx,"1,250"\ny,"2,125"', 'de', [1250, 2125]],
])(
  '%j (%s) says the same in a sheet and to whoever asks about the file',
  async (csv, lang, numbers, isDoubtful) => {
    const { profile, rows } = await taken(csv, lang);
    expect(await inSheet(csv, lang)).toEqual(numbers);
    // The query stops at 1000 rows, so of the 2502 in the long case only the sheet is checked down
    // to the last. That the first is 1.25 here still shows that the last row was heard.
    expect(rows.map((row) => row[1])).toEqual(numbers.slice(0, 1000));
    expect(profile.warnings.map((warning) => /Whether .* has decimals/.test(warning))).toEqual(
      isDoubtful ? [true] : [],
    );
  },
);

// The cells of a column, parted by "|", the language, and what the database must hold for each.
// One cell decides for its neighbours: 300.00 makes (1,250.00) an amount below zero, while (1) and
// (2) alone stay text, and 31 February leaves the real day beside it as text, too.
test.each<[string, string, (number | string | null)[]]>([
  ['12.50 CHF|1,250.00 CHF', 'en', [12.5, 1250]],
  ['EUR 12,50|EUR 7', 'de', [12.5, 7]],
  ['1.250 kr.|950 kr.', 'da', [1250, 950]],
  ['1 250,50 zł|7,00 zł', 'pl', [1250.5, 7]],
  ['R$ 5,50|R$ 7,00', 'pt-BR', [5.5, 7]],
  ['12.5%|7%', 'en', [0.125, 0.07]],
  ['19 %|7,5 %', 'de', [0.19, 0.075]],
  ['(1,250.00)|300.00|$-', 'en', [-1250, 300, null]],
  ['1.250,00-|300,00', 'de', [-1250, 300]],
  ['(1)|(2)', 'en', ['(1)', '(2)']],
  ['5 kg|7 kg', 'en', ['5 kg', '7 kg']],
  ['5,-|7,-', 'de', ['5,-', '7,-']],
  ['26-03-31|26-04-01', 'en', ['2026-03-31', '2026-04-01']],
  ['31-03-26|01-04-26', 'en', ['2026-03-31', '2026-04-01']],
  ['26.03.31|01.04.29', 'de', ['1931-03-26', '2029-04-01']],
  ['5. März 2026|12. April 2026', 'de', ['2026-03-05', '2026-04-12']],
  ['5 mars 2026|12 avril 2026', 'fr', ['2026-03-05', '2026-04-12']],
  ['March 5, 2026|April 12, 2026', 'en', ['2026-03-05', '2026-04-12']],
  ['05-MAR-26|12-APR-26', 'en', ['2026-03-05', '2026-04-12']],
  ['5 March 2026|31 February 2026', 'en', ['5 March 2026', '31 February 2026']],
  ['5 May|12 May', 'en', ['5 May', '12 May']],
])('%s (%s) is one value for a sum, a condition, a sort and Vyr', async (list, lang, values) => {
  const cells = list.split('|');
  const csv = semicolons(...cells);
  expect((await taken(csv, lang)).rows.map((row) => row[1])).toEqual(values);
  const tab = readSheetTabs((await sheetOf(csv, lang)).html)[0]!;
  const held = tab.rows.slice(1).map((row) => row.cells[1]!.raw ?? row.cells[1]!.text);
  const numbers = values.filter((value) => typeof value === 'number');
  // A sheet of one column: the imported cells without their header, and below them an empty cell
  // for formulas. Two cells fill A1 and A2, and the formula goes to A3.
  const model = {
    text: [...held.map((text) => [text]), ['']],
    formula: [...held.map(() => []), [undefined]] as (string | undefined)[][],
    locale: gridLocaleForLang(lang),
  };
  // Each call overwrites the formula of the one before. It stands below the range that it asks
  // about, so it never counts itself.
  const resultOf = (formula: string) => {
    model.formula[held.length] = [formula];
    return evaluateGridCell(model, held.length, 0).value;
  };
  const cellsOf = `A1:A${held.length}`;
  // Days that are written out are no amounts.
  expect(resultOf(`=SUM(${cellsOf})`)).toBe(numbers.reduce((sum, number) => sum + number, 0));
  const days = values.filter((value) => /^\d{4}-/.test(String(value)));
  for (const day of days) {
    // Days written as year, month and day sort as text just as they do in time. Of 2026-03-31 and
    // 2026-04-01, two are since the first and one is since the second.
    const isSince = (other: unknown) => String(other) >= String(day);
    // Where a comma stands before decimals, it can't part the arguments of a formula as well.
    const separator = model.locale.decimal === ',' ? ';' : ',';
    expect(resultOf(`=COUNTIF(${cellsOf}${separator}">=${day}")`)).toBe(days.filter(isSince).length);
  }
  // The header has been dropped already; the one footer row keeps the formula cell out of the
  // sort.
  const sorted = gridSortOrder(model, { col: 0, dir: 'asc' }, { headerRows: 0, footerRows: 1 });
  const order = values
    .map((_, at) => at)
    .filter((at) => typeof values[at] === 'number' || days.includes(values[at]!));
  // Columns with a text or a gap are left out here: the three cells with "$-" give only two places
  // to compare. For 1250 and 950 the order must be 1, 0.
  if (order.length === values.length)
    expect(sorted.slice(0, order.length)).toEqual(order.sort((a, b) => (values[a]! < values[b]! ? -1 : 1)));
});

test('what the program has written itself needs no rule', async () => {
  // In German, 1.255 in a column like this would be 1255. As kind `tab`, it keeps its point as the
  // decimal sign, though "12,5" is still read by its comma and n/a is still no value.
  const { rows } = await taken('a,b,c\n"12,5",1.255,1.255\n"3,5",7.125,n/a', 'de', 'tab');
  expect(rows).toEqual([
    [12.5, 1.255, 1.255],
    [3.5, 7.125, null],
  ]);
});

const first = (cell: string, ...rest: string[]) =>
  `a;b\n${[cell, ...rest].map((one) => `x;${one}`).join('\n')}`;

// The first column is turned into amounts like 1.250,50 under the name Betrag, which only a
// decimal comma fits. Whatever the second column holds, be it a day that doesn't exist or a price
// below 25,000 whole numbers, Betrag must stay one of numbers.
test.each<[string, string, unknown]>([
  ['days of a bank', first('31.03.26', '01.04.26'), '2026-03-31'],
  ['days with hyphens', first('31-03-26', '01-04-26'), '2026-03-31'],
  ['a birthday', first('31.03.45', '01.04.29'), '1945-03-31'],
  ['years before months', first('2026.03.31'), '2026-03-31'],
  ['days behind a blank', first(' 2026-03-31', '2026/04/01'), '2026-03-31'],
  ['Korean days', first('2026. 3. 31.', '2026. 12. 1.'), '2026-03-31'],
  ['Czech days', first('31. 3. 2026', '1. 12. 2026'), '2026-03-31'],
  ['days with gaps', first('31.03.2026', '-', ''), '2026-03-31'],
  ['whole years with gaps', first('2026-03-31', 'n/a'), '2026-03-31'],
  ['moments', first('31.03.26 17:05'), '2026-03-31T17:05:00.000Z'],
  ['versions', first('1.2.34', '1.10.2'), '1.2.34'],
  ['parts', first('0x10', '12'), '0x10'],
  ['a day that there isn’t', first('31.02.26', '01.03.26'), '31.02.26'],
  ['numbers that are none', first('1.5', 'NaN', '2'), 1.5],
  ['whole numbers and a price', first('1', ...Array(25_000).fill('2'), '12.75'), 1],
])('%s don’t change what the other columns are', async (_, csv, value) => {
  const { profile, rows } = await taken(csv.replaceAll('x;', '1.250,50;').replace('a;', 'Betrag;'));
  expect([rows[0]![1], rows[0]![0]]).toEqual([value, 1250.5]);
  expect(profile.columns[0]).toMatchObject({ name: 'Betrag', kind: 'float' });
});

const MANY = 25_000;

// The last cells lie beyond the rows that `taken` returns, so the largest value is compared. In a
// column that stays text it is the last by spelling: "2" comes after "1.250,00" and "0.5", which
// no single decimal sign fits.
test.each<[string, string[], string, unknown]>([
  ['numbers behind a long gap', [...Array(MANY).fill('n/a'), '9,5', '12,5'], 'float', 12.5],
  ['days behind a long gap', [...Array(MANY).fill('n/a'), '31.03.26'], 'date', '2026-03-31'],
  ['numbers behind empty cells', [...Array(MANY).fill(''), '5', '12'], 'float', 12],
  ['amounts behind a short gap', [...Array(100).fill('n/a'), '$9.50', '$12.50'], 'float', 12.5],
  ['a day behind a short gap', [...Array(100).fill('-'), '5 March 2026'], 'date', '2026-03-05'],
  ['a word below a few amounts', [...Array(100).fill('$2.50'), 'soon'], 'category', 'soon'],
  ['another currency', ['$1', ...Array(MANY).fill('$2'), '€5'], 'category', '€5'],
  ['a price below whole numbers', [...Array(MANY).fill('2'), '12.75'], 'float', 12.75],
  ['a point below a comma', ['1.250,00', ...Array(MANY).fill('2'), '0.5'], 'category', '2'],
  ['another spelling below days', [...Array(MANY).fill('2026-03-31'), '31-03-26'], 'category', '31-03-26'],
  [
    'a time below days',
    [...Array(MANY).fill('2026-03-31'), '2026-04-02 17:30'],
    'datetime',
    '2026-04-02T17:30:00.000Z',
  ],
])('%s counts as it is, however far down', async (_, cells, kind, value) => {
  const { profile, most } = await taken(first(cells[0]!, ...cells.slice(1)));
  expect([profile.columns[1]!.kind, most]).toEqual([kind, value]);
});

// `hasAmounts` marks texts that hold measures which can't be added up. "10%" beside "5" mixes
// shares and plain numbers and stays text; beside "0" it becomes 0.1, as units are asked only of
// cells with a figure from 1 to 9. "07030" is a mere code: no number starts with such a zero.
test.each([
  [
    ['$10', '€20', '$30'],
    ['$10', true],
  ],
  [
    ['10%', '5'],
    ['10%', true],
  ],
  [
    ['10%', '0'],
    [0.1, undefined],
  ],
  [
    ['$10', '20'],
    [10, undefined],
  ],
  [
    ['12 kg', '950 g'],
    ['12 kg', true],
  ],
  [
    ['8:30', '26:10'],
    ['8:30', true],
  ],
  [
    ['12/31/2024', '31/12/2024'],
    ['12/31/2024', true],
  ],
  [
    ['soon', ...Array(60).fill('soon'), '12 kg'],
    ['soon', true],
  ],
  [
    ['07030', '10001'],
    ['07030', undefined],
  ],
  [
    ['Ulm', 'Bonn'],
    ['Ulm', undefined],
  ],
  [
    ['2026-03-31', 'soon'],
    ['2026-03-31', undefined],
  ],
])('%j can be measured, or only be read', async (cells, [value, hasAmounts]) => {
  const { profile, rows } = await taken(first(cells[0]!, ...cells.slice(1)));
  expect([rows[0]![1], profile.columns[1]!.hasAmounts]).toEqual([value, hasAmounts]);
});

// A total makes the column's sum twice its last figure: 120 + 80 + 200 is 400. With subtotals it
// is three times: 36 for 12. Without a name or an empty cell in its place, a row needs more than
// two rows above it and a figure of at least 100, so 207 counts, but Dora's 4 below 1, 2 and 1
// doesn't.
test.each([
  ['a,b\nNorth,120\nSouth,80\nTotal,200', 'a != Total'],
  ['a,b\nNorth,120\nSouth,80\n,200\nAs of March,', 'b != 200'],
  ['a,b\nNorth,120\nSouth,80\nWest,7\nAll of it,207\nAs of March,', 'b != 207'],
  ['a;b\nNord;120,5\nSüd;80\nSumme;200,5', 'a != Summe'],
  ['a,b\nx,1\ny,2\nSubtotal,3\nz,4\nw,5\nSubtotal,9\nTotal,12', 'a != Total'],
  ['a,b\nNorth,1\nSouth,2\nWest,3', null],
  ['a,b\nAnn,1\nBen,2\nCem,1\nDora,4', null],
  ['a,b\nTotal,0\nTotal,0\nTotal,0', null],
  ['a,b\nx,5\ny,5', null],
])('%j ends with a total: %s', async (csv, filter) => {
  const { warnings, columns } = (await taken(csv)).profile;
  // The whole list is compared, so a table without a total must give no other warning either.
  expect(warnings).toEqual(filter ? [expect.stringContaining(`by the filter "${filter}"`)] : []);
  expect(columns[1]!.isTotalled).toBe(filter ? true : undefined);
});

test('a balance above the table of a bank is none of its rows', async () => {
  // Four lines of one or two fields stand above a header of five. The balance must neither become
  // a row nor change the kinds of the columns below.
  const above = '"Account";"DE12 3456"\n""\n"Balance of 31.03.2026";"1.234,56 €"\n""\n';
  const table =
    '"Day";"b";"Who";"To";"For"\n"31.03.26";"-12,5";"Ann";"x";"y"\n"30.03.26";"1.000";"Ben";"y";"z"\n';
  const { profile } = await taken(above + table);
  expect(profile.columns.map(({ name, kind }) => `${name} ${kind}`)).toEqual([
    ...['Day date', 'b float', 'Who text', 'To text', 'For text'],
  ]);
});

test('amounts beside a column of several currencies are not added up without a word', async () => {
  const { profile } = await taken('a,b\nUSD,10\nEUR,20\nUSD,30\n');
  // Nor may 30 pass for the total of 10 and 20: this must be the only warning.
  expect(profile.warnings).toEqual([expect.stringContaining('group by "a"')]);
  expect(profile.columns[1]).not.toHaveProperty('sum');
  expect((await taken('a,b\nUSD,10\nUSD,20\n')).profile.warnings).toEqual([]);
});
