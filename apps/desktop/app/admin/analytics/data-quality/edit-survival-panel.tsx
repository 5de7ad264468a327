// How much of what the AI made survives what people do with it.
import type { ReactNode } from 'react';
import type { EditSurvival } from '#shared/service/admin/analytics/data-quality.ts';
import { TrackRows } from '../../charts/track-rows.tsx';
import { Stat } from '../sheet/figures.tsx';
import { fmtInt } from '../sheet/numbers.ts';
import { ShareBar } from '../sheet/share-bar.tsx';
import { AMBER, BLUE, MAGENTA, SLATE, VIOLET } from './pieces.tsx';
import { inPercent, percentText } from './rates.ts';
import { type MayBeWithheld, SuppressedOrEmpty } from './suppressed-or-empty.tsx';
import { SurvivalCurve } from './survival-curve.tsx';

/**
 * The order here is the order of the parts in the bar. Each key has to be the name of a count in
 * `editTypeBreakdown`, as it is used to look that count up.
 */
const FATES = {
  kept: { label: 'Kept', color: SLATE },
  reworded: { label: 'Reworded', color: BLUE },
  moved: { label: 'Moved', color: AMBER },
  deleted: { label: 'Deleted', color: MAGENTA },
} as const;

export interface EditSurvivalPanelProps extends MayBeWithheld {
  data: EditSurvival | null;
}

/**
 * Shows the totals, the curve over time, the fates of the elements and the time to the first edit.
 * Each part copes with its own lack of data: the curve gives way to a sentence, the histogram
 * vanishes with its heading.
 */
export function EditSurvivalPanel({ data, kAnon }: EditSurvivalPanelProps): ReactNode {
  // Also narrows the type: below this line `data` can't be null.
  if (!hasSurvival(data)) return <SuppressedOrEmpty kAnon={kAnon} />;
  const { survivalByWindow, editTypeBreakdown, timeToFirstEditHistogram } = data;
  // `Object.keys` is typed as plain strings, hence the cast. A fate without a count becomes 0 and
  // keeps its place among the parts.
  const parts = (Object.keys(FATES) as (keyof typeof FATES)[]).map((key) => ({
    key,
    ...FATES[key],
    value: editTypeBreakdown[key] ?? 0,
  }));
  return (
    <>
      <div className="dq-stats">
        <StatCard label="dpo pairs harvested" value={fmtInt(data.dpoPairsHarvested)} />
        <StatCard label="generations probed" value={fmtInt(data.generationsProbed)} />
        <StatCard label="mean survival ratio" value={percentText(inPercent(data.meanSurvivalRatio))} />
      </div>
      <h3>Survival decay by window</h3>
      {survivalByWindow.length > 0 ? (
        <SurvivalCurve points={survivalByWindow} />
      ) : (
        <p className="sh-empty">No window is over yet.</p>
      )}
      <h3>Element fates</h3>
      <ShareBar label="Element fates" parts={parts} />
      {timeToFirstEditHistogram.length > 0 && (
        <>
          <h3>Time to first edit</h3>
          <TimeToFirstEditHistogram buckets={timeToFirstEditHistogram} />
        </>
      )}
    </>
  );
}

/** What is withheld isn't there, whatever comes with it. */
export function hasSurvival(data: EditSurvival | null): data is EditSurvival {
  // Comes before the counts are looked at, since withheld data may still carry some: 9 probed
  // generations with `suppressed` set are not shown.
  if (!data || data.suppressed) return false;
  // Any one of the three is enough. A single harvested pair opens the panel even if no window is
  // over, and the curve's place then has its sentence. Fates and first edits alone don't open it.
  return data.generationsProbed > 0 || data.survivalByWindow.length > 0 || data.dpoPairsHarvested > 0;
}

const StatCard = ({ label, value }: { label: string; value: string }): ReactNode => (
  <Stat label={label} value={value} />
);

/**
 * Rendered only when there are buckets, which is why the hint for an empty chart is blank.
 */
function TimeToFirstEditHistogram({
  buckets,
}: {
  buckets: EditSurvival['timeToFirstEditHistogram'];
}): ReactNode {
  // The limit is the number of buckets, so it asks for no fewer rows than there are. The label is
  // an element, so `labelText` says the same in plain words.
  return (
    <TrackRows
      rows={buckets.map(({ bucket, count }) => ({
        label: <code>{bucket}</code>,
        labelText: `first edit after ${bucket}`,
        value: count,
      }))}
      color={VIOLET}
      limit={buckets.length}
      emptyHint=""
      labelWidth={78}
      valueLabel="generations"
      format={fmtInt}
    />
  );
}
