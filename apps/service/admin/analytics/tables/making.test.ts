// The figures of what the AI makes and changes fit the events that they are made of.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../../accounts/people.ts';
import type { World } from '../../../serving/area.ts';
import { explainerStats } from '../explainers/explainer-stats.ts';
import { questionOf } from '../measures/question.ts';

/**
 * Recounts from the raw history what it cost to read explainers aloud again after a change, and
 * compares that with the figure of `explainerStats`.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-making-'));
const people = new People(join(folder, 'people.json'));
const world = { people, workspaces: [], options: { folder } } as unknown as World;
afterAll(() => rmSync(folder, { recursive: true }));

const now = Date.UTC(2026, 10, 17, 12);

test.each([30, 90])('whatever is read aloud anew after a change costs, %i days', (days) => {
  const question = questionOf(world, { days, now });
  const { history, since, isCounted, whoIs } = question;
  const edits = history.explainers(since).filter(({ editedAt }) => editedAt !== null);
  // Speech that belongs to no generation, of the people whom the question counts.
  const spoken = history
    .aiCalls(since)
    .filter(({ callId, generation }) => callId === 'audio.speech' && generation === null)
    .filter(({ person }) => isCounted(whoIs(person)));
  // `some` takes a call once, however many of that person's explainers were edited before it.
  const anew = spoken.filter((call) =>
    edits.some(({ person, editedAt }) => person === call.person && editedAt! <= call.at),
  );
  const several = Map.groupBy(history.explainers(since), ({ person }) => person);
  // Makes sure that somebody has several explainers. Otherwise a figure that adds a call once per
  // explainer would pass unnoticed.
  expect([...several.values()].some(({ length }) => length > 1)).toBe(true);
  const cost = anew.reduce((sum, { costUsd }) => sum + costUsd, 0);
  // The sums are fractions of a dollar, so they need to agree only to within 0.00005.
  expect(explainerStats(question).headline.revoiceUsd).toBeCloseTo(cost, 4);
});
