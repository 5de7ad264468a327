// Video explainers: who makes them, and what becomes of them.
import type { SheetWindow } from './window.ts';

export interface ExplainerStats {
  window: SheetWindow;
  headline: Record<'explainers' | 'makers' | 'finished' | 'costUsd' | 'revoiceUsd', number>;
  /** Of those that got finished. Each of the lists has all of them. */
  unitCost: { all: { mean: number | null } } & Record<'engine' | 'length' | 'voice', ExplainerCost[]>;
  /** Null for what isn't recorded yet. */
  funnel: Record<'started' | 'finished' | 'opened' | 'edited' | 'published', number> &
    Record<'exported' | 'inserted', number | null> & { sample: { finished: number | null } };
  /** How often one was begun to be watched, and how far. */
  plays: Record<'begun' | 'half' | 'ended', number> & { surfaces: { surface: string; begun: number }[] };
  byCountry?: { country: string; makers: number; finished: number; costUsd: number }[];
}

export interface ExplainerCost {
  /** Whose AI has written it, or what was chosen; "" where nobody knows. */
  key: string;
  finished: number;
  costUsd: number;
}
