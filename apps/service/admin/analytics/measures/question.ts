// What a sheet is asked: of which days, and of whom. All measures take it, so that the same thing counts the same on every sheet.
import { GEN_PEOPLE, type People, type SheetWindow } from '#shared/service/admin/analytics/window.ts';
import type { World } from '../../../serving/area.ts';
import type { History, HistoryPerson } from '../../history/events.ts';
import type { Doer } from '../../history/product-events.ts';
import { doerOf, historyOf } from '../../received/history-of.ts';
import { daysIn, type Span, sheetWindow, windowOf } from './window.ts';

/** Stands for people without a country on record. */
export const NO_COUNTRY = '?';

export interface Question extends Span {
  world: World;
  history: History;
  people: People;
  /** Null for all. */
  country: string | null;
  /** For the answer. */
  window: SheetWindow;
  /** The same question for all countries: what a list of countries is made of. */
  anywhere: Question;
  /** Whether this person's accounts, generations, chats and runs count. */
  isCounted(doer: Who): boolean;
  /** The same for what visitors do, guests among them. */
  isVisitor(doer: Who): boolean;
  /** Of visits and AI calls, which have the person's id alone. */
  whoIs(person: string | null): Doer;
}

export type Who = Pick<Doer, 'by' | 'country'>;

export interface Asked {
  days: number;
  people?: People;
  country?: string | null;
  now?: number;
}

const TEAM: readonly HistoryPerson['kind'][] = ['admin', 'dogfood'];

export function askedIn(query: URLSearchParams): Asked {
  const people = GEN_PEOPLE.find((one) => one === query.get('people'));
  return { days: daysIn(query), people, country: query.get('country') || null };
}

export function questionOf(world: World, asked: Asked): Question {
  const { days, people = 'real', country = null, now = Date.now() } = asked;
  const history = historyOf(world, now);
  const span = windowOf(days, now);
  let byId: Map<string, HistoryPerson> | undefined;
  const isOfTeam = ({ by }: Who): boolean => people === 'everyone' && TEAM.includes(by);
  const of = (country: string | null): Omit<Question, 'anywhere'> => {
    const isThere = (who: Who): boolean => country === null || countryOf(who) === country;
    return {
      ...span,
      world,
      history,
      people,
      country,
      window: sheetWindow(span),
      isCounted: (who) => (who.by === 'user' || isOfTeam(who)) && isThere(who),
      isVisitor: (who) => (who.by === 'user' || who.by === 'guest' || isOfTeam(who)) && isThere(who),
      whoIs(id) {
        byId ??= new Map(history.people.map((person) => [person.id, person]));
        if (id === null) return { person: null, by: 'guest', country: null };
        const person = byId.get(id);
        return person ? { person: id, by: person.kind, country: person.country } : doerOf(world, id);
      },
    };
  };
  const anywhere = of(null) as Question;
  anywhere.anywhere = anywhere;
  return country === null ? anywhere : { ...of(country), anywhere };
}

export const countryOf = ({ country }: Pick<Doer, 'country'>): string => country ?? NO_COUNTRY;
