// What people use of the product, and how that changes from day to day.
import type { SheetWindow } from './window.ts';

export interface ProductUsage {
  window: SheetWindow;
  people: number;
  features: { key: string; people: number; uses: number }[];
  medians: Record<'visitMs' | 'editMs' | 'toFirstPageMs', number | null>;
}

export type TrendMeasure =
  'activeUsers' | 'returningPct' | 'generationsPerUser' | 'publishingPct' | 'editingMinutesPerUser';

export interface UsageTrends {
  window: SheetWindow;
  days: ({ day: string } & Record<TrendMeasure, number | null>)[];
}
