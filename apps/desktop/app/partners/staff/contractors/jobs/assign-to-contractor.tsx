/*
 * Lets staff tick jobs for one contractor and sends the ticked ones in a single request.
 * AssignDialog shows the jobs and hands the pick to confirm, which turns an empty one away and
 * puts the question before the action runs. The action tells the outcome and then calls
 * onAssigned. Its own answer goes back to the dialog, which forgets the written text only when
 * that is true.
 */
import type { ReactNode } from 'react';
import type { ContractorRow, JobRow } from '#shared/service/partners/contractor-staff.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { messageOr, staffRequest } from '../../list/staff-requests.ts';
import { countedWords } from '../counted-words.ts';
import { moneyWords } from '../money-words.ts';
import { AssignDialog } from './assign-dialog.tsx';
import { confirmJobs, tellJobs } from './assign-jobs.ts';

export interface AssignToContractorProps {
  contractor: ContractorRow;
  onAssigned(): void;
  onClose(): void;
}

/** Several jobs for one contractor. */
export function AssignToContractor({ contractor, onAssigned, onClose }: AssignToContractorProps): ReactNode {
  const assign = useAction(
    'staff: assign jobs',
    async (jobIds: string[], goal: string) => {
      const options = { ...staffRequest, body: { jobIds, contractorId: contractor.id, goal } };
      // Jobs that failed come back inside the result, so onAssigned is called after a partial
      // success too. If the request itself throws, neither the telling nor onAssigned happens.
      tellJobs(await ask('POST /sys-admin/contractors/jobs/assign-many', {}, options));
      onAssigned();
    },
    messageOr('Failed'),
    { inNotice: true },
  );
  const confirm = async (jobs: readonly JobRow[], goal: string): Promise<boolean> => {
    const ids = jobs.map(({ id }) => id);
    if (ids.length === 0) showToast('Pick at least one job', { kind: 'error' });
    // The order matters: an empty pick stops before the question, and a no stops before the
    // request.
    return ids.length > 0 && (await confirmJobs(jobs)) && assign.run(ids, goal);
  };
  return (
    <AssignDialog<JobRow>
      about={contractor.id}
      title={`Jobs for ${contractor.displayName}`}
      what="jobs"
      askFor={(query, signal) => ask('GET /sys-admin/contractors/jobs', {}, { ...staffRequest, query, signal })}
      nameOf={({ title }) => title}
      noteOf={(job) => {
        // Looked at before the limit, so a job for 1 contractor that this one holds says "Assigned
        // already" and not that it is full.
        if (job.contractorIds.includes(contractor.id)) return { note: 'Assigned already', isOff: true };
        if (job.contractorIds.length >= job.maxContractors)
          return { note: 'Has all its contractors', isOff: true };
        const worth = moneyWords([{ cents: job.payTotalCents, currency: job.currency }]);
        return { note: `${countedWords(job.deliverableCount, 'task')}, ${worth}` };
      }}
      isBusy={assign.isBusy}
      onAssign={confirm}
      onClose={onClose}
    />
  );
}
