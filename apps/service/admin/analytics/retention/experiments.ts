// Experiments, and whether people of one side come back more often than those of the other.
import type { ExperimentList } from '#shared/service/admin/analytics/retention.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { flagsOf } from '../../switches/platform-flags.ts';
import { sideInWaitingGame } from '../../switches/waiting-game.ts';
import { generationsSince } from '../measures/generations.ts';
import type { Question } from '../measures/question.ts';
import { type Beginning, cameBack, daysThere } from '../measures/returns.ts';

const FIRST_WEEK = [1, 7] as const;

export function experimentList(question: Question): ExperimentList {
  const waited = firstWaits(question);
  const there = daysThere(question, question.since - FIRST_WEEK[1] * DAY_MS);
  const arms = (['game', 'control'] as const).map((arm) => {
    const those = waited.filter(({ person }) => sideInWaitingGame(person) === arm);
    return { arm, ...cameBack(question, those, there, FIRST_WEEK) };
  });
  const active = flagsOf(question.world).isOn('gen-wait-game-experiment');
  return { experiments: [{ key: 'gen-wait-game', label: 'Waiting game', active, arms }] };
}

/** The first wait of each person that can be judged in the range: the week after it ends there. */
function firstWaits(question: Question): Beginning[] {
  const first = new Map<string, Beginning>();
  for (const one of generationsSince(question, question.since - FIRST_WEEK[1] * DAY_MS))
    if (!first.has(one.person)) first.set(one.person, one);
  return [...first.values()];
}
