// Attempts to create something: where they begin, where they are left, and each one step by step.
import type { CreateFlowEvent, FlowOutcome } from '../../create-runs.ts';
import type { CountryCount, SheetWindow } from './window.ts';

export interface CreateFlowStats {
  window: SheetWindow;
  /** Of all of them, whichever one is asked for. */
  countries: CountryCount[];
  /** In the order of the tabs. */
  flows: FlowRow[];
  /** Of all flows. */
  entries: EntryRow[];
  chatStages: ChatStage[];
  /** The flow that was asked for, or the first one; null while there are no runs at all. */
  chosen: FlowFigures | null;
}

export interface FlowRow {
  flow: string;
  started: number;
  running: number;
  completed: number;
  completionRate: number | null;
}

/** Only its `running` haven't ended yet. */
export interface FlowFigures extends FlowRow {
  failed: number;
  medianMs: number | null;
  steps: DropOffStep[];
  doors: { entry: RunEntry; mode: string | null; started: number }[];
  /** What people did right after a finished run. */
  after: { action: string; n: number }[];
  /** Whatever range the sheet is of. */
  versions: VersionPair;
}

export type RunEntry = 'feed' | 'menu' | 'chat';

export interface DropOffStep {
  step: string;
  reached: number;
  leftHere: number;
  failedHere: number;
}

export interface EntryRow {
  entry: RunEntry;
  kind: string;
  mode?: string | null;
  started: number;
  finished: number;
  going?: number;
  /** How many runs were left at each point. */
  leftAt: Record<string, number>;
}

export interface ChatStage {
  kind: string;
  mode?: string | null;
  started: number;
  answered: number;
  handed: number;
}

export interface VersionPair {
  current?: VersionFigures;
  previous?: VersionFigures;
}

export interface VersionFigures {
  version: string;
  since: string;
  measures: Record<FlowMeasure, MeasuredRate>;
}

export type FlowMeasure = 'finish' | 'runsPerHour' | 'medianMs';

export interface MeasuredRate {
  /** The runs that it is of. */
  n: number;
  /** Null while the version has been there for under an hour. */
  rate: number | null;
}

export interface RunList {
  /** The newest of them, newest first. */
  runs: RunRow[];
  total: number;
}

export interface RunRow {
  id: string;
  cs: string | null;
  flow: string;
  entry: string;
  startedAt: string;
  endedAt: string | null;
  outcome: FlowOutcome | null;
  /** Where one that wasn't completed was left. */
  leftAt: string | null;
}

export interface RunReplay {
  /** Null: nobody knows such a run. */
  run:
    | (RunRow & { sender: 'person' | 'guest' | 'team'; country: string | null; version: string | null })
    | null;
  events: CreateFlowEvent[];
}
