// What the service is asked about pages.
import type { PageIntelJobId } from './items.ts';

/** POST: one job about a page. */
export const SUGGESTIONS_ROUTE = '/ai/page-intelligence/suggestions';
/** POST: a name for a page. */
export const NAME_ROUTE = '/ai/page-intelligence/name';
/** POST: a block again in the other language of its pair. */
export const LINK_SYNC_ROUTE = '/ai/page-intelligence/link-sync';

export interface SuggestionsAnswer {
  /** Not yet cleaned. */
  suggestions?: unknown[];
  jobs?: Partial<Record<PageIntelJobId, 'ok' | 'failed' | 'throttled'>>;
  /** Why a job did not run. */
  reason?: 'denied' | 'user-off' | 'throttled' | 'empty';
}

export interface LinkSyncRequest {
  pagePath: string;
  mode: 'block';
  from: { lang?: string; text: string };
  /** The text has its linked values as tokens. */
  to: { lang?: string; text: string };
}

export interface LinkSyncAnswer {
  text: string;
}
