// The teams that use the teammate, and what their people ask each other's computers for.
import { TEAMMATE_SINCE } from '../campaigns.ts';
import { chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, eventDays, inOrder } from '../event-days.ts';
import { peopleUntil } from '../history-people.ts';
import { doerOf } from '../product/doer.ts';
import type { Team, TeammateAsk } from '../teammate-events.ts';

/**
 * A fixed list of teams is made once and kept in `all`, and each caller gets only the teams and
 * computers that exist by its own moment. The asks of a day are then drawn from the teams that had
 * begun when the day did. An ask is worked out to its end at once, so its later times can still
 * lie ahead.
 */
const SECOND_MS = 1000;
const HOUR_MS = 3600 * SECOND_MS;
const LIFE_MS = 7 * DAY_MS;
const NAMES =
  'Lighthouse Hotel|Alder & Finch|Northlight Clinic|Bakery Lindgren|Quarry Lane School|Otter Films|Kite Surveyors|Plum Street Books|Tandem Physio|Rowan Architects|Salt Works|Maple Notaries|Fjord Tours|Green Door Theatre|Copperline|Juniper Labs|Old Mill Press|Lantern Legal|Heron Farms|Paper Boat|Stone Bridge Choir'.split(
    '|',
  );
const PERSONAL = 4;
const PILOTS = 9;
/** One computer of this team isn't its own: what it sends is unsafe. */
const UNSAFE_TEAM = 3;

/**
 * Filled by the first call of `teamsUntil` and shared by all later ones, which hand out copies
 * with fewer computers instead of changing these.
 */
const all: Team[] = [];

/** One has begun every few days. */
export function teamsUntil(now: number): readonly Team[] {
  if (all.length === 0) all.push(...Array.from({ length: NAMES.length + PERSONAL }, (_, index) => team(index)));
  // Teams begin in the order of their index, so this leaves out only the last ones, and a team's
  // place in the result stays its index. `UNSAFE_TEAM` and the ids of asks rely on that.
  return all
    .filter(({ at }) => at <= now)
    .map((one) => ({ ...one, computers: one.computers.filter(({ at }) => at <= now) }));
}

function team(index: number): Team {
  const next = chancesOf('team', index);
  // The gap of 5.5 days is wider than the 4 days of chance, which keeps the order: team 2 begins
  // between days 11 and 15, team 3 not before day 16.5.
  const at = Math.floor(TEAMMATE_SINCE + (index * 5.5 + next() * 4) * DAY_MS);
  const people = peopleUntil(at).filter(({ kind }) => kind === 'user');
  const isPersonal = index >= NAMES.length;
  const who = Array.from(
    { length: isPersonal ? 1 : 2 + Math.floor(next() * 7) },
    () => people[Math.floor(next() * people.length)]!,
  );
  // The cube draws most computers towards the team's beginning: 0.5 gives 0.125 * 40 = 5 days
  // after it.
  const computers = who.map(({ id }) => ({ person: id, at: Math.floor(at + next() ** 3 * 40 * DAY_MS) }));
  return {
    id: `team-${index}`,
    at,
    name: NAMES[index] ?? `${who[0]!.displayName}’s space`,
    kind: isPersonal ? 'personal' : 'team',
    isPilot: index < PILOTS,
    computers: computers.sort((a, b) => a.at - b.at),
  };
}

export const asks = eventDays<TeammateAsk>((day) =>
  inOrder(
    teamsUntil(day.from).flatMap((team, index) => {
      const next = chancesOf('asks', day.date, team.id);
      // Some ask each day, and some have stopped after a month.
      const liking = chancesOf('team likes it', team.id)();
      // `liking` is drawn without the date, so a team keeps its own for good, and one that has
      // stopped doesn't start again.
      const hasStopped = liking < 0.3 && day.from - team.at > 30 * DAY_MS;
      const isWeekend = new Date(day.from).getUTCDay() % 6 === 0;
      // The draw rounds up now and then: a liking of 0.5 with 6 computers gives 2.1, so 2 asks, or
      // 3 when the draw is 0.9 or more. A team without computers yet gets 0, so the pick below
      // never meets an empty list.
      const count = hasStopped || isWeekend ? 0 : Math.floor(liking * team.computers.length * 0.7 + next());
      return Array.from({ length: count }, (_, number) => {
        const { person } = team.computers[Math.floor(next() * team.computers.length)]!;
        const at = Math.floor(day.from + (7 + next() * 11) * HOUR_MS);
        return ask(`ask-${day.date}-${index}-${number}`, team.id, index === UNSAFE_TEAM, person, at, next);
      });
    }),
  ),
);

function ask(
  id: string,
  team: string,
  isRisky: boolean,
  person: string,
  at: number,
  next: () => number,
): TeammateAsk {
  const lookedAt = next() < 0.92 ? at + Math.floor((2 + next() ** 4 * 3000) * SECOND_MS) : null;
  const offeredAt =
    lookedAt && next() < 0.84 ? lookedAt + Math.floor((4 + next() ** 3 * 90) * SECOND_MS) : null;
  // Only an ask with an offer can end as sent, as the other table doesn't have that end.
  const outcome = offeredAt ? pick(ENDS, next()) : pick(WITHOUT_OFFER, next());
  const decidedAt = (offeredAt ?? at) + Math.floor((10 + next() ** 5 * 20_000) * SECOND_MS);
  const isSent = outcome === 'sent';
  const safety = !isSent ? 'fine' : isRisky && next() < 0.04 ? 'unsafe' : next() < 0.015 ? 'to check' : 'fine';
  return {
    id,
    at,
    team,
    ...doerOf(person),
    lookedAt,
    offeredAt,
    deliveredAt: isSent ? decidedAt + Math.floor((1 + next() ** 3 * 240) * SECOND_MS) : null,
    endedAt: outcome === 'expired' ? at + LIFE_MS : decidedAt,
    outcome,
    safety,
  };
}

const ENDS = [
  ['sent', 86],
  ['declined', 6],
  ['cancelled', 4],
  ['expired', 4],
] as const;
const WITHOUT_OFFER = [
  ['expired', 60],
  ['cancelled', 25],
  ['declined', 15],
] as const;
