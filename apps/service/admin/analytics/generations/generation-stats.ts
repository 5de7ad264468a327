// What people have made by the AI: of which kind, by which door, about what, and for how much.
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import type { Generation } from '../../history/events.ts';
import { byCountry, byDay, median, peopleOf, tally } from '../measures/counted.ts';
import { endOf, generationsIn, isEdit, madeIn } from '../measures/generations.ts';
import { costOfGenerations, dollarsOf, microsOf, spentInAll } from '../measures/money.ts';
import type { Question } from '../measures/question.ts';

/** The AI is asked what these are about. */
const CAPTURED: ReadonlySet<string> = new Set(['page', 'project', 'deck', 'doc', 'form']);

/** `query` may name the one kind that is asked for. */
export function generationStats(question: Question, query?: URLSearchParams): GenerationStats {
  // No kind, or an empty one, means all of them.
  const asked = query?.get('kind');
  const isAsked = ({ kind }: Generation): boolean => !asked || kind === asked;
  // Edits stay in this list, which feeds the rows by kind and through them the total cost. Counts
  // of people, days, doors and contents use `made`, without edits, so the costs of the days can
  // come to less than the total.
  const withEdits = madeIn(question).filter(isAsked);
  const made = withEdits.filter(({ kind }) => !isEdit(kind));
  // The table of countries has to show the others too, so a chosen country is lifted for it.
  // Without one, what is already at hand serves.
  const everywhere = question.country === null ? made : generationsIn(question.anywhere).filter(isAsked);
  // Made once and used for kinds, days and countries alike, so that a run costs the same in each
  // of them.
  const costUsd = costIn(question);
  const captured = made.filter(({ kind }) => CAPTURED.has(kind));
  // A part of `captured`: the difference between the two is how many have no content type.
  const labelled = captured.filter(({ contentType }) => contentType !== null);
  const kinds = [...Map.groupBy(withEdits, ({ kind }) => kind)].map(([kind, runs]) => ({
    kind,
    made: runs.length,
    costUsd: costUsd(runs),
    ...endsOf(runs, question.until),
  }));
  return {
    window: question.window,
    totals: {
      people: peopleOf(made).size,
      made: made.length,
      costUsd: dollarsOf(kinds.reduce((sum, kind) => sum + microsOf(kind.costUsd), 0)),
      allAiUsd: dollarsOf(spentInAll(question).micros),
    },
    daily: byDay(question, made).map(({ day, events }) => ({
      day,
      made: Object.fromEntries(tally(events, ({ kind }) => kind)),
      costUsd: costUsd(events),
    })),
    kinds,
    doors: tally(made, ({ door }) => door).map(([door, n]) => ({ door, made: n })),
    contentTypes: {
      captured: captured.length,
      labelled: labelled.length,
      rows: [...Map.groupBy(labelled, ({ contentType }) => contentType!)]
        .map(([key, runs]) => ({ key, generations: runs.length, people: peopleOf(runs).size }))
        .sort((a, b) => b.generations - a.generations),
    },
    byCountry: byCountry(everywhere, (runs) => ({
      made: runs.length,
      people: peopleOf(runs).size,
      costUsd: costUsd(runs),
    })),
  };
}

/**
 * Adds up in micros and turns only the sum into dollars.
 */
function costIn(question: Question): (runs: readonly Generation[]) => number {
  const costOf = costOfGenerations(question);
  return (runs) => dollarsOf(runs.reduce((sum, run) => sum + costOf(run), 0));
}

type Ends = Pick<GenerationStats['kinds'][number], 'succeeded' | 'failed' | 'cancelled' | 'p50Ms'>;

/**
 * Runs that haven't ended by `now` are in none of the three counts. Of 10 runs with 7 completed, 1
 * failed and 2 still going, the counts add up to 8.
 */
function endsOf(runs: readonly Generation[], now: number): Ends {
  const ended = Map.groupBy(runs, (run) => endOf(run, now));
  const succeeded = ended.get('COMPLETED') ?? [];
  return {
    succeeded: succeeded.length,
    failed: ended.get('FAILED')?.length ?? 0,
    cancelled: ended.get('CANCELLED')?.length ?? 0,
    p50Ms: median(succeeded.map(({ at, endedAt }) => endedAt - at)),
  };
}
