// The portal of somebody who isn't a contractor yet: the open jobs, their application, and what has become of it.
import type { ReactNode } from 'react';
import type { ContractorMe, Job } from '#shared/service/partners/contractors.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PortalNote } from '../kit/portal-note.tsx';
import { ApplySection, type OpenApplication } from './application/apply-section.tsx';
import { SentApplication } from './application/sent-application.tsx';
import type { ContractorRoute } from './contractor-route.ts';
import { JobBoard } from './job-board.tsx';
import { JobPage } from './job-page.tsx';
import { PortalLink } from './portal-link.tsx';

export interface PortalViewProps {
  route: ContractorRoute;
  me: ContractorMe;
  jobs: readonly Job[];
  application: OpenApplication;
}

const NONE: ReadonlySet<string> = new Set();

export function Applicant({ route, me, jobs, application }: PortalViewProps): ReactNode {
  const { t } = useTranslation();
  const status = me.application?.status;
  const mayApply = !status || status === 'CHANGES_REQUESTED';
  if (route.kind === 'job') {
    const job = jobs.find(({ id }) => id === route.jobId);
    return <JobPage job={job} isOwn={false} mayApply={mayApply} />;
  }
  const board = (
    <section>
      <h2>{t('contractor.tabs.jobs')}</h2>
      <JobBoard jobs={jobs} ownJobs={NONE} />
    </section>
  );
  if (route.kind === 'jobs') {
    return (
      <>
        {board}
        <PortalLink look="outline" to={{ kind: 'apply', jobId: null }}>
          {t(status ? 'contractor.apply.toYours' : 'contractor.apply.withoutJob')}
        </PortalLink>
      </>
    );
  }
  if (mayApply) {
    const jobId = route.kind === 'apply' ? route.jobId : null;
    const isFirst = !status && route.kind !== 'apply';
    return (
      <>
        {isFirst && <p className="ct-lede">{t('contractor.lede')}</p>}
        {isFirst && board}
        <ApplySection me={me} jobs={jobs} jobId={jobId} application={application} />
      </>
    );
  }
  if (status === 'PENDING') {
    const job = jobs.find(({ id }) => id === me.application!.jobId);
    return <SentApplication application={me.application!} jobTitle={job?.title} />;
  }
  return (
    <PortalNote title={t(status === 'DECLINED' ? 'contractor.declined' : 'contractor.revoked')}>
      {me.application?.reason}
    </PortalNote>
  );
}
