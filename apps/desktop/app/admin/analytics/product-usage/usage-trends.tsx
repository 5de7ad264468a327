// Five measures of how lively the product is, day by day.
import type { ReactNode } from 'react';
import {
  TREND_MEASURES,
  type TrendMeasure,
  type UsageTrends,
} from '#shared/service/admin/analytics/product-usage.ts';
import { Choice } from '../../../core/kit/controls/choice.tsx';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { MultiSeriesTrend, type TrendPanel } from '../../charts/multi-series-trend.tsx';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { Card } from '../sheet/figures.tsx';
import { LiveFreshness } from '../sheet/freshness.tsx';
import { fixed, fmtInt, shortDay, shortWeekday } from '../sheet/numbers.ts';
import { useLiveFigures } from '../sheet/read-figures.ts';

/**
 * One minute in milliseconds, handed to useLiveFigures with the path and the query.
 */
const AGAIN_MS = 60_000;
const ALL = 'all';
/**
 * The values that `trend` can take in the address are the measures themselves plus `all`, so the
 * choice, the address and the panels draw on one list.
 */
const trendCodec = enumCodec([ALL, ...TREND_MEASURES], ALL);

/**
 * The Record type makes the compiler ask for a format when a measure is added. The shares arrive
 * in per cent already: a sign is appended, and nothing is multiplied by 100.
 */
const FORMAT: Record<TrendMeasure, (value: number) => string> = {
  activeUsers: fmtInt,
  returningPct: (value) => `${fixed(value, 0)}%`,
  generationsPerUser: (value) => fixed(value, 1),
  publishingPct: (value) => `${fixed(value, 1)}%`,
  editingMinutesPerUser: (value) => `${fixed(value, 0)} min`,
};

/** `query` has the days and the people. */
export function SysAdminUsageTrends({ query }: { query: string }): ReactNode {
  const { t } = useTranslation();
  const [trend, setTrend] = useUrlState('trend', trendCodec);
  const { answer, failure, isBusy, again, live } = useLiveFigures('analytics/usage-trends', query, AGAIN_MS);
  // Each measure needs its own words under sysadmin.usageTrends. Object.fromEntries forgets which
  // keys there are, hence the `!` where a label is read below.
  const labels = Object.fromEntries(TREND_MEASURES.map((one) => [one, t(`sysadmin.usageTrends.${one}`)]));
  const options = { [ALL]: t('sysadmin.usageTrends.all'), ...labels };
  // Either the whole list or a single measure, and a single one gets the taller panel.
  const shown = TREND_MEASURES.filter((one) => trend === ALL || trend === one);
  const choice = (
    <Choice
      showsLabel
      label={t('sysadmin.usageTrends.measure')}
      options={options}
      chosen={trend}
      onChoose={setTrend}
    />
  );
  // The skeleton stands in only while there is no answer at all. Once there is one, it stays up
  // during a reload and is merely marked busy. A failure takes the chart away even if an earlier
  // answer is still held.
  return (
    <Card
      title={t('sysadmin.usageTrends.title')}
      subtitle={live && <LiveFreshness live={live} />}
      actions={choice}
      wide
      index={3}
    >
      <Unread failure={failure} again={again} />
      {!answer && isBusy && <Skeleton h={360} r={10} />}
      {answer && !failure && (
        <div aria-busy={isBusy}>
          <MultiSeriesTrend
            buckets={answer.days.map(({ day }) => ({ label: shortDay(day), sub: shortWeekday(day) }))}
            panels={shown.map((one) => panelOf(one, labels[one]!, answer, shown.length === 1))}
          />
        </div>
      )}
    </Card>
  );
}

/** A day on which nobody was there leaves a gap. */
function panelOf(measure: TrendMeasure, label: string, { days }: UsageTrends, isAlone: boolean): TrendPanel {
  // A missing figure becomes NaN and isn't dropped, so that each value keeps the index of its day
  // and lines up with the buckets. A real 0 stays 0.
  const values = days.map((day) => day[measure] ?? Number.NaN);
  const format = (value: number): string => (Number.isNaN(value) ? '—' : FORMAT[measure](value));
  // The colour goes by the place in the full list, not among the shown panels, so a measure keeps
  // its colour when it is picked alone. SERIES_COLORS has to be at least as long as that list.
  const color = SERIES_COLORS[TREND_MEASURES.indexOf(measure)]!;
  // One NaN would turn the whole maximum into NaN, so gaps are filtered out first. The leading 0
  // covers a range of nothing but gaps, where Math.max would give -Infinity: 3, a gap and 8 give
  // 8, and gaps alone give 0.
  return {
    kind: measure === 'activeUsers' ? 'bar' : 'line',
    height: isAlone ? 220 : 64,
    caption: label,
    max: Math.max(0, ...values.filter((value) => !Number.isNaN(value))),
    series: [{ key: measure, label, color, values, format }],
  };
}
