// What the service has answered: saves, the answers that published pages collect, sign-ins, and all else. They are kept for some
// days only, as logs are.
import { chancesOf, pick } from './chance-of.ts';
import { DAY_MS, type Day, eventDays, inOrder } from './event-days.ts';
import type { ServedRequest, Trouble } from './events.ts';
import { troubleAt, troubles } from './troubles.ts';
import { visits } from './visits.ts';

const KEPT_DAYS = 8;
/** Answers come by day and by night, from people without an account. */
const ANSWERS_A_DAY = 1100;
/** What fails is tried again: so often in each trouble. */
const TRIED_AGAIN = 8;

const KINDS = [
  ['save', 62],
  ['other', 34],
  ['submit', 4],
] as const;
/** Which troubles a request meets. */
const HIT: Record<ServedRequest['kind'], readonly Trouble['hits'][]> = {
  save: ['database', 'release'],
  submit: ['release'],
  'sign-in': ['database'],
  other: ['vendor'],
};

export const requests = eventDays<ServedRequest>((day) => {
  const there = visits.on(day);
  const people = there.flatMap((visit) => {
    const next = chancesOf('requests', visit.id);
    const count = 3 + Math.floor(next() * 24);
    const during = Array.from({ length: count }, () => {
      const at = Math.floor(visit.at + next() * (visit.endedAt - visit.at));
      return served(day, at, visit.person, pick(KINDS, next()), next);
    });
    return next() < 0.2 ? [served(day, visit.at, visit.person, 'sign-in', next), ...during] : during;
  });
  const next = chancesOf('answers', day.date);
  const answers = Array.from({ length: ANSWERS_A_DAY }, () =>
    served(day, Math.floor(day.from + next() * DAY_MS), null, 'submit', next),
  );
  const again = troubles.on(day).flatMap((trouble) => {
    const others = there.filter(({ at }) => at <= trouble.from);
    return Array.from({ length: TRIED_AGAIN }, () => {
      const at = Math.floor(trouble.from + next() * (trouble.to - trouble.from));
      const person = others[Math.floor(next() * others.length)]?.person ?? null;
      const kind = { database: 'save', release: 'submit', vendor: 'other' }[
        trouble.hits
      ] as ServedRequest['kind'];
      return served(day, at, person, kind, next);
    });
  });
  return inOrder([...people, ...answers, ...again].filter(({ at }) => at < day.from + DAY_MS));
}, KEPT_DAYS);

function served(
  day: Day,
  at: number,
  person: string | null,
  kind: ServedRequest['kind'],
  next: () => number,
): ServedRequest {
  const trouble = troubleAt(day, at, HIT[kind]);
  const isHit = trouble !== undefined && next() < 0.7;
  const ms = Math.floor((isHit ? 5000 : 18) + next() ** 4 * 900);
  if (isHit) return { at, person, kind, status: statusIn(trouble), ms, trouble: trouble.id };
  // A mistyped password isn't a fault of the service's.
  const refused = kind === 'sign-in' ? 0.06 : 0.002;
  return { at, person, kind, status: next() < refused ? 401 : 200, ms };
}

function statusIn({ hits, signature }: Trouble): number {
  return hits === 'vendor' && signature.includes('429') ? 429 : STATUSES[hits];
}
const STATUSES: Record<Trouble['hits'], number> = { database: 503, release: 500, vendor: 504 };
