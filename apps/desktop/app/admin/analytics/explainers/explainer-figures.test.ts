/*
 * Checks the wording and the arithmetic of the figures about explainers with plain data, without
 * rendering. One answer is shared by the first tests, which change a copy where they need another
 * case, so it must not be mutated.
 */
import { expect, test } from 'vitest';
import type { ExplainerStats } from '#shared/service/admin/analytics/explainers.ts';
import { explainerFunnel, explainerLede, explainerOutcomes, unitCostRows } from './explainer-figures.ts';

/**
 * More are opened (11) than finished (8), so that the cap shows, and the sample has a base of its
 * own (5).
 */
const STATS: ExplainerStats = {
  window: { days: 30, since: '', until: '' },
  headline: { explainers: 12, makers: 1, finished: 8, costUsd: 4, revoiceUsd: 0.5 },
  unitCost: { all: { mean: 0.5 }, engine: [], length: [], voice: [] },
  plays: { begun: 0, half: 0, ended: 0, surfaces: [] },
  funnel: {
    started: 12,
    finished: 8,
    opened: 11,
    edited: 2,
    published: 3,
    exported: 1,
    inserted: 2,
    sample: { finished: 5 },
  },
};

test('nobody gets further than the step before, and each outcome has its base', () => {
  expect(explainerFunnel(STATS).map(({ value }) => value)).toEqual([12, 8, 8]);
  expect(explainerOutcomes(STATS).map(({ of, pending }) => [of, pending])).toEqual([
    [8, undefined],
    [8, undefined],
    [8, true],
    [5, true],
  ]);
});

test('the sentence has a cost only where one is known', () => {
  const started = '1 person started 12 video explainers in the last 30 days (8 finished).';
  expect(explainerLede(STATS)).toBe(`${started} Each finished one cost $0.50 on average; $4.50 in all.`);
  expect(explainerLede({ ...STATS, unitCost: { ...STATS.unitCost, all: { mean: null } } })).toBe(started);
});

// With "finished", full and short tie at 2 and the key decides. With "each" the averages are 1.50,
// 0.20 and 0.05.
test.each([
  ['finished', 'brief full short'],
  ['each', 'full brief short'],
  ['cost', 'full brief short'],
] as const)('what they cost in the order of "%s"', (sort, order) => {
  const costs = [
    { key: 'short', finished: 2, costUsd: 0.1 },
    { key: 'full', finished: 2, costUsd: 3 },
    { key: 'brief', finished: 5, costUsd: 1 },
  ];
  expect(
    unitCostRows(costs, sort)
      .map(({ key }) => key)
      .join(' '),
  ).toBe(order);
});
