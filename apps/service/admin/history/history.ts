// The invented past of the sample service. All sections of the console read their figures from here, so that no two of them
// contradict each other. Nothing of it is kept: the same date always has the same events, whoever asks.
import { aiCalls } from './ai-calls.ts';
import type { EventDays } from './event-days.ts';
import type { History } from './events.ts';
import { generations } from './generations.ts';
import { peopleUntil } from './history-people.ts';
import { attempts } from './product/attempts.ts';
import { createRuns, runEventsOf } from './product/create-runs.ts';
import { checkedPages, explainers } from './product/made-things.ts';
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

/** An event is there once its time has come. */
export function historyUntil(now: number): History {
  const until =
    <Event>(days: EventDays<Event>) =>
    (since: number) =>
      days.between(since, now);
  return {
    people: peopleUntil(now),
    releases: releasesUntil(now),
    teams: teamsUntil(now),
    runEvents: (run) => runEventsOf(run, now),
    troubles: until(troubles),
    visits: until(visits),
    requests: until(requests),
    generations: until(generations),
    aiCalls: until(aiCalls),
    sessions: until(sessions),
    landings: until(landings),
    attempts: until(attempts),
    turns: until(turns),
    createRuns: until(createRuns),
    checkedPages: until(checkedPages),
    offers: until(offers),
    comments: until(comments),
    shares: until(shares),
    publishings: until(publishings),
    siteVisits: until(siteVisits),
    answers: until(answers),
    explainers: until(explainers),
    mails: until(mails),
    downloads: until(downloads),
    teammateStarts: until(teammateStarts),
    teammateDays: until(teammateDays),
    asks: until(asks),
  };
}
