// Chooses a new password: a code is sent to the address, and comes back with the password. The link in the mail leads
// here, too, and brings a token.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { digitsOf } from '../codes/code-complete.ts';
import { OpenInboxButton } from '../codes/open-inbox-button.tsx';
import { ResendButton } from '../codes/resend-button.tsx';
import { useCountdown } from '../codes/use-countdown.ts';
import { validateSignupEmail } from '../frame/email-shape.ts';
import { PasswordField } from './password-field.tsx';
import { askForResetCode, resetPassword } from './sign-in-requests.ts';
import { RESEND_COOLDOWN_S } from './verify-step.tsx';

export const PASSWORD_MIN = 8;

/** "ask": for the address; "code": the code is on its way. */
export type ResetPhase = 'ask' | 'code' | 'done';

export interface PasswordResetProps {
  phase: ResetPhase;
  email: string;
  onEmail(email: string): void;
  onPhase(phase: ResetPhase): void;
  /** Back to the form. */
  onEnd(): void;
}

export function PasswordReset(props: PasswordResetProps): ReactNode {
  const { t } = useTranslation();
  if (props.phase === 'ask') return <AskForCode {...props} />;
  if (props.phase === 'code') return <NewPasswordForm {...props} />;
  return (
    <Button look="primary" className="as-wide" testId="reset-done" data-autofocus="" onClick={props.onEnd}>
      {t('auth.signIn')}
    </Button>
  );
}

function AskForCode({ email, onEmail, onPhase, onEnd }: PasswordResetProps): ReactNode {
  const { t, locale } = useTranslation();
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [fieldId, problemId] = [useId(), useId()];
  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isBusy) return;
    const wrong = validateSignupEmail(email);
    if (wrong) return setProblem(t(wrong.key));
    setProblem('');
    setBusy(true);
    const isSent = await askForResetCode(email.trim(), locale);
    setBusy(false);
    if (!isSent) return setProblem(t('auth.verifyResendFailed'));
    forgetLink();
    onPhase('code');
  };
  return (
    <form className="cd-form" onSubmit={(event) => void submit(event)} noValidate>
      <QuietField label={t('auth.email')} htmlFor={fieldId}>
        <input
          id={fieldId}
          type="email"
          dir="ltr"
          autoComplete="username"
          className={quietInputClass}
          data-autofocus=""
          value={email}
          aria-invalid={problem ? true : undefined}
          aria-describedby={problemId}
          onChange={(event) => onEmail(event.target.value)}
        />
      </QuietField>
      <p id={problemId} role="alert" className="cd-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={isBusy} testId="reset-ask">
        {t('signIn.mailCode')}
      </Button>
      <Button disabled={isBusy} onClick={onEnd}>
        {t('signupConvert.back')}
      </Button>
    </form>
  );
}

function NewPasswordForm({ email, onEmail, onPhase, onEnd }: PasswordResetProps): ReactNode {
  const { t, locale } = useTranslation();
  // The link of an older mail doesn't name the address.
  const [asksForEmail] = useState(!email);
  const [code, setCode] = useState('');
  const [password, setPassword] = useState('');
  const [again, setAgain] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [wait, startWait] = useCountdown();
  const [emailId, codeId, problemId] = [useId(), useId(), useId()];

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isBusy) return;
    setProblem('');
    const typed = digitsOf(code);
    if (!typed) return setProblem(t('auth.forgotCodeRequired'));
    if (password.length < PASSWORD_MIN) return setProblem(t('auth.passwordMinLength'));
    if (password !== again) return setProblem(t('auth.passwordMismatch'));
    setBusy(true);
    const token = isLink() ? addressQuery().get('token') : null;
    const refused = await resetPassword({ token, email: email.trim(), code: typed, newPassword: password });
    setBusy(false);
    if (refused) return setProblem(refused);
    forgetLink();
    onPhase('done');
  };
  const resend = async (): Promise<void> => {
    setProblem('');
    if (!(await askForResetCode(email.trim(), locale))) return setProblem(t('auth.verifyResendFailed'));
    forgetLink();
    setCode('');
    startWait(RESEND_COOLDOWN_S);
  };
  return (
    <>
      <form className="cd-form" onSubmit={(event) => void submit(event)} noValidate>
        {/* Password managers keep the new password under it. */}
        <input type="hidden" name="username" autoComplete="username" value={email} readOnly />
        {asksForEmail && (
          <QuietField label={t('auth.email')} htmlFor={emailId}>
            <input
              id={emailId}
              type="email"
              dir="ltr"
              autoComplete="username"
              className={quietInputClass}
              value={email}
              onChange={(event) => onEmail(event.target.value)}
            />
          </QuietField>
        )}
        <QuietField label={t('signupConvert.codeField')} htmlFor={codeId}>
          <input
            id={codeId}
            dir="ltr"
            inputMode="numeric"
            autoComplete="one-time-code"
            className={`${quietInputClass} cd-code`}
            data-autofocus=""
            value={code}
            aria-describedby={problemId}
            onChange={(event) => setCode(event.target.value)}
          />
        </QuietField>
        <PasswordField isNew label={t('signIn.newPassword')} value={password} onChange={setPassword} />
        <PasswordField isNew label={t('signIn.newPasswordAgain')} value={again} onChange={setAgain} />
        <p id={problemId} role="alert" className="cd-problem">
          {problem}
        </p>
        <Button type="submit" look="primary" busy={isBusy} testId="reset-submit">
          {t('signIn.savePassword')}
        </Button>
      </form>
      <OpenInboxButton email={email} />
      <div className="cd-others">
        <ResendButton wait={wait} disabled={isBusy || !email} onResend={() => void resend()} />
        <Button disabled={isBusy} onClick={onEnd}>
          {t('signupConvert.back')}
        </Button>
      </div>
    </>
  );
}

/** The token of the link stands for the code that came with it: any other code would be refused. */
function forgetLink(): void {
  editQuery((params) => {
    const isThere = isLink() && params.has('token');
    if (isThere) params.delete('token');
    return isThere;
  });
}

/** Elsewhere, a token in the address is for something else, such as an invitation. */
function isLink(): boolean {
  return location.pathname === '/reset-password';
}
