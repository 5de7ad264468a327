// What one suggestion has cost, for the log and for whoever measures.
import type { DeviceLogger } from '../console-logger.ts';

export interface JobMetric {
  endpoint: 'suggest';
  callId: string;
  mode: string;
  status: 'ok' | 'error' | 'cancelled' | 'rejected';
  error?: string;
  readTokens: number;
  cachedTokens: number;
  writeTokens: number;
  firstReleaseMs: number | null;
  totalMs: number;
  firstPartialMs: number | null;
  firstSentenceMs: number | null;
  staleStable: boolean;
}

/**
 * Writes one line to the log, then hands the same numbers to the observer. The error and the
 * `staleStable` mark appear in the line only when they are set.
 */
export function reportMetric(
  log: Pick<DeviceLogger, 'info' | 'warn'>,
  metric: JobMetric,
  observe?: (metric: JobMetric) => void,
): void {
  const { callId, mode, status, error, staleStable } = metric;
  // A time that never came is written as "-", so that it can't be taken for 0 ms.
  const time = (ms: number | null) => (ms === null ? '-' : Math.round(ms));
  log.info(
    `[ai-device] suggest call=${callId} mode=${mode} status=${status}${error ? ` error=${error}` : ''}` +
      ` read=${metric.readTokens} cached=${metric.cachedTokens} write=${metric.writeTokens}` +
      ` firstMs=${time(metric.firstReleaseMs)} partialMs=${time(metric.firstPartialMs)}` +
      ` ms=${time(metric.totalMs)}${staleStable ? ' staleStable' : ''}`,
  );
  // An observer that throws costs a warning and nothing more: the caller of `reportMetric` goes on
  // as if it had worked.
  try {
    observe?.(metric);
  } catch {
    log.warn('[ai-device] job observer failed');
  }
}
