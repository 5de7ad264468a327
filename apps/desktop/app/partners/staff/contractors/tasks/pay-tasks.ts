// Payments are made elsewhere. Staff write down here that they were, with the reference by which one finds them.
import type { BulkPaymentResult } from '#shared/service/partners/contractor-staff.ts';
import { showConfirmOverlay, showToast } from '../../../../core/kit/notices/notices.ts';
import { countedWords } from '../counted-words.ts';

/** The reference without blanks around it; null when there is none, or the person has thought better of it. */
export async function confirmPayment(typed: string, count?: number): Promise<string | null> {
  const reference = typed.trim();
  if (!reference) {
    showToast('Enter a payment reference first', { kind: 'error' });
    return null;
  }
  const [title, body] =
    count === undefined
      ? [
          'Mark this task paid?',
          `Payments happen offline. This records that it was paid, with reference "${reference}".`,
        ]
      : [
          `Mark ${countedWords(count, 'task')} paid?`,
          `Payments happen offline. This records that they were paid, with reference "${reference}". Each contractor gets one email.`,
        ];
  return (await showConfirmOverlay(body, { title, confirmLabel: 'Mark paid' })) ? reference : null;
}

export function tellPaid({ paid, skipped }: BulkPaymentResult): void {
  if (skipped.length > 0)
    showToast(`Paid ${paid}. Skipped ${skipped.length} not in APPROVED.`, { kind: 'error' });
  else showToast(`Paid ${countedWords(paid, 'task')}.`, { kind: 'success' });
}
