// What people use of the product, and how that changes from day to day.
import type { SheetWindow } from './window.ts';

export interface ProductUsage {
  window: SheetWindow;
  /** How many people were there. */
  people: number;
  /** How often they were there. */
  visits: number;
  /** By how many people and visits. What is used most comes first. */
  features: UsedThing[];
  surfaces: UsedThing[];
  medians: Record<'visitMs' | 'editMs' | 'toFirstPageMs', number | null>;
}

export interface UsedThing {
  key: string;
  people: number;
  visits: number;
}

export const TREND_MEASURES = [
  'activeUsers',
  'returningPct',
  'generationsPerUser',
  'publishingPct',
  'editingMinutesPerUser',
] as const;
export type TrendMeasure = (typeof TREND_MEASURES)[number];

export interface UsageTrends {
  window: SheetWindow;
  /** Null on a day on which nobody was there. */
  days: ({ day: string } & Record<TrendMeasure, number | null>)[];
}
