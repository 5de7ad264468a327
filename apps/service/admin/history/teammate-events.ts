// How people begin with the teammate, and what they ask each other's computers for. As with all else here, times other than `at`
// may still be to come.
import type { Doer } from './product-events.ts';

export const TEAMMATE_STEPS = [
  'downloaded',
  'installed',
  'connected',
  'allowed',
  'searched',
  'answered',
  'answered_right',
] as const;
export type TeammateStep = (typeof TEAMMATE_STEPS)[number];

/** Somebody has signed up for it. */
export interface TeammateStart extends Doer {
  id: string;
  person: string;
  at: number;
  isNewAccount: boolean;
  /** Where they signed up: "page", "phone" or "app". */
  surface: string;
  campaign: string | null;
  ad: string | null;
  /** The words that the ad's link carries. */
  message: string | null;
  platform: 'mac' | 'windows' | 'linux';
  arch: 'arm64' | 'x64';
  version: string;
  /** Whether the program can bring itself up to date; null when it is too old to say. */
  updates: boolean | null;
  /** When they came to each step; some skip one. */
  steps: Readonly<Record<TeammateStep, number | null>>;
  reportedWrongAt: number | null;
}

/** What somebody did with it on one day. */
export interface TeammateDay extends Doer {
  at: number;
  person: string;
  device: 'mac' | 'windows' | 'linux' | 'iphone' | 'android' | 'browser';
  searches: number;
  photoSearches: number;
  summon: number;
  shareSends: number;
  widgetTaps: number;
  drawerInserts: number;
  drawerCards: number;
}

export interface Team {
  id: string;
  at: number;
  name: string;
  kind: 'personal' | 'team';
  /** Begins as a pilot team. */
  isPilot: boolean;
  /** Each with the time since when it is in use. */
  computers: readonly { person: string; at: number }[];
}

/** To another's computer, or to a computer of one's own from elsewhere. */
export interface TeammateAsk extends Doer {
  id: string;
  at: number;
  team: string;
  lookedAt: number | null;
  offeredAt: number | null;
  deliveredAt: number | null;
  /** Null while it is open. */
  endedAt: number | null;
  outcome: 'sent' | 'declined' | 'expired' | 'cancelled' | null;
  /** "unsafe": it came from a computer that wasn't the owner's. */
  safety: 'fine' | 'unsafe' | 'to check';
}

/** What this can be asked is in `History`. */
export interface TeammateHistory {
  teammateStarts(since: number): readonly TeammateStart[];
  teammateDays(since: number): readonly TeammateDay[];
  /** All of them, in order of their beginnings. */
  teams: readonly Team[];
  asks(since: number): readonly TeammateAsk[];
}
