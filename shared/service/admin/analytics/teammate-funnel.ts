// From signing up for the teammate to getting the right file, and coming back.
import type { SheetWindow } from './window.ts';

export interface TeammateFunnel {
  window: SheetWindow;
  funnel: {
    steps: {
      key: string;
      label: string;
      people: number;
      rateOfPrev: number | null;
      dropped: number;
      base: number;
      pending: number;
    }[];
    reachedAtAll: Record<string, number>;
  };
  biggestDrop: string;
  /** The only one that the answer is of; null for all. */
  campaign: string | null;
  /** Those that can be chosen. */
  campaigns: string[];
  byMessage: { label: string; signedUp: number; steps: { answered_right: number }; rightRate: number }[];
  wrong: { reports: number; reporters: number; rate: number | null };
  signups: { total: number; newAccounts: number; surfaces: Record<string, number> };
}
