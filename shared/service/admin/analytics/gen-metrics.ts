// How long generations take, step by step. Times are in milliseconds.

export interface GenMetrics {
  hours: number;
  steps: Record<string, { p50: number; p95: number; p99: number; avg: number; count: number }>;
  series: { bucket: string; count: number; totalP50: number; totalP95: number }[];
  scatter: { chars: number; totalMs: number; callId: string }[];
  distributions: Record<string, { label: string; count: number; sub?: number }[]>;
}
