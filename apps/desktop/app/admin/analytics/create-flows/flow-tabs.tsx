// The flows side by side, each with how many runs it has and how many of them finish.
import type { ReactNode } from 'react';
import type { FlowRow } from '#shared/service/admin/analytics/create-flows.ts';
import { Segmented } from '../../kit/segmented.tsx';
import { plural } from '../sheet/numbers.ts';
import { finishTone, rate } from '../sheet/rates.ts';
import { flowLabel } from './flow-words.ts';

export interface FlowTabsProps {
  flows: readonly FlowRow[];
  chosen: string;
  /** Null for the first one, which the address doesn't name. */
  onChoose(flow: string | null): void;
}

export function FlowTabs({ flows, chosen, onChoose }: FlowTabsProps): ReactNode {
  const options = flows.map((row) => ({ id: row.flow, label: <FlowTab {...row} /> }));
  return (
    <Segmented
      label="Flow"
      value={chosen}
      options={options}
      onChange={(flow) => onChoose(flow === flows[0]?.flow ? null : flow)}
    />
  );
}

function FlowTab({ flow, started, running, completed, completionRate }: FlowRow): ReactNode {
  const { pct } = rate(completed, started - running);
  return (
    <span className="sh-tab">
      {flowLabel(flow)}
      <small>
        {plural(started, 'run', 'runs')} ·{' '}
        <b style={{ color: pct === null ? undefined : finishTone(completionRate) }}>{pct ?? '—'}</b> finish
      </small>
    </span>
  );
}
