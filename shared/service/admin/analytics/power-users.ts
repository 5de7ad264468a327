// Who uses the most, and how much of all that is.
import type { CountryCount, SheetWindow } from './window.ts';

/** The table's columns of numbers, by each of which it can be sorted: `sort` in the query. */
export const POWER_SORTS = ['gens', 'tokens', 'costUsd', 'activeDays', 'lastAt'] as const;
export type PowerSort = (typeof POWER_SORTS)[number];

export interface PowerUsers {
  window: SheetWindow;
  sort: PowerSort;
  totals: { users: number; gens: number; tokens: number };
  /** Of all of them, whichever one is asked for. */
  countries: CountryCount[];
  concentration: Concentration;
  /** The heaviest, as they are sorted. */
  users: PowerUser[];
}

/** In per cent of all. */
export interface Concentration {
  gens: Record<'top1' | 'top5' | 'top10pct', number>;
  tokens: Record<'top5' | 'top10pct', number>;
}

export interface PowerUser {
  id: string;
  name: string;
  /** "?" when nobody knows. */
  country: string;
  gens: number;
  tokens: number;
  costUsd: number;
  activeDays: number;
  lastAt: string | null;
  signedUpAt: string | null;
}
