// Somebody writes a report, and sends it or not.
import type { ReactNode } from 'react';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './bugs.css';

export interface ReportDialogProps {
  title: string;
  subtitle: string;
  testId: string;
  /** Of the button that sends it. */
  send: string;
  /**
   * Disables sending but not cancelling, so a person can still leave while a report is on its way.
   */
  isBusy: boolean;
  onSend(): void;
  onClose(): void;
  children: ReactNode;
}

/**
 * Draws no state of its own: the caller holds the words and decides when to close. What isn't
 * named here goes to the dialog as it is, and Cancel shares its `onClose`.
 */
export function ReportDialog({ send, isBusy, onSend, children, ...dialog }: ReportDialogProps): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog
      {...dialog}
      footer={
        <>
          <QuietGhost onClick={dialog.onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary disabled={isBusy} aria-busy={isBusy} onClick={onSend}>
            {send}
          </QuietPrimary>
        </>
      }
    >
      {children}
    </QuietDialog>
  );
}
