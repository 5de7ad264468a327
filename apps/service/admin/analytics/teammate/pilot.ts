// The teams that ask each other's computers for files, each held against the same bars.
import type {
  PilotFlow,
  PilotOverview,
  PilotTeam,
  PilotTeams,
  Spread,
} from '#shared/service/admin/analytics/teammate-pilot.ts';
import type { Team, TeammateAsk } from '../../history/teammate-events.ts';
import { percentile } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { WEEK_MS, weeksBetween } from '../measures/weeks.ts';
import { shareOf } from './ladder.ts';
import { noteOf } from './pilot-notes.ts';

/**
 * Turns what teams asked of each other's computers into a row for each team and into totals for
 * the pilots and for all. `pilotTeams` fetches the asks once and splits them by team, `rowOf`
 * makes the rows, and the totals are worked out again from the asks kept beside them. Two spans
 * are at work: the weekly counts cover the last four weeks, the other figures from asks cover the
 * range. A moment after `until` counts as not yet come.
 */
const WEEKS = 4;
/** The week that runs is one of the four: on a Monday morning nobody has asked yet. */
const BARS = { minActiveComputers: 3, retainedWeeks: 3 };

/**
 * Keeps the asks beside the row because the totals need their single times, for instance for
 * percentiles, which can't be put together from finished rows.
 */
interface TeamWithAsks {
  team: PilotTeam;
  /** Those in the range. */
  asks: TeammateAsk[];
}

/** Teams are judged whole: all in them count but tests, whichever people and country the question names. */
export function pilotTeams(question: Question): PilotTeams {
  const { history, since, until, window } = question;
  const weeks = weeksBetween(until - (WEEKS - 1) * WEEK_MS, until);
  // Reaches back to whichever is earlier. With a range of seven days the first of the four weeks
  // begins before `since`, and its asks would be missing otherwise.
  const asks = history.asks(Math.min(since, weeks[0]!)).filter(({ by }) => by !== 'test');
  const byTeam = Map.groupBy(asks, ({ team }) => team);
  const teams = history.teams.map((team): TeamWithAsks => {
    const all = byTeam.get(team.id) ?? [];
    const inRange = all.filter(({ at }) => at >= since);
    // Counts from `all` and not from `inRange`, so the bar for retained weeks doesn't move with
    // the length of the range.
    const inWeek = (week: number) => all.filter(({ at }) => at >= week && at < week + WEEK_MS).length;
    return { asks: inRange, team: rowOf(question, team, inRange, weeks.map(inWeek)) };
  });
  // `team.pilot` has already been through `noteOf`, so what staff noted decides who is in here.
  const pilots = teams.filter(({ team }) => team.pilot);
  return {
    window,
    bars: BARS,
    overview: { pilot: overviewOf(pilots, until), all: overviewOf(teams, until) },
    flow: { pilot: flowOf(asksOf(pilots), until), all: flowOf(asksOf(teams), until) },
    teams: teams
      .map(({ team }) => team)
      .sort((a, b) => b.flow.asked - a.flow.asked || a.name.localeCompare(b.name)),
  };
}

function rowOf({ world, until }: Question, team: Team, asks: TeammateAsk[], weeks: number[]): PilotTeam {
  return {
    workspaceId: team.id,
    name: team.name,
    kind: team.kind,
    ...noteOf(world, team),
    installed: { activeComputers: team.computers.length },
    weeks: weeks as PilotTeam['weeks'],
    safety: safetyOf(asks, until),
    ended: asks.filter((ask) => hasEnded(ask, until)).length,
    delivered: delivered(asks, until).length,
    flow: flowOf(asks, until),
  };
}

function overviewOf(teams: readonly TeamWithAsks[], until: number): PilotOverview {
  const asks = asksOf(teams);
  // Weekly counts of 2, 0, 1 and 4 make three weeks with an ask, which is enough to be retained. A
  // single file still to check keeps a team from being clear, just as an unsafe one does.
  const judged = teams.map(({ team: { installed, weeks, safety } }) => ({
    isInstalled: installed.activeComputers >= BARS.minActiveComputers,
    isRetained: weeks.filter((count) => count > 0).length >= BARS.retainedWeeks,
    isSafe: safety.unsafe === 0 && safety.toCheck === 0,
  }));
  const ended = asks.filter((ask) => hasEnded(ask, until)).length;
  return {
    teams: teams.length,
    clearTeams: judged.filter(({ isInstalled, isRetained, isSafe }) => isInstalled && isRetained && isSafe)
      .length,
    installedTeams: judged.filter(({ isInstalled }) => isInstalled).length,
    retainedTeams: judged.filter(({ isRetained }) => isRetained).length,
    safety: safetyOf(asks, until),
    ended,
    success: shareOf(delivered(asks, until).length, ended),
    firstOffer: spreadOf(asks, until, ({ offeredAt }) => offeredAt),
    delivery: spreadOf(asks, until, ({ deliveredAt }) => deliveredAt),
  };
}

const asksOf = (teams: readonly TeamWithAsks[]): TeammateAsk[] => teams.flatMap(({ asks }) => asks);

const isThere = (time: number | null, until: number): time is number => time !== null && time <= until;

const delivered = (asks: readonly TeammateAsk[], until: number): TeammateAsk[] =>
  asks.filter(({ deliveredAt }) => isThere(deliveredAt, until));

/** One that ends with a file has ended once the file is there. */
export function hasEnded({ outcome, endedAt, deliveredAt }: TeammateAsk, until: number): boolean {
  // An ask with the outcome `sent` whose file arrives after `until` is still open, even if
  // `endedAt` lies before.
  return isThere(outcome === 'sent' ? deliveredAt : endedAt, until);
}

function flowOf(asks: readonly TeammateAsk[], until: number): PilotFlow {
  return {
    asked: asks.length,
    looked: asks.filter(({ lookedAt }) => isThere(lookedAt, until)).length,
    offered: asks.filter(({ offeredAt }) => isThere(offeredAt, until)).length,
    delivered: delivered(asks, until).length,
  };
}

/**
 * Only files that have arrived are counted, so an ask without a delivery adds to neither number.
 */
function safetyOf(asks: readonly TeammateAsk[], until: number): PilotTeam['safety'] {
  const there = delivered(asks, until);
  return {
    unsafe: there.filter(({ safety }) => safety === 'unsafe').length,
    toCheck: there.filter(({ safety }) => safety === 'to check').length,
  };
}

function spreadOf(
  asks: readonly TeammateAsk[],
  until: number,
  when: (ask: TeammateAsk) => number | null,
): Spread {
  // Asks that haven't come this far drop out instead of counting as zero. Of five asks with three
  // offers, `n` is 3 and the percentiles are over these three waits, in milliseconds.
  const waits = asks.flatMap((ask) => {
    const time = when(ask);
    return isThere(time, until) ? time - ask.at : [];
  });
  return { n: waits.length, p50: percentile(waits, 50), p90: percentile(waits, 90) };
}
