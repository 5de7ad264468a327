// How the feed asks the service for its lists.
import type { FeedAnswer, FeedQuery } from '#shared/service/feed.ts';
import { apiBase } from '../core/service/api-address.ts';

/** What the visitor reads. Without a language, the service decides. */
export function inLanguageOf(locale: string | undefined): Pick<FeedQuery, 'lang' | 'onlyNativeLanguage'> {
  return locale ? { lang: locale, onlyNativeLanguage: '1' } : {};
}

export function feedAddress(query: FeedQuery): string {
  const params = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) if (value !== undefined) params.set(name, String(value));
  return `${apiBase()}/feed?${params}`;
}

/** Reads the answer whatever its status is. Rejects when it is no JSON. */
export async function askFeed(query: FeedQuery): Promise<FeedAnswer> {
  return (await fetch(feedAddress(query))).json();
}

export function itemsOf({ items }: Partial<FeedAnswer>): FeedAnswer['items'] {
  return Array.isArray(items) ? items : [];
}
