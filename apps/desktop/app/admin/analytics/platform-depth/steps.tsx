// How far travels what people make, step by step.
import type { ReactNode } from 'react';
import {
  FLYWHEEL_STAGES,
  type FlywheelDay,
  type FlywheelKey,
  type FlywheelStage,
  type FunnelRate,
} from '#shared/service/admin/analytics/platform-depth.ts';
import { MultiSeriesTrend } from '../../charts/multi-series-trend.tsx';
import { Pill } from '../../kit/pieces.tsx';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { type StepRow, StepRows } from '../sheet/step-rows.tsx';
import { filledOf } from '../sheet/track.tsx';
import { Nothing } from './notes.tsx';
import { convChip, fmtPct } from './rates.ts';

/**
 * The order of this object's keys is the order of the funnel: convSteps takes the key before as
 * the previous rung. Moving an entry changes which pairs get a rate.
 */
const KEYS = Object.keys(FLYWHEEL_STAGES) as FlywheelKey[];

export function FlywheelStages({ stages }: { stages: readonly FlywheelStage[] }): ReactNode {
  // The 0 keeps an empty list from giving -Infinity. Bars are measured against the largest count,
  // whichever rung has it: of 40 and 10, the second is drawn as 10 out of 40.
  const most = Math.max(0, ...stages.map(({ count }) => count));
  const rows = stages.map(
    ({ key, label, count, distinctUsers }): StepRow => ({
      key,
      label,
      value: fmtInt(count),
      caption: distinctUsers === null ? 'people: —' : `by ${plural(distinctUsers, 'person', 'people')}`,
      filled: filledOf(count, most, 1),
    }),
  );
  return <StepRows rows={rows} />;
}

/**
 * In funnel order. Keys in `stages` that the vocabulary lacks go unnoticed here.
 */
export const missingStages = (stages: readonly FlywheelStage[]): FlywheelKey[] =>
  KEYS.filter((key) => !stages.some((stage) => stage.key === key));

export interface ConvStep {
  key: string;
  from: string;
  to: string;
  rate: number | null;
  /** Why there is no rate. */
  note?: string;
}

/** A rate is the one from the rung right before: without that one there is none to be shown. */
export function convSteps(stages: readonly FlywheelStage[]): ConvStep[] {
  // Looked up by key, so the order in which the rungs arrive doesn't matter.
  const known = new Map(stages.map((stage) => [stage.key, stage]));
  return KEYS.flatMap((key, index): ConvStep[] => {
    // For the first key the index is -1, which finds nothing, so that rung opens the funnel
    // without a step of its own.
    const [before, stage] = [known.get(KEYS[index - 1]!), known.get(key)];
    // Of rungs A, B and D, where C is missing, A → B alone remains. D has a rate too, but it would
    // be one from C and must not be read as one from B.
    if (!before || !stage) return [];
    // Rates count distinct people, so one side without such a number is reason enough for the
    // note. It goes along even if there is a rate; ConvStrip shows it just where the rate is null.
    const isAnonymous = before.distinctUsers === null || stage.distinctUsers === null;
    return [
      {
        key,
        from: before.label,
        to: stage.label,
        rate: stage.stepConversionPct,
        ...(isAnonymous && { note: 'whoever answers needn’t say who they are' }),
      },
    ];
  });
}

/**
 * No steps, no heading either. A step whose rate is null stays in the list as a neutral "n/a" with
 * its reason beside it.
 */
export function ConvStrip({ steps }: { steps: readonly ConvStep[] }): ReactNode {
  if (steps.length === 0) return null;
  return (
    <div className="pd-conversion">
      <h3>Step conversion (server-computed, on distinct users)</h3>
      <ul>
        {steps.map(({ key, from, to, rate, note }) => (
          <li key={key}>
            <Pill tone={convChip(rate)} dot={false}>
              ↓ {fmtPct(rate)}
            </Pill>{' '}
            {from} → {to}{' '}
            {rate === null && (
              <small>{note ?? 'no one reached the previous step (or the rate is not derivable)'}</small>
            )}
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * The percentage is shown as it came and not worked out again from the two counts beside it. Each
 * pair of `from` and `to` may occur once, as the two together are the row's key.
 */
export function RatesTable({ rates }: { rates: readonly FunnelRate[] }): ReactNode {
  if (rates.length === 0) return <Nothing what="computable rates" />;
  return (
    <table className="ds-table pd-table">
      <thead>
        <tr>
          {['step', 'unit', 'of', 'rate'].map((name) => (
            <th key={name} scope="col">
              {name}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rates.map(({ from, to, unit, numerator, denominator, pct, note }) => (
          <tr key={`${from} ${to}`}>
            <td>
              <code>
                {from} → {to}
              </code>
            </td>
            <td>{unit}</td>
            <td>
              {fmtInt(numerator)} / {fmtInt(denominator)}
            </td>
            <td>
              <Pill tone={convChip(pct)} dot={false}>
                {fmtPct(pct)}
              </Pill>
              {note && <small>{note}</small>}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * The first item is the field read from each day, the second the name shown, the third asks for a
 * dashed line. The position picks the colour, so a new entry in the middle recolours those after
 * it.
 */
const SERIES = [
  ['generated', 'generated'],
  ['published', 'published'],
  ['submissionsReal', 'real submissions'],
  // Another kind of thing than its neighbours: not told apart by its colour alone.
  ['submissionsTest', 'test submissions', true],
  ['responsesViewed', 'responses viewed'],
  ['aggregateReads', 'aggregate reads'],
] as const;

export function FlywheelSeries({ days }: { days: readonly FlywheelDay[] }): ReactNode {
  if (days.length === 0) return <Nothing what="daily flywheel activity" />;
  // Turns days into lines: each gets one value per day, in the order of `days`. The buckets below
  // are made from the same list, so value and date match by index.
  const series = SERIES.map(([key, label, dashed = false], index) => ({
    key,
    label,
    dashed,
    color: SERIES_COLORS[index]!,
    values: days.map((day) => day[key]),
  }));
  return (
    <>
      <MultiSeriesTrend
        buckets={days.map(({ date }) => ({ label: date }))}
        panels={[{ kind: 'line', caption: 'events per day', height: 224, series }]}
        emptyHint="No daily flywheel activity in window (0)."
      />
      <small>
        All six steps share one scale (stated above). Real and test submissions are separate lines and are never
        summed — hover any day to read both.
      </small>
    </>
  );
}
