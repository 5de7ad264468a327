// The figures of all attempts together.
import type { AssessmentOverview, AssessmentReport } from '#shared/responses/reports.ts';
import { type AssessmentRead, type MarkedAttempt, markedAttemptsOf } from './assessment-read.ts';
import { rememberedFor } from './shaped-rows.ts';

/** Null without a read. */
export function assessmentSectionOf(read: AssessmentRead | null): AssessmentReport | null {
  if (!read) return null;
  return {
    overview: rememberedFor(read.rows, 'overview', () => overviewOf(markedAttemptsOf(read))),
    questions: read.questions ?? [],
    skills: read.skills ?? [],
  };
}

/**
 * Only attempts with a mark go into the averages, the pass rate, the top scorer and the bands,
 * while `responses` counts all of them. Without a single mark, the rate and the top scorer are
 * null and each band counts 0.
 */
function overviewOf(attempts: readonly MarkedAttempt[]): AssessmentOverview {
  const scored = attempts.filter(({ markPct }) => markPct !== null);
  const shares = scored.map(({ markPct }) => markPct!);
  const passedCount = scored.filter(({ passed }) => passed).length;
  // Points can be averaged only where all marked attempts share one maximum: 8 of 10 and 8 of 20
  // say nothing together. An absent maximum counts as a value of its own here.
  const maxima = new Set(scored.map(({ maxScore }) => maxScore));
  const points = maxima.size === 1 ? scored.flatMap(({ score }) => score ?? []) : [];
  // Among equal marks, the attempt that was stored first wins.
  const best = scored.toSorted((a, b) => b.markPct! - a.markPct! || a.at.getTime() - b.at.getTime())[0];
  return {
    responses: attempts.length,
    avgScorePct: average(shares),
    medianScorePct: median(shares),
    passRate: scored.length > 0 ? Math.round((passedCount / scored.length) * 100) : null,
    passedCount,
    avgPoints: average(points),
    medianPoints: median(points),
    maxPoints: (maxima.size === 1 && scored[0]?.maxScore) || null,
    topScorer: best ? { name: best.name || 'Anonymous', scorePct: best.markPct } : null,
    scoreDistribution: BANDS.map((band, at) => ({
      band,
      count: shares.filter((share) => bandOf(share) === at).length,
    })),
  };
}

const BANDS = Array.from({ length: 10 }, (_, tens) => `${tens * 10}-${tens === 9 ? 100 : tens * 10 + 9}`);

/**
 * A share of 100 would give 10, one past the last band, so it is held at 9, the band "90-100".
 */
function bandOf(share: number): number {
  return Math.min(BANDS.length - 1, Math.max(0, Math.floor(share / 10)));
}

/** With one decimal place. */
export function average(numbers: readonly number[]): number | null {
  if (numbers.length === 0) return null;
  return oneDecimal(numbers.reduce((sum, one) => sum + one, 0) / numbers.length);
}

function median(numbers: readonly number[]): number | null {
  const sorted = numbers.toSorted((a, b) => a - b);
  const half = sorted.length / 2;
  if (sorted.length === 0) return null;
  // Of 4 sorted numbers, `half` is 2 and those at 1 and 2 are averaged; of 5, `half` is 2.5 and
  // the one at 2 is taken.
  return average(Number.isInteger(half) ? sorted.slice(half - 1, half + 1) : [sorted[Math.floor(half)]!]);
}

function oneDecimal(value: number): number {
  return Math.round(value * 10) / 10;
}
