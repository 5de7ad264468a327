// The staff's section about contractors: their tasks, their applications, whoever was accepted, and the jobs.
import type { ReactNode } from 'react';
import { useAskBeforeLeaving } from '../../../core/form/ask-before-leaving.ts';
import { StaffSection } from '../section/staff-section.tsx';
import { JobsPanel } from './jobs/jobs-panel.tsx';
import { ApplicationsPanel } from './people/applications-panel.tsx';
import { ContractorsPanel } from './people/contractors-panel.tsx';
import { useHasTaskDrafts } from './tasks/task-drafts.ts';
import { TasksPanel } from './tasks/tasks-panel.tsx';
import './contractors.css';

/**
 * Names the views of the contractors' section and gives them to StaffSection. Beside that it
 * watches whether there are drafts of tasks, and passes this on to the question before leaving.
 */
const VIEWS = [
  { id: 'tasks', label: 'Tasks', Panel: TasksPanel },
  { id: 'applications', label: 'Applications', Panel: ApplicationsPanel },
  { id: 'contractors', label: 'Contractors', Panel: ContractorsPanel },
  { id: 'jobs', label: 'Jobs', Panel: JobsPanel },
];

export default function SysAdminContractors(): ReactNode {
  // Stands in the section and not in the panel of tasks, so that it holds also while another view,
  // such as the jobs, is shown.
  useAskBeforeLeaving(useHasTaskDrafts());
  return <StaffSection title="Contractors" views={VIEWS} />;
}
