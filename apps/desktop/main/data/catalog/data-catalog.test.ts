/*
 * These tests put real files and form answers into a temporary workspace and ask about them
 * through the two tools that a model calls. A question passes through serverToolInput, is answered
 * by queryTool as JSON text, and is parsed again, so the tests see what a model would see. The
 * workspace, its store and the log are shared variables that are made anew before each test, so a
 * test writes its own files first and asks afterwards. In the tables of cases, an expected text is
 * looked for in the error, and anything else is compared with the rows.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sheetDocumentHtml, sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { serverToolInput } from '../../device-ai/chat/tool-input.ts';
import { loadWorkbookLibrary } from '../../sheets/workbook-library.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { dataService, type WorkspaceData } from '../data-service.ts';
import { LocalDatasets } from '../local-datasets.ts';

let folder: string;
let datasets: LocalDatasets;
let data: WorkspaceData;
/**
 * What the service logs. Errors whose messages were not written for models end up here, so an
 * empty list means that nothing failed unexpectedly.
 */
let lines: string[];

// The order matters: the store needs the folder, and the datasets need the store. The service is
// given the same two objects, so an answer that a test adds through datasets is seen by data.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-catalog-'));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  datasets = new LocalDatasets(store);
  lines = [];
  data = dataService({ store, datasets, log: (line) => lines.push(line) });
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const SALES =
  'Region,Amount,Sold at\nNorth,120,2024-01-31 10:00:00\nSouth,80,2024-02-01 09:00:00\nNorth,40,2024-02-03 00:00:00\n';
/** On a busy machine, a file may take so long that it is told of the next time. */
const list = async (input = {}) => {
  // Asks until nothing is left over. The field more also appears when the list is too long for one
  // answer, and asking again would not shorten it, so tests that use this keep their workspaces
  // small.
  for (;;) {
    const told = JSON.parse(await data.listTool(input));
    if (!told.more) return told;
  }
};
/** As a model writes its call. */
const ask = async (datasetId: string, call: Record<string, unknown>) =>
  JSON.parse(await data.queryTool(serverToolInput('query_data', { datasetId, ...call })));

// Both are checked because they find out separately: hasDatasets looks for forms and files itself,
// while listTool builds the whole list first.
test('a workspace without tables says so, and DuckDB’s files are nowhere', async () => {
  expect([await data.hasDatasets(), await list()]).toEqual([
    false,
    { datasets: [], note: 'There are no tables or form answers here yet.' },
  ]);
});

// One workspace with each kind of source: a workbook, a CSV file, a document with two tabs and a
// form. The five ids expected below are one for each file or form, and one for each tab of the
// document.
test('files, tabs and forms are listed with their columns, and asked about by name', async () => {
  const { utils, write } = await loadWorkbookLibrary();
  const book = utils.book_new();
  const sheet = utils.aoa_to_sheet([
    ['Day', 'Hours'],
    [45_292, 1234.567],
  ]);
  // The cell holds the day number 45292, and only this format makes it a day. It is expected back
  // as a date, 2024-01-01.
  sheet.A2!.z = 'dd/mm/yyyy';
  // This format shows no decimals, yet the minimum expected below is 1234.567: the stored number
  // counts, not the one displayed.
  sheet.B2!.z = '#,##0';
  utils.book_append_sheet(book, sheet, 'T');
  await mkdir(join(folder, 'Work'));
  await writeFile(
    join(folder, 'Work/hours.xlsx'),
    write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array,
  );
  await writeFile(join(folder, 'sales [2024].csv'), SALES);
  const cell = (text: string) => `<td>${text}</td>`;
  // The price is made from the year, so the tabs can be told apart: 2023 gives $1,023.50 and 2024
  // gives $1,024.50.
  const tabs = ['2023', '2024'].map((year) =>
    sheetTabHtml(
      year,
      `<tr><th>Item</th><th>Price</th></tr><tr>${cell('Boat')}${cell(`$1,${year.slice(1)}.50`)}</tr>`,
    ),
  );
  await writeFile(join(folder, 'Budget.html'), sheetDocumentHtml('Budget', tabs));
  // A page without a table, which must be missing from the list.
  await writeFile(join(folder, 'letter.html'), '<p>Dear Ann</p>');
  // The form declares seats only. The answers below also send zip, which is expected as a column
  // all the same.
  const id = await datasets.createDataset({ page: 'a.html', name: 'Sign up', fields: [{ name: 'seats' }] });
  const { writeKey } = await datasets.mintWriteKey(id, []);
  for (const [seats, zip] of [
    ['9', '07030'],
    ['10', '10001'],
  ])
    await datasets.addAnswer(writeKey, { seats, zip });

  expect(await data.hasDatasets()).toBe(true);
  const told = Object.fromEntries((await list()).datasets.map((one: { id: string }) => [one.id, one]));
  expect(Object.keys(told).sort()).toEqual(
    ['Budget.html#2023', 'Budget.html#2024', 'Work/hours.xlsx', id, 'sales [2024].csv'].sort(),
  );
  // Numbers and times are told by their range, texts by samples. The last sale was at midnight, so
  // its time is cut off and 2024-02-03 remains, while the first keeps its 10:00.
  expect(told['sales [2024].csv']).toEqual({
    id: 'sales [2024].csv',
    name: 'sales [2024]',
    rows: 3,
    columns: [
      { name: 'Region', kind: 'text', samples: ['North', 'South'] },
      { name: 'Amount', kind: 'integer', min: 40, max: 120 },
      { name: 'Sold at', kind: 'datetime', min: '2024-01-31T10:00:00.000Z', max: '2024-02-03' },
    ],
  });
  expect(told['Work/hours.xlsx'].columns).toMatchObject([
    { kind: 'date', min: '2024-01-01' },
    { kind: 'float', min: 1234.567 },
  ]);
  const [, seats, zip] = told[id].columns;
  // Seats were sent as texts. The maximum of 10 shows that they are compared as numbers, since as
  // text "9" would be greater. The zip stays text, because as a number 07030 would lose its zero.
  expect([seats, zip]).toMatchObject([{ kind: 'integer', max: 10 }, { samples: ['07030', '10001'] }]);

  // A name that matches nothing brings back the whole list of five, so a length of one proves that
  // the words were understood.
  expect((await list({ name: 'my hours' })).datasets).toHaveLength(1);
  // Two names hold 2024 besides the words of the question, but "budget" leaves one tab. Its
  // $1,024.50 is read as a number.
  expect((await ask('budget 2024', { aggregations: 'sum(Price)' })).rows).toEqual([{ sum_Price: 1024.5 }]);
  // Other wordings of a calculation lead to the same column names: "total" becomes sum_seats, and
  // 9 and 10 make 19.
  expect((await ask(id, { aggregations: 'max of seats, total(seats)' })).rows).toEqual([
    { max_seats: 10, sum_seats: 19 },
  ]);
  // The brief knows the number of rows because the listing above has already taken the file in.
  // Otherwise it would hold no more than the names in the header.
  expect((await data.briefs()).find(({ name }) => name === 'sales [2024]')).toMatchObject({ rows: 3 });
  expect(lines).toEqual([]);
});

// Asked of the three sales in SALES. Sorting by Amount means the sum of it, largest first, so a
// limit of 1 leaves North with 120 + 40 = 160. Months and years are named by their first day. A
// day without an hour means the whole day: "<= 2024-02-01" includes the sale at 09:00, and "after
// 2024-01-31" leaves out the one at 10:00. Wordings that are not understood must give an error
// that names what is possible, never a guessed number.
test.each<[Record<string, string | number>, unknown]>([
  [
    { groupBy: 'region', aggregations: 'sum(amount)', sort: 'Amount', limit: 1 },
    [{ Region: 'North', sum_Amount: 160 }],
  ],
  [
    { groupBy: 'month(Sold at)', aggregations: 'count' },
    [
      { 'Sold at': '2024-01-01', count: 1 },
      { 'Sold at': '2024-02-01', count: 2 },
    ],
  ],
  [
    { groupBy: 'Sold at by year', aggregations: 'average of Amount' },
    [{ 'Sold at': '2024-01-01', avg_Amount: 80 }],
  ],
  [{ aggregations: 'count', filters: 'Region is not South; Amount >= 40.5' }, [{ count: 1 }]],
  [{ aggregations: 'count', filters: 'Region not in (South, West)' }, [{ count: 2 }]],
  [{ aggregations: 'count', filters: 'Amount between 40' }, 'takes two values'],
  [{ aggregations: 'count', filters: 'Sold at between 2024-01-01 and 2024-01-31' }, [{ count: 1 }]],
  [{ aggregations: 'count', filters: 'Sold at between 2024-01-01, 2024-01-31' }, [{ count: 1 }]],
  [{ aggregations: 'count', filters: 'Sold at <= 2024-02-01' }, [{ count: 2 }]],
  [{ aggregations: 'count', filters: 'Sold at in 2024-01-31, 2024-02-01' }, [{ count: 2 }]],
  [{ aggregations: 'count', filters: 'Sold at != 2024-01-31' }, [{ count: 2 }]],
  [{ aggregations: 'count', filters: 'Region equals North' }, [{ count: 2 }]],
  [{ aggregations: 'count', filters: 'Region not-equals North' }, [{ count: 1 }]],
  [{ aggregations: 'count', filters: 'Region starts-with No' }, [{ count: 2 }]],
  [{ aggregations: 'count', filters: 'Sold at after 2024-01-31' }, [{ count: 2 }]],
  [{ aggregations: 'count', filters: 'Region = North and Amount > 50' }, [{ count: 1 }]],
  [{ aggregations: 'count', filters: 'Amount between 30 and 90 and Region is North' }, [{ count: 1 }]],
  [{ aggregations: 'count', filters: 'Region like North' }, 'is none of equals'],
  [{ aggregations: 'count', filters: 'Region does not contain North' }, 'is none of equals'],
  [{ aggregations: 'count', filters: 'Region not contains North' }, 'is none of equals'],
  [{ aggregations: 'count-unique(Region)' }, [{ count_unique_Region: 2 }]],
  [{ aggregations: '3 * Amount' }, 'is none of count'],
  [{ aggregations: 'sum(Region)' }, '"Region" holds no numbers'],
  [{ aggregations: 'median(Amount)' }, 'is none of count'],
  [{ groupBy: 'Country' }, 'There is no column "Country". The columns are: Region, Amount, Sold at'],
  [{ groupBy: 'Region', sort: 'Amount' }, 'can be sorted by: Region'],
])('%j', async (call, answer) => {
  await writeFile(join(folder, 'sales.csv'), SALES);
  const { rows, error } = await ask('sales.csv', call);
  // If a question that should be refused is answered after all, error is undefined and this check
  // fails.
  if (typeof answer === 'string') expect(error).toContain(answer);
  else expect(rows).toEqual(answer);
});

/**
 * Four guests with gaps: Paid is empty for two, Seats for bread and Here for Tea. The counts below
 * depend on these gaps.
 */
const GUESTS = `Name,Paid,Class,Region,Seats,Here
Äpfel,yes,Grade 7,North,2,x
bread,,Grade 8,West,,x
Tea,yes,Grade 7,South,3,
Apples,,Grade 7,North,1,x
`;

// Empty cells count as different from a value: "Seats != 2" finds 3, 1 and the empty one, where
// plain SQL would drop the last. Here holds a mark or nothing, so an empty cell means no. Paid
// holds the word yes, so its empty cells are not taken for no and "Paid = no" finds 0. "Region =
// North and West" is read as a list of values, since no guest has two regions. An "or" between two
// different columns is refused.
test.each<[string, unknown]>([
  ['Paid != yes', { count: 2 }],
  ['Paid is empty', { count: 2 }],
  ['Paid = ""', { count: 2 }],
  ['Paid is not null', { count: 2 }],
  ['Paid = true', { count: 2 }],
  ['Paid = no', { count: 0 }],
  ['Here = no', { count: 1 }],
  ['Here != false', { count: 3 }],
  ['Region = North and West', { count: 3 }],
  ['Region is one of North, West', { count: 3 }],
  ['Seats is empty', { count: 1 }],
  ['Seats != 2', { count: 3 }],
  ['Class = 7', { count: 3 }],
  ['Region = North or West', { count: 3 }],
  ['Region = North, West', { count: 3 }],
  ['Region = North or Region = West', { count: 3 }],
  ['Region != North, South', { count: 1 }],
  ['Region = North, Class = Grade 7', { count: 2 }],
  ['Region = North or Seats > 2', 'write: "Region in A, B"'],
])('of a list of guests, those with %s', async (filters, answer) => {
  await writeFile(join(folder, 'guests.csv'), GUESTS);
  const { rows, error } = await ask('guests.csv', { aggregations: 'count', filters });
  if (typeof answer === 'string') expect(error).toContain(answer);
  else expect(rows).toEqual([answer]);
});

// More towns than a table's profile names.
const TOWNS = 'Aachen Bonn Celle Dresden Emden Fulda Gera Halle Jena Kiel Lindau Mainz Neuss Passau Ulm'.split(
  ' ',
);

// There are 30 rows, two for each of 15 towns, so "Town != Bonn or Ulm" leaves 30 - 4 = 26. A
// comma may divide values or belong to one: "Bonn, Ulm" is two towns, but "Fish, Bonn" is a single
// food. For a number, "2,3" might be a list or a decimal, so it is refused, whereas "2 or 3" is
// clear.
test.each<[string, number | string]>([
  ['Town = Bonn or Ulm', 4],
  ['Town = Bonn oder Ulm', 4],
  ['Town = either "Bonn" or "Ulm"', 4],
  ['Town = Bonn, Ulm', 4],
  ['Town = bonn', 2],
  ['Town != Bonn or Ulm', 26],
  ['Town == Bonn || Town == Ulm', 4],
  ['Town = Bonn && Class = 2', 2],
  // Nobody lives there.
  ['Town = Bonn or Rome', 2],
  ['Class = 7 or 8', 4],
  ['Food = Fish, Bonn', 1],
  ['Food in "", Ulm', 1],
  ['Seats = 2 or 3', 4],
  ['Seats = 2,3', 'write them as 1500.00'],
  ['Town = Bonn or Seats > 3', 'write: "Town in A, B"'],
])('of people in many towns, those with %s', async (filters, answer) => {
  // Both rows of a town share its class and seats and differ in the food. Bonn, the second town,
  // gets Grade 2 and 2 seats, once with "Fish, Bonn" and once with "Bonn".
  const rows = TOWNS.flatMap((town, at) => [
    `${town},Grade ${at + 1},"Fish, ${town}",${at + 1}`,
    `${town},Grade ${at + 1},${town},${at + 1}`,
  ]);
  await writeFile(join(folder, 'towns.csv'), `Town,Class,Food,Seats\n${rows.join('\n')}\n`);
  const { rows: found, error } = await ask('towns.csv', { aggregations: 'count', filters });
  if (typeof answer === 'string') expect(error).toContain(answer);
  else expect(found).toEqual([{ count: answer }]);
});

test('names are sorted by their letters, and an answer of nothing tells what there is', async () => {
  await writeFile(join(folder, 'guests.csv'), GUESTS);
  const { rows } = await ask('guests.csv', { groupBy: 'Name', sort: 'Name' });
  // By character codes, Tea would come before bread and Äpfel would be last. Here Ä is sorted as
  // an A and case does not matter, so Äpfel precedes Apples because f comes before p.
  expect(rows.map(({ Name }: { Name: string }) => Name)).toEqual(['Äpfel', 'Apples', 'bread', 'Tea']);
  // A count of 0 is a proper answer and no error. The values that do occur come with it, so that
  // the reader can see the other spelling, here North for Nord.
  expect(await ask('guests.csv', { aggregations: 'count', filters: 'Region = Nord' })).toMatchObject({
    rows: [{ count: 0 }],
    values: { Region: ['North', 'South', 'West'] },
  });
  // Whether an empty cell means no, the question tells.
  expect((await ask('guests.csv', { aggregations: 'count', filters: 'Paid = no' })).values).toEqual({
    Paid: ['yes', '(2 empty)'],
  });
});

/**
 * German notation: semicolons between the cells, days before months, years of two digits, and
 * 1.500,00 for one and a half thousand. Kurs mixes dollars and euros.
 */
const STATEMENT = `Buchungstag;Wertstellung;Umsatz in EUR;Beginn;Kurs
01.03.26;01.03.2026 00:00:00;1.500,00;9:05;$10
31.03.26;31.03.2026 17:30:00;995,39;10:15;€20
28.02.26;28.02.2026 00:00:00;-1.496,84;10:45;$30
`;

// The amounts are read as 1500, 995.39 and -1496.84, which make 998.55. Questions have to use the
// notation of the answers: 2026-03-01 for days and 1500.00 for numbers. "1.500" is refused because
// it may mean 1.5 or 1500, and 2026-02-30 because there is no such day. "Beginn > 10:00" finds 2;
// compared as text, 9:05 would be a third. Kurs can be searched for a value, but not added up,
// ranked or sorted, since its currencies differ.
test.each<[Record<string, string | number>, unknown]>([
  [
    { aggregations: 'max(Umsatz in EUR), sum(Umsatz in EUR)' },
    { max_Umsatz_in_EUR: 1500, sum_Umsatz_in_EUR: 998.55 },
  ],
  [{ aggregations: 'count', filters: 'Buchungstag since 2026-03-01' }, { count: 2 }],
  [{ aggregations: 'count', filters: 'Buchungstag = 2026/3/1' }, { count: 1 }],
  [{ aggregations: 'count', filters: 'Buchungstag in 2026-03-01T00:00:00.000Z, 2026-02-28' }, { count: 2 }],
  [{ aggregations: 'count', filters: 'Wertstellung = 2026-03-31T17:30:00.000Z' }, { count: 1 }],
  [{ aggregations: 'count', filters: 'Beginn = 9:05' }, { count: 1 }],
  [{ aggregations: 'count', filters: 'Beginn > 10:00' }, { count: 2 }],
  [{ aggregations: 'count', filters: 'Umsatz in EUR = 1500.00' }, { count: 1 }],
  [{ aggregations: 'count', filters: 'Kurs = €20' }, { count: 1 }],
  [{ aggregations: 'count', filters: 'Buchungstag starts-with 2026-03' }, { count: 2 }],
  [{ aggregations: 'count', filters: 'Buchungstag contains 03.2026' }, 'write them as 2026-03-01'],
  // Each of these would have found nothing, or something else.
  [{ aggregations: 'count', filters: 'Buchungstag = 01.03.2026' }, 'write them as 2026-03-01'],
  [{ aggregations: 'count', filters: 'Buchungstag > 01.03.26' }, 'write them as 2026-03-01'],
  [{ aggregations: 'count', filters: 'Buchungstag = 2026-02-30' }, 'write them as 2026-03-01'],
  [{ aggregations: 'count', filters: 'Umsatz in EUR = 1.500,00' }, 'write them as 1500.00'],
  [{ aggregations: 'count', filters: 'Umsatz in EUR = 1.500' }, 'write 1.5 or 1500'],
  [{ aggregations: 'count', filters: 'Umsatz in EUR between 900,00 and 1.500,00' }, 'takes two values'],
  [{ aggregations: 'count', filters: 'Beginn = noon' }, 'write them as 17:30'],
  [{ aggregations: 'count', filters: 'Kurs > 15' }, 'kept as text'],
  [{ aggregations: 'max(Kurs)' }, 'kept as text'],
  [{ aggregations: 'sum(Kurs)' }, 'kept as text'],
  [{ sort: 'Kurs', limit: 1 }, 'kept as text'],
])('of a bank statement, %j', async (call, answer) => {
  await writeFile(join(folder, 'bank.csv'), STATEMENT);
  const { rows, error } = await ask('bank.csv', call);
  if (typeof answer === 'string') expect(error).toContain(answer);
  else expect(rows).toEqual([answer]);
});

// The same mixture is written as a workbook, a document and a CSV file, because each of them keeps
// the currency in another way.
test('dollars and euros are not added up, wherever they stand', async () => {
  const { utils, write } = await loadWorkbookLibrary();
  const book = utils.book_new();
  const sheet = utils.aoa_to_sheet([['Price'], [10], [20], [30]]);
  // The cells of a workbook hold bare numbers, and the currency stands only in their formats.
  // Whoever ignored the formats would add these up to 60.
  for (const [cell, z] of [
    ['A2', '"$"#,##0'],
    ['A3', '#,##0 "€"'],
    ['A4', '"$"#,##0'],
  ] as const)
    sheet[cell]!.z = z;
  utils.book_append_sheet(book, sheet, 'T');
  await writeFile(join(folder, 'a.xlsx'), write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array);
  const cells = ['Price', '$10', '€20'].map((text) => `<tr><td>${text}</td></tr>`).join('');
  await writeFile(join(folder, 'b.html'), sheetDocumentHtml('b', [sheetTabHtml('b', cells)]));
  await writeFile(join(folder, 'c.csv'), 'Price\n$10\n€20\n');
  // The id is passed to expect as its message, so a failure names the file that caused it.
  for (const id of ['a.xlsx', 'b.html#b', 'c.csv'])
    expect((await ask(id, { aggregations: 'sum(Price)' })).error, id).toContain('kept as text');
});

test('of a workbook with a sheet for each month, the first one answers and says so', async () => {
  const { utils, write } = await loadWorkbookLibrary();
  const book = utils.book_new();
  for (const month of ['January', 'February'])
    utils.book_append_sheet(
      book,
      utils.aoa_to_sheet([
        ['Item', 'Food'],
        ['Tea', 5],
      ]),
      month,
    );
  await writeFile(join(folder, 'a.xlsx'), write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array);
  // Both sheets hold a 5 under Food. A sum of 5 and not 10 shows that the sheets are not added
  // together.
  const { rows, warnings } = await ask('a.xlsx', { aggregations: 'sum(Food)' });
  expect(rows).toEqual([{ sum_Food: 5 }]);
  const told = [expect.stringContaining('"January", was read, and not "February"')];
  expect(warnings).toEqual(told);
  // There is no column Rent on the sheet that was read. The warning must come with the error too,
  // since the column might be on the other sheet.
  expect((await ask('a.xlsx', { aggregations: 'sum(Rent)' })).warnings).toEqual(told);
  // A second sheet without any cells is nothing that a reader could miss, so there must be no
  // warning.
  const early = utils.book_new();
  utils.book_append_sheet(early, utils.aoa_to_sheet([['Food'], [5]]), 'Sheet1');
  utils.book_append_sheet(early, utils.aoa_to_sheet([]), 'Sheet2');
  await writeFile(join(folder, 'b.xlsx'), write(early, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array);
  expect((await ask('b.xlsx', { aggregations: 'sum(Food)' })).warnings).toBeUndefined();
});

test('whoever asks about a table with a total is told of it', async () => {
  await writeFile(join(folder, 'sales.csv'), 'Region,Amount\nNorth,120\nSouth,80\nTotal,200\n');
  // The total is counted as a row: 120 + 80 + 200 = 400. The sum is left as it is, and the warning
  // gives the very filter that leads to 200.
  const { rows, warnings } = await ask('sales.csv', { aggregations: 'sum(Amount)' });
  expect([rows, warnings]).toEqual([[{ sum_Amount: 400 }], [expect.stringContaining('"Region != Total"')]]);
  const left = await ask('sales.csv', { aggregations: 'sum(Amount)', filters: 'Region != Total' });
  expect(left.rows).toEqual([{ sum_Amount: 200 }]);
  // A page that is written of it would state them as figures of the rows.
  expect((await data.briefs())[0]!.profile![1]).not.toHaveProperty('numeric');
});

// The names hold "in" and "and", which also have a meaning in filters, and Preis is the beginning
// of another name. Each filter in the loop fits the second and third rows.
test('a column may have any words in its name', async () => {
  await writeFile(
    join(folder, 'prices.csv'),
    'Preis,Preis in Euro,Profit and loss\n1,50,7\n2,150,9\n3,250,7\n',
  );
  for (const filters of [
    'Preis in Euro > 100',
    '"Preis in Euro" > 100',
    'Preis in 2, 3',
    'Preis in Euro >= 150 and Preis > 1',
  ])
    expect((await ask('prices.csv', { aggregations: 'count', filters })).rows, filters).toEqual([{ count: 2 }]);
  // Two rows have a profit of 7, the first and the third. The condition on Preis leaves the third,
  // so the "and" inside the name must not divide it.
  const both = { aggregations: 'count', filters: 'Preis = 3 and Profit and loss = 7' };
  expect((await ask('prices.csv', both)).rows).toEqual([{ count: 1 }]);
});

test('a question with a comma is one column', async () => {
  await writeFile(join(folder, 'guests.csv'), '"Coming, and with whom?",Seats\nyes,2\nno,\nyes,3\n');
  // The comma inside the question must not divide it, while the one before Seats must. The filter
  // keeps two rows with 2 and 3 seats, hence two groups.
  const { rows } = await ask('guests.csv', {
    groupBy: 'Coming, and with whom?, Seats',
    aggregations: 'count(Coming, and with whom?)',
    filters: 'Coming, and with whom? = yes',
  });
  expect(rows).toHaveLength(2);
});

test('only what is listed can be asked about', async () => {
  await writeFile(join(folder, 'sales.csv'), SALES);
  await writeFile(join(folder, 'other.txt'), SALES);
  // None of these is an id in the list: paths that may well exist on the disk, a file of a kind
  // that is not listed, a name that every JavaScript object has, and a wildcard. All get the same
  // answer with the ids that there are.
  for (const id of ['/etc/passwd', 'other.txt', `${folder}/sales.csv`, 'constructor', '*'])
    expect((await ask(id, {})).error).toContain(`There is no dataset "${id}". Use one of these ids: sales.csv`);
});

test('a file is taken in once, and again when it has changed', async () => {
  const sum = async () => (await ask('sales', { aggregations: 'sum(Amount)' })).rows[0].sum_Amount;
  await writeFile(join(folder, 'sales.csv'), SALES);
  // Two questions at the same moment, before the file has been taken in. Both must get 120 + 80 +
  // 40 = 240.
  expect(await Promise.all([sum(), sum()])).toEqual([240, 240]);
  // The file in which the first version is kept. Its name is remembered in order to see it
  // disappear.
  const [kept] = await readdir(join(folder, '.lumivex/tables'));
  await writeFile(join(folder, 'sales.csv'), `${SALES}West,1000,2024-02-03 00:00:00\n`);
  expect(await sum()).toBe(1240);
  // Listing starts the sweep of old tables without waiting for it, so the next line has to look
  // repeatedly.
  await list();
  await expect.poll(() => readdir(join(folder, '.lumivex/tables'))).not.toContain(kept);
});

test('a broken workbook is told of, and the engine proves that it is well', async () => {
  // It begins like a zip file, which a workbook is, but nothing readable follows.
  await writeFile(join(folder, 'broken.xlsx'), 'PK\u0003\u0004 no workbook');
  await writeFile(join(folder, 'sales.csv'), SALES);
  const { datasets: told } = await list();
  expect(told).toHaveLength(2);
  // The error belongs to the one entry, and the other table is still listed.
  expect(told.find(({ id }: { id: string }) => id === 'broken.xlsx').error).toContain("can't be answered");
  // The first unexpected error starts the self-check, which runs on after the answer has been
  // given. Its line is therefore waited for.
  await expect.poll(() => lines.at(-1)).toBe('[local-data] self-check ok');
});

test('answers have room in a model’s memory', async () => {
  // The notes are between 0 and 89 characters long, so the answer has to be cut by its length and
  // not by a number of rows.
  const rows = Array.from({ length: 900 }, (_, at) => `name ${at},${'x'.repeat(at % 90)}`);
  await writeFile(join(folder, 'people.csv'), `name,note\n${rows.join('\n')}\n`);
  // Calls the tool directly, since the length of the unparsed text is what matters here.
  const text = await data.queryTool({ datasetId: 'people.csv', limit: 500 });
  expect(text.length).toBeLessThan(6000);
  // The total counts all rows of the table, even those beyond the limit of 500, and shown must
  // agree with the rows that really are in the text.
  expect(JSON.parse(text)).toMatchObject({ total: 900, shown: JSON.parse(text).rows.length });
});
