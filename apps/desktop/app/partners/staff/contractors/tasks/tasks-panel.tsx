// All tasks that were handed out. Several can be marked as paid at once.
import { type ReactNode, useState } from 'react';
import type { TaskRowForStaff } from '#shared/service/partners/contractor-staff.ts';
import { useUrlState } from '../../../../admin/requests/url-state.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { apiErr } from '../../../../core/service/api-err.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { StaffRow } from '../../../../core/staff/staff-row.tsx';
import { englishDate } from '../../../kit/fmt-date.ts';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { followed, StaffList, textCodec, useStaffList } from '../../list/staff-list.tsx';
import { staffRequest } from '../../list/staff-requests.ts';
import { countedWords } from '../counted-words.ts';
import { moneyWords } from '../money-words.ts';
import { PaymentBar } from './payment-bar.tsx';
import { TaskInspector } from './task-inspector.tsx';

const STATUSES = ['OPEN', 'WORKING', 'DONE', 'APPROVED', 'PAID'];

export function TasksPanel(): ReactNode {
  // These two narrow the list to one contractor or one job. An empty string means that there is no
  // such filter.
  const [contractor, setContractor] = useUrlState('contractor', textCodec);
  const [job, setJob] = useUrlState('job', textCodec);
  const [open, setOpen] = useUrlState('open', textCodec, { push: true });
  const list = useStaffList(
    'tasks',
    (query, signal) => {
      // Spreading an empty string adds no key, so a filter that isn't set is left out of the
      // query. With contractor "c1" and no job, page 2 asks for { page: 2, contractor: "c1" },
      // plus the status if one is chosen.
      const some = { ...query, ...(contractor && { contractor }), ...(job && { job }) };
      return ask('GET /sys-admin/contractors/tasks', {}, { ...staffRequest, query: some, signal });
    },
    `${contractor}\n${job}`,
  );
  // The open task is asked for on its own, not taken from the list's rows, so it can stay open
  // while the list shows another page or filter. With nothing open, the question is null.
  const opened = useAnswer(
    'staff: task',
    open || null,
    (signal) => ask('GET /sys-admin/contractors/tasks/:task', { task: open }, { ...staffRequest, signal }),
    apiErr,
    followed,
  );
  // The same task can stand in the list and in the inspector. Both are read again, or one would
  // still show the old status.
  const reload = (): void => {
    void list.again();
    void opened.again();
  };
  // Held here and not in the payment bar, which is only rendered while something is chosen:
  // unticking the last task doesn't lose what was typed.
  const [reference, setReference] = useState('');
  // `list.question` is made of the status, the page, the contractor and the job, so a change to
  // any of them leaves the choice behind.
  const { chosen, choose, toggle } = useChosen(list.question, list.answer?.items);
  // The first row lends its contractor's name or job title to the filter chip, as the address
  // holds only the raw filter value. On an empty page the chip says "Some", and there is no button
  // to select all.
  const [first] = list.answer?.items ?? [];
  // Page numbers count within the filtered list, so page 3 of one contractor's tasks means nothing
  // among all of them: start again at 1. The status filter is left as it is.
  const showAll = (): void => {
    list.setPage(1);
    setContractor('');
    setJob('');
  };
  // `chosen` is always a part of the shown rows, so equal lengths mean that all are chosen.
  // Without the check for more than 0, an empty page would count as fully chosen, since 0 equals
  // 0.
  const isAllChosen = chosen.length > 0 && chosen.length === list.answer?.items.length;
  return (
    <div className="pst-board" data-open={open || undefined}>
      <StaffList
        {...list}
        what="tasks"
        statuses={STATUSES}
        aside={
          <>
            {(contractor || job) && (
              <Chip small isChosen aria-label="Show all tasks" onClick={showAll}>
                {(contractor ? first?.contractorName : first?.jobTitle) ?? 'Some'} ✕
              </Chip>
            )}
            {first && (
              <Button onClick={() => choose(isAllChosen ? [] : list.answer!.items)}>
                {isAllChosen ? 'Select none' : 'Select all shown'}
              </Button>
            )}
          </>
        }
      >
        {(task) => (
          <StaffRow
            title={`${task.jobTitle} · ${task.seq}`}
            facts={factsOf(task)}
            badge={<StatusPill status={task.status} />}
            start={
              <input
                type="checkbox"
                aria-label={`Select ${task.jobTitle} ${task.seq} of ${task.contractorName}`}
                checked={chosen.includes(task)}
                onChange={() => toggle(task)}
              />
            }
            isOpen={task.id === open}
            onOpen={() => setOpen(task.id)}
          />
        )}
      </StaffList>
      {open && (
        <TaskInspector
          key={open}
          taskId={open}
          record={opened}
          onChanged={reload}
          onClose={() => setOpen('')}
        />
      )}
      {chosen.length > 0 && (
        <PaymentBar
          tasks={chosen}
          reference={reference}
          onReference={setReference}
          onPaid={() => {
            // Emptied at once, before the list is read again: until the new answer comes, the paid
            // rows would otherwise stay ticked and be offered for payment once more.
            choose([]);
            setReference('');
            reload();
          }}
        />
      )}
    </div>
  );
}

/**
 * Parts that don't apply come out as null, false or empty and are filtered away before joining. A
 * task that wasn't started and has 0 comments shows just the contractor and the pay.
 */
function factsOf(task: TaskRowForStaff): string {
  const { contractorName, payAmountCents: cents, currency, startedAt, commentCount } = task;
  return [
    contractorName,
    moneyWords([{ cents, currency }]),
    startedAt && `started ${englishDate(startedAt)}`,
    commentCount > 0 && countedWords(commentCount, 'comment'),
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Of the rows that are shown. With another page or filter nothing is chosen any more. */
function useChosen(question: string, shown: readonly TaskRowForStaff[] = []) {
  // The ids are stored with the question they were chosen under, which lets the next line tell
  // whether they still apply.
  const [state, setState] = useState({ question, ids: [] as readonly string[] });
  // Compared while rendering, with no effect to reset anything: ids ticked on page 1 already count
  // for nothing in the first render of page 2.
  const ids = state.question === question ? state.ids : [];
  // Replaces the whole choice and ties it to the present question. An empty list clears it.
  const choose = (tasks: readonly TaskRowForStaff[]): void =>
    setState({ question, ids: tasks.map(({ id }) => id) });
  // Ids are kept rather than rows because the list is read anew every 15 seconds, and kept rows
  // would go stale. With ids a, b, c and rows a, c, d shown, a and c are chosen, both as last
  // read; b drops out of the payment.
  const chosen = shown.filter(({ id }) => ids.includes(id));
  // Comparing objects works because `chosen` is filtered from the very rows that are shown.
  // Building on `chosen` also drops ids whose rows have gone.
  const toggle = (task: TaskRowForStaff): void =>
    choose(chosen.includes(task) ? chosen.filter((one) => one !== task) : [...chosen, task]);
  return { chosen, choose, toggle };
}
