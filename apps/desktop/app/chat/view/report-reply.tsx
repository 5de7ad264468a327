// Tells the service's people what is wrong with an answer.
import { type ReactNode, useId, useState } from 'react';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { chatApi } from '../client/chat-api.ts';

export interface ReportReplyProps {
  threadId: string;
  messageId: string;
  onClose(): void;
}

/**
 * The first one is chosen from the start, so a report always has a reason. Each is sent as it
 * stands and also ends an `aiReport.reason.` key, so a new one needs words too.
 */
const REASONS = ['wrong', 'harmful', 'unfair', 'other'] as const;

export function ReportReply({ threadId, messageId, onClose }: ReportReplyProps): ReactNode {
  const { t } = useTranslation();
  // Radio buttons with the same name exclude one another. An id of its own keeps this group apart
  // from others on the page.
  const group = useId();
  const [reason, setReason] = useState<string>(REASONS[0]);
  const [isBusy, setBusy] = useState(false);
  const send = async () => {
    // Locks the send button, so that a second click doesn't report the same answer twice. Cancel
    // stays usable, but closing doesn't call back a report that is under way.
    setBusy(true);
    try {
      await chatApi.report({ threadId, messageId, reason });
      showToast(t('aiReport.sent'), { kind: 'success' });
      onClose();
    } catch {
      showToast(t('aiReport.failed'), { kind: 'error', code: 'report_failed' });
      // After a failure the dialog stays open with the chosen reason, and the button is free for
      // another try.
      setBusy(false);
    }
  };
  return (
    <QuietDialog
      title={t('aiReport.action')}
      subtitle={t('aiReport.hint')}
      testId="chat-report"
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary disabled={isBusy} onClick={() => void send()}>
            {t('aiReport.send')}
          </QuietPrimary>
        </>
      }
    >
      <fieldset className="cht-reasons">
        <legend className="ds-hidden-text">{t('aiReport.reasons')}</legend>
        {REASONS.map((one) => (
          <label key={one}>
            <input type="radio" name={group} checked={one === reason} onChange={() => setReason(one)} />
            {t(`aiReport.reason.${one}`)}
          </label>
        ))}
      </fieldset>
    </QuietDialog>
  );
}
