// Which figures the strip over the answers shows.
import type { FormSubmission } from '#shared/responses/submission.ts';

export interface StatsInputs {
  /** Of those who looked at the page, how many answered; null where nobody counts them. */
  conversion: number | null;
  latestAt: string | null;
  today: number;
  thisWeek: number;
  priorWeek: number;
}

export interface StatsPlan {
  third: 'conversion' | 'week';
  /** The line under the total. */
  responsesSub: 'week' | 'latest' | 'none';
  showToday: boolean;
  /** In percent. */
  weekDelta: number | null;
}

export function statsPlan({ conversion, latestAt, today, thisWeek, priorWeek }: StatsInputs): StatsPlan {
  const hasConversion = conversion !== null;
  return {
    third: hasConversion ? 'conversion' : 'week',
    responsesSub: hasConversion ? 'week' : latestAt ? 'latest' : 'none',
    showToday: today > 0,
    weekDelta: weekDelta(thisWeek, priorWeek),
  };
}

export function weekDelta(thisWeek: number, lastWeek: number): number | null {
  if (!(lastWeek > 0) || !Number.isFinite(thisWeek)) return null;
  return Math.round(((thisWeek - lastWeek) / lastWeek) * 100);
}

/** Only the first page of a list without groups holds the newest answer. */
export function latestSubmittedAt(
  rows: readonly Pick<FormSubmission, 'submittedAt'>[],
  page: number,
  isGrouped: boolean,
): string | null {
  if (page !== 0 || isGrouped) return null;
  let latest: { at: number; text: string } | null = null;
  for (const { submittedAt } of rows) {
    const at = new Date(submittedAt).getTime();
    if (!Number.isNaN(at) && at > (latest?.at ?? Number.NEGATIVE_INFINITY))
      latest = { at, text: String(submittedAt) };
  }
  return latest?.text ?? null;
}
