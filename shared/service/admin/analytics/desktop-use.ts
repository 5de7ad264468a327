// The desktop program: who has it, and where.
import type { CountryCount, SheetWindow } from './window.ts';

/** What the countries can be compared by. */
export const DESKTOP_MEASURES = ['opened', 'downloads', 'installs'] as const;
export type DesktopMeasure = (typeof DESKTOP_MEASURES)[number];

export interface DesktopUse {
  window: SheetWindow;
  /** To choose one from. */
  countries: CountryCount[];
  counts: Record<DesktopMeasure | 'people', { current: number; previous: number }>;
  /** One for each day, the oldest first. */
  buckets: ({ day: string } & Record<DesktopMeasure, Record<string, number>>)[];
  versions: { version: string; computers: number }[];
}
