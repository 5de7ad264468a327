// What the figures about generations say.
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { fixed, fmtInt, fmtUsd, plural, roundHalfUp } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { failShare, kindLabel, madeKinds } from './kinds.ts';

/** So many runs must have ended before a kind can be the one that fails most. */
const MIN_ENDED = 3;

/**
 * Gives 0 for an empty list, so an answer without kinds costs nothing.
 */
const costOf = (kinds: readonly { costUsd: number }[]): number =>
  kinds.reduce((sum, { costUsd }) => sum + costUsd, 0);

/** Of new things. */
export const madeCostOf = (answer: Pick<GenerationStats, 'kinds'>): number => costOf(madeKinds(answer));
/** Of changes of existing work. */
export const editCostOf = ({ kinds }: Pick<GenerationStats, 'kinds'>): number =>
  costOf(kinds.filter(({ kind }) => kind === 'edit'));

/**
 * Each answer is null by itself when no kind qualifies. A share can be null too, and the sentences
 * then show a dash.
 */
export interface GenAnswers {
  mostMade: { kind: string; made: number; share: string | null } | null;
  costliest: { kind: string; costUsd: number; share: string | null; each: number | null } | null;
  failingMost: { kind: string; failed: number; ended: number; pct: string | null } | null;
}

/**
 * Works on new things only: edits are taken out first and count neither as candidates nor in the
 * totals the shares are of.
 */
export function genAnswers(answer: Pick<GenerationStats, 'kinds'>): GenAnswers {
  const kinds = madeKinds(answer);
  const total = kinds.reduce((sum, { made }) => sum + made, 0);
  const most = first(kinds, ({ made }) => made);
  // Kinds without cost are dropped first, so `costliest` is null when everything was free, while
  // `mostMade` may still have a kind.
  const dearest = first(
    kinds.filter(({ costUsd }) => costUsd > 0),
    ({ costUsd }) => costUsd,
  );
  // Highest share of failures first, then the higher number of them; a share without a value sorts
  // as 0. Cancelled runs count as ended. Two failures in two runs stay below MIN_ENDED, so that
  // 100% doesn't outrank 8 of 40.
  const failing = kinds
    .map((row) => ({ ...row, ended: row.succeeded + row.failed + row.cancelled, share: failShare(row) }))
    .filter(({ failed, ended }) => ended >= MIN_ENDED && failed > 0)
    .sort((a, b) => (b.share.value ?? 0) - (a.share.value ?? 0) || b.failed - a.failed)[0];
  return {
    mostMade: most ? { kind: most.kind, made: most.made, share: rate(most.made, total).pct } : null,
    costliest: dearest
      ? {
          kind: dearest.kind,
          costUsd: dearest.costUsd,
          share: rate(tenThousandths(dearest.costUsd), tenThousandths(madeCostOf(answer))).pct,
          each: dearest.made > 0 ? dearest.costUsd / dearest.made : null,
        }
      : null,
    failingMost: failing
      ? { kind: failing.kind, failed: failing.failed, ended: failing.ended, pct: failing.share.pct }
      : null,
  };
}

/**
 * Both sides of the cost share become whole numbers: $6 of $8 is 60,000 of 80,000. Amounts far
 * below a cent still count, down to this step.
 */
const tenThousandths = (dollars: number): number => roundHalfUp(dollars * 10_000);

/** The one with the highest value; of several, the first. */
function first<Row>(rows: readonly Row[], figureOf: (row: Row) => number): Row | undefined {
  // The strict comparison lets the earlier row keep its place in a tie. Starting from undefined
  // makes an empty list give undefined, where `reduce` without a start would throw.
  return rows.reduce<Row | undefined>(
    (best, row) => (best === undefined || figureOf(row) > figureOf(best) ? row : best),
    undefined,
  );
}

/**
 * The number of things comes from `totals`, the shares from the kinds without edits. If there are
 * only edits, `mostMade` is null and the sentence says that nothing was generated.
 */
export function genLede(answer: GenerationStats): string {
  const { window, totals } = answer;
  const { mostMade, costliest } = genAnswers(answer);
  const span = `in the last ${window.days} days`;
  if (!mostMade) return `Nothing was generated ${span} by the people counted here.`;
  const things = `${fmtInt(totals.made)} ${totals.made === 1 ? 'thing' : 'things'}`;
  const sentences = [
    `${plural(totals.people, 'person', 'people')} generated ${things} ${span}.`,
    `${kindLabel(mostMade.kind)} are made most (${mostMade.share ?? '—'}).`,
  ];
  // Things can have been made at no cost; the text then ends after the second sentence.
  if (costliest) {
    const { kind, costUsd, share } = costliest;
    sentences.push(
      `${kindLabel(kind)} cost the most: ${fmtUsd(costUsd)} (${share ?? '—'} of what new generations cost).`,
    );
  }
  return sentences.join(' ');
}

/** For a sheet of one kind. Until its figures have come, those of all are there. */
export function kindLede(answer: GenerationStats): string {
  const { window, totals, kinds } = answer;
  // Reads `kinds` as they came, edits included, so a sheet of edits gets its sentence too. No
  // kinds at all also go to `genLede`. The check is what allows `kinds[0]!` below.
  if (kinds.length !== 1) return genLede(answer);
  const by = plural(totals.people, 'person', 'people');
  const span = `in the last ${window.days} days`;
  return `${kindLabel(kinds[0]!.kind)}: ${fmtInt(totals.made)} ${span}, by ${by}, for ${fmtUsd(totals.costUsd)}.`;
}

/** The top of a scale of money: a round amount that has room for all. */
export function moneyScale(amounts: readonly number[]): number {
  const most = amounts.reduce((top, amount) => Math.max(top, amount), 0);
  // Written as a negation so that NaN lands here as well as 0 and the empty list; the logarithm
  // below needs an amount above 0.
  if (!(most > 0)) return 1;
  // The highest power of ten that is not above the largest amount: 10 for 12, 0.1 for 0.3.
  const step = 10 ** Math.floor(Math.log10(most));
  // For 12 it tries 10, then takes 20; for 0.3 it passes 0.1 and 0.2 and takes 0.5. Should
  // floating point leave even the last step too low, the amount itself is the top.
  return [1, 2, 5, 10].map((times) => times * step).find((top) => top >= most) ?? most;
}

/** How long generations take: "850 ms", "48 s", "2.5 min". */
export function fmtMs(ms: number | null | undefined): string {
  if (typeof ms !== 'number' || !Number.isFinite(ms)) return '—';
  if (ms < 1000) return `${roundHalfUp(ms)} ms`;
  // Rounded before the comparison, so "60 s" never appears: 59,499 ms are "59 s", 59,500 are "1.0
  // min". Minutes are worked out from the milliseconds again, so 150,000 give "2.5 min".
  const seconds = roundHalfUp(ms / 1000);
  return seconds < 60 ? `${seconds} s` : `${fixed(ms / 60_000, 1)} min`;
}
