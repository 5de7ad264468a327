// How the contractor of an approved task is paid, and the record that they were.
import type { ReactNode } from 'react';
import type { OpenedTask } from '#shared/service/partners/contractor-staff.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Facts } from '../facts.tsx';
import { SeenFile } from '../seen-file.tsx';
import { confirmPayment } from './pay-tasks.ts';
import { changeTaskDraft, useTaskDraft } from './task-drafts.ts';

export interface TaskPaymentProps {
  task: OpenedTask;
  isBusy: boolean;
  /**
   * Has to reject when the payment fails: the typed reference is cleared as soon as this resolves.
   */
  onPay(paymentReference: string): Promise<unknown>;
}

export function TaskPayment({ task, isBusy, onPay }: TaskPaymentProps): ReactNode {
  const { reference } = useTaskDraft(task.id);
  const { accountName, accountEmail, accountPhone, note } = task.payoutInfo;
  // The text lives in the draft kept under this task's id, so the field holds no state of its own
  // and another task's reference can't show up here.
  const setReference = (typed: string): void => changeTaskDraft(task.id, () => ({ reference: typed }));
  const markPaid = async (): Promise<void> => {
    // Null means that nobody is to be paid now: nothing is sent, and what was typed stays in the
    // field.
    const paymentReference = await confirmPayment(reference);
    if (paymentReference === null) return;
    await onPay(paymentReference);
    // Comes after the await on purpose. When `onPay` rejects, this line isn't reached and the
    // reference is still there for another try.
    setReference('');
  };
  return (
    <section>
      <h3>Payment</h3>
      <Facts facts={{ Account: accountName, Email: accountEmail, Phone: accountPhone, Note: note }} />
      {task.payoutQr && <SeenFile file={task.payoutQr} size={160} />}
      <form
        className="pst-buttons"
        onSubmit={(event) => {
          event.preventDefault();
          // Enter in the field submits the form too, so `isBusy` is checked here and not only
          // shown on the button.
          if (!isBusy) void markPaid();
        }}
      >
        <input
          className="ds-field"
          aria-label="Payment reference"
          placeholder="Payment reference"
          value={reference}
          onChange={({ target }) => setReference(target.value)}
        />
        <Button look="primary" type="submit" busy={isBusy}>
          Mark paid
        </Button>
      </form>
    </section>
  );
}
