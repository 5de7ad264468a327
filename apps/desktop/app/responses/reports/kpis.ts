// The three figures at the head of a quiz's report.
import type { AssessmentReport } from '#shared/responses/reports.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface KpiItem {
  k: string;
  v: number | string;
  s?: string;
}

export function insightsKpis({ overview }: Pick<AssessmentReport, 'overview'>, t: Translate): KpiItem[] {
  const { avgScorePct, medianScorePct, passRate, avgPoints, medianPoints, maxPoints } = overview;
  const average = isNumber(avgPoints) && pointsOf(Math.round(avgPoints * 10) / 10, maxPoints);
  const median = isNumber(medianPoints) && isNumber(maxPoints) && pointsOf(medianPoints, maxPoints);
  return [
    { k: t('publish.kpiAverage'), v: pctText(avgScorePct), ...(average && { s: average }) },
    { k: t('publish.kpiMedian'), v: pctText(medianScorePct), ...(median && { s: median }) },
    { k: t('publish.kpiPassRate'), v: pctText(passRate), s: t('publish.kpiPassThreshold') },
  ];
}

export function pctText(pct: number | null | undefined): string {
  return isNumber(pct) ? `${pct}%` : '—';
}

/** "7.5 / 10", or only the points where nobody knows how many there could be. */
export function pointsOf(points: number, most: number | null | undefined): string {
  return isNumber(most) ? `${points} / ${most}` : String(points);
}

function isNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}
