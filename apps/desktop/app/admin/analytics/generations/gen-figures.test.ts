/*
 * Tests the sentences, rankings and scales built from one small set of kinds. In that set, edits
 * lead by number, cost and failures, so they would win every answer if they were counted as new
 * things.
 */
import { expect, test } from 'vitest';
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { fmtMs, genAnswers, genLede, moneyScale } from './gen-figures.ts';
import { type KindRow, sortKinds } from './kinds.ts';
import { trendSeries } from './trend-series.ts';

/**
 * Nothing is cancelled and all that did not fail succeeded, so as many have ended as were made.
 */
const row = (
  kind: string,
  made: number,
  costUsd: number,
  failed = 0,
  p50Ms: number | null = null,
): KindRow => ({
  kind,
  made,
  costUsd,
  failed,
  p50Ms,
  succeeded: made - failed,
  cancelled: 0,
});
/**
 * Without the edits there are 82 things for $8, the base of the shares below. Page and deck tie at
 * 40.
 */
const KINDS = [
  row('edit', 900, 90, 800),
  row('page', 40, 2, 4, 50),
  row('deck', 40, 6, 8),
  row('form', 2, 0, 2),
];
const stats = (kinds: KindRow[], made = 82): GenerationStats => ({
  window: { days: 7, since: '', until: '' },
  totals: { people: 1, made, costUsd: 98, allAiUsd: 120 },
  daily: [],
  doors: [],
  kinds,
  contentTypes: { captured: 0, labelled: 0, rows: [] },
});

test('changes of existing work are never what is made most, costs most or fails most', () => {
  // The tie goes to page, which comes first: 40 of 82 is 49%. Deck has $6 of $8, so 75%, and $0.15
  // each. Its 8 failures of 40 are 20%, against 10% for page.
  expect(genAnswers({ kinds: KINDS })).toEqual({
    mostMade: { kind: 'page', made: 40, share: '49%' },
    costliest: { kind: 'deck', costUsd: 6, share: '75%', each: 0.15 },
    // Two forms have failed: too few to say so.
    failingMost: { kind: 'deck', failed: 8, ended: 40, pct: '20%' },
  });
  // With nothing but edits there is no new thing to name, so all three are null.
  expect(genAnswers({ kinds: [row('edit', 1, 1)] })).toEqual({
    mostMade: null,
    costliest: null,
    failingMost: null,
  });
});

test('one sentence for each answer', () => {
  expect(genLede(stats(KINDS))).toBe(
    '1 person generated 82 things in the last 7 days. Pages are made most (49%). Decks cost the most: $6.00 (75% of what new generations cost).',
  );
  expect(genLede(stats([], 0))).toBe('Nothing was generated in the last 7 days by the people counted here.');
});

// 'failed' goes by share, not by number: form has 2 of 2, edit 800 of 900. By 'time', the one kind
// with a measured time comes first.
test.each([
  ['made', 'edit deck page form'],
  ['cost', 'edit deck page form'],
  ['failed', 'form edit deck page'],
  ['time', 'page edit deck form'],
] as const)('sorted by %s', (sort, kinds) => {
  expect(
    sortKinds(KINDS, sort)
      .map(({ kind }) => kind)
      .join(' '),
  ).toBe(kinds);
});

test('the trend has kinds of its own, files from chat, all others, and no edits', () => {
  // The 9 edits show up nowhere, and neither does page, whose only value is 0. `chat_pdf` and
  // `chat_doc` share one series, and `project` falls under 'other'.
  const daily: GenerationStats['daily'] = [
    { day: '1', made: { deck: 1, edit: 9, chat_pdf: 2 }, costUsd: 0 },
    { day: '2', made: { chat_doc: 1, project: 4, page: 0 }, costUsd: 0 },
  ];
  expect(trendSeries({ daily }).map(({ key, values }) => [key, ...values])).toEqual([
    ['deck', 1, 0],
    ['chat', 2, 1],
    ['other', 0, 4],
  ]);
});

test('durations and the top of a scale of money', () => {
  // 59,500 ms round to 60 seconds and so move on to minutes.
  expect([999, 1000, 59_499, 59_500, 150_000, null].map(fmtMs)).toEqual([
    '999 ms',
    '1 s',
    '59 s',
    '1.0 min',
    '2.5 min',
    '—',
  ]);
  expect([moneyScale([0.3, 12]), moneyScale([]), moneyScale([0.004])]).toEqual([20, 1, 0.005]);
});
