// How long each step of a generation takes, for most and for the slowest.
import type { ReactNode } from 'react';
import type { GenMetrics, GenStep } from '#shared/service/admin/analytics/gen-metrics.ts';
import { Panel } from '../../kit/pieces.tsx';
import { fmtInt } from '../sheet/numbers.ts';
import { fmtMs } from './durations.ts';

/**
 * The cards stand in this order: the course of a generation, then the whole of it. `key` picks the
 * times out of `steps` and is the React key too, so it must not occur twice.
 */
const STEPS: readonly { key: GenStep; label: string; hint: string }[] = [
  { key: 'queued', label: 'Waiting', hint: 'Until somebody begins with it' },
  { key: 'planned', label: 'Planning', hint: 'The AI plans the page' },
  { key: 'written', label: 'Writing', hint: 'The AI writes it, with all repairs' },
  { key: 'saved', label: 'Saving', hint: 'From its last word to the page' },
  { key: 'total', label: 'In all', hint: 'From the press to the page' },
];

/** Each step has its card, also one that nobody has measured. */
export function StepCards({ steps }: Pick<GenMetrics, 'steps'>): ReactNode {
  return (
    <div className="gm-steps">
      {STEPS.map(({ key, label, hint }) => {
        // Undefined for a step without measurements. The optional chaining below then gives dashes
        // for the times and n=0, and the card keeps its place in the row.
        const times = steps[key];
        return (
          <Panel key={key} title={label} subtitle={hint}>
            <dl>
              <Stat label="p50" v={times?.p50} />
              <Stat label="p95" v={times?.p95} />
              <Stat label="p99" v={times?.p99} />
            </dl>
            <small>
              avg {fmtMs(times?.avg)} · n={fmtInt(times?.count ?? 0)}
            </small>
          </Panel>
        );
      })}
    </div>
  );
}

/**
 * `v` may be undefined but has to be passed. A measured 0 is shown as "0 ms"; the dash is for a
 * missing value.
 */
function Stat({ label, v }: { label: string; v: number | undefined }): ReactNode {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{fmtMs(v)}</dd>
    </div>
  );
}
