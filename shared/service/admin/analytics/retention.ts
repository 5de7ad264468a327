// Who comes back.
import type { Measured, SheetWindow } from './window.ts';

export interface RetentionCurves {
  window: SheetWindow;
  overall: { day: number; retentionPct: number | null; retained: number; eligible: number }[];
}

/** Oldest first, Mondays; all rows have `weeksTracked` cells, null for a week that has not begun. Not rounded. */
export interface RetentionCohorts {
  weeksTracked: number;
  rows: { cohortWeek: string; cohortSize: number; retainedPctByWeek: (number | null)[] }[];
}

export interface ExperimentList {
  experiments: { key: string; label: string; active: boolean; arms: (Measured & { arm: string })[] }[];
}

export interface LeakList {
  window: SheetWindow;
  leaks: { key: string; people: number | null; steps: (Measured & { key: string })[] }[];
}
