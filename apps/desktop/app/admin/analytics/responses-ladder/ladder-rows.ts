// The rungs of the ladder as rows of a chart. A signal that has never been told is no 0.
import type { ResponsesLadder } from '#shared/service/admin/analytics/responses-ladder.ts';
import { fmt } from '../../charts/numbers.ts';
import { CHART_C } from '../../charts/palette.ts';
import type { TrackRow } from '../../charts/track-rows.tsx';
import { roundHalfUp } from '../sheet/numbers.ts';

export type Rung = ResponsesLadder['rungs'][number];

interface RungWords {
  label: string;
  sub: string;
  unit: string;
}

/**
 * Keyed by plain strings, since the keys come with the answer and may include one that has no
 * words here.
 */
const RUNG_META: Readonly<Record<string, RungWords>> = {
  submitted: { label: 'Answered', sub: 'a form was sent', unit: 'answers' },
  responses_viewed: { label: 'Looked at', sub: 'by the page’s owner', unit: 'answers' },
  aggregates_read: { label: 'Summed up', sub: 'read as figures', unit: 'times' },
  acted: { label: 'Acted on', sub: 'by the page’s owner', unit: 'times' },
  replied: { label: 'Replied to', sub: 'by the page’s owner', unit: 'replies' },
};

/**
 * Keeps the order of the rungs, which matters: each one is compared with its direct neighbour
 * above, not with the first.
 */
export function ladderRows(rungs: readonly Rung[]): TrackRow[] {
  return rungs.map(({ key, count, distinctUsers, collectedSince }, index): TrackRow => {
    // A bare lookup would also find inherited names such as `constructor`. A key without words of
    // its own is shown as its own label.
    const { label, sub, unit } = Object.hasOwn(RUNG_META, key)
      ? RUNG_META[key]!
      : { label: key, sub: '', unit: '' };
    // Only null means never told. An empty string counts as measured, though it yields no date
    // below.
    const isMeasured = collectedSince !== null;
    // 0 for the first rung as well as below an empty one. Both then skip the percentage, which
    // would divide by 0.
    const above = rungs[index - 1]?.count ?? 0;
    // What doesn't apply is left as a falsy entry and filtered out at the end. A count of 7 below
    // one of 9 gives 78%.
    const details = [
      !isMeasured && { label: 'this signal has never fired', value: '—' },
      isMeasured &&
        above > 0 && { label: 'of the step above', value: `${roundHalfUp((count / above) * 100)}%` },
      collectedSince && { label: 'collecting since', value: collectedSince.slice(0, 10) },
    ];
    // The bar needs a number, so an unmeasured signal is drawn as 0, and the text and the faint
    // colour tell it from a real 0. Its distinct people are withheld even if the answer has some.
    return {
      label,
      sub,
      value: isMeasured ? count : 0,
      valueText: isMeasured ? `${fmt(count)} ${unit}` : 'not measured yet',
      secondary: isMeasured && distinctUsers ? distinctUsers : undefined,
      secondaryLabel: 'distinct people',
      color: isMeasured ? (key === 'acted' ? 'var(--ds-good)' : CHART_C.teal) : CHART_C.faint,
      details: details.filter((detail) => !!detail),
    };
  });
}
