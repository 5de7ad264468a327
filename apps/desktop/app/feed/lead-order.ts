// Which page the feed begins with: what a newcomer understands at a glance.
import type { FeedItem } from '#shared/service/feed.ts';

const CLASS_LEAD_CATEGORIES: ReadonlySet<string> = new Set(['teaching']);
const SHOWCASE_LEAD_CATEGORIES: ReadonlySet<string> = new Set(['events', 'business']);
/** Sheets and rules of a team say little to others. */
const NEVER_LEAD: ReadonlySet<string> = new Set(['', 'teams']);

/** The others keep their order. */
export function withShowcaseLead<Item extends Pick<FeedItem, 'category'>>(items: readonly Item[]): Item[] {
  const first = (isFit: (category: string) => boolean) =>
    items.findIndex(({ category = '' }) => isFit(category));
  const wishes = [
    (category: string) => CLASS_LEAD_CATEGORIES.has(category),
    (category: string) => SHOWCASE_LEAD_CATEGORIES.has(category),
    (category: string) => !NEVER_LEAD.has(category),
  ];
  const lead = items.length < 2 ? -1 : (wishes.map(first).find((index) => index >= 0) ?? -1);
  return lead > 0 ? [items[lead]!, ...items.slice(0, lead), ...items.slice(lead + 1)] : [...items];
}
