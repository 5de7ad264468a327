// What people publish, and who visits it.
import type { SheetWindow } from './window.ts';

export interface PublishedSites {
  window: SheetWindow;
  sites: number;
  publishers: number;
  visits: number;
  /** People, as far as they can be told apart: the same one on two days counts twice. */
  visitors: number;
  published: FunnelStep[];
  claimed: FunnelStep[];
  facts: { key: string; value: number; warns?: true }[];
}

export interface FunnelStep {
  key: string;
  reached: number;
  leftHere: number;
}
