// The jobs that are open, and what each is worth.
import type { ReactNode } from 'react';
import type { Job } from '#shared/service/partners/contractors.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { moneyText } from '../kit/money-text.ts';
import { PortalLink } from './portal-link.tsx';

export interface JobBoardProps {
  jobs: readonly Job[];
  /** The ids of those that the person works on. */
  ownJobs: ReadonlySet<string>;
}

export function JobBoard({ jobs, ownJobs }: JobBoardProps): ReactNode {
  const { t } = useTranslation();
  // The list may hold jobs that aren't open, which the page of a single job can still show. They
  // are left out here, and the note below covers both an empty list and one without open jobs.
  const open = jobs.filter(({ status }) => status === 'OPEN');
  if (open.length === 0)
    return <EmptyNote title={t('contractor.jobs.none')}>{t('contractor.jobs.noneText')}</EmptyNote>;
  return (
    <ul className="ct-jobs">
      {open.map((job) => (
        <li key={job.id}>
          <h3 dir="auto">
            <PortalLink to={{ kind: 'job', jobId: job.id }}>{job.title}</PortalLink>
          </h3>
          <p dir="auto">{job.description}</p>
          <footer>
            <strong>{moneyText({ cents: job.payTotalCents, currency: job.currency })}</strong>
            <span>{jobShape(job, t)}</span>
            {ownJobs.has(job.id) && <span className="ct-own">{t('contractor.jobs.yours')}</span>}
          </footer>
        </li>
      ))}
    </ul>
  );
}

/** "4 tasks · 28 days" */
export function jobShape({ deliverableCount, completionDays }: Job, t: Translate): string {
  // One task has its own wording, so the count decides the key before anything is translated.
  const tasks = t(deliverableCount === 1 ? 'contractor.jobs.oneTask' : 'contractor.jobs.tasks', {
    count: deliverableCount,
  });
  // Without a time limit the days are left out together with the dot: 4 tasks and 0 days give "4
  // tasks".
  return completionDays > 0 ? `${tasks} · ${t('contractor.jobs.days', { count: completionDays })}` : tasks;
}
