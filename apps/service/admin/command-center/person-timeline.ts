// What a person has done and met in the last days, and what staff have done to their account.
import type { PersonTimeline, TimelineRow } from '#shared/service/admin/command-center.ts';
import type { Person } from '../../accounts/people.ts';
import type { World } from '../../serving/area.ts';
import { auditOf } from '../audit.ts';
import { callsBetween, runsSince } from '../generation/all-runs.ts';
import type { ServedRequest } from '../history/events.ts';
import { historyUntil } from '../history/history.ts';

const DAYS_MS = 14 * 86_400_000;
/**
 * A request just after `since` may belong to a trouble that began before it. Troubles are
 * therefore looked up from an hour earlier, or the row would only say "failed".
 */
const LONGEST_TROUBLE_MS = 3600_000;
/**
 * Applied after all sources are merged and sorted, so it is the oldest rows that fall away,
 * whatever their type.
 */
const MOST_ROWS = 200;

const TRIED: Record<ServedRequest['kind'], string> = {
  save: 'Saving a page',
  submit: 'Sending an answer',
  'sign-in': 'Signing in',
  other: 'Asking for something',
};

export function personTimeline(world: World, person: Person, now: number): PersonTimeline {
  const since = now - DAYS_MS;
  const past = historyUntil(now);
  const isTheirs = (one: { person: string | null }): boolean => one.person === person.id;
  const signatures = new Map(
    past.troubles(since - LONGEST_TROUBLE_MS).map(({ id, signature }) => [id, signature]),
  );
  // The times become ISO strings in UTC, which have the same order as text as they have in time.
  // The sort below relies on that.
  const row = (at: number, type: TimelineRow['type'], outcome: string, text: string): TimelineRow => {
    return { at: new Date(at).toISOString(), type, outcome, text };
  };
  const rows = [
    ...past.requests(since).flatMap((request) => {
      // A request that met a trouble gives an error row, whatever its kind. Of the others only
      // sign-ins give a row, and the empty array lets `flatMap` drop the rest.
      const { at, kind, status, trouble } = request;
      if (!isTheirs(request)) return [];
      if (trouble)
        return row(at, 'error', String(status), `${TRIED[kind]}: ${signatures.get(trouble) ?? 'failed'}`);
      return kind === 'sign-in' ? row(at, 'event', status < 400 ? 'done' : 'failed', 'Sign-in') : [];
    }),
    ...runsSince(world, since, now).flatMap((run) =>
      run.person?.id === person.id ? row(run.at, 'gen', run.status, run.lastError ?? run.pagePath) : [],
    ),
    ...callsBetween(world, since, now)
      .filter(isTheirs)
      .map(({ at, outcome, callId, vendor }) => row(at, 'ai', outcome, `${callId}, ${vendor}`)),
    ...auditOf(world)
      .of(person.id)
      .map(({ at, did, by, why }) => {
        // The name is looked up now, not when the entry was made. If no account has that id, the
        // id itself is shown. These entries aren't bound to the 14 days.
        const who = world.people.find('id', by)?.displayName ?? by;
        return row(Date.parse(at), 'event', did, why ? `By ${who}: ${why}` : `By ${who}`);
      }),
  ];
  // Only these fields leave the server, and `suspended` is reduced to whether it is set.
  const { id, displayName, email, suspended } = person;
  return {
    person: { id, displayName, email, suspended: suspended !== undefined },
    rows: rows.sort((a, b) => (a.at < b.at ? 1 : -1)).slice(0, MOST_ROWS),
  };
}
