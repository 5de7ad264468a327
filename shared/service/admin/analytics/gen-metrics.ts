// How long generations take, step by step. Times are in milliseconds.
import type { SheetWindow } from './window.ts';

/** So many hours can be looked back: a day hour by hour, the others day by day. */
export const GEN_METRICS_HOURS = [24, 168, 720] as const;

export type GenStep = 'queued' | 'planned' | 'written' | 'saved' | 'total';

export interface StepTimes {
  p50: number;
  p95: number;
  p99: number;
  avg: number;
  count: number;
}

export interface MetricsRow {
  label: string;
  count: number;
  /** Those of them that are ready. */
  sub?: number;
}

export interface GenMetrics {
  hours: number;
  window: SheetWindow;
  /** Without those that nobody has measured. */
  steps: Partial<Record<GenStep, StepTimes>>;
  series: { bucket: string; count: number; totalP50: number; totalP95: number }[];
  scatter: { chars: number; totalMs: number; callId: string }[];
  /** By what is told apart: "kind", "door", "contentType", "end". */
  distributions: Record<'kind' | 'door' | 'contentType' | 'end', MetricsRow[]>;
}
