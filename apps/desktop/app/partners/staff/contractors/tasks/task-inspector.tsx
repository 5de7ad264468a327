// One task as staff look at it: what was delivered, what was said about it, and what becomes of it.
import type { ReactNode } from 'react';
import type { OpenedTask } from '#shared/service/partners/contractor-staff.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { apiErr } from '../../../../core/service/api-err.ts';
import { ask } from '../../../../core/service/ask.ts';
import { type Action, useAction } from '../../../../core/service/use-action.ts';
import type { Answer } from '../../../../core/service/use-answer.ts';
import { OpenPane } from '../../../../core/staff/open-pane.tsx';
import { UrlListEditor } from '../../../form/url-list-editor.tsx';
import { fmtDate } from '../../../kit/fmt-date.ts';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { orReadAnew, staffRequest } from '../../list/staff-requests.ts';
import { Facts } from '../facts.tsx';
import { moneyWords } from '../money-words.ts';
import { SeenFile } from '../seen-file.tsx';
import { TaskComments } from './task-comments.tsx';
import { TaskPayment } from './task-payment.tsx';

/**
 * The parent reads the task and passes it in as `record`; the inspector only shows it and asks for
 * a new reading.
 */
export interface TaskInspectorProps {
  taskId: string;
  record: Answer<OpenedTask>;
  /** Reads it anew, and its list. */
  onChanged(): void;
  onClose(): void;
}

/**
 * Approving, reopening and paying all run through the one action below, so its busy state covers
 * the three of them. Comments have their own and can be sent meanwhile. Payment is offered only
 * while the task is approved.
 */
export function TaskInspector({ taskId, record, onChanged, onClose }: TaskInspectorProps): ReactNode {
  // The action's name is both the last part of the route and the source of the notice's wording,
  // so a new one needs a form that `pastOf` gets right.
  const act = useAction(
    'staff: act on a task',
    async (action: string, body: { paymentReference?: string } = {}) => {
      // Approving and reopening send an empty object; only paying fills in a reference.
      const options = { ...staffRequest, body };
      const route = 'POST /sys-admin/contractors/tasks/:task/:action';
      // If this throws, neither the notice nor the reading below it is reached.
      await orReadAnew(ask(route, { task: taskId, action }, options), onChanged);
      showToast(`Task ${pastOf(action)}.`, { kind: 'success' });
      // The buttons depend on the task's status, which changes here only with a new reading.
      onChanged();
    },
    apiErr,
    { inNotice: true },
  );
  return (
    <OpenPane name="Task" record={record} onClose={onClose}>
      {(task) => (
        <>
          <header className="pst-head">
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
          {task.status === 'APPROVED' && (
            <TaskPayment
              task={task}
              isBusy={act.isBusy}
              onPay={(paymentReference) => act.run('pay', { paymentReference })}
            />
          )}
          <TaskComments task={task} onSent={onChanged} />
        </>
      )}
    </OpenPane>
  );
}

/**
 * Has to match the parameters of the action in `TaskInspector`, including the optional body, which
 * lets `Decision` pass just a name.
 */
type Act = Action<[action: string, body?: { paymentReference?: string }]>;

/** "reopened", "paid", "approved" */
export function pastOf(action: string): string {
  // The rule below would make it "payed".
  if (action === 'pay') return 'paid';
  // "approve" ends in "e" and gets only a "d"; "reopen" gets "ed". Doubled consonants aren't
  // handled: "submit" would become "submited".
  return action.endsWith('e') ? `${action}d` : `${action}ed`;
}

/**
 * Shows links and files in separate sections, each left out when it is empty. The link lists use
 * the form's editor, disabled, only for display.
 */
function Delivery({ task }: { task: OpenedTask }): ReactNode {
  const { resultUrls, postUrls, resultUploads } = task;
  // The keys are the headings that staff see and the React keys as well, so they must differ from
  // each other. Their order here is the order on the page.
  const lists = { Work: resultUrls, 'Posted at': postUrls };
  // The three lengths are added up, so a single link or file of whichever kind is enough to show
  // the sections.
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

/**
 * A done task can be approved or reopened, an approved one only reopened. There "Approve" remains
 * visible but its handler does nothing, and it shows as busy only while the status is still DONE.
 */
function Decision({ status, act }: { status: OpenedTask['status']; act: Act }): ReactNode {
  // In every other status staff have nothing to decide, and the buttons are left out altogether.
  if (status !== 'DONE' && status !== 'APPROVED') return null;
  return (
    <div className="pst-buttons">
      {/* It stays: "Reopen", which doesn't ask, would come under a second press. */}
      <Button
        look="primary"
        busy={act.isBusy && status === 'DONE'}
        aria-disabled={status !== 'DONE'}
        onClick={() => status === 'DONE' && void act.run('approve')}
      >
        Approve
      </Button>
      <Button look="outline" busy={act.isBusy} onClick={() => void act.run('reopen')}>
        Reopen
      </Button>
    </div>
  );
}
