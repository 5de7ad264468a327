// One task as staff look at it: what was delivered, what was said about it, and what becomes of it.
import type { ReactNode } from 'react';
import type { OpenedTask } from '#shared/service/partners/contractor-staff.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { ask } from '../../../../core/service/ask.ts';
import { type Action, useAction } from '../../../../core/service/use-action.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { UrlListEditor } from '../../../form/url-list-editor.tsx';
import { fmtDate } from '../../../kit/fmt-date.ts';
import { apiErr } from '../../../kit/requests.ts';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { OpenPane } from '../../list/open-pane.tsx';
import { staffRequest } from '../../list/staff-requests.ts';
import { Facts } from '../facts.tsx';
import { moneyWords } from '../money-words.ts';
import { SeenFile } from '../seen-file.tsx';
import { confirmPayment } from './pay-tasks.ts';
import { TaskComments } from './task-comments.tsx';
import { changeTaskDraft, useTaskDraft } from './task-drafts.ts';

export interface TaskInspectorProps {
  taskId: string;
  /** The list shows something of it, too. */
  onChanged(): unknown;
  onClose(): void;
}

export function TaskInspector({ taskId, onChanged, onClose }: TaskInspectorProps): ReactNode {
  const record = useAnswer(
    'staff: task',
    taskId,
    (signal) => ask('GET /sys-admin/contractors/tasks/:task', { task: taskId }, { ...staffRequest, signal }),
    apiErr,
  );
  const reload = (): void => {
    void record.again();
    void onChanged();
  };
  const act = useAction(
    'staff: act on a task',
    async (action: string, body: { paymentReference?: string } = {}) => {
      const options = { ...staffRequest, body };
      await ask('POST /sys-admin/contractors/tasks/:task/:action', { task: taskId, action }, options);
      showToast(`Task ${pastOf(action)}.`, { kind: 'success' });
      reload();
    },
    apiErr,
    { inNotice: true },
  );
  return (
    <OpenPane name="Task" record={record} onClose={onClose}>
      {(task) => (
        <>
          <header className="ctr-head">
            <h2 dir="auto">
              {task.jobTitle} · {task.seq}
            </h2>
            <StatusPill status={task.status} />
          </header>
          <Facts
            facts={{
              Contractor: task.contractorName,
              Pay: moneyWords([{ cents: task.payAmountCents, currency: task.currency }]),
              Started: task.startedAt && fmtDate(task.startedAt),
              'Days to finish': task.jobCompletionDays,
              Goal: task.goal,
              'Payment reference': task.paymentReference,
            }}
          />
          <Delivery task={task} />
          <Decision status={task.status} act={act} />
          {task.status === 'APPROVED' && <Payment task={task} act={act} />}
          <TaskComments task={task} onSent={reload} />
        </>
      )}
    </OpenPane>
  );
}

type Act = Action<[action: string, body?: { paymentReference?: string }]>;

/** "reopened", "paid", "approved" */
export function pastOf(action: string): string {
  if (action === 'pay') return 'paid';
  return action.endsWith('e') ? `${action}d` : `${action}ed`;
}

function Delivery({ task }: { task: OpenedTask }): ReactNode {
  const { resultUrls, postUrls, resultUploads } = task;
  const lists = { Work: resultUrls, 'Posted at': postUrls };
  if (resultUrls.length + postUrls.length + resultUploads.length === 0)
    return <p className="ctr-none">Nothing has been delivered yet.</p>;
  return (
    <>
      {Object.entries(lists).map(
        ([name, urls]) =>
          urls.length > 0 && (
            <section key={name}>
              <h3>{name}</h3>
              <UrlListEditor urls={urls} placeholder="" addLabel="" disabled onChange={() => {}} />
            </section>
          ),
      )}
      {resultUploads.length > 0 && (
        <section>
          <h3>Files</h3>
          <div className="ctr-files">
            {resultUploads.map((file) => (
              <SeenFile key={file.key} file={file} />
            ))}
          </div>
        </section>
      )}
    </>
  );
}

function Decision({ status, act }: { status: OpenedTask['status']; act: Act }): ReactNode {
  if (status !== 'DONE' && status !== 'APPROVED') return null;
  return (
    <div className="ctr-buttons">
      {status === 'DONE' && (
        <Button look="primary" busy={act.isBusy} onClick={() => void act.run('approve')}>
          Approve
        </Button>
      )}
      <Button look="outline" busy={act.isBusy} onClick={() => void act.run('reopen')}>
        Reopen
      </Button>
    </div>
  );
}

function Payment({ task, act }: { task: OpenedTask; act: Act }): ReactNode {
  const { reference } = useTaskDraft(task.id);
  const { accountName, accountEmail, accountPhone, note } = task.payoutInfo;
  const setReference = (typed: string): void => changeTaskDraft(task.id, () => ({ reference: typed }));
  const markPaid = async (): Promise<void> => {
    const paymentReference = await confirmPayment(reference);
    if (paymentReference === null) return;
    await act.run('pay', { paymentReference });
    setReference('');
  };
  return (
    <section>
      <h3>Payment</h3>
      <Facts facts={{ Account: accountName, Email: accountEmail, Phone: accountPhone, Note: note }} />
      {task.payoutQr && <SeenFile file={task.payoutQr} size={160} />}
      <form
        className="ctr-buttons"
        onSubmit={(event) => {
          event.preventDefault();
          if (!act.isBusy) void markPaid();
        }}
      >
        <input
          className="ds-field"
          aria-label="Payment reference"
          placeholder="Payment reference"
          value={reference}
          onChange={({ target }) => setReference(target.value)}
        />
        <Button look="primary" type="submit" busy={act.isBusy}>
          Mark paid
        </Button>
      </form>
    </section>
  );
}
