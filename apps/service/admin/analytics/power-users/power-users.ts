// The heaviest users, and how much of everything is theirs.
import {
  type Concentration,
  POWER_SORTS,
  type PowerUser,
  type PowerUsers,
} from '#shared/service/admin/analytics/power-users.ts';
import { percentOf } from '../measures/actions.ts';
import { countriesOf, tally } from '../measures/counted.ts';
import { generationsIn } from '../measures/generations.ts';
import { dollarsOf, spentByPerson } from '../measures/money.ts';
import { countryOf, type Question } from '../measures/question.ts';
import { daysThere } from '../measures/returns.ts';

/**
 * Ranks the people of a range by a chosen figure and measures how much falls to the top few.
 * `everybody` merges generations, spending, days of presence and account data into one row per
 * person; `powerUsers` takes totals and concentration from all those rows before it sorts and cuts
 * them. So the totals can be larger than the sum of the rows shown, which end at `MOST_ROWS`.
 */
const MOST_ROWS = 50;

export function powerUsers(question: Question, query: URLSearchParams): PowerUsers {
  const sort = POWER_SORTS.find((one) => one === query.get('sort')) ?? 'gens';
  const users = everybody(question);
  const sum = (of: (user: PowerUser) => number): number => users.reduce((total, user) => total + of(user), 0);
  // `lastAt` is text, so it is compared as milliseconds. Without a date the parse gives NaN, which
  // would upset the sort; 0 puts such people last.
  const figureOf = (user: PowerUser): number =>
    sort === 'lastAt' ? Date.parse(user.lastAt ?? '') || 0 : user[sort];
  return {
    window: question.window,
    sort,
    countries: countriesOf(generationsIn(question.anywhere)),
    totals: { users: users.length, gens: sum(({ gens }) => gens), tokens: sum(({ tokens }) => tokens) },
    concentration: concentrationOf(users),
    users: users
      .toSorted((a, b) => figureOf(b) - figureOf(a) || b.gens - a.gens || a.id.localeCompare(b.id))
      .slice(0, MOST_ROWS),
  };
}

/** Who has had something made, or has asked the AI for anything else. */
function everybody(question: Question): PowerUser[] {
  const { history, since, whoIs } = question;
  const gens = new Map(tally(generationsIn(question), ({ person }) => person));
  const spent = spentByPerson(question);
  const days = daysThere(question, since);
  // The map keeps the last pair for a person, so this is their latest visit as long as visits come
  // oldest first.
  const last = new Map(history.visits(since).map(({ person, at }) => [person, at]));
  const people = new Map(history.people.map((person) => [person.id, person]));
  // Either is enough: somebody who spent without generating gets 0 generations, and the other way
  // round 0 tokens.
  const ids = new Set([...gens.keys(), ...spent.keys()]);
  return [...ids].flatMap((id): PowerUser[] => {
    if (id === null) return [];
    const { micros = 0, tokens = 0 } = spent.get(id) ?? {};
    const person = people.get(id);
    return [
      {
        id,
        name: person?.displayName ?? 'Deleted account',
        country: countryOf(whoIs(id)),
        gens: gens.get(id) ?? 0,
        tokens,
        costUsd: dollarsOf(micros),
        activeDays: days.get(id)?.size ?? 0,
        lastAt: textOf(last.get(id)),
        signedUpAt: textOf(person?.signedUpAt),
      },
    ];
  });
}

const textOf = (time: number | undefined): string | null =>
  time === undefined ? null : new Date(time).toISOString();

export function concentrationOf(users: readonly Pick<PowerUser, 'gens' | 'tokens'>[]): Concentration {
  // Rounded up, so that a short list still has somebody in its top tenth: 12 users give 2, 3 give
  // 1.
  const tenth = Math.ceil(users.length / 10);
  const shareOf = (figure: 'gens' | 'tokens', count: number): number => {
    // Each figure is ranked by itself, so the top five by tokens can be other people than the top
    // five by generations.
    const figures = users.map((user) => user[figure]).sort((a, b) => b - a);
    const sum = (some: number[]): number => some.reduce((total, one) => total + one, 0);
    return percentOf(sum(figures.slice(0, count)), sum(figures)) ?? 0;
  };
  return {
    gens: { top1: shareOf('gens', 1), top5: shareOf('gens', 5), top10pct: shareOf('gens', tenth) },
    tokens: { top5: shareOf('tokens', 5), top10pct: shareOf('tokens', tenth) },
  };
}
