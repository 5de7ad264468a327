// Asks a new account for the code that was sent to its address, over whatever the person was doing.
import { type ReactNode, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import type { AuthAttempt } from '../../core/sign-in/auth-attempt.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ChangeEmailInline, type EmailChanged } from '../codes/change-email-inline.tsx';
import { CodeForm } from '../codes/code-form.tsx';
import { OpenInboxButton } from '../codes/open-inbox-button.tsx';
import { ResendButton } from '../codes/resend-button.tsx';
import { AuthStep } from '../frame/auth-page.tsx';
import { EmailSentence } from '../frame/with-email.tsx';
import { CHANGE_PROBLEMS, changePendingEmail } from './confirm-requests.ts';
import { useConfirmation } from './use-confirmation.ts';

export interface VerifyCodeOverlayProps {
  /** Names the confirmation to the service. */
  verifyToken: string;
  /**
   * Read once, as the first value of the state below; a later change of this prop doesn't reach
   * the open dialog.
   */
  email: string;
  /** The sign-in that led here. */
  flowAttempt?: AuthAttempt;
  /** The new account's token. */
  bearer?: string | null;
  /**
   * Runs after the service has accepted the code. Closing the dialog is left to the caller.
   */
  onVerified(): void;
  /**
   * Called with the newer token after a resend or a change of address, if the answer carried one,
   * so that the caller can keep it for a dialog opened later.
   */
  onToken?(verifyToken: string): void;
  /** The account has another address now. */
  onEmail?(email: string): void;
  /** The person closed it; the account stays unconfirmed. */
  onLater(): void;
}

const log = createLogger('VerifyCodeOverlay');

/**
 * Joins two requests around one code: useConfirmation checks and resends it, while change() moves
 * the account to another address. Both can replace the token, and the hook holds the one in force.
 */
export function VerifyCodeOverlay(props: VerifyCodeOverlayProps): ReactNode {
  const { verifyToken, flowAttempt, bearer = null, onVerified, onToken, onEmail, onLater } = props;
  const { t, locale } = useTranslation();
  const [email, setEmail] = useState(props.email);
  const [note, setNote] = useState('');
  // Without quiet, a resend that gets no answer shows its problem under the code field.
  const step = useConfirmation({
    verifyToken,
    bearer,
    onToken,
    log,
    attempt: flowAttempt,
    onConfirmed: onVerified,
  });

  // Gives the inline form its result instead of throwing on a refusal. The service's own message
  // comes first, then the translated text for the reason. A refusal leaves the address, the token
  // and the typed code as they were.
  const change = async (typed: string): Promise<EmailChanged> => {
    const changed = await changePendingEmail(apiBase(), typed, locale, bearer);
    if (!changed.ok) return { ok: false, message: changed.message || t(CHANGE_PROBLEMS[changed.reason]) };
    flowAttempt?.step('email_changed', { method: 'email' });
    setEmail(changed.email);
    onEmail?.(changed.email);
    // A code typed for the old address can't match the new token, so replaceToken also empties the
    // field and its problem. An answer without a token keeps the old one in use.
    if (changed.verifyToken) {
      step.replaceToken(changed.verifyToken);
      onToken?.(changed.verifyToken);
    }
    return { ok: true, email: changed.email };
  };
  const resend = async (): Promise<void> => {
    // The earlier note goes first; otherwise "code sent" would still stand beside the problem of a
    // resend that fails.
    setNote('');
    if (await step.resend()) setNote(t('signupConvert.codeSent'));
  };

  // The address is the key of ChangeEmailInline, so a successful change mounts it anew and drops
  // what was typed in it. Checking a code disables both the change and the resend, which could
  // replace the token meanwhile.
  return (
    <QuietDialog
      title={t('signupConvert.codeTitle')}
      subtitle={<EmailSentence sentence={t('signupConvert.codeBody')} email={email} />}
      testId="verify-code"
      width={420}
      onClose={onLater}
    >
      <AuthStep depth={2}>
        <CodeForm
          code={step.code}
          onCode={step.setCode}
          onSubmit={() => void step.confirm()}
          busy={step.busy}
          problem={step.problem}
        />
        <OpenInboxButton email={email} />
        <ChangeEmailInline key={email} email={email} onChange={change} disabled={step.busy} />
        <div className="cd-others">
          <ResendButton wait={step.wait} disabled={step.busy} onResend={() => void resend()} />
          <Button onClick={onLater}>{t('signupConvert.codeLater')}</Button>
        </div>
        <p className="au-small" role="status">
          {note}
        </p>
      </AuthStep>
    </QuietDialog>
  );
}
