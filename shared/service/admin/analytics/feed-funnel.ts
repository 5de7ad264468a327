// Visitors of the public feed, from landing to signing up.
import type { SheetWindow } from './window.ts';

export interface FeedFunnel {
  window: SheetWindow;
  totals: FeedCounts;
  patterns: { kind: string; severity: string; headline: string; detail: string }[];
  coverage?: {
    signupsTotal: number;
    signupsAttributed: number;
    signupsSessionJoined: number;
    attributedSince: string;
  };
  campaigns: ({
    campaign: string;
    lastAt: string | null;
    /** Every country, whichever one is chosen; the one with the most landings first. */
    countries: CampaignCell[];
  } & FeedCounts)[];
  segments: Record<'device' | 'source' | 'language', { key: string; sessions: number }[]>;
}

export interface FeedCounts {
  landings: number;
  /** Visitors who have made something. */
  runs: number;
  signups: number;
}

export interface CampaignCell extends FeedCounts {
  /** "?" when none is on record. */
  country: string;
}
