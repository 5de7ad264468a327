// Visitors of the public feed, from landing to signing up.
import type { SheetWindow } from './window.ts';

export interface FeedFunnel {
  window: SheetWindow;
  patterns: { kind: string; severity: string; headline: string; detail: string }[];
  coverage?: {
    signupsTotal: number;
    signupsAttributed: number;
    signupsSessionJoined: number;
    attributedSince: string;
  };
  campaigns: { campaign: string; landings: number; runs: number; signups: number; countries: CampaignCell[] }[];
  segments: Record<'device' | 'source' | 'language', { key: string; sessions: number }[]>;
}

export interface CampaignCell {
  country: string;
  landings: number;
  runs: number;
  signups: number;
}
