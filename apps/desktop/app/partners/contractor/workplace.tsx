// The portal of a contractor: what they have earned, their tasks, the open jobs, and their profile.
import type { ReactNode } from 'react';
import type { Contractor, ContractorFigures, ContractorTask } from '#shared/service/partners/contractors.ts';
import { unsentDrafts } from '../../core/form/unsent-drafts.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { MoneyStat } from '../kit/money-stat.tsx';
import { sumLines } from '../kit/money-text.ts';
import { PortalNote } from '../kit/portal-note.tsx';
import type { PortalViewProps } from './applicant.tsx';
import { ApplySection } from './application/apply-section.tsx';
import { JobBoard } from './job-board.tsx';
import { JobPage } from './job-page.tsx';
import { goTo, PortalLink } from './portal-link.tsx';
import { type ProfileDraft, ProfilePanel } from './profile-panel.tsx';
import { PANEL_ID, type PortalTab, TabBar } from './tab-bar.tsx';
import { TaskList } from './tasks/task-list.tsx';

export interface WorkplaceProps extends PortalViewProps {
  contractor: Contractor;
  tasks: readonly ContractorTask[];
  /** Something was sent: everything is read anew. */
  onChanged(): Promise<void>;
}

/** By the contractor's id. */
const profiles = unsentDrafts<ProfileDraft>('profile');
const UNCHANGED: ProfileDraft = {};

export function Workplace(props: WorkplaceProps): ReactNode {
  const { route, me, jobs, application, contractor, tasks, onChanged } = props;
  const { t } = useTranslation();
  const { id } = contractor;
  const profile = useStore(profiles, (all) => all[id]) ?? UNCHANGED;
  const setProfile = (change: (now: ProfileDraft) => ProfileDraft): void =>
    profiles.update((all) => ({ ...all, [id]: change(all[id] ?? UNCHANGED) }));
  const ownJobs = new Set(tasks.map(({ jobId }) => jobId));
  const isReadOnly = contractor.status !== 'ACTIVE';
  const status = me.application?.status;
  const isSentBack = status === 'CHANGES_REQUESTED';

  if (route.kind === 'job') {
    const job = jobs.find(({ id }) => id === route.jobId);
    const mayApply = !isReadOnly && status !== 'PENDING' && !isSentBack;
    return <JobPage job={job} isOwn={ownJobs.has(route.jobId)} mayApply={mayApply} />;
  }
  if (route.kind === 'profile') {
    return (
      <>
        <BackToTasks />
        <section>
          <h2>{t('contractor.profile.title')}</h2>
          <ProfilePanel contractor={contractor} typed={profile} onTyped={setProfile} onSaved={onChanged} />
        </section>
      </>
    );
  }
  // Whoever works here applies for a job, or mends what was sent back.
  const isApplying =
    !isReadOnly && (isSentBack || (status !== 'PENDING' && route.kind === 'apply' && route.jobId));
  if (route.kind === 'apply' && isApplying) {
    return (
      <>
        <BackToTasks />
        <ApplySection
          me={me}
          contractor={contractor}
          jobs={jobs}
          jobId={route.jobId}
          application={application}
        />
      </>
    );
  }
  const tab: PortalTab = route.kind === 'jobs' ? 'jobs' : 'tasks';
  return (
    <>
      {isReadOnly && <PortalNote title={t('contractor.revoked')}>{t('contractor.revokedText')}</PortalNote>}
      {!isReadOnly && <JobApplication {...props} />}
      {me.figures && <Figures figures={me.figures} />}
      <div className="ct-bar">
        <TabBar
          tab={tab}
          onSelect={(next) => goTo(next === 'jobs' ? { kind: 'jobs' } : { kind: 'tasks', taskId: null })}
        />
        <PortalLink look="plain" to={{ kind: 'profile' }}>
          {t('contractor.profile.title')}
        </PortalLink>
      </div>
      <div id={PANEL_ID} role="tabpanel" aria-label={t(`contractor.tabs.${tab}`)}>
        {tab === 'jobs' ? (
          <>
            <h2 className="ds-hidden-text">{t('contractor.tabs.jobs')}</h2>
            <JobBoard jobs={jobs} ownJobs={ownJobs} />
          </>
        ) : (
          <TaskList
            tasks={tasks}
            openId={route.kind === 'tasks' ? route.taskId : null}
            isReadOnly={isReadOnly}
            onChanged={onChanged}
          />
        )}
      </div>
    </>
  );
}

function BackToTasks(): ReactNode {
  const { t } = useTranslation();
  return (
    <PortalLink className="ct-back" to={{ kind: 'tasks', taskId: null }}>
      {t('contractor.tasks.back')}
    </PortalLink>
  );
}

/** How their application for a further job stands. */
function JobApplication({ me, jobs }: WorkplaceProps): ReactNode {
  const { t } = useTranslation();
  const { status, jobId, reason } = me.application ?? {};
  const job = jobs.find(({ id }) => id === jobId)?.title;
  if (!job || !status || status === 'APPROVED') return null;
  const isSentBack = status === 'CHANGES_REQUESTED';
  return (
    <PortalNote
      tone={isSentBack ? 'warn' : undefined}
      title={t(`contractor.jobApplication.${status}`, { job })}
      action={
        isSentBack && (
          <PortalLink look="outline" to={{ kind: 'apply', jobId: null }}>
            {t('contractor.apply.change')}
          </PortalLink>
        )
      }
    >
      {reason}
    </PortalNote>
  );
}

function Figures({ figures }: { figures: ContractorFigures }): ReactNode {
  const { t } = useTranslation();
  return (
    <dl className="pk-stats">
      <MoneyStat label={t('contractor.figure.underWay')} value={sumLines(figures.underWay)} tone="plain" />
      <MoneyStat label={t('contractor.figure.waiting')} value={sumLines(figures.waiting)} tone="warn" />
      <MoneyStat label={t('contractor.figure.approved')} value={sumLines(figures.approved)} tone="good" />
      <MoneyStat label={t('contractor.figure.paid')} value={sumLines(figures.paid)} tone="accent" />
    </dl>
  );
}
