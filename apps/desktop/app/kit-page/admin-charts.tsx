// The charts of the admin console, and its countries.
import { type ReactNode, useState } from 'react';
import { BarTrend } from '../admin/charts/bar-trend.tsx';
import { MeterBar } from '../admin/charts/meter-bar.tsx';
import { MultiSeriesTrend } from '../admin/charts/multi-series-trend.tsx';
import { ScatterPlot } from '../admin/charts/scatter-plot.tsx';
import { Sparkline } from '../admin/charts/sparkline.tsx';
import { RankRows } from '../admin/charts/track-rows.tsx';
import { CountryBreakdown, ratePct, rateTone } from '../admin/countries/breakdown.tsx';
import { OTHER_COLOUR, pivotDayCountry, windowTotals } from '../admin/countries/mix.ts';
import {
  CountryDayDetail,
  CountryLegend,
  CountryMixBar,
  CountryPicker,
  CountryTop,
} from '../admin/countries/mix-pieces.tsx';
import { Panel } from '../admin/kit/pieces.tsx';

/**
 * The series below are made from these 21 labels, so one index means the same day in all of them.
 * Change the number here and they stay equally long.
 */
const DAYS = Array.from({ length: 21 }, (_, index) => `${index + 1} March`);
/**
 * A wave on a slow rise: index 0 gives 90, and index 12 gives 90 + round(-45.4 + 48) = 93. The
 * values stay above zero throughout.
 */
const SAVES = DAYS.map((_, index) => 90 + Math.round(60 * Math.sin(index / 3) + index * 4));
/**
 * One day stands out: index 12 has round(93 / 4) = 23 failures, while index 0 has round(90 / 22) =
 * 4.
 */
const FAILED = SAVES.map((saves, index) => Math.round(saves / (index === 12 ? 4 : 22)));
const BUCKETS = DAYS.map((label) => ({ label }));
const GOOD = 'var(--ds-accent)';
const BAD = 'var(--ds-danger)';
/**
 * The kinds are marked as const because they would otherwise widen to string in this array. The
 * dashed line lies above the other at each day, since a quarter of the same number is more than a
 * ninth: 22.5 against 10 at index 0.
 */
const PANELS = [
  {
    kind: 'stacked' as const,
    height: 90,
    caption: 'Runs',
    series: [
      { key: 'done', label: 'Done', color: GOOD, values: SAVES },
      { key: 'failed', label: 'Failed', color: BAD, values: FAILED },
    ],
  },
  {
    kind: 'line' as const,
    height: 60,
    caption: 'Seconds',
    series: [
      { key: 'half', label: 'Half of them', color: GOOD, values: SAVES.map((saves) => saves / 9) },
      { key: 'most', label: 'Nearly all', color: BAD, values: SAVES.map((saves) => saves / 4), dashed: true },
    ],
  },
];
/**
 * Each row fills in different optional fields: a second value with its label, a line under the
 * name, and a text in place of a zero with details.
 */
const SOURCES = [
  { label: 'Search', value: 340, secondary: 210, secondaryLabel: 'stayed' },
  { label: 'A friend has told them', sub: 'with a link', value: 220 },
  { label: 'Not measured', value: 0, valueText: 'unknown', details: [{ label: 'Since', value: 'May' }] },
];
/**
 * The outlier of FAILED shows here as well: index 12 lies at 93 and 69, index 0 at 90 and 12.
 */
const PAGES = SAVES.map((x, index) => ({ x, y: FAILED[index]! * 3, label: DAYS[index]! }));

/**
 * Ten rows, two days for each of five countries. SE has 40 and 45, and each later country has 7
 * less, down to 12 and 17 for "?", so no count falls to zero.
 */
const COUNTS = ['SE', 'DE', 'FR', 'IT', '?'].flatMap((country, place) =>
  ['2026-03-01', '2026-03-02'].map((day, index) => ({ day, country, count: 40 - place * 7 + index * 5 })),
);
const COLOURS: Readonly<Record<string, string>> = { SE: GOOD, DE: 'var(--ds-warn)' };
/**
 * Only SE and DE have colours of their own; the others share OTHER_COLOUR.
 */
const colourOf = (country: string): string => COLOURS[country] ?? OTHER_COLOUR;
const TOTALS = windowTotals(COUNTS);
/**
 * The bars take their width from the index in this list, as 1 - index / 3. A fourth entry would
 * get a width of 0.
 */
const MIX = pivotDayCountry(COUNTS);

/**
 * The chosen country is the only state. The picker, the day's detail, the legend and the breakdown
 * can each set it, and it goes back to the picker and the breakdown, so a choice made in one place
 * shows in the other. The sparkline gets null for its ninth point, to show a day without a value.
 */
export function AdminCharts(): ReactNode {
  const [country, setCountry] = useState('DE');
  return (
    <>
      <Panel title="Over time">
        <BarTrend points={DAYS.map((label, index) => ({ label, value: SAVES[index]! }))} valueLabel="saves" />
        <MultiSeriesTrend buckets={BUCKETS} panels={PANELS} />
        <Sparkline
          points={SAVES.map((value, index) => (index === 8 ? null : value))}
          labels={DAYS}
          w={160}
          valueLabel="tries"
        />
      </Panel>
      <Panel title="Beside each other">
        <RankRows rows={SOURCES} valueLabel="people" />
        <MeterBar label="Memory" value={61} max={100} target={80} targetLabel="Warns" valueNote="%" />
        <ScatterPlot points={PAGES} xLabel="Saves" yLabel="Faults" height={160} />
      </Panel>
      <Panel
        title="Countries"
        actions={<CountryPicker value={country} options={TOTALS} onChange={setCountry} />}
      >
        {MIX.map((day, index) => (
          <CountryMixBar key={day.dayKey} day={day} colourOf={colourOf} width={1 - index / 3} />
        ))}
        <CountryTop day={MIX[0]!} colourOf={colourOf} />
        <CountryDayDetail day={MIX[0]!} colourOf={colourOf} onPick={setCountry} />
        <CountryLegend totals={TOTALS} colourOf={colourOf} onPick={setCountry} />
      </Panel>
      <CountryBreakdown
        rows={TOTALS}
        measure={({ count }) => count}
        unit="makers"
        unitOne="maker"
        measureLabel="Makers"
        columns={[
          {
            label: 'Came back',
            // Both calls need the same base, so that the colour belongs to the share that is
            // shown. The 90 is a fixed sample number, not worked out from the counts.
            cell: ({ count }) => <span style={{ color: rateTone(count, 90) }}>{ratePct(count, 90)}</span>,
          },
        ]}
        selected={country}
        onPick={setCountry}
        sub="Pick a row to see only that country."
      />
    </>
  );
}
