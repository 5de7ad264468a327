// Video explainers: who makes them, and what becomes of them.
import type { SheetWindow } from './window.ts';

export interface ExplainerStats {
  window: SheetWindow;
  headline: Record<'explainers' | 'makers' | 'finished' | 'costUsd' | 'revoiceUsd', number>;
  unitCost: { all: { mean: number | null } };
  /** Null for what isn't recorded yet. */
  funnel: Record<'started' | 'finished' | 'opened' | 'edited' | 'published', number> &
    Record<'exported' | 'inserted', number | null> & { sample: { finished: number | null } };
  byCountry?: { country: string; makers: number; finished: number; costUsd: number }[];
}
