// Attempts to create something: where they begin, where they are left, and each one step by step.
import type { CreateFlowEvent, FlowOutcome } from '../../create-runs.ts';
import type { SheetWindow } from './window.ts';

export interface CreateFlowStats {
  window: SheetWindow;
  flows: FlowRow[];
  entries: EntryRow[];
  chatStages: { kind: string; mode?: string | null; started: number; answered: number; handed: number }[];
  versions: { current?: VersionFigures; previous?: VersionFigures };
  steps: { step: string; reached: number; leftHere: number; failedHere: number }[];
  after: { action: string; n: number }[];
}

export interface FlowRow {
  flow: string;
  started: number;
  running: number;
  completed: number;
  completionRate: number | null;
}

export interface EntryRow {
  entry: 'feed' | 'menu' | 'chat';
  kind: string;
  mode?: string | null;
  started: number;
  finished: number;
  going?: number;
  leftAt: Record<string, number>;
}

export interface VersionFigures {
  version: string;
  since: string;
  measures: Record<'finish' | 'runsPerHour' | 'medianMs', { n: number; rate: number | null; text: string }>;
}

export interface RunRow {
  id: string;
  cs: string | null;
  flow: string;
  entry: string;
  startedAt: string;
  outcome: FlowOutcome | null;
  step: string | null;
}

/** Null: nobody knows such a run. */
export interface RunReplay {
  run:
    | (RunRow & { sender: 'person' | 'guest' | 'team'; country: string | null; version: string | null })
    | null;
  events: CreateFlowEvent[];
}
