// How long generations take, and how many run.
import type { ReactNode } from 'react';
import {
  GEN_METRICS_HOURS,
  type GenMetrics,
  type MetricsRow,
} from '#shared/service/admin/analytics/gen-metrics.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { type UrlCodec, useUrlState } from '../../requests/url-state.ts';
import { doorLabel } from '../generations/doors.ts';
import { kindLabel } from '../generations/kinds.ts';
import { Card, Kpi, Tiles } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { Dist, Scatter, TimeSeries } from './charts.tsx';
import { fmtMs } from './durations.ts';
import './gen-metrics.css';
import { StepCards } from './step-cards.tsx';
import { useExport } from './use-export.ts';

/**
 * Segments works with text, so `onChoose` turns the id back into a number. Each id must also be in
 * GEN_METRICS_HOURS: any other would be read back from the address as the first of that list.
 */
const WINDOWS = [
  { id: '24', label: '24 hours' },
  { id: '168', label: '7 days' },
  { id: '720', label: '30 days' },
];
const ENDS = { COMPLETED: 'Ready', FAILED: 'Failed', CANCELLED: 'Cancelled', RUNNING: 'Still going on' };

/**
 * The first of GEN_METRICS_HOURS is the default and is written as null. Text is compared as a
 * whole, so "0168" matches nothing and falls back to the default, like a missing or unknown value.
 */
const hoursCodec: UrlCodec<number> = {
  read: (text) => GEN_METRICS_HOURS.find((hours) => String(hours) === text) ?? GEN_METRICS_HOURS[0],
  write: (hours) => (hours === GEN_METRICS_HOURS[0] ? null : String(hours)),
};

/**
 * The hours from the address steer the chosen segment, the request for the figures and the export,
 * so a download has the range that is chosen. The export's error is shown among the controls,
 * apart from the figures, which therefore stay when a download fails.
 */
export function SysAdminGenMetrics(): ReactNode {
  const [hours, setHours] = useUrlState('hours', hoursCodec);
  const figures = useFigures('analytics/gen-metrics', `hours=${hours}`);
  const { error, busy, doExport } = useExport(hours);
  const controls = (
    <>
      <Segments name="Range" options={WINDOWS} chosen={`${hours}`} onChoose={(id) => setHours(Number(id))} />
      <Button look="outline" busy={busy === 'csv'} onClick={() => void doExport('csv')}>
        Download CSV
      </Button>
      <Button look="outline" busy={busy === 'json'} onClick={() => void doExport('json')}>
        Download JSON
      </Button>
      {error && (
        <p className="gm-error" role="alert">
          {error}
        </p>
      )}
    </>
  );
  // `lede` and the cards are handed over as functions of the metrics, so neither has to deal with
  // figures that are not there yet.
  return (
    <Sheet question="How long do people wait for the AI?" figures={figures} controls={controls} lede={lede}>
      {(metrics) => <Cards of={metrics} />}
    </Sheet>
  );
}

/**
 * Takes the hours from the answer and not from the address, so the sentence fits the figures it
 * stands above. 168 hours become "the last 7 days". p50 is the time that half stay within, p95 the
 * one that one in twenty exceed. Without a `total` step nothing was finished, and there is no time
 * to name.
 */
function lede({ steps: { total }, hours }: GenMetrics): string {
  const range = hours === 24 ? 'the last 24 hours' : `the last ${hours / 24} days`;
  return total
    ? `In ${range}, half of ${plural(total.count, 'generation', 'generations')} were ready within ${fmtMs(total.p50)}. One in twenty took longer than ${fmtMs(total.p95)}.`
    : `Nothing was finished in ${range}.`;
}

/**
 * Copies each row with only its label replaced; `count` and `sub` go on to the chart unchanged,
 * and the metrics themselves are not touched.
 */
const named = (rows: readonly MetricsRow[], nameOf: (label: string) => string): MetricsRow[] =>
  rows.map((row) => ({ ...row, label: nameOf(row.label) }));

/** "landing_page" as "Landing page": the AI's own words for what a page is. */
const inWords = (key: string): string => key.charAt(0).toUpperCase() + key.slice(1).replaceAll('_', ' ');

/**
 * Spreads one answer over the tiles and cards. Nothing is fetched here, so all of them speak of
 * the same window.
 */
function Cards({ of }: { of: GenMetrics }): ReactNode {
  const { steps, series, scatter, distributions, hours } = of;
  // What was started is the sum of the buckets; what is ready is the count of the `total` step.
  // With 40 started and 30 ready, the tile is about 30 of 40.
  const started = series.reduce((sum, { count }) => sum + count, 0);
  // A missing `total` means that none are ready, so it counts as 0 and the tile still has a number
  // to work with. The times beside it become dashes, since 0 ms would be a claim.
  const ready = steps.total?.count ?? 0;
  return (
    <>
      <Tiles>
        <Kpi label="Started" value={fmtInt(started)} />
        <Kpi label="Ready" value={rate(ready, started).pct ?? '—'} sub={rate(ready, started).kOfN} />
        <Kpi label="Half are ready within" value={fmtMs(steps.total?.p50)} />
        <Kpi label="One in 20 takes over" value={fmtMs(steps.total?.p95)} />
      </Tiles>
      <StepCards steps={steps} />
      <Card title="Over time" wide>
        <TimeSeries series={series} hours={hours} />
      </Card>
      <Card title="What is made" subtitle="How many are ready, of all that were started.">
        <Dist rows={named(distributions.kind, kindLabel)} testId="dist-kind" />
      </Card>
      <Card title="What it is about" subtitle="Of the pages that the AI has a word for.">
        <Dist rows={named(distributions.contentType, inWords)} testId="dist-content" />
      </Card>
      <Card title="Where it is asked for" subtitle="How many are ready, of all that were started.">
        <Dist rows={named(distributions.door, doorLabel)} testId="dist-door" />
      </Card>
      <Card title="How they end">
        <Dist rows={named(distributions.end, (end) => labelFor(ENDS, end))} testId="dist-end" />
      </Card>
      <Card title="Do large pages take longer?" subtitle={`The newest ${fmtInt(scatter.length)} pages.`} wide>
        <Scatter points={scatter} />
      </Card>
      <small>
        <PeopleNote people="real" /> Times are of generations that are ready. Changes to what there was already
        are no generations.
      </small>
    </>
  );
}
