// What advertisements bring.
import type { SheetWindow } from './window.ts';

export interface AdAttribution {
  window: SheetWindow;
  sources: { source: string; visits: number; signups: number; activated: number; costUsd: number | null }[];
}
