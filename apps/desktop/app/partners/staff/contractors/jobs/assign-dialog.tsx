// Chooses who gets a job, or which jobs somebody gets, page by page, with a word to them.
import { type ReactNode, useId, useState } from 'react';
import { LIST_PAGE, type ListPage, type ListQuery } from '#shared/service/partners/staff-lists.ts';
import { useAskBeforeLeaving } from '../../../../core/form/ask-before-leaving.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../../../core/kit/dialogs/quiet-dialog.tsx';
import { Unread } from '../../../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../../../core/kit/skeletons/skeleton.tsx';
import { Pager } from '../../../../core/kit/table/pager.tsx';
import { apiErr } from '../../../../core/service/api-err.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';

/** What was written to somebody, or about a job, and not sent: a dialog that is closed by mistake has it still. */
const leftGoals = new Map<string, string>();

/**
 * The dialog knows a row only by its id. Its name, its note and whether it can be ticked come from
 * the caller, and so do the question and the request behind onAssign.
 */
export interface AssignDialogProps<Row> {
  /** The id of whoever or whatever it is for. */
  about: string;
  title: string;
  /** What is chosen: "jobs". */
  what: string;
  askFor(query: ListQuery, signal: AbortSignal): Promise<ListPage<Row>>;
  nameOf(row: Row): string;
  /** More about it, or why it can't be chosen. */
  noteOf(row: Row): { note: string; isOff?: boolean };
  isBusy: boolean;
  /** Answers whether it is done. */
  onAssign(chosen: readonly Row[], goal: string): Promise<boolean>;
  onClose(): void;
}

export function AssignDialog<Row extends { id: string }>(props: AssignDialogProps<Row>): ReactNode {
  const { about, title, what, askFor, nameOf, noteOf, isBusy, onAssign, onClose } = props;
  const { t } = useTranslation();
  const goalId = useId();
  // Counted from 1, as the request takes it, while the pager below counts from 0.
  const [page, setPage] = useState(1);
  const [ids, setIds] = useState<readonly string[]>([]);
  // Read from the map only when the dialog is mounted; from then on the state leads and the map
  // follows it. The key is the id in about, so each job or contractor has its own text.
  const [goal, setGoal] = useState(leftGoals.get(about) ?? '');
  useAskBeforeLeaving(goal !== '');
  const list = useAnswer(`staff: ${what} to assign`, `${page}`, (signal) => askFor({ page }, signal), apiErr);
  const rows = list.answer?.items ?? [];
  // Rounded up, so one row more than LIST_PAGE makes 2 pages. Without an answer this is 0, and no
  // pager is shown.
  const pages = Math.ceil((list.answer?.total ?? 0) / LIST_PAGE);
  const assign = async (): Promise<void> => {
    // Taken from the rows on show, so the chosen come in the order of the list and not in that of
    // the ticking.
    const chosen = rows.filter(({ id }) => ids.includes(id));
    // The kept text goes only once onAssign answers true. After a no to the question, or an empty
    // pick, it is still there to try again.
    if (await onAssign(chosen, goal)) leftGoals.delete(about);
  };
  return (
    <QuietDialog
      title={title}
      width={520}
      onClose={onClose}
      footer={
        <>
          <Button
            onClick={() => {
              // Cancel gives the text up, unlike the dialog's own onClose, which leaves it in the
              // map for the next opening.
              leftGoals.delete(about);
              onClose();
            }}
          >
            Cancel
          </Button>
          <Button look="primary" busy={isBusy} onClick={() => void assign()}>
            Assign
          </Button>
        </>
      }
    >
      <Unread failure={list.failure} again={list.again} />
      {!list.answer && !list.failure && <Skeleton h={160} />}
      {list.answer?.total === 0 && <p className="ctr-none">There are no {what} yet.</p>}
      <ul className="ctr-picks" aria-label={what} tabIndex={-1} data-autofocus="">
        {rows.map((row) => {
          // A row that is off can't be ticked, and its note says why. False becomes undefined for
          // data-off, so the attribute is left out and not written as "false".
          const { note, isOff } = noteOf(row);
          return (
            <li key={row.id}>
              <label data-off={isOff || undefined}>
                <input
                  type="checkbox"
                  disabled={isOff}
                  checked={ids.includes(row.id)}
                  onChange={({ target }) =>
                    setIds(target.checked ? [...ids, row.id] : ids.filter((id) => id !== row.id))
                  }
                />
                <span dir="auto">{nameOf(row)}</span>
                <small>{note}</small>
              </label>
            </li>
          );
        })}
      </ul>
      {pages > 1 && (
        <Pager
          page={page - 1}
          pages={pages}
          t={t}
          onPage={(next) => {
            // Nothing is assigned that isn't shown.
            setIds([]);
            // Back from the pager's count to the request's: its 0 is page 1.
            setPage(next + 1);
          }}
        />
      )}
      <div className="qd-field ctr-goal">
        <label htmlFor={goalId}>What this is about, for them to read</label>
        <textarea
          id={goalId}
          className="ds-field"
          rows={3}
          dir="auto"
          value={goal}
          onChange={({ target }) => {
            // Kept at every keystroke, so closing the dialog needs no saving step. The state
            // beside it is what draws the text again.
            leftGoals.set(about, target.value);
            setGoal(target.value);
          }}
        />
      </div>
    </QuietDialog>
  );
}
