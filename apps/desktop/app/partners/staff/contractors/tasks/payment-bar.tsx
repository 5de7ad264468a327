// Marks the chosen tasks as paid.
import { type ReactNode, useEffect } from 'react';
import type { TaskRowForStaff } from '#shared/service/partners/contractor-staff.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { TOAST_AVOID_ATTR, toastObstacles } from '../../../../core/kit/place/toast-lift.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { messageOr, staffRequest } from '../../list/staff-requests.ts';
import { countedWords } from '../counted-words.ts';
import { moneyWords } from '../money-words.ts';
import { confirmPayment, tellPaid } from './pay-tasks.ts';

/**
 * The chosen tasks and the reference belong to the parent; this only reports typing through
 * `onReference` and a finished payment through `onPaid`.
 */
export function PaymentBar(props: {
  tasks: readonly TaskRowForStaff[];
  reference: string;
  onReference(typed: string): void;
  onPaid(): void;
}): ReactNode {
  const { tasks, reference, onReference, onPaid } = props;
  const pay = useAction(
    'pay tasks',
    async (taskIds: string[], paymentReference: string) => {
      const body = { taskIds, paymentReference };
      // Skipped tasks are part of a normal answer, not a failure: `tellPaid` names them, and the
      // action still completes.
      tellPaid(await ask('POST /sys-admin/contractors/tasks/bulk-paid', {}, { ...staffRequest, body }));
    },
    messageOr('Failed'),
    { inNotice: true },
  );
  const markPaid = async (): Promise<void> => {
    // Taken before the question is asked, so the number that staff confirm is the number of ids
    // that are sent, even if the choice changes meanwhile.
    const taskIds = tasks.map(({ id }) => id);
    const confirmed = await confirmPayment(reference, taskIds.length);
    // Null means that the reference was blank or the question was declined; then no request goes
    // out and `onPaid` isn't called.
    if (confirmed !== null && (await pay.run(taskIds, confirmed))) onPaid();
  };
  // What stands at the foot of the window lifts the notices.
  useEffect(() => toastObstacles.update((count) => count + 1), []);
  return (
    <form
      className="ctr-pay"
      {...{ [TOAST_AVOID_ATTR]: '' }}
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself and loading the page anew. Enter in
        // the field arrives here as well as the button, hence the test for a running payment.
        event.preventDefault();
        if (!pay.isBusy) void markPaid();
      }}
    >
      <span>{worthOf(tasks)}</span>
      <input
        className="ds-field"
        aria-label="Payment reference"
        placeholder="Payment reference"
        value={reference}
        onChange={({ target }) => onReference(target.value)}
      />
      <Button look="primary" type="submit" busy={pay.isBusy}>
        Mark paid
      </Button>
    </form>
  );
}

/** The sum is what has to be paid: only approved tasks are. */
function worthOf(tasks: readonly TaskRowForStaff[]): string {
  // Of three chosen tasks, two approved at 3000 cents each count as 6000 cents, and the text then
  // says how many were approved. If all are, that part is left out.
  const approved = tasks.filter(({ status }) => status === 'APPROVED');
  const worth = moneyWords(approved.map(({ payAmountCents: cents, currency }) => ({ cents, currency })));
  const all = countedWords(tasks.length, 'task');
  return approved.length === tasks.length
    ? `${all}, ${worth}`
    : `${all}, ${approved.length} approved: ${worth}`;
}
