// One job, and the way to it: applying, or the tasks of whoever has it.
import type { ReactNode } from 'react';
import type { Job } from '#shared/service/partners/contractors.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { moneyText } from '../kit/money-text.ts';
import { jobShape } from './job-board.tsx';
import { PortalLink } from './portal-link.tsx';

export interface JobPageProps {
  /** Undefined for one that isn't open, or never was. */
  job: Job | undefined;
  /**
   * This is looked at before `mayApply` and the job's status, so whoever has the job gets the way
   * to their tasks even when it is no longer open.
   */
  isOwn: boolean;
  /** Nothing of theirs is being decided, and they may work here. */
  mayApply: boolean;
}

/**
 * The link back is shown in each case, also above the note for a job that is gone. Below the job
 * there is one link at most: to the tasks for its owner, or to the application if the person may
 * apply and the job is OPEN. Anybody else reads the job without a next step.
 */
export function JobPage({ job, isOwn, mayApply }: JobPageProps): ReactNode {
  const { t } = useTranslation();
  return (
    <>
      <PortalLink className="ct-back" to={{ kind: 'jobs' }}>
        {t('contractor.jobs.all')}
      </PortalLink>
      {job ? (
        <article className="ct-job">
          <h2 dir="auto">{job.title}</h2>
          <p className="ct-job-pay">
            <strong>{moneyText({ cents: job.payTotalCents, currency: job.currency })}</strong>
            <span>
              {jobShape(job, t)} ·{' '}
              {t('contractor.jobs.each', {
                amount: moneyText({ cents: job.payPerTaskCents, currency: job.currency }),
              })}
            </span>
          </p>
          <p className="ct-text" dir="auto">
            {job.description}
          </p>
          {isOwn ? (
            <PortalLink look="primary" to={{ kind: 'tasks', taskId: null }}>
              {t('contractor.jobs.toTasks')}
            </PortalLink>
          ) : (
            mayApply &&
            job.status === 'OPEN' && (
              <PortalLink look="primary" to={{ kind: 'apply', jobId: job.id }}>
                {t('contractor.jobs.apply')}
              </PortalLink>
            )
          )}
        </article>
      ) : (
        <p>{t('contractor.jobs.gone')}</p>
      )}
    </>
  );
}
