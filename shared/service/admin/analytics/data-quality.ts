// What the service has learnt from generations. Small groups are withheld.
import type { CountryCount, SheetWindow } from './window.ts';

export interface DataQuality {
  window: SheetWindow;
  /** Of all of them, whichever one is asked for. */
  countries: CountryCount[];
  kAnon?: KAnon;
  trend: QualityPoint[];
  scorecard: RepairRow[];
  demand: Demand;
  editSurvival: EditSurvival | null;
  /** The newest first. */
  evaluations: { name: string; at: string; passed: boolean; errored: boolean; fixClass: string | null }[];
}

/** A group is only shown once it spans so many workspaces. */
export interface KAnon {
  totalCaptured: number;
  distinctWorkspaces: number;
  kAnonMinWorkspaces: number;
}

/** Rates are fractions; null where there is nothing to take a share of. */
export interface QualityPoint {
  date: string;
  generations: number;
  cleanRate: number | null;
  repairSuccessRate: number | null;
  repairRate: number | null;
}

export interface RepairRow {
  callId: string;
  model: string;
  promptAugHash: string;
  generations: number;
  cleanRate: number | null;
  repairSuccessRate: number | null;
}

export interface Demand {
  cells: { subject: string; contentType: string; gradeBand: string; count: number }[];
  totalClassified: number;
}

export interface EditSurvival {
  suppressed: boolean;
  generationsProbed: number;
  /** Pairs of what was made and what people made of it. */
  dpoPairsHarvested: number;
  meanSurvivalRatio: number | null;
  survivalByWindow: { afterHours: number; ratio: number }[];
  editTypeBreakdown: Record<'kept' | 'reworded' | 'moved' | 'deleted', number>;
  timeToFirstEditHistogram: { bucket: string; count: number }[];
}
