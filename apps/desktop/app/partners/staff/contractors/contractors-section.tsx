// The staff's section about contractors: their tasks, their applications, whoever was accepted, and the jobs.
import type { ReactNode } from 'react';
import { enumCodec, useUrlState } from '../../../admin/requests/url-state.ts';
import { pushAddress } from '../../../core/address/address-bar.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { JobsPanel } from './jobs/jobs-panel.tsx';
import { ApplicationsPanel } from './people/applications-panel.tsx';
import { ContractorsPanel } from './people/contractors-panel.tsx';
import { TasksPanel } from './tasks/tasks-panel.tsx';
import './contractors.css';

const VIEWS = [
  { id: 'tasks', label: 'Tasks' },
  { id: 'applications', label: 'Applications' },
  { id: 'contractors', label: 'Contractors' },
  { id: 'jobs', label: 'Jobs' },
] as const;

type View = (typeof VIEWS)[number]['id'];

const PANELS: Readonly<Record<View, () => ReactNode>> = {
  tasks: TasksPanel,
  applications: ApplicationsPanel,
  contractors: ContractorsPanel,
  jobs: JobsPanel,
};

const viewCodec = enumCodec<View>(
  VIEWS.map(({ id }) => id),
  'tasks',
);

export function SysAdminContractors(): ReactNode {
  const [view] = useUrlState('view', viewCodec);
  const Panel = PANELS[view];
  return (
    <div className="ctr-section">
      <header>
        <h1>Contractors</h1>
        {/* Another view has filters of its own. */}
        <Segments
          name="What is shown"
          options={[...VIEWS]}
          chosen={view}
          onChoose={(next) => pushAddress(`${location.pathname}?view=${next}`)}
        />
      </header>
      <Panel />
    </div>
  );
}
