// The figures that stand over the answers, whatever tab is shown.
import type { ReactNode } from 'react';
import { LiveNumber } from '../../core/kit/figures/live-number.tsx';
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
        t('answers.stat.latest', { when: formatRelativeTime(latestAt!, locale) });
  return (
    <dl className="resp-stats" data-testid="responses-stats">
      <div>
        <dt>{t(total === 1 ? 'answers.stat.total_one' : 'answers.stat.total_other')}</dt>
        <dd>
          <LiveNumber value={total} format={number} testId="responses-total" /> {sub && <small>{sub}</small>}
        </dd>
      </div>
      <div>
        <dt>{t(`answers.stat.${plan.third}`)}</dt>
        <dd>
          {plan.third === 'conversion' ? (
            `${number(conversion!)}%`
          ) : (
            <LiveNumber value={thisWeek} format={number} />
          )}
          {plan.weekDelta !== null && plan.third === 'week' && (
            <small>
              {t('answers.stat.delta', {
                percent: `${plan.weekDelta > 0 ? '+' : ''}${number(plan.weekDelta)}`,
              })}
            </small>
          )}
        </dd>
      </div>
      {plan.showToday && (
        <div>
          <dt>{t('answers.stat.today')}</dt>
          <dd>
            <LiveNumber value={today} format={number} />
          </dd>
        </div>
      )}
    </dl>
  );
}
