// How many generations there are, and how many people are behind them.
import type { ReactNode } from 'react';
import type {
  Breakdown,
  Concentration,
  GenDay,
  GeneratorsDay,
  RunsPerUserBucket,
} from '#shared/service/admin/analytics/platform-depth.ts';
import { MultiSeriesTrend } from '../../charts/multi-series-trend.tsx';
import { TrackRows } from '../../charts/track-rows.tsx';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { Nothing } from './notes.tsx';
import { fmtPct, fmtRatio } from './rates.ts';

/**
 * Draws runs and people in two panels over the same days, since their numbers can be far apart in
 * size.
 */
export function RunsVsUsers({ days }: { days: readonly GenDay[] }): ReactNode {
  if (days.length === 0) return <Nothing what="generation runs" />;
  // The type lets in only counts of runs. Distinct people can't be added up over days: whoever
  // comes on two days would count twice.
  const sum = (key: 'completed' | 'failed' | 'cancelled'): string =>
    fmtInt(days.reduce((total, day) => total + day[key], 0));
  // `color` is a place in SERIES_COLORS, not a colour. The values keep the order of the days, as
  // the buckets do, so the third value belongs to the third label.
  const series = (key: 'runs' | 'distinctUsers' | 'distinctWorkspaces', label: string, color: number) => ({
    key,
    label,
    color: SERIES_COLORS[color]!,
    values: days.map((day) => day[key]),
  });
  return (
    <>
      <MultiSeriesTrend
        buckets={days.map(({ date }) => ({ label: date }))}
        panels={[
          { kind: 'bar', caption: 'generation runs', height: 118, series: [series('runs', 'runs', 0)] },
          {
            kind: 'line',
            caption: 'the people behind them',
            height: 78,
            series: [
              series('distinctUsers', 'distinct generators', 1),
              { ...series('distinctWorkspaces', 'distinct workspaces', 2), dashed: true },
            ],
          },
        ]}
        emptyHint="No generation runs in window (0)."
      />
      <small>
        Panels have INDEPENDENT scales (each states its own max) — never read the line as "above" or "below" the
        bars. Across the window: {sum('completed')} completed · {sum('failed')} failed · {sum('cancelled')}{' '}
        cancelled.
      </small>
    </>
  );
}

/**
 * The two counts of a day are stacked, so they have to be apart from each other: somebody in both
 * would make the stack too high.
 */
export function NewVsReturning({ days }: { days: readonly GeneratorsDay[] }): ReactNode {
  if (days.length === 0) return <Nothing what="generators" />;
  // New generators take the second colour and returning ones the first, the other way round from
  // their order in the stack.
  const [fresh, returning] = [SERIES_COLORS[1]!, SERIES_COLORS[0]!];
  return (
    <>
      <MultiSeriesTrend
        buckets={days.map(({ date }) => ({ label: date }))}
        panels={[
          {
            kind: 'stacked',
            caption: 'generators per day',
            height: 132,
            series: [
              { key: 'new', label: 'new', color: fresh, values: days.map((day) => day.newGenerators) },
              {
                key: 'returning',
                label: 'returning',
                color: returning,
                values: days.map((day) => day.returningGenerators),
              },
            ],
          },
        ]}
        emptyHint="No generators in window (0)."
      />
      <small>Stack height is the day's total; the readout splits it.</small>
    </>
  );
}

export function RunsPerUserBars({ buckets }: { buckets: readonly RunsPerUserBucket[] }): ReactNode {
  // The shares are of the users in these buckets, not of a total from elsewhere. With 3 users in
  // one bucket and 1 in another they are 75 and 25 percent. If the sum is 0, a dash is shown
  // below, since 0 / 0 is no number.
  const total = buckets.reduce((sum, { users }) => sum + users, 0);
  return (
    <TrackRows
      rows={buckets.map((bucket) => ({
        label: bucket.bucket,
        value: bucket.users,
        details: [
          { label: 'runs per user in this bucket', value: spanOf(bucket) },
          {
            label: 'of the generators in this distribution',
            value: total > 0 ? fmtPct((bucket.users / total) * 100) : '—',
          },
        ],
      }))}
      limit={buckets.length}
      labelWidth={86}
      valueLabel="users"
      format={fmtInt}
      emptyHint="No users in window (0)."
    />
  );
}

/**
 * Gives "1" for 1 to 1, "2–5" for 2 to 5, and "10+" for a bucket from 10 without an upper end.
 */
function spanOf({ minRuns, maxRuns }: RunsPerUserBucket): string {
  // The open end has to be dealt with first, or the null would be written out as a word in the
  // span.
  if (maxRuns === null) return `${minRuns}+`;
  return maxRuns === minRuns ? `${minRuns}` : `${minRuns}–${maxRuns}`;
}

/** How much of everything the heaviest generators have made. */
export function HeaviestGenerators({ of }: { of: Concentration }): ReactNode {
  // The groups hold one another: the first 5 include the first one. So the shares don't add up to
  // 100. If the first has made 3 of 4 runs and the first 5 all 4, the rows say 75 and 100 percent.
  const rows = [
    { label: 'The first one', runs: of.top1Runs, pct: of.top1Pct },
    { label: 'The first 5', runs: of.top5Runs, pct: of.top5Pct },
    { label: 'The first 10', runs: of.top10Runs, pct: of.top10Pct },
  ];
  // A share that is null gets a bar of 0, but its text is made from the null itself and not from
  // that 0. `max` is 100, so a bar shows a share of everything and isn't measured against the
  // longest one.
  return (
    <>
      <TrackRows
        rows={rows.map(({ label, runs, pct }) => ({
          label,
          value: pct ?? 0,
          valueText: fmtPct(pct),
          details: [{ label: 'runs', value: `${fmtInt(runs)} of ${fmtInt(of.totalRuns)}` }],
        }))}
        max={100}
        limit={rows.length}
        labelWidth={86}
        format={fmtPct}
        emptyHint=""
      />
      {of.truncated && <small>Of the heaviest generators alone: there are more than were counted.</small>}
    </>
  );
}

/**
 * The last column is worked out here for each row from its own two counts. `heading` also serves
 * as the key of its column, so it must differ from the three fixed names, and the key of each row
 * must occur only once.
 */
export function RunsUsersTable({ heading, rows }: { heading: string; rows: readonly Breakdown[] }): ReactNode {
  // Without rows the head stays, and one cell across the four columns says that there is nothing.
  // Another column would need that span changed too.
  return (
    <table className="ds-table pd-table">
      <thead>
        <tr>
          {[heading, 'runs', 'users', 'runs/user'].map((name) => (
            <th key={name} scope="col">
              {name}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.length === 0 && (
          <tr>
            <td colSpan={4}>No generations in window.</td>
          </tr>
        )}
        {rows.map(({ key, runs, distinctUsers }) => (
          <tr key={key}>
            <td>
              <code>{key}</code>
            </td>
            <td>{fmtInt(runs)}</td>
            <td>{fmtInt(distinctUsers)}</td>
            <td>{fmtRatio(runs, distinctUsers)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
