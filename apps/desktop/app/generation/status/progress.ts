// How far a run is, as a person sees it: it never stands at nothing for long, never falls, and is whole only at the end.
import type { GenProgress } from '#shared/service/generation.ts';

/** No fraction that is only estimated goes beyond this. */
export const RAW_CAP = 0.99;
const KNEE = 0.8;
const PLANNING_MOST = 14;
const MAX_PERCENT = 99;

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

export interface ProgressInput {
  tokens?: number;
  total?: number;
  done?: number;
  predictedTotalTokens?: number;
  parallel?: boolean;
  etaMs?: number;
}

export interface ProgressView {
  percent: number | null;
  done: number | null;
  total: number | null;
  tokens: number | null;
  etaSeconds: number | null;
}

export function genProgressView(input: ProgressInput): ProgressView {
  const known = (count: number | undefined) => (Number.isFinite(count) && count! > 0 ? count! : null);
  const whole = (count: number | undefined) => (known(count) === null ? null : Math.floor(count!));
  const [tokens, total] = [whole(input.tokens), whole(input.total)];
  const predicted = known(input.predictedTotalTokens);
  const done =
    total !== null && Number.isFinite(input.done)
      ? Math.min(total, Math.max(0, Math.floor(input.done!)))
      : null;
  const byTokens = tokens !== null && predicted !== null ? tokens / predicted : null;
  const byFiles = done !== null && total !== null ? done / total : null;
  const fraction = (input.parallel ? byTokens : null) ?? byFiles ?? byTokens;
  const eta = known(input.etaMs);
  return {
    percent: fraction === null ? null : Math.min(MAX_PERCENT, Math.max(0, Math.round(fraction * 100))),
    done,
    total,
    tokens,
    etaSeconds: eta === null ? null : Math.max(1, Math.round(eta / 1000)),
  };
}

function within(value: number, most: number): number {
  return Math.min(most, Math.max(0, value));
}
