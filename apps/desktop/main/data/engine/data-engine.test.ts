/*
 * Runs the data engine on small tables and compares what it says of them, and what it answers,
 * with values worked out by hand. Most cases go the whole way: a CSV is written to a temporary
 * folder, taken in as Parquet, and then asked through a query. The others hand over records
 * without a file, or call the database, the query runner and the type mapping directly. The
 * folder, a counter for file names and one engine with a British locale are shared, so the folder
 * has to exist before the first case.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { DatasetQuery } from '#shared/responses/dataset-query.ts';
import { createDataEngine } from './data-engine.ts';
import { DatasetQueryTimeoutError, openDatabase, withQueryDeadline } from './database.ts';
import { mapDuckType } from './profile.ts';
import { runDuckdbQuery } from './run-query.ts';
import { dataEngineSelfCheck } from './self-check.ts';

let folder: string;
let count = 0;
/**
 * The locale decides cases below: with en-GB a date like 03/04/2024 is read day first. The cases
 * that need the other order bring an engine of their own.
 */
const engine = createDataEngine({ locale: 'en-GB' });

beforeAll(async () => {
  // Every sign of it means something in a pattern, and "a=b" would be a column.
  folder = join(await mkdtemp(join(tmpdir(), 'lx-engine-')), "My [files] a=b 'x'");
  await mkdir(folder, { recursive: true });
});
// The folder lies inside the one that mkdtemp made, so its parent is removed; otherwise an empty
// folder would be left behind by each run.
afterAll(() => rm(join(folder, '..'), { recursive: true, force: true }));

/**
 * Takes a CSV in and gives back its profile and a way to ask about it. The counter keeps cases
 * from writing over each other's files. The "[1]" in the name would be a set of characters in a
 * glob, where "0[1].csv" means "01.csv", so a path that is taken for a pattern finds nothing. The
 * function for questions drops the total; a case that checks it queries the Parquet file itself.
 */
async function taken(csv: string | Uint8Array, own = engine) {
  const name = join(folder, `${count++}[1]`);
  await writeFile(`${name}.csv`, csv);
  const profile = await own.ingest(`${name}.csv`, 'csv', `${name}.parquet`);
  const ask = async (query: DatasetQuery) => (await own.query(`${name}.parquet`, query)).data;
  return { profile, ask, parquet: `${name}.parquet` };
}

/**
 * Four rows with two gaps: the last has no region, the third no net price. The amounts add up to
 * 120 + 80 + 40 + 9 = 249, so a sum of 249 below means that no row was filtered out.
 */
const SALES =
  'Region,Amount,Day,Net price\nNorth,120,2024-01-02,1.5\nSouth,80,2024-01-20,2\nNorth,40,2024-02-01,\n,9,2024-02-02,3\n';

describe('a question', () => {
  let sales: Awaited<ReturnType<typeof taken>>;
  beforeAll(async () => {
    sales = await taken(SALES);
  });
  const sum = [{ mode: 'sum', field: 'Amount' }];
  // Half-formed questions are answered, not refused. A "between" with one bound and an "in" with
  // no values filter nothing, so the sum stays 249. An unknown granularity groups by the plain
  // date, and both a sum without a field and an unknown mode become a count. Names match in any
  // case, and a name that is already in the result gets ":1". The average leaves gaps out: (1.5 +
  // 2 + 3) / 3. "Not North" gives 80 and not 89, because a comparison with an empty region is
  // neither true nor false in SQL.
  test.each<[DatasetQuery, object[]]>([
    [{ aggregations: sum }, [{ sum_Amount: 249 }]],
    [
      { groupBy: ['Region'], aggregations: sum, sort: 'sum_amount', order: 'desc', limit: 2 },
      [
        { Region: 'North', sum_Amount: 160 },
        { Region: 'South', sum_Amount: 80 },
      ],
    ],
    [
      { groupBy: [{ field: 'Day', granularity: 'month' }], aggregations: [{ mode: 'count', field: 'Region' }] },
      [
        { Day: '2024-01-01T00:00:00.000Z', count_Region: 2 },
        { Day: '2024-02-01T00:00:00.000Z', count_Region: 2 },
      ],
    ],
    [{ groupBy: [{ field: 'Day', granularity: 'fortnight' }], limit: 1 }, [{ Day: '2024-01-02' }]],
    [{ groupBy: ['Region', 'region'], limit: 1 }, [{ Region: 'North', 'Region:1': 'North' }]],
    [
      {
        aggregations: [
          { mode: 'avg', field: 'Net price' },
          { mode: 'count-unique', field: 'Region' },
        ],
      },
      [{ avg_Net_price: 6.5 / 3, count_unique_Region: 2 }],
    ],
    [{ aggregations: [{ mode: 'sum' }, { mode: 'median', field: 'Amount' }] }, [{ count: 4, 'count:1': 4 }]],
    [{ filters: [{ field: 'Region', op: 'contains', value: 'OR' }], aggregations: sum }, [{ sum_Amount: 160 }]],
    [{ filters: [{ field: 'Amount', op: 'between', value: [100] }], aggregations: sum }, [{ sum_Amount: 249 }]],
    [{ filters: [{ field: 'Region', op: 'in', value: [] }], aggregations: sum }, [{ sum_Amount: 249 }]],
    [{ filters: [{ field: 'Amount', op: 'gt', value: '79.5' }], aggregations: sum }, [{ sum_Amount: 200 }]],
    [{ filters: [{ field: 'Net price', op: 'equals', value: '2' }], aggregations: sum }, [{ sum_Amount: 80 }]],
    [
      {
        filters: [
          { field: 'Day', op: 'gte', value: '2024-01-10' },
          { expr: { op: 'not', args: [{ op: '=', args: [{ field: 'Region' }, { value: 'North' }] }] } },
        ],
        aggregations: sum,
      },
      [{ sum_Amount: 80 }],
    ],
    [{ sort: 'Amount', limit: 1 }, [{ Region: null, Amount: 9, Day: '2024-02-02', 'Net price': 3 }]],
  ])('%j', async (query, rows) => {
    expect(await sales.ask(query)).toEqual(rows);
  });

  test('a column may be called like a condition', async () => {
    const { ask } = await taken('id,paid = yes\n1,x\n2,y\n');
    const filters = [{ field: 'paid = yes', op: 'not-equals', value: 'x' }];
    expect(await ask({ filters })).toEqual([{ id: 2, 'paid = yes': 'y' }]);
  });

  test('counts also what lies beyond its limit', async () => {
    const { parquet } = await taken(`n\n${Array.from({ length: 5000 }, (_, at) => at).join('\n')}\n`);
    expect(await engine.query(parquet, { limit: 2 })).toMatchObject({
      data: [{ n: 0 }, { n: 1 }],
      total: 5000,
    });
    // A larger limit is cut to 1000 rows without an error, so whoever asks for more has to look at
    // the total.
    expect((await engine.query(parquet, { limit: 9999 })).data).toHaveLength(1000);
  });

  // In SQL, current_user is a value even where no column has that name, so names have to be
  // checked against the columns before a statement is built. The message lists the columns, which
  // lets a model correct its question.
  test.each<[DatasetQuery, string]>([
    [
      { groupBy: ['current_user'] },
      'There is no column "current_user". The columns are: Region, Amount, Day, Net price',
    ],
    [{ filters: [{ field: 'Region', op: 'equals', value: 'a\0b' }] }, 'U+0000'],
    [{ filters: [{ expr: { value: Number.NaN } }] }, 'non-finite number literal'],
    [{ filters: [{ expr: { value: {} } }] }, 'unsupported literal type'],
    [{ filters: [{ expr: { op: 'read_text', args: [{ value: '/etc/passwd' }] } }] }, 'no condition'],
  ])('%j is refused', async (query, why) => {
    await expect(sales.ask(query)).rejects.toThrow(why);
  });

  test('can join tables', async () => {
    const heads = await taken('Region,Head\nNorth,Ann\n');
    // One source may consist of several files that are read as one table. The sales are given
    // twice here, so North sums to 2 * (120 + 40) = 320.
    const sources = [
      { alias: 's', path: [sales.parquet, sales.parquet] },
      { alias: 'h', path: heads.parquet },
    ];
    const on = [{ left: 's.Region', right: 'h.Region' }];
    const query = {
      groupBy: ['Head', 's.Region', 'h.Region'],
      aggregations: [{ mode: 'sum', field: 'Amount' }],
    };
    const { data } = await runDuckdbQuery(sources, { ...query, joins: [{ on }] });
    expect(data).toEqual([{ Head: 'Ann', Region: 'North', 'Region:1': 'North', sum_Amount: 320 }]);
    // The left join also keeps the sales without a head: the groups are North, South and the empty
    // region.
    expect((await runDuckdbQuery(sources, { ...query, joins: [{ type: 'left', on }] })).data).toHaveLength(3);
  });

  test('ends at its deadline, and so does the work behind it', async () => {
    const database = await openDatabase({ files: [] });
    // 10 million times 100,000 pairs, far more than can be counted within the 100 ms below.
    const endless = database.run(
      'SELECT count(*) FROM range(10000000) a, range(100000) b WHERE a.range * b.range % 7 = 3',
    );
    await expect(withQueryDeadline(database, endless, 100)).rejects.toThrow(DatasetQueryTimeoutError);
    // The query's own promise has to fail too: this shows that the work was interrupted and not
    // just left running after the caller got an answer. The database can't be used afterwards, as
    // the next line checks.
    await expect(endless).rejects.toThrow('Interrupt');
    await expect(database.run('SELECT 1')).rejects.toThrow();
  });

  test('reads no other file, whatever its statement says', async () => {
    const database = await openDatabase({ files: [sales.parquet] });
    const [other] = (await readdir(folder)).filter((name) => name.endsWith('.csv'));
    // The quotes in the path are doubled because the folder's name contains some. Otherwise the
    // statement would fail for its syntax, and the case would pass without showing that a
    // neighbouring file is out of reach.
    for (const sql of [
      `SELECT * FROM read_text('/etc/hostname')`,
      `SELECT * FROM read_csv('${join(folder, other!).replaceAll("'", "''")}')`,
      `ATTACH '${tmpdir()}/x.db'`,
      'SET enable_external_access=true',
      'INSTALL httpfs',
    ])
      await expect(database.run(sql)).rejects.toThrow();
    database.close();
  });
});

describe('a file', () => {
  const latin = (text: string) => Buffer.from(text, 'latin1');
  // Puts one odd row behind 30,000 plain ones, where a type guessed from the beginning of the file
  // would already be settled as integer.
  const late = (last: string) => `a,b\n${'1,2\n'.repeat(30_000)}${last}\n`;
  // Each case has a name, the file, its columns as "name kind", and the first row. Text stays text
  // where a number would lose something: the zero of 07030, or the last digit of 9007199254740993,
  // which is 2^53 + 1. A point can mean two things: 1.250 is 1250 beside a column with decimal
  // commas, while 1.255 above a 10 stays 1.255. The bytes \x80, \x84 and \x93 are signs only in
  // Windows-1252, not in Latin-1. In the replacements "$1" stays as written, since a plain string
  // as the pattern captures no groups.
  test.each<[string, string | Uint8Array, string[], unknown[]]>([
    ['with codes', 'zip,yes\n07030,yes\n10001,no\n', ['zip text', 'yes text'], ['07030', 'yes']],
    ['in an older encoding', latin('Stadt;n\nKöln;1\n'), ['Stadt text', 'n integer'], ['Köln', 1]],
    [
      'of Excel’s "Unicode text"',
      Buffer.from('\ufeffStadt\tn\nKöln\t1\n', 'utf16le'),
      ['Stadt text', 'n integer'],
      ['Köln', 1],
    ],
    [
      'with a title',
      'Sales 2024,,\n,,\nRegion,Amount,Day\nNorth,1,2024-01-02\n,,\n',
      ['Region text', 'Amount integer', 'Day date'],
      ['North', 1, '2024-01-02'],
    ],
    [
      'with rows of other lengths',
      'a,b,c\n1,2,3\n4,5\n6,7,8,9\n',
      ['a integer', 'b integer', 'c integer', 'column3 integer'],
      [1, 2, 3, null],
    ],
    ['with lines in cells', 'a,b,c\n"x\ny",2,3\n1,2\n', ['a text', 'b integer', 'c integer'], ['x\ny', 2, 3]],
    ['whose last number is none', late('N/A,2'), ['a float', 'b integer'], [1, 2]],
    [
      'of a German Windows',
      Buffer.from('Müller;Preis\nx \x80 \x84y\x93;1,5\n', 'latin1'),
      ['Müller text', 'Preis float'],
      ['x € „y“', 1.5],
    ],
    [
      'with pictures in UTF-16',
      Buffer.from('\ufeffa\tn\n😀\t1\n', 'utf16le'),
      ['a text', 'n integer'],
      ['😀', 1],
    ],
    ['that names its delimiter', 'sep=;\r\na;b\r\nx, y;1,5\r\n', ['a text', 'b float'], ['x, y', 1.5]],
    ['with a title over two columns', '# Boats\na,b\nx,1\ny,2\n', ['a text', 'b integer'], ['x', 1]],
    ['with a sentence', 'a\nYes, please\nNo\n', ['a text', 'column1 text'], ['Yes', ' please']],
    ['with thousands behind points', 'a;b\nx;1.500\ny;10\n', ['a text', 'b float'], ['x', 1500]],
    ['with thousands beside prices', 'a;b\n1,50;1.250\n2,5;1.125\n', ['a float', 'b float'], [1.5, 1250]],
    ['with measures', 'a;b\nx;1.255\ny;10\n', ['a text', 'b float'], ['x', 1.255]],
    [
      'with shares and gaps',
      "a,b,c\n12.5%,1'234.5,-\nn/a,–,7\n",
      ['a float', 'b float', 'c float'],
      [0.125, 1234.5, null],
    ],
    [
      'with numbers of accounts',
      'a,b\n12345678901234567890123,9007199254740993\n1,2\n',
      ['a text', 'b text'],
      ['12345678901234567890123', '9007199254740993'],
    ],
    [
      'with prices',
      'a,b,c\n"$1,234.50","12,5",007\n-$3,"1,5",1\n',
      ['a float', 'b float', 'c text'],
      [1234.5, 12.5, '007'],
    ],
    ['with decimal commas in its first column', 'a;b\n12,75;x\n3,5;y\n', ['a float', 'b text'], [12.75, 'x']],
    ['with prices of other countries', 'a;b\n1.234,50 €;x\n3 €;1,5\n', ['a float', 'b text'], [1234.5, 'x']],
    [
      'with a price that is none',
      late('"$3.50",1').replace('\n1,2', '\n"$1",2'),
      ['a float', 'b integer'],
      [1, 2],
    ],
    ['with one odd price', late('gift,1').replace('\n1,2', '\n"$1",2'), ['a category', 'b integer'], ['$1', 2]],
    [
      'with one name twice',
      'a,A,"x""y",}{\n1,2,3,4\n',
      ['a integer', 'A_1 integer', 'x"y integer', '}{ integer'],
      [1, 2, 3, 4],
    ],
    [
      'with times',
      'at,n\n2024-01-02 03:04:05,10:15\n',
      ['at datetime', 'n text'],
      ['2024-01-02T03:04:05.000Z', '10:15:00'],
    ],
  ])('%s', async (_, csv, kinds, first) => {
    const { profile, ask } = await taken(csv);
    expect(profile.columns.map(({ name, kind }) => `${name} ${kind}`)).toEqual(kinds);
    // Compares by position, so the order of the columns counts as well. JavaScript moves keys that
    // look like integers to the front, so a new case shouldn't call a column "2024".
    expect(Object.values((await ask({ limit: 1 }))[0]!)).toEqual(first);
  });

  test('tells what it holds', async () => {
    // Every third row from 0 to 99 is South, which makes 34, and 66 are North. North is expected
    // first although the file starts with South. The numbers 0 to 99 add up to 4950.
    const rows = Array.from({ length: 100 }, (_, at) => `${at % 3 ? 'North' : 'South'},${at}`);
    const { profile } = await taken(`Region,n\n${rows.join('\n')}\n`);
    expect(profile).toMatchObject({ rows: 100, warnings: [] });
    expect(profile.columns[0]).toMatchObject({
      kind: 'category',
      samples: ['North', 'South'],
      top: [{ count: 66 }, {}],
    });
    expect(profile.columns[1]).toMatchObject({ kind: 'integer', min: 0, max: 99, mean: 49.5, sum: 4950 });
  });
});

describe('dates that can be read two ways', () => {
  const american = createDataEngine({ locale: 'en-US' });
  const assumed = (order: string) => `Read as ${order} (assumed from the uploader's locale)`;
  const proven = (order: string) =>
    `Read as ${order} (matching another column in this file that proves the order)`;
  // 03/04/2024 alone follows the locale and leaves a warning. Another column can settle the order
  // against the locale: 12/31/2024 has no 31st month, so the British engine reads 03/04 as 4
  // March. Dates with only one reading bring no warning. A column with both 12/31 and 31/12 fits
  // neither order and stays text, and so does 1.2.34.
  test.each([
    ['d\n03/04/2024\n05/06/2024\n', engine, ['2024-04-03'], assumed('day-first')],
    ['d\n03/04/2024\n05/06/2024\n', american, ['2024-03-04'], assumed('month-first')],
    [
      'd,e\n03/04/2024,12/31/2024\n05/06/2024,01/02/2024\n',
      engine,
      ['2024-03-04', '2024-12-31'],
      proven('month-first'),
    ],
    [
      'd,e\n03/04/24,31.12.2024\n05/06/24,01.02.2024\n',
      american,
      ['2024-04-03', '2024-12-31'],
      proven('day-first'),
    ],
    [
      'd,e\n3/4/2024 5:06 PM,2024-12-31\n',
      american,
      ['2024-03-04T17:06:00.000Z', '2024-12-31'],
      assumed('month-first'),
    ],
    ['d,e\n31/12/2024,1.2.34\n', american, ['2024-12-31', '1.2.34'], undefined],
    ['d\n2024-03-04\n', american, ['2024-03-04'], undefined],
    ['d\n12/31/2024\n31/12/2024\n', american, ['12/31/2024'], undefined],
  ])('%j', async (csv, own, first, warning) => {
    const { profile, ask } = await taken(csv, own);
    expect(Object.values((await ask({ limit: 1 }))[0]!)).toEqual(first);
    expect(profile.warnings.length).toBe(warning ? 1 : 0);
    if (warning)
      expect(profile.warnings[0]).toContain(`in "d" — every value is valid read either way. ${warning}`);
  });
});

test('records are a table, whatever their fields are called', async () => {
  // Parsed from JSON because "__proto__" in an object literal would set the prototype instead of
  // making a field. The record also holds a quote in a name, an empty name, "A" beside "a", a
  // list, and a field whose type changes in the second record.
  const records = [
    JSON.parse('{"a\\"b":"x","__proto__":1,"":2,"A":1.5,"a":[1,2],"mixed":"n","late":null}'),
    { 'a"b': 'y', mixed: 5, late: '2024-01-02', A: 2 },
  ];
  const { data } = await engine.queryRecords(records, {});
  // Compared as pairs, which checks the order of the columns and shows "__proto__" as a field like
  // the others. A field that one record lacks is null there, and the mixed column becomes text, so
  // 5 turns into '5'.
  expect(data.map((row) => Object.entries(row))).toEqual([
    [
      ['a"b', 'x'],
      ['__proto__', 1],
      ['column', 2],
      ['A', 1.5],
      ['a_1', '1, 2'],
      ['mixed', 'n'],
      ['late', null],
    ],
    [
      ['a"b', 'y'],
      ['__proto__', null],
      ['column', null],
      ['A', 2],
      ['a_1', null],
      ['mixed', '5'],
      ['late', '2024-01-02'],
    ],
  ]);
  expect(await engine.queryRecords([], {})).toEqual({ data: [], total: 0, page: 1, pageSize: 0 });
  // Records without a single field still count as rows.
  expect((await engine.queryRecords([{}, {}], { aggregations: [{ mode: 'count' }] })).data).toEqual([
    { count: 2 },
  ]);
});

// In records, only dates that start with the full year become dates. 03-04-2024 stays as it was
// typed, although this engine has a locale that could settle its order.
test.each([
  ['2024-04-03', 'date', '2024-04-03'],
  ['2024-04-03 10:00:00', 'datetime', '2024-04-03T10:00:00.000Z'],
  ['03-04-2024', 'text', '03-04-2024'],
  ['31-03-26', 'text', '31-03-26'],
  ['12-11-10', 'text', '12-11-10'],
])('what people have answered with %s is a %s', async (a, kind, value) => {
  const records = [{ a }, { a }];
  expect((await engine.profileRecords(records)).columns[0]!.kind).toBe(kind);
  expect((await engine.queryRecords(records, {})).data[0]).toEqual({ a: value });
});

// The number of distinct values matters for text: 980 in 1000 rows make an id, 12 make a category,
// but 8 in 8 rows are plain text, too few rows to call them ids. An integer column stays one even
// with 5 values in 1000 rows.
test.each([
  ['UINTEGER', 5, 1000, 'integer'],
  ['VARCHAR', 980, 1000, 'id'],
  ['VARCHAR', 12, 1000, 'category'],
  ['VARCHAR', 8, 8, 'text'],
  ['TIMESTAMP WITH TIME ZONE', 1, 1, 'datetime'],
  ['DECIMAL(10,2)', 1, 1, 'float'],
  ['INTERVAL', 1, 1, 'text'],
])('%s with %i values in %i rows is "%s"', (type, distinct, rows, kind) => {
  expect(mapDuckType(type, distinct, rows)).toBe(kind);
});

test('the engine checks itself', async () => {
  expect(await dataEngineSelfCheck(engine)).toEqual({ ok: true, csvTotal: 240, xlsxTotal: 42 });
  // A failing engine must come back as a result and not as a rejection, with its message cut to
  // 300 characters.
  const broken = { ...engine, ingest: () => Promise.reject(new Error('x'.repeat(400))) };
  expect(await dataEngineSelfCheck(broken)).toEqual({ ok: false, error: 'x'.repeat(300) });
});

// The names may stand below other lines: details of an account, a title of two cells, or a row
// with gaps above a full one. A column without a name is called by its position, counted from 0,
// so the third is "column2". The last cases have notes under an empty heading; their first line
// must still be taken as the names and not as data.
test.each([
  ['Konto;DE12\nStand;Mai\n\nTag;Zweck;Betrag\n1.5.2026;Miete;850\n', ['Tag', 'Zweck', 'Betrag']],
  ['Class,5a\nName,Points,Grade\nAda,12,1\n', ['Name', 'Points', 'Grade']],
  ['Month,January,,\nItem,Shop,Price,Note\nTea,Hill,3,\n', ['Item', 'Shop', 'Price', 'Note']],
  [',Jan,Feb\nRent,850,850\n', ['column0', 'Jan', 'Feb']],
  ['Item,Price,\nTea,3,cheap\n', ['Item', 'Price', 'column2']],
  ['Name,Town,\nAda,Ulm,a\nBen,Bonn,b\n', ['Name', 'Town', 'column2']],
  ['Guest,Coming,\nAda,yes,with cake\nBen,no,\nCem,2,\n', ['Guest', 'Coming', 'column2']],
  ['Name,Phone,\nAda,none,mother\nBen,0170 123,father\n', ['Name', 'Phone', 'column2']],
])('the columns of %j', async (csv, names) => {
  const { ask } = await taken(csv);
  expect(Object.keys((await ask({ limit: 1 }))[0]!)).toEqual(names);
});
