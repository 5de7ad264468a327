// What has failed in a span of time, put together by what the log says of it.
import type { IssueGroup, IssueGroups, IssueWindow } from '#shared/service/admin/command-center.ts';
import type { People } from '../../accounts/people.ts';
import type { History, ServedRequest } from '../history/events.ts';

const MINUTE_SEC = 60;
const HOUR_SEC = 60 * MINUTE_SEC;
/** How long a bucket is, and how many there are. */
const BUCKETS: Record<IssueWindow, [seconds: number, count: number]> = {
  '1h': [5 * MINUTE_SEC, 12],
  '24h': [HOUR_SEC, 24],
  '7d': [6 * HOUR_SEC, 28],
};
/** No trouble lasts longer. */
const LONGEST_MS = HOUR_SEC * 1000;

/** The most frequent come first. */
export function issueGroupsAt(
  past: History,
  people: Pick<People, 'find'>,
  now: number,
  window: IssueWindow,
  limit: number,
): Required<IssueGroups> {
  const [bucketSec, count] = BUCKETS[window];
  const since = now - bucketSec * count * 1000;
  const signatures = new Map(past.troubles(since - LONGEST_MS).map(({ id, signature }) => [id, signature]));
  const failed = past.requests(since).filter(({ trouble }) => signatures.has(trouble!));
  const groups = [...Map.groupBy(failed, ({ trouble }) => signatures.get(trouble!)!)].map(
    ([signature, events]): IssueGroup => {
      const buckets = Array.from({ length: count }, () => 0);
      for (const { at } of events)
        buckets[Math.min(count - 1, Math.floor((at - since) / 1000 / bucketSec))]! += 1;
      return {
        signature,
        // A vendor that wants fewer calls is no fault of the service's own.
        severity: events.some(({ status }) => status >= 500) ? 'err' : 'warn',
        buckets,
        count: events.length,
        people: new Set(events.flatMap(({ person }) => person ?? [])).size,
        person: lastKnown(events, people),
      };
    },
  );
  return { groups: groups.sort((a, b) => b.count - a.count).slice(0, limit), bucketSec };
}

function lastKnown(events: readonly ServedRequest[], people: Pick<People, 'find'>): IssueGroup['person'] {
  for (const id of new Set(events.map(({ person }) => person).reverse())) {
    const person = id && people.find('id', id);
    if (person) return { id: person.id, displayName: person.displayName };
  }
  return null;
}
