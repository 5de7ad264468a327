// The person's notices as the panel lists them: newest first, in sections by day. What one person published in one
// workspace without a pause is one entry.

import type { NotificationItem } from '#shared/service/notices.ts';

export type DayBucket = 'today' | 'yesterday' | 'week' | 'older';

export interface FeedEntry {
  /** The id of its first notice. */
  key: string;
  /**
   * Never empty, and newest first, as the notices are added in sorted order.
   */
  items: NotificationItem[];
  unread: number;
}

export interface FeedSection {
  day: DayBucket;
  entries: FeedEntry[];
}

/**
 * Sorts a copy, since the caller's list is read-only. Newest first means that a notice can only
 * belong to the last section and its last entry, so one pass is enough.
 */
export function buildFeed(notices: readonly NotificationItem[], now: number): FeedSection[] {
  const sections: FeedSection[] = [];
  for (const notice of [...notices].sort((a, b) => timeOf(b) - timeOf(a))) {
    const day = dayBucket(notice.createdAt, now);
    let section = sections.at(-1);
    if (section?.day !== day) {
      section = { day, entries: [] };
      sections.push(section);
    }
    const unread = notice.isRead ? 0 : 1;
    const last = section.entries.at(-1);
    // Only neighbours are joined. If Ada publishes twice, Ben comments and Ada publishes again,
    // there are three entries, one of them with two items. Midnight parts a run as well, because a
    // new section starts without entries.
    if (last && belongTogether(last.items[0]!, notice)) {
      last.items.push(notice);
      last.unread += unread;
    } else section.entries.push({ key: notice.id, items: [notice], unread });
  }
  return sections;
}

/**
 * A time that can't be parsed is NaN, which fails each comparison and ends as `older`. That agrees
 * with `timeOf`, which sorts it last.
 */
export function dayBucket(createdAt: string | number, now: number): DayBucket {
  const time = typeof createdAt === 'number' ? createdAt : Date.parse(createdAt);
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  const yesterday = new Date(midnight);
  // Steps back by a calendar day and not by 24 hours, so the border is right on days when the
  // clocks change.
  yesterday.setDate(yesterday.getDate() - 1);
  if (time >= midnight) return 'today';
  if (time >= yesterday.getTime()) return 'yesterday';
  // On a Thursday, `week` runs from last Friday to Tuesday: Wednesday is `yesterday`, and six days
  // before Thursday is Friday.
  return time >= midnight - 6 * DAY_MS ? 'week' : 'older';
}

export function isPublishActivity({ type }: NotificationItem): boolean {
  return type.startsWith('publish');
}

/**
 * A missing actor becomes an empty name, so two publish notices without one count as the same
 * person's.
 */
export function actorOf({ data }: NotificationItem): string {
  return String(data?.actor ?? '').trim();
}

const DAY_MS = 86_400_000;

function belongTogether(first: NotificationItem, next: NotificationItem): boolean {
  return (
    isPublishActivity(first) &&
    isPublishActivity(next) &&
    (first.workspaceId ?? null) === (next.workspaceId ?? null) &&
    actorOf(first) === actorOf(next)
  );
}

/** What has no readable time comes last. */
function timeOf({ createdAt }: NotificationItem): number {
  const time = new Date(createdAt).getTime();
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}
