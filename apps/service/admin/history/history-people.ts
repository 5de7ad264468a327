// Who uses the sample service: its sample accounts, and some hundreds who have come since it began. Only the sample accounts
// can be looked up.
import { PEOPLE } from '../../accounts/people.ts';
import { type Campaign, campaignsOn, quarterOf } from './campaigns.ts';
import { chancesOf, pick } from './chance-of.ts';
import { DAY_MS, type Day, daysBetween } from './event-days.ts';
import type { HistoryPerson } from './events.ts';

const BEGAN = Date.UTC(2025, 6, 1);

/** Everybody who had signed up by then, in that order. */
export function peopleUntil(now: number): readonly HistoryPerson[] {
  return allUntil(now).filter(({ signedUpAt }) => signedUpAt <= now);
}

/** Also those who sign up later on that day. The list only grows, so each day is worked out once. */
function allUntil(now: number): readonly HistoryPerson[] {
  for (const day of daysBetween(known.until, now)) {
    for (const person of signedUpOn(day)) {
      known.people.push(person);
      known.byId.set(person.id, person);
    }
    known.until = day.from + DAY_MS;
  }
  return known.people;
}

const known = { until: BEGAN, people: [] as HistoryPerson[], byId: new Map<string, HistoryPerson>() };

/** Somebody who has done something: they had signed up by then. */
export function personNamed(id: string): HistoryPerson {
  return known.byId.get(id)!;
}

function signedUpOn({ date, from }: Day): HistoryPerson[] {
  const age = (from - BEGAN) / DAY_MS;
  const count = Math.floor(0.7 + age / 290 + chancesOf('sign-ups', date)());
  const people = Array.from({ length: count }, (_, index): HistoryPerson => {
    const next = chancesOf('person', date, index);
    const kind = pick(KINDS, next());
    const [first, last] = [FIRST_NAMES, LAST_NAMES].map((names) => names[Math.floor(next() * names.length)]!);
    const id = `hp-${date.replaceAll('-', '')}-${index}`;
    const signedUpAt = from + Math.floor(next() * DAY_MS);
    const keenness = next() ** 2;
    return {
      id,
      displayName: kind === 'guest' ? 'Guest' : `${first} ${last}`,
      email: kind === 'guest' ? null : `${first}.${last}${age * 10 + index}@example.test`.toLowerCase(),
      kind,
      country: pick(countriesOn(from), next()),
      source: pick(SOURCES, next()),
      campaign: null,
      signedUpAt,
      paidAt: kind === 'user' ? paidAt(id, signedUpAt, keenness) : null,
      keenness,
    };
  });
  const brought = campaignsOn({ date, from }).flatMap((campaign) => broughtOn({ date, from }, campaign));
  const samples = date === '2026-01-05' ? SAMPLES : [];
  return [...samples, ...people, ...brought].sort((a, b) => a.signedUpAt - b.signedUpAt);
}

/** Who has signed up by an ad. */
function broughtOn({ date, from }: Day, { key, signups, keenest }: Campaign): HistoryPerson[] {
  const count = Math.floor(signups + chancesOf('brought', date, key)());
  return Array.from({ length: count }, (_, index): HistoryPerson => {
    const next = chancesOf('brought', date, key, index);
    const [first, last] = [FIRST_NAMES, LAST_NAMES].map((names) => names[Math.floor(next() * names.length)]!);
    const id = `hp-${date.replaceAll('-', '')}-${key}-${index}`;
    const signedUpAt = from + Math.floor(next() * DAY_MS);
    const keenness = next() ** 5 * keenest;
    return {
      id,
      displayName: `${first} ${last}`,
      email: `${first}.${last}.${id}@example.test`.toLowerCase(),
      kind: 'user',
      country: pick(countriesOn(from), next()),
      source: 'ad',
      campaign: key,
      signedUpAt,
      paidAt: paidAt(id, signedUpAt, keenness),
      keenness,
    };
  });
}

/** Who comes often sees after some weeks what it is worth. */
function paidAt(id: string, signedUpAt: number, keenness: number): number | null {
  const next = chancesOf('pays', id);
  return next() < 0.01 + keenness * 0.16 ? signedUpAt + Math.floor((3 + next() ** 2 * 60) * DAY_MS) : null;
}

/** In each quarter another country grows, up to four times of what it was, and is forgotten in the next one. */
function countriesOn(time: number): readonly (readonly [string | null, number])[] {
  const { quarter, day } = quarterOf(time);
  const part = day / 92;
  const [grows, shrinks] = [quarter, quarter + GROWING.length - 1].map((at) => GROWING[at % GROWING.length]);
  const times = (country: string | null) =>
    country === grows ? 1 + 3 * part : country === shrinks ? 4 - 3 * part : 1;
  return COUNTRIES.map(([country, share]) => [country, share * times(country)]);
}
const GROWING: readonly (string | null)[] = ['PL', 'IN', 'JP', 'BR'];

/** Of the sample accounts, whatever they say of themselves: their past was there. */
export const SAMPLE_COUNTRIES: Partial<Record<string, string>> = {
  ada: 'SE',
  ben: 'GB',
  chiara: 'IT',
  dana: 'CZ',
  emil: 'DE',
};

const SAMPLES: readonly HistoryPerson[] = PEOPLE.map(({ id, displayName, email }) => ({
  id,
  displayName,
  email,
  kind: id === 'ada' || id === 'emil' ? 'admin' : 'user',
  country: SAMPLE_COUNTRIES[id]!,
  source: 'invitation',
  campaign: null,
  signedUpAt: Date.UTC(2026, 0, 5, 9),
  paidAt: null,
  keenness: 0.9,
}));

const KINDS = [
  ['user', 76],
  ['guest', 18],
  ['test', 4],
  ['dogfood', 2],
] as const;

const SOURCES = [
  ['search', 34],
  ['friend', 22],
  ['published page', 16],
  ['ad', 14],
  ['invitation', 9],
  ['direct', 5],
] as const;

const COUNTRIES = [
  ['US', 22],
  ['GB', 13],
  ['DE', 12],
  ['IN', 9],
  ['FR', 7],
  ['BR', 6],
  ['IT', 5],
  ['ES', 5],
  ['CA', 4],
  ['NL', 4],
  ['JP', 3],
  ['AU', 3],
  ['PL', 2],
  ['SE', 2],
  [null, 3],
] as const;

const FIRST_NAMES =
  'Amara Anders Beatriz Callum Daniela Elif Farah Greta Hugo Ines Jonas Kavya Laila Marek Nadia Oskar Priya Quentin Rosa Samir Tessa Umar Vera Wanda Yuki Zoe'.split(
    ' ',
  );
const LAST_NAMES =
  'Almeida Bauer Chandra Dubois Eriksen Fischer Garcia Hughes Ito Jansen Kowalski Larsen Moretti Nowak Osei Patel Quinn Ricci Santos Tanaka Ueda Varga Weber Young Zeller'.split(
    ' ',
  );
