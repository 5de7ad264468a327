// What people made with AI, by which door, and what it cost.
import type { SheetWindow } from './window.ts';

export interface GenerationStats {
  window: SheetWindow;
  /** `made` and `people` without AI edits; `costUsd` with them. */
  totals: { people: number; made: number; costUsd: number; allAiUsd: number };
  daily: { day: string; made: Record<string, number>; costUsd: number }[];
  /** "edit" among them; `madeKinds` leaves it out. */
  kinds: {
    kind: string;
    made: number;
    costUsd: number;
    succeeded: number;
    failed: number;
    cancelled: number;
    p50Ms: number | null;
  }[];
  doors: { door: string; made: number }[];
  contentTypes: {
    captured: number;
    labelled: number;
    rows: { key: string; generations: number; people: number }[];
  };
  byCountry?: { country: string; made: number; people: number; costUsd: number }[];
}
