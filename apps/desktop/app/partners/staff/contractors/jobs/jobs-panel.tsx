// The jobs: staff write them, open them for everybody, and hand them out.
import { type ReactNode, useState } from 'react';
import type { JobDraft, JobRow } from '#shared/service/partners/contractor-staff.ts';
import { pushAddress } from '../../../../core/address/address-bar.ts';
import { useAskBeforeLeaving } from '../../../../core/form/ask-before-leaving.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { apiErr } from '../../../../core/service/api-err.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { StaffRow } from '../../../../core/staff/staff-row.tsx';
import { changesOf } from '../../../form/changes-of.ts';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { StaffList, useStaffList } from '../../list/staff-list.tsx';
import { orReadAnew, staffRequest } from '../../list/staff-requests.ts';
import { countedWords } from '../counted-words.ts';
import { moneyWords } from '../money-words.ts';
import { AssignToJob } from './assign-to-job.tsx';
import { fieldsOf, type JobFields, NEW_JOB } from './job-draft.ts';
import { JobForm } from './job-form.tsx';

/**
 * Each dialog keeps the row as it stood when its button was pressed and looks it up again in the
 * list at every render, so a reread reaches an open dialog. The two are held apart: creating a job
 * closes the form and opens the assignment in one go.
 */
export function JobsPanel(): ReactNode {
  const list = useStaffList('jobs', (query, signal) =>
    ask('GET /sys-admin/contractors/jobs', {}, { ...staffRequest, query, signal }),
  );
  /** The one that is written: a new one has no id yet. */
  const [openedForm, setEdited] = useState<JobRow | typeof NEW_JOB | null>(null);
  // The job whose assignment dialog is open, set by "Assign" or by a job that has just been
  // created.
  const [openedWork, setAssigned] = useState<JobRow | null>(null);
  // A new job passes through unchanged, as it has no id by which a row could be found.
  const edited = openedForm && asNow(openedForm, list.answer?.items);
  const assigned = openedWork && asNow(openedWork, list.answer?.items);
  const typed = useTypedJobs();
  // The reread isn't awaited, so a form closes without waiting for the list.
  const done = (words: string): void => {
    showToast(words, { kind: 'success' });
    void list.again();
  };
  // Whatever comes after the request runs only when it succeeded: a failed save leaves the form
  // open with everything that was typed.
  const save = useAction(
    'staff: save a job',
    async (job: JobRow | JobDraft, body: Omit<JobDraft, 'status'>) => {
      // An id tells an existing job from a new one. The update carries no status, because that
      // changes only through "Open" and "Close".
      if ('id' in job) {
        await ask('PATCH /sys-admin/contractors/jobs/:job', { job: job.id }, { ...staffRequest, body });
        done('Job updated.');
      } else {
        // The form doesn't give a status, so the new job takes the one it was opened with.
        const draft = { ...body, status: job.status };
        const made = await ask('POST /sys-admin/contractors/jobs', {}, { ...staffRequest, body: draft });
        done('Job created.');
        // Goes straight on to handing out the new job. The row is built here because the list may
        // not have it yet; once it has, `asNow` takes the list's row instead.
        if (made?.id) setAssigned(newRow(made.id, draft));
      }
      // Without this the typed values would go on covering the saved ones the next time the job is
      // edited.
      typed.forget(job);
      setEdited(null);
    },
    apiErr,
    { inNotice: true },
  );
  // One action serves all rows, so while one job is being opened or closed the buttons of the
  // others are marked as disabled too.
  const act = useAction(
    'staff: open or close a job',
    async (job: string, action: 'open' | 'close') => {
      const route = 'POST /sys-admin/contractors/jobs/:job/:action';
      await orReadAnew(ask(route, { job, action }, staffRequest), list.again);
      done(action === 'open' ? 'Job opened.' : 'Job closed.');
    },
    apiErr,
    { inNotice: true },
  );
  return (
    <>
      <StaffList
        {...list}
        what="jobs"
        statuses={['DRAFT', 'OPEN', 'CLOSED']}
        aside={
          <Button look="primary" onClick={() => setEdited(NEW_JOB)}>
            New job
          </Button>
        }
      >
        {(job) => (
          <StaffRow
            title={job.title}
            facts={factsOf(job)}
            badge={<StatusPill status={job.status} />}
            end={
              <>
                <Button onClick={() => pushAddress(`${location.pathname}?view=tasks&job=${job.id}`)}>
                  Tasks
                </Button>
                <Button onClick={() => setEdited(job)}>Edit</Button>
                <Button onClick={() => setAssigned(job)}>Assign</Button>
                {/* Each keeps its place: a second press undoes nothing, nor one that comes after a colleague's. */}
                <Button
                  aria-disabled={act.isBusy || job.status === 'OPEN'}
                  title="Everybody can see it and apply"
                  onClick={() => job.status !== 'OPEN' && void act.run(job.id, 'open')}
                >
                  Open
                </Button>
                <Button
                  aria-disabled={act.isBusy || job.status !== 'OPEN'}
                  title="Nobody new sees it any more"
                  onClick={() => job.status === 'OPEN' && void act.run(job.id, 'close')}
                >
                  Close
                </Button>
              </>
            }
          />
        )}
      </StaffList>
      {edited && (
        <JobForm
          title={'id' in edited ? 'Edit job' : 'New job'}
          saveLabel={'id' in edited ? 'Save' : 'Create'}
          fields={typed.fieldsOf(edited)}
          currency={'currency' in edited ? edited.currency : 'USD'}
          isBusy={save.isBusy}
          onChange={(fields) => typed.change(edited, fields)}
          onSave={(body) => void save.run(edited, body)}
          onClose={() => setEdited(null)}
          onCancel={() => {
            // Only "Cancel" throws away what was typed. `onClose` leaves it in place, and the form
            // shows it again when the job is next edited.
            typed.forget(edited);
            setEdited(null);
          }}
        />
      )}
      {assigned && (
        <AssignToJob
          key={assigned.id}
          job={assigned}
          onClose={() => setAssigned(null)}
          onAssigned={() => {
            setAssigned(null);
            void list.again();
          }}
        />
      )}
    </>
  );
}

/** What was typed about each job and isn't saved: a form that is closed by mistake has it still. */
function useTypedJobs() {
  // Holds only the fields that differ from the job, by its id, or under "new" for the one that
  // isn't created yet.
  const [all, setAll] = useState<Readonly<Record<string, Partial<JobFields>>>>({});
  // Counts fields and not entries, since `forget` leaves an empty object behind under the job's
  // key.
  useAskBeforeLeaving(Object.values(all).some((typed) => Object.keys(typed).length > 0));
  const keyOf = (job: JobRow | JobDraft): string => ('id' in job ? job.id : 'new');
  // Replaces the job's whole entry instead of merging into it, so a field that is no longer among
  // the changes disappears. The updater form keeps the entries of other jobs when several updates
  // come together.
  const put = (job: JobRow | JobDraft, typed: Partial<JobFields>): void =>
    setAll((now) => ({ ...now, [keyOf(job)]: typed }));
  return {
    // What was typed lies over the job's own values, so untouched fields follow the list when it
    // is read anew.
    fieldsOf: (job: JobRow | JobDraft): JobFields => ({ ...fieldsOf(job), ...all[keyOf(job)] }),
    change: (job: JobRow | JobDraft, fields: JobFields) => put(job, changesOf(fields, fieldsOf(job))),
    forget: (job: JobRow | JobDraft) => put(job, {}),
  };
}

/** A colleague may have changed it since it was opened: saving brings back nothing older. */
function asNow<Job extends object>(job: Job, rows: readonly JobRow[] = []): Job | JobRow {
  // The rows are undefined until the list has answered, hence the empty default. A job that isn't
  // among the rows, say because the list is filtered by another status, stays as it was given.
  return rows.find(({ id }) => 'id' in job && job.id === id) ?? job;
}

/** As the list will have it in a moment. */
function newRow(id: string, draft: JobDraft): JobRow {
  // 4 tasks at 2500 cents come to 10000 cents. This is for one contractor, as `maxContractors` has
  // no part in it.
  const payTotalCents = draft.payPerTaskCents * draft.deliverableCount;
  return { id, ...draft, payTotalCents, currency: 'USD', contractorIds: [] };
}

/**
 * The pay is for a single task, not the total. With `completionDays` at 0 the last part is
 * `false`, and the filter drops it together with its separator.
 */
function factsOf(job: JobRow): string {
  const {
    deliverableCount,
    payPerTaskCents: cents,
    currency,
    contractorIds,
    maxContractors,
    completionDays,
  } = job;
  return [
    `${countedWords(deliverableCount, 'task')} each, ${moneyWords([{ cents, currency }])} a task`,
    `${contractorIds.length} of ${countedWords(maxContractors, 'contractor')}`,
    completionDays > 0 && countedWords(completionDays, 'day'),
  ]
    .filter(Boolean)
    .join(' · ');
}
