// Whatever columns are called and whatever is asked for, a question finds the rows that a plain filter finds.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { csvField } from '#shared/sheets/csv-field.ts';
import { createDataEngine } from './data-engine.ts';

/**
 * Fills random tables with awkward pieces of text, takes them in through the engine, and compares
 * the ids that each filter finds with those that holds, a plain model of the operators, finds in
 * the same rows. One seeded generator makes names, cells and questions in turn, so an added or
 * moved draw changes everything after it. A failing seed can be run alone through VITE_SEED.
 */
const PIECES = [
  ...[
    "'",
    '"',
    "''",
    '""',
    '`',
    ';',
    '--',
    '/*',
    '*/',
    '\\',
    '%',
    '_',
    '$1',
    '{',
    '}',
    '[0]',
    '(',
    ')',
    ',',
    '\n',
  ],
  ...[
    'a',
    'B',
    'é',
    '日本',
    '🦊',
    ' ',
    '1=1',
    ' OR ',
    'NULL',
    'current_user',
    'DROP TABLE t',
    "' OR '1'='1",
    '\u202e',
  ],
];
const OPS = [
  'equals',
  'not-equals',
  'contains',
  'starts-with',
  'in',
  'gt',
  'gte',
  'lt',
  'lte',
  'between',
] as const;
const ROWS = 60;
const QUESTIONS = 20;
/**
 * Unset gives NaN, which like 0 falls back to the three seeds; from 0 the generator would give
 * nothing but zeros.
 */
const chosen = Number(process.env.VITE_SEED);

test.each(chosen ? [chosen] : [1, 2, 3])('seed %i', async (seed) => {
  const next = randomFrom(seed);
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(next() * items.length)]!;
  const text = (most: number) =>
    Array.from({ length: Math.floor(next() * most) + 1 }, () => pick(PIECES)).join('');
  // The leading index keeps the names distinct.
  const names = Array.from({ length: 4 }, (_, at) => `${at}${text(4)}x`);
  // A few values, so that some are found again; a word keeps the column a text.
  const values = ['plain', ...Array.from({ length: 9 }, () => `x${text(3)}x`)];
  // Three texts, a quarter-step number from -50 to 50 (a draw of 0.53 gives 12 / 4 = 3), and the
  // id.
  const table = Array.from({ length: ROWS }, (_, id) => [
    ...names.slice(1).map(() => (next() < 0.1 ? '' : pick(values))),
    String(Math.round((next() - 0.5) * 400) / 4),
    String(id),
  ]);
  // In the order of the cells, so that one index serves both; the number column is the last before
  // the id.
  const columns = [...names.slice(1), names[0]!, 'id'];

  const folder = await mkdtemp(join(tmpdir(), 'lx-hostile-'));
  try {
    const lines = [columns, ...table].map((row) => `${row.map(csvField).join(',')}\n`);
    const [csv, parquet] = [join(folder, 'a.csv'), join(folder, 'a.parquet')];
    await writeFile(csv, lines.join(''));
    const engine = createDataEngine();
    await engine.ingest(csv, 'csv', parquet);
    for (let asked = 0; asked < QUESTIONS; asked++) {
      const at = Math.floor(next() * (columns.length - 1));
      const isNumber = at === columns.length - 2;
      const op = pick(isNumber ? OPS.filter((one) => one !== 'contains' && one !== 'starts-with') : OPS);
      const one = () => (isNumber ? pick([pick(table)[at]!, '9.5', '-3', '1e1']) : pick([...values, text(2)]));
      // The bounds of between come in any order; reversed ones should find nothing.
      const value = op === 'in' || op === 'between' ? [one(), one()] : one();
      const { data } = await engine.query(parquet, {
        filters: [{ field: columns[at]!, op, value }],
        sort: 'id',
        limit: ROWS,
      });
      // Ingest stores an empty cell as null, which only not-equals is expected to find.
      const wanted = table.filter((row) =>
        row[at] === '' ? op === 'not-equals' : holds(row[at]!, op, value, isNumber),
      );
      expect(
        data.map(({ id }) => String(id)),
        `${JSON.stringify(columns[at])} ${op} ${JSON.stringify(value)}`,
      ).toEqual(wanted.map((row) => row.at(-1)));
    }
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});

function holds(cell: string, op: (typeof OPS)[number], value: string | string[], isNumber: boolean): boolean {
  // Compares texts by their UTF-8 bytes, since JavaScript's own comparison goes by UTF-16 units.
  const order = (other: string) =>
    isNumber ? Number(cell) - Number(other) : Buffer.compare(Buffer.from(cell), Buffer.from(other));
  const [first = '', second = ''] = Array.isArray(value) ? value : [value];
  if (op === 'equals') return order(first) === 0;
  if (op === 'not-equals') return order(first) !== 0;
  if (op === 'in') return order(first) === 0 || order(second) === 0;
  if (op === 'gt') return order(first) > 0;
  if (op === 'gte') return order(first) >= 0;
  if (op === 'lt') return order(first) < 0;
  if (op === 'lte') return order(first) <= 0;
  if (op === 'between') return order(first) >= 0 && order(second) <= 0;
  // Signs are escaped before the wildcards go in, or the wildcards would be escaped too: "a_%"
  // becomes "a[^][^]*". Unlike a dot, [^] also matches a line break.
  const pattern = first
    .replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
    .replaceAll('%', '[^]*')
    .replaceAll('_', '[^]');
  return new RegExp(`^${op === 'contains' ? '[^]*' : ''}${pattern}`, 'iu').test(cell);
}

/** The same numbers for the same seed. */
function randomFrom(seed: number): () => number {
  let state = seed * 7919;
  return () => {
    // The product stays far below 2^53, so it is exact, and the remainder is below the divisor, so
    // a draw never reaches 1.
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}
