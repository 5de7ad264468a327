// The invented past of the sample service. All sections of the console read their figures from here, so that no two of them
// contradict each other. Nothing of it is kept: the same date always has the same events, whoever asks.
import { aiCalls } from './ai-calls.ts';
import type { History } from './events.ts';
import { generations } from './generations.ts';
import { peopleUntil } from './history-people.ts';
import { requests } from './requests.ts';
import { troubles } from './troubles.ts';
import { visits } from './visits.ts';

/** An event is there once its time has come. */
export function historyUntil(now: number): History {
  return {
    people: peopleUntil(now),
    troubles: (since) => troubles.between(since, now),
    visits: (since) => visits.between(since, now),
    requests: (since) => requests.between(since, now),
    generations: (since) => generations.between(since, now),
    aiCalls: (since) => aiCalls.between(since, now),
  };
}
