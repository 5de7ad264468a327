/*
 * Checks the steps from stored answers to what a teacher reads, on small rows made by hand. The
 * row helper supplies the fields a test doesn't care about, and each test builds its own data, so
 * they can run in any order. They cover the running of steps, the joining of saves, the figures
 * for a question, telling people apart, hiding names and reading lists of text. Expected values
 * are mostly written out, so a change of rounding, order or log wording shows up here.
 */
import { expect, test } from 'vitest';
import { NO_ANSWER } from '#shared/responses/reports.ts';
import { deidentifyRows } from './deidentify.ts';
import { assessmentPersonKey, peopleFromRead } from './people.ts';
import {
  type PipelineContext,
  ProcessorPipeline,
  type ResponseProcessor,
  type ResponseRow,
} from './pipeline.ts';
import {
  assessmentReduceLatest,
  collapseGenericRows,
  submissionFromRow,
  unnestGenericFormData,
} from './revisions.ts';
import { coerceJsonStringArray } from './string-lists.ts';
import { questionSummary, scorePctOf } from './teacher-report.ts';

/**
 * The minute sets both the id and the time, so "r9" was made nine minutes in; fields in more win
 * over the defaults.
 */
const row = (data: Record<string, unknown>, minute = 0, more: Partial<ResponseRow> = {}): ResponseRow => ({
  id: `r${minute}`,
  data,
  isTest: false,
  submitterUserId: null,
  submitterUserDisplayName: null,
  submitterCookieId: null,
  createdAt: new Date(minute * 60_000),
  datasetId: 'd',
  ...more,
});

test('steps run in their order, and one that fails is left out', async () => {
  const told: string[] = [];
  const tell = (line: string) => void told.push(line);
  const step = (name: string, order: number, more: Partial<ResponseProcessor> = {}): ResponseProcessor => ({
    name,
    order,
    appliesTo: () => true,
    // Each step adds its name to meta.by, which therefore spells out the order in which they ran.
    process: (_, result) => ({ ...result, meta: { by: `${result.meta.by ?? ''}${name}` } }),
    ...more,
  });
  const fail = () => {
    throw new Error('odd');
  };
  // "x" drops out when asked whether it applies. "a" and "b" share order 10 and keep their places,
  // "y" fails at 15, and "c" goes on from "ab" to give "abc".
  const steps = [
    step('c', 20),
    step('a', 10),
    step('b', 10),
    step('x', 1, { appliesTo: fail }),
    step('y', 15, { process: fail }),
  ];
  const pipeline = new ProcessorPipeline(steps, {
    debug: tell,
    warn: tell,
    error: tell,
    // With debug off, told holds the warning and the error alone.
    isLevelEnabled: () => false,
  });
  const context = { dataset: { id: 'd', schemaContract: null, kind: '', queryEngine: '' } } as PipelineContext;
  expect((await pipeline.run(context, { rows: [], meta: {} })).meta.by).toBe('abc');
  expect(told).toEqual([
    '[pipeline] appliesTo threw in "x" — skipping: odd',
    '[pipeline] processor "y" failed — skipping: odd',
  ]);
});

test('of an attempt the last save counts, and of an entry all saves together', () => {
  // The highest revision is in the middle, so "r1" must win although "r2" is newer. The row
  // without an attempt id is left out, and the same attempt id under the account "ben" counts
  // apart.
  const saves = [1, 3, 2].map((revision, at) => row({ attemptId: 'a', revision }, at));
  const latest = assessmentReduceLatest({
    rows: [...saves, row({}), row({ attemptId: 'a' }, 9, { submitterUserId: 'ben' })],
    meta: {},
  });
  expect(latest.rows.map(({ id }) => id)).toEqual(['r1', 'r9']);
  expect(latest.meta).toEqual({ reducedFrom: 5, reducedTo: 2 });

  // Revision 2 of "e" is given first, yet its b of 3 must win over the 2 from revision 1, while a
  // is kept from the older save. In "f" the fields are matched by fieldId.
  const entries = collapseGenericRows([
    row({ entryId: 'e', revision: 2, responses: { b: 3 } }, 2),
    row({ entryId: 'e', revision: 1, userFullName: 'Ada', responses: { a: 1, b: 2 } }, 1),
    row({ entryId: 'f', responses: [{ fieldId: 'x', value: 1 }, { fieldId: 'y' }] }, 3),
    row({ entryId: 'f', responses: [{ fieldId: 'x', value: 2 }] }, 4),
  ]);
  expect(entries.map(({ data }) => data)).toEqual([
    { responses: [{ fieldId: 'x', value: 2 }, { fieldId: 'y' }] },
    { userFullName: 'Ada', a: 1, b: 3 },
  ]);
  expect(Object.keys(unnestGenericFormData({ z: 1, userFullName: ' ', responses: { q1: 'yes' } }))).toEqual([
    'z',
    'userFullName',
    'q1',
  ]);
  expect(submissionFromRow(undefined, row({ a: 1, _score: 5 }))).toMatchObject({
    pageId: null,
    data: { a: 1 },
  });
});

test('a question tells what was right and what people thought', () => {
  // 6 right of 8 graded makes 75, not 60 of the 10 answered. Leaving a question blank is the
  // commonest wrong answer but no misconception, so "B" is named.
  const counts = {
    questionId: 'q1',
    question: 'Where?',
    skills: [],
    timesAnswered: 10,
    graded: 8,
    correct: 6,
    answers: new Map([
      ['A', { count: 4, correct: 2, wrong: 1 }],
      [NO_ANSWER, { count: 5, correct: 0, wrong: 5 }],
      ['B', { count: 1, correct: 0, wrong: 1 }],
    ]),
    options: new Map([['A', null]]),
  };
  const summary = questionSummary(counts);
  expect(summary).toMatchObject({ pctCorrect: 75, difficulty: 'medium', topMisconception: 'B' });
  expect(summary.answers.map(({ answer, correct }) => [answer, correct])).toEqual([
    [NO_ANSWER, false],
    ['A', true],
    ['B', false],
  ]);
  expect(summary).not.toHaveProperty('options');
  // 1.2 is capped at 100, 7 of 9 is rounded to one decimal, and a highest score of 0 gives no
  // percentage.
  expect([{ scaledScore: 1.2 }, { score: 7, maxScore: 9 }, { score: 1, maxScore: 0 }].map(scorePctOf)).toEqual([
    100,
    77.8,
    undefined,
  ]);
});

test('people are who they say they are', () => {
  expect(assessmentPersonKey({ name: '  Ada   Lovelace ' })).toBe('name:ada lovelace');
  // Typing "Anonymous" counts as giving no name, so the attempt's id has to tell people apart.
  expect(assessmentPersonKey({ name: 'Anonymous', attemptId: 'a1' })).toBe('anon:a1');
  const many = Array.from({ length: 900 }, (_, n) => ({ name: `P ${n}` }));
  expect(peopleFromRead(many, { limit: 1000 })).toMatchObject({ total: 900, people: { length: 500 } });
  // "p 1" joins "P 1" under its first spelling, and the doubled space in the search doesn't
  // matter. The limit of 0 falls back to 50.
  expect(peopleFromRead([...many, { name: 'p 1' }], { q: 'p  1', limit: 0 }).people[0]).toMatchObject({
    name: 'P 1',
    attempts: 2,
  });
  const tokens = new Map<string, string>();
  // Both spellings must get the same token, and just the first is remembered for it. Neither the
  // mail nor the account id may be left in the row.
  const rows = [{ name: ' Ada L ', mail: 'x', day: 1, submitterUserId: 'u' }, { name: 'ada  l' }];
  const [first, second] = deidentifyRows(
    rows,
    { name: 'name', mail: 'identity', day: 'redact' },
    'salt',
    tokens,
  );
  expect(first).toEqual({ name: second!.name, day: '[redacted]' });
  expect([...tokens.values()]).toEqual(['Ada L']);
});

// Bare text and a number each become a list of one text.
test.each([
  ['["a","b"]', ['a', 'b']],
  ['a', ['a']],
  [5, ['5']],
  ['', ''],
])('%j is read as the list %j', (value, list) => {
  expect(coerceJsonStringArray(value)).toEqual(list);
});
