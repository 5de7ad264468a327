// Experiments, a tab each: whether one is collecting, and whether its sides differ.
import { type ReactNode, useState } from 'react';
import type { ExperimentList } from '#shared/service/admin/analytics/retention.ts';
import type { Measured } from '#shared/service/admin/analytics/window.ts';
import { Segmented } from '../../kit/segmented.tsx';
import { clearlyLarger } from '../sheet/chance.ts';
import { labelFor } from '../sheet/labels.ts';
import { RateRows } from './rate.tsx';
import { SoWhat } from './section.tsx';

/** Those that the program has. */
const EXPERIMENTS: readonly string[] = ['gen-wait-game'];

/** What its switch is called among the platform's flags. */
const FLAG = '“Experiment with the waiting game”';

/**
 * Keyed by the names of the arms in the answer.
 */
const ARMS = { game: 'The side with the game', control: 'The side without it' };
/**
 * Holds for each side, not for both together: 49 against 500 is still too few.
 */
const MIN_PER_ARM = 50;

/**
 * One entry of the list, derived from the answer's type so that the two can't drift apart.
 */
type Experiment = ExperimentList['experiments'][number];

/**
 * The tabs come from EXPERIMENTS and the data from the answer, joined by key. An experiment that
 * the answer doesn't have keeps its tab but shows neither badge nor arms; one that only the answer
 * has gets no tab.
 */
export function Experiments({ experiments }: ExperimentList): ReactNode {
  // The `!` relies on EXPERIMENTS having at least one entry.
  const [chosen, setChosen] = useState(EXPERIMENTS[0]!);
  const known = new Map(experiments.map((experiment) => [experiment.key, experiment]));
  const experiment = known.get(chosen);
  return (
    <div className="rt-experiments">
      <Segmented
        label="Experiment"
        value={chosen}
        onChange={setChosen}
        options={EXPERIMENTS.map((id) => ({ id, label: <ExperimentName id={id} of={known.get(id)} /> }))}
      />
      <CollectionBadge active={experiment?.active} flag={FLAG} />
      {experiment && <Arms of={experiment} />}
    </div>
  );
}

/**
 * The dot appears only for an experiment that the answer has. `|| undefined` drops the attribute
 * when it is off, since React would otherwise write data-active="false", which a selector for the
 * bare attribute still matches. An empty label falls back to the id, too.
 */
export function ExperimentName({ id, of }: { id: string; of: Experiment | undefined }): ReactNode {
  return (
    <>
      {of && <i className="rt-dot" data-active={of.active || undefined} aria-hidden="true" />}
      {of?.label || id}
    </>
  );
}

/**
 * `label` and `flag` go into the tooltip alone, and `flag` only into the one for off.
 */
export interface CollectionBadgeProps {
  /** Whether it is on. Nothing is shown while nobody knows. */
  active: boolean | undefined;
  label?: string;
  flag?: string;
}

export function CollectionBadge(props: CollectionBadgeProps): ReactNode {
  const { active, label = 'The gen-wait-game experiment', flag = 'config:exp-gen-wait-game' } = props;
  // Unknown is kept apart from off: a badge that said “Not collecting” before there is an answer
  // would be a false statement. Null is caught as well, though the type doesn't have it.
  if (active === undefined || active === null) return null;
  return active === true ? (
    <span className="rt-badge" title={`${label} is ON — exposure events are being recorded.`}>
      <i className="rt-dot" data-active aria-hidden="true" />
      Collecting
    </span>
  ) : (
    <span
      className="rt-badge"
      data-off
      title={`${label} is OFF — no data is being collected. Turn on ${flag} in Platform Flags to start.`}
    >
      Not collecting
    </span>
  );
}

/**
 * An arm without anybody eligible gets a null rate, not a division by 0. The verdict needs exactly
 * two arms, and its “first” and “second” go by the order of the rows above it.
 */
function Arms({ of: { arms, active } }: { of: Experiment }): ReactNode {
  return (
    <>
      <RateRows
        rows={arms.map(({ arm, eligible, returned }) => ({
          key: arm,
          label: labelFor(ARMS, arm),
          rate: eligible > 0 ? (returned / eligible) * 100 : null,
          retained: returned,
          n: eligible,
        }))}
      />
      {!active && (
        <small>While it is off, everybody is offered the game: the sides differ by chance alone.</small>
      )}
      {arms.length === 2 && <SoWhat>{differenceOf(arms[0]!, arms[1]!)}</SoWhat>}
    </>
  );
}

/** Whether two shares differ by more than chance does. */
export function differenceOf(one: Measured, other: Measured): string {
  // The smaller side decides, and this comes before the comparison, so that a small sample never
  // gets a verdict.
  if (Math.min(one.eligible, other.eligible) < MIN_PER_ARM)
    return `Too few to compare: each side needs ${MIN_PER_ARM} people who have had a week to come back.`;
  // Null means that neither side is clearly larger; otherwise the result names the argument that
  // is, `one` or `other`.
  const larger = clearlyLarger(one, other);
  return larger === null
    ? 'The two sides don’t differ by more than chance does.'
    : `The ${larger === 'one' ? 'first' : 'second'} side comes back more often, by more than chance does.`;
}
