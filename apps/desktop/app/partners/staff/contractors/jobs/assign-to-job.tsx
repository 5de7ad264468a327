/*
 * Lets staff tick contractors for one job and sends them in a single request. AssignDialog pages
 * through the active contractors and hands the pick to confirm, which needs at least one of them
 * and a yes before it runs the action. The action tells the outcome, then calls onAssigned, and
 * its answer decides whether the dialog forgets the written text.
 */
import type { ReactNode } from 'react';
import type { ContractorRow, JobRow } from '#shared/service/partners/contractor-staff.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { messageOr, staffRequest } from '../../list/staff-requests.ts';
import { countedWords } from '../counted-words.ts';
import { AssignDialog } from './assign-dialog.tsx';
import { confirmContractors, tellContractors } from './assign-jobs.ts';

export interface AssignToJobProps {
  job: JobRow;
  onAssigned(): void;
  onClose(): void;
}

/** One job for several contractors. */
export function AssignToJob({ job, onAssigned, onClose }: AssignToJobProps): ReactNode {
  const assign = useAction(
    'staff: assign contractors',
    async (contractorIds: string[], goal: string) => {
      const options = { ...staffRequest, body: { contractorIds, goal } };
      const route = 'POST /sys-admin/contractors/jobs/:job/assign-contractors';
      // The job goes into the route by its id, and only the contractors and the text are in the
      // body. A throw here skips onAssigned, while failures listed in the result don't.
      tellContractors(await ask(route, { job: job.id }, options));
      onAssigned();
    },
    messageOr('Failed'),
    { inNotice: true },
  );
  const confirm = async (contractors: readonly ContractorRow[], goal: string): Promise<boolean> => {
    const ids = contractors.map(({ id }) => id);
    if (ids.length === 0) showToast('Pick at least one contractor', { kind: 'error' });
    // The number is enough for the question, which multiplies the job's tasks and pay by it. An
    // empty pick never gets that far.
    return ids.length > 0 && (await confirmContractors(job, contractors.length)) && assign.run(ids, goal);
  };
  // The note on a row counts what is still to be done: 5 tasks with 3 done read "2 tasks under
  // way".
  return (
    <AssignDialog<ContractorRow>
      about={job.id}
      title={`Contractors for “${job.title}”`}
      what="contractors"
      askFor={(query, signal) => {
        // The status is added to the dialog's own query, so the page asked for is kept.
        const active = { ...query, status: 'ACTIVE' };
        return ask('GET /sys-admin/contractors/contractors', {}, { ...staffRequest, query: active, signal });
      }}
      nameOf={({ displayName }) => displayName}
      noteOf={({ id, contactEmail, taskCount, doneCount }) =>
        job.contractorIds.includes(id)
          ? { note: 'Assigned already', isOff: true }
          : { note: `${contactEmail} · ${countedWords(taskCount - doneCount, 'task')} under way` }
      }
      isBusy={assign.isBusy}
      onAssign={confirm}
      onClose={onClose}
    />
  );
}
