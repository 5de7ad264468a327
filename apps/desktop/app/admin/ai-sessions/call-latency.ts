// How long the AI has taken for each of its answers.
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import { callIdOf } from './call-ids.ts';

const ANSWERS: ReadonlySet<string> = new Set(['final-response', 'model-output']);

/** In milliseconds, by the numbers of the steps. An answer counts from its request; whatever else, as the service has timed it. */
export function computeCallLatencies(steps: readonly AiStep[]): Map<number, number> {
  const latencies = new Map<number, number>();
  const askedAt = new Map<string, number>();
  for (const { seq, ts, type, input, output, durationMs } of inOrder(steps)) {
    const at = timeOf(ts);
    const kind = type?.toLowerCase() ?? '';
    if (kind === 'final-request') {
      const call = callIdOf(input);
      if (call && at !== undefined) askedAt.set(call, at);
    } else if (ANSWERS.has(kind)) {
      const asked = askedAt.get(callIdOf(output) ?? callIdOf(input) ?? '');
      if (asked !== undefined && at !== undefined) latencies.set(seq, at - asked);
    } else if (typeof durationMs === 'number') {
      latencies.set(seq, durationMs);
    }
  }
  return latencies;
}

/** By their numbers. */
export function inOrder(steps: readonly AiStep[]): AiStep[] {
  return [...steps].sort((a, b) => a.seq - b.seq);
}

/** In milliseconds; undefined for what is no time. */
export function timeOf(text?: string): number | undefined {
  const time = Date.parse(text ?? '');
  return Number.isNaN(time) ? undefined : time;
}

/** "850 ms", "4.2 s", "2 min 5 s" */
export function fmtLatency(ms: number): string {
  if (Math.abs(ms) < 1000) return `${Math.round(ms)} ms`;
  if (Math.abs(ms) < 59_950) return `${(ms / 1000).toFixed(1)} s`;
  const seconds = Math.round(ms / 1000);
  return `${Math.trunc(seconds / 60)} min ${Math.abs(seconds % 60)} s`;
}
