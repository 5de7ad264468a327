// What advertisements bring.
import type { Measured, SheetWindow } from './window.ts';

export const AD_SOURCES = [
  'google',
  'meta',
  'meta-organic',
  'microsoft',
  'tiktok',
  'other',
  'unattributed',
] as const;
export type AdSource = (typeof AD_SOURCES)[number];

export interface AdAttribution {
  window: SheetWindow;
  /** Those that brought most accounts come first. Together they have all sign-ups. */
  sources: {
    source: AdSource;
    /** Null where nobody counts them. */
    visits: number | null;
    signups: number;
    /** Who has had something made within a week of signing up. */
    activated: Measured;
    /** Null where nothing is paid for. */
    costUsd: number | null;
  }[];
}
