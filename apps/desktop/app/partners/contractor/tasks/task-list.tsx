// A contractor's work, job by job.
import type { ReactNode } from 'react';
import type { ContractorTask } from '#shared/service/partners/contractors.ts';
import { replaceAddress } from '../../../core/address/address-bar.ts';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { moneyText } from '../../kit/money-text.ts';
import { routeToUrl } from '../contractor-route.ts';
import { PortalLink } from '../portal-link.tsx';
import { groupByJob } from './group-by-job.ts';
import { JobDeadline } from './job-deadline.tsx';
import { TaskRow } from './task-row.tsx';

export interface TaskListProps {
  tasks: readonly ContractorTask[];
  openId: string | null;
  isReadOnly: boolean;
  onChanged(): Promise<void>;
}

export function TaskList({ tasks, openId, isReadOnly, onChanged }: TaskListProps): ReactNode {
  const { t } = useTranslation();
  if (tasks.length === 0) {
    return (
      <EmptyNote
        title={t('contractor.tasks.none')}
        action={
          <PortalLink look="outline" to={{ kind: 'jobs' }}>
            {t('contractor.jobs.see')}
          </PortalLink>
        }
      >
        {t('contractor.tasks.noneText')}
      </EmptyNote>
    );
  }
  return groupByJob(tasks).map(({ jobId, jobTitle, items, done, total, totalCents, ...group }) => (
    <section key={jobId} className="ct-group">
      <header>
        <h2 dir="auto">
          <PortalLink to={{ kind: 'job', jobId }}>{jobTitle}</PortalLink>
        </h2>
        <p>
          {t('contractor.tasks.progress', { done, total })} ·{' '}
          {moneyText({ cents: totalCents, currency: group.currency })}
        </p>
        <JobDeadline {...group} complete={done === total} />
      </header>
      <ul>
        {items.map((task) => (
          <TaskRow
            key={task.id}
            task={task}
            isOpen={task.id === openId}
            onOpen={(isOpen) =>
              // Back leads to where they came from, not through all tasks that were open.
              replaceAddress(routeToUrl({ kind: 'tasks', taskId: isOpen ? task.id : null }))
            }
            isReadOnly={isReadOnly}
            onChanged={onChanged}
          />
        ))}
      </ul>
    </section>
  ));
}
