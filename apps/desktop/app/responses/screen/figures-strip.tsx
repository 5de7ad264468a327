// The figures that stand over the answers, whatever tab is shown.
import type { ReactNode } from 'react';
import { type Figure, FigureRow } from '../../core/kit/figures/figure-row.tsx';
import { formatRelativeTime } from '../../core/words/dates.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { fillDailySeries } from '../insights/daily-series.ts';
import { statsPlan } from '../insights/stats-plan.ts';
import type { ResponsesReading } from './reading.ts';

export function FiguresStrip({
  reading,
  latestAt,
}: {
  reading: ResponsesReading;
  latestAt: string | null;
}): ReactNode {
  const { t, locale } = useTranslation();
  const { analytics, views, filters } = reading;
  if (!analytics) return null;
  const { total, today, thisWeek, daily } = analytics.submissions;
  const visits = views.reduce((sum, day) => sum + day.views, 0);
  const answered = fillDailySeries(daily, Math.max(1, views.length)).reduce((sum, count) => sum + count, 0);
  const priorWeek = fillDailySeries(daily, 14)
    .slice(0, 7)
    .reduce((sum, count) => sum + count, 0);
  // Visitors are not told apart by what they answer.
  const isNarrowed = filters.query.conditions.length > 0 || filters.dates !== 'all' || filters.formId !== null;
  const conversion = visits > 0 && !isNarrowed ? Math.min(100, Math.round((answered / visits) * 100)) : null;
  const plan = statsPlan({ conversion, latestAt, today, thisWeek, priorWeek });
  const number = (count: number): string => formatNumber(count, locale);
  const sub =
    plan.responsesSub === 'week'
      ? t('answers.stat.weekSub', { count: number(thisWeek) })
      : plan.responsesSub === 'latest' &&
        t('answers.stat.latest', { when: (locale: string) => formatRelativeTime(latestAt!, locale) });
  const figures: Figure[] = [
    {
      label: t(total === 1 ? 'answers.stat.total_one' : 'answers.stat.total_other'),
      value: total,
      format: number,
      note: sub,
      testId: 'responses-total',
    },
    {
      label: t(`answers.stat.${plan.third}`),
      value: plan.third === 'conversion' ? `${number(conversion!)}%` : thisWeek,
      format: number,
      note:
        plan.weekDelta !== null &&
        plan.third === 'week' &&
        t('answers.stat.delta', { percent: `${plan.weekDelta > 0 ? '+' : ''}${number(plan.weekDelta)}` }),
    },
  ];
  if (plan.showToday) figures.push({ label: t('answers.stat.today'), value: today, format: number });
  return <FigureRow figures={figures} testId="responses-stats" />;
}
