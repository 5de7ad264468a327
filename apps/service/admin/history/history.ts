// The invented past of the sample service. All sections of the console read their figures from here, so that no two of them
// contradict each other. Nothing of it is kept: the same date always has the same events, whoever asks.
import { setTimeout as rest } from 'node:timers/promises';
import { aiCalls } from './ai-calls.ts';
import { DAY_MS, type Day, daysBetween } from './event-days.ts';
import type { History } from './events.ts';
import { generations } from './generations.ts';
import { peopleUntil } from './history-people.ts';
import { attempts } from './product/attempts.ts';
import { createRuns, runEventsOf } from './product/create-runs.ts';
import { checkedPages, evaluations, explainers } from './product/made-things.ts';
import { offers } from './product/offers.ts';
import { answers, publishings, siteVisits } from './product/published.ts';
import { downloads, landings, mails } from './product/reached.ts';
import { releasesUntil } from './product/releases.ts';
import { sessions } from './product/sessions.ts';
import { comments, shares } from './product/together.ts';
import { turns } from './product/turns.ts';
import { requests } from './requests.ts';
import { teammateDays, teammateStarts } from './teammate/starts.ts';
import { asks, teamsUntil } from './teammate/teams.ts';
import { troubles } from './troubles.ts';
import { visits } from './visits.ts';

/** Its kinds of events. */
type ByTime = {
  [Kind in keyof History as History[Kind] extends (since: number) => readonly object[] ? Kind : never]: {
    on(day: Day): unknown;
    between(since: number, now: number): ReturnType<Extract<History[Kind], (since: number) => unknown>>;
  };
};

const BY_TIME: ByTime = {
  troubles,
  visits,
  requests,
  generations,
  aiCalls,
  sessions,
  landings,
  attempts,
  turns,
  createRuns,
  checkedPages,
  evaluations,
  offers,
  comments,
  shares,
  publishings,
  siteVisits,
  answers,
  explainers,
  mails,
  downloads,
  teammateStarts,
  teammateDays,
  asks,
};

/** An event is there once its time has come. */
export function historyUntil(now: number): History {
  const kinds = Object.entries(BY_TIME).map(([kind, days]) => [
    kind,
    (since: number) => days.between(since, now),
  ]);
  return {
    ...(Object.fromEntries(kinds) as Pick<History, keyof ByTime>),
    people: peopleUntil(now),
    untold: new Set(),
    releases: releasesUntil(now),
    teams: teamsUntil(now),
    runEvents: (run) => runEventsOf(run, now),
  };
}

const AHEAD_DAYS = 180;
/** Some of what happens on a day follows from what people began in the weeks before. */
const BEFORE_DAYS = 60;
let ahead: Promise<void> | undefined;

/**
 * Works out all days that staff may ask for, one after the other, and settles once they are there. Only the first call counts:
 * whoever needs them waits for them here, and holds up nobody else.
 */
export const workAhead = (now: number): Promise<void> => (ahead ??= workOut(now));

async function workOut(now: number): Promise<void> {
  const first = now - AHEAD_DAYS * DAY_MS;
  const days = daysBetween(first - BEFORE_DAYS * DAY_MS, now);
  // Requests are kept for some days only.
  const { requests: _, ...kinds } = BY_TIME;
  for (const day of days) {
    // Whatever else the service has to do comes in between.
    await rest(1, undefined, { ref: false });
    for (const kind of day.from < first ? [publishings, teammateStarts] : Object.values(kinds)) kind.on(day);
  }
}
