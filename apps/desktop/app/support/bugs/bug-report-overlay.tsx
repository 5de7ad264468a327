// Reports that a page's own scripts fail. Support may be let into the page's folder, which the person sees named and counted.
import { type ReactNode, useId, useRef, useState } from 'react';
import { filesInListing } from '#shared/files/folder-sync.ts';
import { useBranding } from '../../core/account/branding.ts';
import { QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { ask } from '../../core/service/ask.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { session } from '../../core/session/session.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { Tick } from '../tick.tsx';
import { changeDraft, draftKey, forgetSent, useTicketDraft } from '../tickets/ticket-drafts.ts';
import { ReportDialog } from './report-dialog.tsx';
import type { PageInTrouble } from './report-doors.ts';
import { deriveReporterIdentity } from './reporter.ts';

/**
 * Caps the list shown, the number in its summary and the list sent alike, so the person sees just
 * what goes out: of 45 messages, the first 30.
 */
const MOST_ERRORS = 30;

export interface BugReportOverlayProps extends PageInTrouble {
  /**
   * Called once the report is taken and its toast is shown. A refused report doesn't call it, so
   * the dialog stays for another try.
   */
  onSent(): void;
  onClose(): void;
}

/**
 * Holds the two permissions and the state of sending, while the words live in the ticket drafts
 * under a key. That is why the words outlast this component and the ticks don't.
 */
export function BugReportOverlay(props: BugReportOverlayProps): ReactNode {
  const { workspaceId, folderPath, folderName, pageAddress, consoleErrors, onSent, onClose } = props;
  useKeyboardReturn();
  const { t } = useTranslation();
  const account = useBranding().support?.account;
  const { user } = session.get();
  // Person and folder together make the key, so what is written about one folder's page doesn't
  // turn up in a report on another's.
  const name = draftKey(user?.id ?? '', `page ${folderPath}`);
  const draft = useTicketDraft(name);
  const [mayOpen, setMayOpen] = useState(false);
  const [wantsShare, setWantsShare] = useState(false);
  const [isSending, setSending] = useState(false);
  /** Also by a report that then wasn't taken. */
  const hasShared = useRef(false);
  const textId = useId();
  // Sharing needs both the page's leave and a support account to share with. Without either, the
  // folder's listing isn't asked for by its path and `send` skips the share, whatever `wantsShare`
  // says.
  const mayShare = props.mayShare && account !== undefined;
  const { answer: count } = useAnswer(
    'files of a folder',
    mayShare ? folderPath : null,
    async () => filesInListing(await ask('GET /dirs/*', { rest: folderPath }))?.length ?? null,
    '',
  );

  // Answers false instead of rejecting, because a refused share mustn't stop the report. It is
  // asked silently, as `send` tells the person the outcome of share and report in one toast.
  const share = async (): Promise<boolean> => {
    if (!account) return false;
    const body = {
      folderId: folderPath,
      emailOrUserId: account,
      role: 'EDITOR' as const,
      itemType: 'folder',
      itemName: folderName || 'this project',
    };
    try {
      await ask(
        'POST /workspaces/:workspace/share',
        { workspace: workspaceId },
        { body, noRetry: true, silent: true },
      );
      return true;
    } catch {
      return false;
    }
  };

  // Shares first and reports second, since the report's body says whether support already has the
  // folder.
  const send = async (): Promise<void> => {
    if (isSending) return;
    setSending(true);
    const description = draft.text.trim();
    // Once a share went through, `||=` skips the right side. If the report then fails, the next
    // press sends it without sharing again, and still says `sharedWithSupport: true`. A refused
    // share leaves this false, so the next press tries it anew.
    hasShared.current ||= wantsShare && mayShare && (await share());
    const isShared = hasShared.current;
    try {
      // Blank words trim to an empty text, whose spread adds nothing, so the body then has no
      // `description` at all.
      const body = {
        url: pageAddress,
        consoleErrors: consoleErrors.slice(0, MOST_ERRORS),
        ...(description && { description }),
        allowPageAccess: mayOpen,
        sharedWithSupport: isShared,
      };
      await ask('POST /support/bugs/page-error', {}, { body, noRetry: true });
      // Reached only when the report was taken; a failure leaves the draft untouched. The draft
      // handed over is the one this press sent, not what may have been typed since.
      forgetSent(name, draft);
      const isShortOfShare = wantsShare && !isShared;
      showToast(t(isShortOfShare ? 'pageError.reportSentNoShare' : 'pageError.reportSent'), {
        kind: 'success',
      });
      onSent();
    } catch {
      // The share isn't taken back when the report fails, so the person must hear that support can
      // already edit the folder.
      const problem = isShared ? 'pageError.reportSendFailedShared' : 'pageError.reportSendFailed';
      showToast(t(problem, { folder: folderName }), { kind: 'error' });
    }
    setSending(false);
  };

  // The share tick waits for a counted folder: while `count` isn't a number it is left out, so
  // nobody shares a folder whose size they weren't told. Zero files count as a number and do show
  // it.
  return (
    <ReportDialog
      title={t('pageError.reportTitle')}
      subtitle={t('pageError.reportLede', { email: deriveReporterIdentity(user).email })}
      testId="page-error-report"
      send={t('pageError.reportSend')}
      isBusy={isSending}
      onSend={() => void send()}
      onClose={onClose}
    >
      <div className="bg-form">
        <QuietField label={t('pageError.reportWords')} htmlFor={textId}>
          <textarea
            id={textId}
            className={quietInputClass}
            rows={4}
            maxLength={5000}
            value={draft.text}
            onChange={(event) => changeDraft(name, () => ({ text: event.target.value }))}
          />
        </QuietField>
        <details className="bg-errors">
          <summary>{t('pageError.reportErrors', { n: Math.min(consoleErrors.length, MOST_ERRORS) })}</summary>
          <ul>
            {consoleErrors.slice(0, MOST_ERRORS).map((error, index) => (
              <li key={index} dir="ltr">
                {error}
              </li>
            ))}
          </ul>
        </details>
        <Tick isOn={mayOpen} onChange={setMayOpen} words={t('pageError.reportMayOpen')} />
        {typeof count === 'number' && (
          <Tick
            isOn={wantsShare}
            onChange={setWantsShare}
            words={t(`pageError.reportShare_${count === 1 ? 'one' : 'other'}`, { folder: folderName, count })}
          />
        )}
      </div>
    </ReportDialog>
  );
}

export default BugReportOverlay;

/** As it opens over the page. */
export function PageErrorScreen({ about, onClose }: OverlayProps<PageInTrouble>): ReactNode {
  // Sent or dismissed, the screen closes in the same way.
  return <BugReportOverlay {...about} onSent={onClose} onClose={onClose} />;
}
