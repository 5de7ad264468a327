// The visits of each day as bars. Whoever points at one reads its day; otherwise the busiest is told.

import { type ReactNode, useState } from 'react';
import type { DayVisits } from '#shared/service/activity.ts';
import { DayBars } from '../../core/kit/figures/day-bars.tsx';
import { toBcp47 } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * Needs at least one day, as the first of the two ends reads days[0] unchecked; fillDays gives one
 * even for a range of 0.
 */
export function VisitsByDay({
  days,
  num,
}: {
  days: readonly DayVisits[];
  num(count: number): string;
}): ReactNode {
  const { t, locale } = useTranslation();
  const [pointed, setPointed] = useState<number | null>(null);
  // Only a larger count takes over, so the earliest day wins a tie: views of 3, 7, 7 give index 1.
  // Without any visits it stays 0, which is why most is asked before a day is called the busiest.
  const busiest = days.reduce((best, day, at) => (day.views > days[best]!.views ? at : best), 0);
  const most = days[busiest]?.views ?? 0;
  // Index 0 is a day too, hence ?? and not ||.
  const told = days[pointed ?? busiest];
  // A bare date is parsed as midnight UTC; told in local time, it would be the day before west of
  // Greenwich.
  const dayOf = (date: string, locale: string): string =>
    new Date(date).toLocaleDateString(toBcp47(locale), { day: 'numeric', month: 'long', timeZone: 'UTC' });
  const sentence = (key: string, { date, views, unique }: DayVisits): string =>
    t(key, { day: (locale: string) => dayOf(date, locale), views: num(views), visitors: num(unique) });
  return (
    <section className="ds-sheet wa-sheet" aria-label={t('analyticsPage.byDay')} data-testid="analytics-days">
      <header className="wa-sheet-head">
        <h2>{t('analyticsPage.byDay')}</h2>
        {told && most > 0 && (
          <p>{sentence(pointed === null ? 'analyticsPage.busiestDay' : 'analyticsPage.oneDay', told)}</p>
        )}
      </header>
      <DayBars
        days={days.map(({ date, views }, at) => ({
          date,
          count: views,
          isBusiest: most > 0 && at === busiest,
        }))}
        label={most > 0 ? sentence('analyticsPage.busiestDay', days[busiest]!) : t('analyticsPage.noVisits')}
        ends={[dayOf(days[0]!.date, locale), t('analyticsPage.today')]}
        heightPx={180}
        onPoint={setPointed}
      />
    </section>
  );
}
