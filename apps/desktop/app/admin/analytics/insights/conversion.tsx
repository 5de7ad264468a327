// Whether who has had something made early pays more often.
import type { ReactNode } from 'react';
import type { InsightAnswers } from '#shared/service/admin/analytics/insights.ts';
import { CHART_C } from '../../charts/palette.ts';
import { type TrackRow, TrackRows } from '../../charts/track-rows.tsx';
import { fixed, fmtInt } from '../sheet/numbers.ts';

type Groups = InsightAnswers['conversion']['byActivation'];

/**
 * Both groups keep their row even when one has nobody in it, so the two can be told apart from a
 * missing answer.
 */
export function ActivationConversion({ byActivation }: InsightAnswers['conversion']): ReactNode {
  const { activated, notActivated } = byActivation;
  return (
    <TrackRows
      rows={[rowOf('Activated', activated, CHART_C.teal), rowOf('Not activated', notActivated, CHART_C.faint)]}
      limit={2}
      emptyHint="—"
      labelWidth={104}
      valueLabel="conversion"
      format={percent}
    />
  );
}

/**
 * A group without a share still needs a number for its track, so it gets 0, while its text is a
 * dash and doesn't claim that nobody paid. With 1 of 8 converted and a share of 12.5, the row says
 * "1 / 8" and its track stands at 12.5.
 */
function rowOf(label: string, group: Groups[keyof Groups], color: string): TrackRow {
  const { users, converted, conversionPct } = group;
  return {
    label,
    sub: `${fmtInt(converted)} / ${fmtInt(users)}`,
    value: conversionPct ?? 0,
    valueText: conversionPct === null ? '—' : percent(conversionPct),
    color,
    details: [
      { label: 'converted', value: fmtInt(converted) },
      { label: 'users in group', value: fmtInt(users) },
    ],
  };
}

/**
 * Takes a percentage, not a fraction: 12.5 becomes "12.5%".
 */
const percent = (value: number): string => `${fixed(value, 1)}%`;

/** The sentence that the figures come to. */
export function whoPays({ byActivation }: InsightAnswers['conversion']): string {
  const [early, late] = [byActivation.activated.conversionPct, byActivation.notActivated.conversionPct];
  // Without both shares there is nothing to compare. Only null counts as missing: a share of 0 is
  // a finding and still gets the sentence.
  if (early === null || late === null) return 'Nobody is old enough yet to tell who pays.';
  const whoever = 'Of those who make something in their first week,';
  return `${whoever} ${percent(early)} pay later; of the others, ${percent(late)}.`;
}
