// What the answers tell together: how many came on which day, which questions people leave out, and what they answer most.
import { CalendarDays, ListChecks } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FieldFigures } from '#shared/responses/routes.ts';
import { DayBars } from '../../core/kit/figures/day-bars.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { RankedList } from '../../core/kit/figures/ranked-list.tsx';
import { formatDate } from '../../core/words/dates.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { columnLabel } from '../table/column-facts.ts';
import { CompletionFunnel, FunnelIcon } from './completion-funnel.tsx';
import { type DatedDay, fillDailyDated } from './daily-series.ts';
import { ModuleCard } from './module-card.tsx';
import './insights.css';

const DAYS = 30;
const MOST_STAGES = 8;
const MOST_VALUES = 6;

export function InsightsTab({ reading }: { reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  const { analytics, views } = reading;
  if (!analytics) return null;
  const { submissions, fields } = analytics;
  if (submissions.total === 0)
    return (
      <EmptyState art="chart" title={t('answers.noneMatch')}>
        {t('answers.noneMatchNote')}
      </EmptyState>
    );
  const stages = [
    { label: t('answers.stage.sent'), value: submissions.total },
    ...fields.map((field) => ({ label: columnLabel(field, t), value: field.answered })),
  ];
  const isForm = reading.facts.hasPlainForms;
  return (
    <div className="in-grid">
      <DaysCard days={fillDailyDated(submissions.daily, views, DAYS)} />
      {isForm && fields.length > 1 && (
        <ModuleCard
          title={t('answers.funnel')}
          icon={<FunnelIcon />}
          takeaway={
            analytics.completionRate === null
              ? undefined
              : t('answers.funnelNote', { percent: analytics.completionRate })
          }
        >
          <CompletionFunnel stages={stages.slice(0, MOST_STAGES)} />
        </ModuleCard>
      )}
      {isForm && fields.filter(isTold).map((field) => <FieldCard key={field.name} field={field} />)}
    </div>
  );
}

/** Where everybody writes something else, there is nothing to count. */
function isTold({ distribution, avg }: FieldFigures): boolean {
  return avg !== undefined || (distribution[0]?.count ?? 0) > 1;
}

function DaysCard({ days }: { days: readonly DatedDay[] }): ReactNode {
  const { t, locale } = useTranslation();
  const busiest = days.reduce((best, day) => (day.count > best.count ? day : best));
  const total = days.reduce((sum, { count }) => sum + count, 0);
  const hasViews = days.some(({ views }) => views > 0);
  const number = (count: number): string => formatNumber(count, locale);
  const dateOf = ({ date }: DatedDay): string => formatDate(`${date}T00:00`, locale);
  const told = ({ count, views, ...day }: DatedDay): string =>
    [
      dateOf({ count, views, ...day }),
      t(count === 1 ? 'answers.day_one' : 'answers.day_other', { count: number(count) }),
      hasViews && t('answers.dayViews', { count: number(views) }),
    ]
      .filter(Boolean)
      .join(' · ');
  return (
    <ModuleCard
      className="in-wide"
      title={t('answers.perDay')}
      meta={t('answers.lastDays', { count: number(days.length) })}
      icon={<CalendarDays size={18} />}
      takeaway={
        total > 0
          ? t('answers.busiest', { day: dateOf(busiest), count: number(busiest.count) })
          : t('answers.noneLately')
      }
    >
      <DayBars
        days={days.map((day) => ({ ...day, tip: told(day), isWeekend: day.weekend }))}
        label={t('answers.perDayTold', { count: number(total) })}
        ends={[dateOf(days[0]!), dateOf(days.at(-1)!)]}
      />
    </ModuleCard>
  );
}

function FieldCard({ field }: { field: FieldFigures }): ReactNode {
  const { t, locale } = useTranslation();
  const { answered, distribution, min, max, avg } = field;
  const number = (count: number): string => formatNumber(count, locale);
  return (
    <ModuleCard
      title={columnLabel(field, t)}
      icon={<ListChecks size={18} />}
      meta={t(answered === 1 ? 'answers.day_one' : 'answers.day_other', { count: number(answered) })}
      takeaway={
        avg === undefined
          ? undefined
          : t('answers.range', { avg: number(avg), min: number(min!), max: number(max!) })
      }
    >
      <RankedList
        items={distribution.slice(0, MOST_VALUES).map(({ value, count, percent }) => ({
          key: value,
          label: value,
          figure: (
            <>
              {number(count)} <small>{number(percent)}%</small>
            </>
          ),
          share: percent / 100,
        }))}
      />
    </ModuleCard>
  );
}
