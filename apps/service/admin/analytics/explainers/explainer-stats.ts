// Video explainers: who makes them, what they cost, and what people do with them.
import type { ExplainerCost, ExplainerStats } from '#shared/service/admin/analytics/explainers.ts';
import type { Generation } from '../../history/events.ts';
import type { Explainer } from '../../history/product-events.ts';
import { byCountry, peopleOf, tally } from '../measures/counted.ts';
import { endOf, generationsIn } from '../measures/generations.ts';
import { keptDays } from '../measures/kept-days.ts';
import { costOfGenerations, dollarsOf, microsOf } from '../measures/money.ts';
import type { Question } from '../measures/question.ts';
import { smallCallsIn } from '../measures/small-calls.ts';

/**
 * Joins three sources by the id of a generation: the runs of the question, the explainer records,
 * and the AI calls that tell which vendor wrote each run. Runs that have completed by `until` form
 * the base for unit costs, and their records feed the later stages of the funnel and the plays.
 * The countries are counted apart, from the question without its choice of country. Costs are
 * added up in micros and turned into dollars last, so that rounding can't pile up.
 */
const SPEECH = 'audio.speech';

/** By the generation: whose AI was asked last, which has written it to its end. */
const writersOnDays = keptDays((history, { from }) =>
  history
    .aiCalls(from)
    .flatMap(({ generation, vendor }) => (generation ? [[generation, vendor] as const] : [])),
);

export function explainerStats(question: Question): ExplainerStats {
  const { history, since, until } = question;
  const costOf = costOfGenerations(question);
  const microsFor = (runs: readonly Generation[]) => runs.reduce((sum, run) => sum + costOf(run), 0);
  const isFinished = (run: Generation): boolean => endOf(run, until) === 'COMPLETED';

  const started = startedIn(question);
  const finished = started.filter(isFinished);
  const known = new Map(history.explainers(since).map((one) => [one.id, one]));
  // A finished run without a record adds nothing here, so `fates` can be shorter than `finished`.
  // The stages from opening on, and the plays, can count only what has a record.
  const fates = finished.flatMap(({ id }) => known.get(id) ?? []);
  // Counts people, not explainers, and leaves out what happened after `until`. Each stage is
  // counted by itself: who has exported without publishing is in `exported` and not in
  // `published`.
  const whoHave = (time: TimeOf): number =>
    peopleOf(fates.filter((one) => one[time] !== null && one[time] <= until)).size;
  const sampled = fates.filter(({ isSampled }) => isSampled);
  // A Map keeps the last pair for an id, so the flattened days must stay in order of time for the
  // vendor asked last to win.
  const writers = new Map(writersOnDays(question.world, since, until).flat());
  /** One row for each, the most first. */
  const costBy = (keyOf: (run: Generation) => string | undefined): ExplainerCost[] =>
    [...Map.groupBy(finished, (run) => keyOf(run) ?? '')]
      .map(([key, runs]) => ({ key, finished: runs.length, costUsd: dollarsOf(microsFor(runs)) }))
      .sort((a, b) => b.finished - a.finished);
  // Each play counts, so somebody who watches twice is counted twice, unlike in the funnel.
  const plays = fates.flatMap((one) => one.plays).filter(({ at }) => at <= until);
  // Taken from the sampled records alone, so its base is `sample.finished` and not `finished` of
  // the funnel.
  const inserted = sampled.filter(({ insertedAt }) => insertedAt !== null && insertedAt <= until);
  return {
    window: question.window,
    headline: {
      explainers: started.length,
      makers: peopleOf(started).size,
      finished: finished.length,
      costUsd: dollarsOf(microsFor(started)),
      revoiceUsd: dollarsOf(revoicedFor(question, fates)),
    },
    unitCost: {
      all: { mean: finished.length > 0 ? dollarsOf(microsFor(finished) / finished.length) : null },
      engine: costBy(({ id }) => writers.get(id)),
      length: costBy(({ id }) => known.get(id)?.length),
      voice: costBy(({ id }) => known.get(id)?.voice),
    },
    funnel: {
      started: peopleOf(started).size,
      finished: peopleOf(finished).size,
      opened: whoHave('openedAt'),
      edited: whoHave('editedAt'),
      published: whoHave('publishedAt'),
      exported: whoHave('exportedAt'),
      inserted: peopleOf(inserted).size,
      sample: { finished: peopleOf(sampled).size },
    },
    plays: {
      begun: plays.length,
      half: plays.filter(({ seen }) => seen >= 0.5).length,
      ended: plays.filter(({ seen }) => seen === 1).length,
      surfaces: tally(plays, ({ surface }) => surface).map(([surface, begun]) => ({ surface, begun })),
    },
    byCountry: byCountry(startedIn(question.anywhere), (runs) => ({
      makers: peopleOf(runs).size,
      finished: runs.filter(isFinished).length,
      costUsd: dollarsOf(microsFor(runs)),
    })),
  };
}

/** What those who have changed an explainer's words have had read aloud since. */
function revoicedFor(question: Question, fates: readonly Explainer[]): number {
  // Somebody may have several, and have changed only the first.
  const edited = new Map<string | null, number>();
  // Keeps the earliest change of each person: with changes at 300 and 100, the map ends at 100 in
  // whichever order they come.
  for (const { person, editedAt } of fates)
    if (editedAt !== null) edited.set(person, Math.min(editedAt, edited.get(person) ?? editedAt));
  // Who has changed nothing gets infinity as the start, which no call reaches. The calls are
  // matched by person and time, not by explainer.
  return smallCallsIn(question, SPEECH)
    .filter(({ person, at }) => at >= (edited.get(person) ?? Number.POSITIVE_INFINITY))
    .reduce((sum, { costUsd }) => sum + microsOf(costUsd), 0);
}

type TimeOf = 'openedAt' | 'editedAt' | 'publishedAt' | 'exportedAt';

const startedIn = (question: Question): Generation[] =>
  generationsIn(question).filter(({ kind }) => kind === 'explainer');
