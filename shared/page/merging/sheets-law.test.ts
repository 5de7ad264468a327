/*
 * Merges random sheet stories and expects problemsOf to find nothing in the pages that come of it.
 * Seeds where mergePages gives null are passed over, so at least one has to merge.
 */
import { expect, test } from 'vitest';
import { randomFrom, seedsToPlay, toldAgainBy } from '../../../scripts/seeded-random.ts';
import { loadSheetMerging, mergePages } from './merge-pages.ts';
import { sheetStory } from './test-sheet-stories.ts';

test('whatever two people change in a sheet, each value stands once and under its heading, and formulas name their cells', async () => {
  // Awaited once, ahead of all the merges, which run synchronously.
  await loadSheetMerging('<table');
  let together = 0;
  for (const seed of seedsToPlay(400)) {
    const { base, mine, theirs, problemsOf } = sheetStory(randomFrom(seed));
    const both = mergePages(base, mine, theirs);
    if (both === null) continue;
    together++;
    expect(problemsOf(both), toldAgainBy(seed)).toEqual([]);
  }
  expect(together).toBeGreaterThan(0);
});
