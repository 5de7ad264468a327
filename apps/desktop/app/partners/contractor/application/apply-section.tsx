// The form with what stands above it: the job that it is for, and what staff want to have changed.
import type { ReactNode } from 'react';
import type { Contractor, ContractorMe, Job } from '#shared/service/partners/contractors.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { PortalNote } from '../../kit/portal-note.tsx';
import type { ApplicationDraft } from './application-draft.ts';
import { ApplicationForm } from './application-form.tsx';

/** What is kept of the form while somebody looks at something else. */
export interface OpenApplication {
  typed: Partial<ApplicationDraft>;
  onTyped(part: Partial<ApplicationDraft>): void;
  onDone(): Promise<void>;
}

export interface ApplySectionProps {
  me: ContractorMe;
  contractor?: Contractor;
  jobs: readonly Job[];
  /** As the address has it. */
  jobId: string | null;
  application: OpenApplication;
}

export function ApplySection({ me, contractor, jobs, jobId, application }: ApplySectionProps): ReactNode {
  const { t } = useTranslation();
  const isSentBack = me.application?.status === 'CHANGES_REQUESTED';
  const wanted = jobId ?? (isSentBack ? me.application?.jobId : undefined);
  const job = jobs.find(({ id, status }) => id === wanted && status === 'OPEN') ?? null;
  return (
    <section className="ct-apply">
      <h2>{t('contractor.apply.title')}</h2>
      {isSentBack && (
        <PortalNote tone="warn" title={t('contractor.apply.sentBack')}>
          {me.application?.reason}
        </PortalNote>
      )}
      {job ? (
        <p dir="auto">{t('contractor.apply.forJob', { job: job.title })}</p>
      ) : (
        <p>{t(wanted ? 'contractor.apply.jobGone' : 'contractor.apply.text')}</p>
      )}
      <ApplicationForm
        {...application}
        existing={me.application}
        contractor={contractor ?? null}
        job={job}
        terms={me.terms}
      />
    </section>
  );
}
