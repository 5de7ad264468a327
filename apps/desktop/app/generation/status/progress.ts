// How far a run is, as a person sees it: it never stands at nothing for long, never falls, and is whole only at the end.
import type { GenProgress } from '#shared/service/generation.ts';

/** No fraction that is only estimated goes beyond this. */
export const RAW_CAP = 0.99;
const KNEE = 0.8;
const PLANNING_MOST = 14;

/** Null while nothing is known. */
export function rawGenFraction(progress: GenProgress): number | null {
  const [tokens, predicted, done, files] = [
    progress.tokens,
    progress.predictedTotalTokens,
    progress.filesDone,
    progress.filesTotal,
  ].map((count) => (Number.isFinite(count) ? count! : 0)) as [number, number, number, number];
  if (!tokens && !done) return null;
  if (files <= 1) return predicted > 0 ? within(tokens / predicted, RAW_CAP) : null;
  const share = within(done / files, 1);
  if (progress.parallel)
    return Math.min(RAW_CAP, Math.max(share, predicted > 0 ? within(tokens / predicted, 0.9) : 0));
  if (predicted <= 0) return Math.min(RAW_CAP, share);
  const current = within(tokens / (predicted / files) - done, 0.95);
  return Math.min(RAW_CAP, (done + current) / files);
}

export function displayPercent(
  fraction: number | null,
  isDone = false,
  { planningElapsedMs = 0 }: { planningElapsedMs?: number } = {},
): number {
  if (isDone) return 100;
  if (fraction === null) return planningRampPercent(planningElapsedMs);
  const raw = within(fraction, RAW_CAP);
  const percent = raw < KNEE ? (raw / KNEE) * 88 : 88 + 10 * (1 - Math.exp(-11 * (raw - KNEE)));
  return Math.min(99, Math.round(percent));
}

/** Before anything is written, the time alone moves it. */
export function planningRampPercent(elapsedMs: number): number {
  const elapsed = Number.isFinite(elapsedMs) && elapsedMs > 0 ? elapsedMs : 0;
  return Math.round(PLANNING_MOST * (1 - Math.exp(-elapsed / 35_000)));
}

function within(value: number, most: number): number {
  return Math.min(most, Math.max(0, value));
}
