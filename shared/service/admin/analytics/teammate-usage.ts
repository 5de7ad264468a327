// Where the teammate is used, on which computers, and for what.
import type { People, SheetWindow } from './window.ts';

export interface TeammateUsage {
  window: SheetWindow;
  people: People;
  headline: {
    visitors: NowAndBefore;
    started: NowAndBefore;
    /** In the last seven days. */
    active7d: number;
    /** Half of those who got the right file had it so soon after signing up; null when nobody did. */
    minutesToFile: number | null;
  };
  /** All countries, whichever one is chosen. */
  places: PlaceRow[];
  activation: {
    visits: { visitors: number; downloadPeople: number };
    steps: (StepCount & { outside: number })[];
    biggestDrop: string;
  };
  setup: {
    setup: { key: string; label: string; computers: number; rateOfFirst: number; dropped: number }[];
    setupDrop: string;
  };
  engagement: { outcomes: Record<'sent' | 'declined' | 'expired' | 'open' | 'cancelled', number> };
  retention: {
    cohorts: { week: string; size: number; cells: (number | null)[] }[];
    /** Empty when that was before all of them. */
    recordedSince: string;
    byPlatform: GroupRow[];
    byCountry: GroupRow[];
  };
  /** What makes a day an active one. */
  basis: 'asks' | 'any';
  health: {
    versions: { version: string; platform: string; arch: string; installs: number }[];
    latestVersion: string;
    updates?: Record<'seen' | 'cannot' | 'unknown', number>;
  };
  devices: ({ key: string; label: string; people: number } & Record<
    'photoSearches' | 'summon' | 'shareSends' | 'widgetTaps' | 'drawerInserts' | 'drawerCards',
    number
  >)[];
  hidden: {
    visits: Record<'total' | 'team' | 'test' | 'bot' | 'byAddress', number>;
    accounts: { total: number };
    downloads: { total: number };
    updateChecks: { total: number };
    sharedKept: number;
    unsorted: number;
    sortedSince: string;
    markLink: string;
  };
  /** Since which day they are counted; null when they aren't yet. */
  growth: { recorded: Record<'visitors' | 'downloads', string | null> };
}

/** In the range, and in the period before, which was as long. */
export interface NowAndBefore {
  now: number;
  before: number;
}

export interface PlaceRow {
  country: string;
  visitors: number;
  downloads: number;
  started: number;
  /** In the last seven days, as `active7d`. */
  devices7d: number;
  active7d: number;
  week1: number | null;
  week1Of: number;
  accounts: number;
}

export interface StepCount {
  key: string;
  label: string;
  note: string;
  people: number;
  dropped: number;
}

export interface GroupRow {
  key: string;
  label?: string;
  size: number;
  w1: number;
  w1Of: number;
  w4: number;
  w4Of: number;
}
