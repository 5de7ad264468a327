// The fields of the sign-in screen: an address with or without a password, or a phone number.
import { type FormEvent, type ReactNode, useId } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { suggestEmailCorrection } from '../codes/email-typos.ts';
import { GateNote } from '../gates/gate-shell.tsx';
import type { AuthTab } from './first-tab.ts';
import { PasswordField } from './password-field.tsx';
import type { SignInProblem, SignInSteps } from './sign-in-steps.ts';
import { looksAutofilled } from './use-auth-attempt.ts';

/**
 * Holds no choice of its own: the marked tab changes once the parent passes a new `tab`.
 */
export function TabChoice({ tab, onChoose }: { tab: AuthTab; onChoose(tab: AuthTab): void }): ReactNode {
  const { t } = useTranslation();
  const options: { id: AuthTab; label: string }[] = [
    { id: 'login', label: t('auth.signIn') },
    { id: 'signup', label: t('signIn.signUp') },
  ];
  return <Segments name={t('signIn.tabs')} options={options} chosen={tab} onChoose={onChoose} />;
}

/**
 * Draws what `steps` holds and reports each input back to it, keeping no state besides the id of
 * the field. Signing up always asks for a password; logging in does so when `usesPassword` is set,
 * and otherwise a code goes out by mail.
 */
export function EmailForm({ steps, tab }: { steps: SignInSteps; tab: AuthTab }): ReactNode {
  const { t } = useTranslation();
  // `problem.field` names the field that a problem belongs to, and null means the form as a whole,
  // shown above the submit button. `noAccount` takes that place before any such text and marks the
  // address as invalid too.
  const { email, password, problem, noAccount, isVerified, busy, usesPassword } = steps;
  const isSignup = tab === 'signup';
  const fieldId = useId();
  // Worked out again at each render, so the suggestion follows the typing and goes away once the
  // address no longer calls for one. Accepting it counts as typed, not as filled in by the
  // browser.
  const meant = suggestEmailCorrection(email);
  const submit = (event: FormEvent): void => {
    // Without this the browser would send the form itself and load the page anew. `noValidate`
    // likewise keeps its own bubbles away, so the problems shown are those in `steps`.
    event.preventDefault();
    steps.submit();
  };
  // Signing up gives `common.continue` whatever `usesPassword` says; a log-in gives `auth.signIn`
  // with a password and `signIn.mailCode` without one.
  const label = isSignup ? 'common.continue' : usesPassword ? 'auth.signIn' : 'signIn.mailCode';
  return (
    <form className="cd-form" onSubmit={submit} noValidate>
      {isVerified && (
        <div className="as-banner">
          <GateNote tone="teal" role="status">
            {t('signIn.verified')}
          </GateNote>
        </div>
      )}
      <QuietField label={t('auth.email')} htmlFor={fieldId}>
        <input
          id={fieldId}
          name="email"
          type="email"
          dir="ltr"
          autoComplete="username"
          className={quietInputClass}
          data-autofocus=""
          value={email}
          readOnly={busy}
          aria-invalid={problem?.field === 'email' || noAccount ? true : undefined}
          aria-describedby={problemId('email')}
          onChange={({ target, nativeEvent }) => {
            // The cast is for the types: a change that comes from a plain event has no `inputType`
            // at run time. `email` is still the value before this change, so the check sees the
            // old and the new text side by side.
            const { inputType } = nativeEvent as InputEvent;
            steps.typeEmail(target.value, looksAutofilled(inputType, email, target.value));
          }}
        />
        <FieldProblem field="email" problem={problem} />
        {meant && (
          <button type="button" className="cd-link" onClick={() => steps.typeEmail(meant, false)}>
            {t('auth.didYouMean', { email: meant })}
          </button>
        )}
      </QuietField>
      {(isSignup || usesPassword) && (
        <PasswordField
          isNew={isSignup}
          label={t('auth.password')}
          value={password}
          onChange={steps.setPassword}
          hint={isSignup ? t('signIn.passwordHint') : undefined}
          problem={problem?.field === 'password' && <FieldProblem field="password" problem={problem} />}
          problemId={problemId('password')}
          readOnly={busy}
        />
      )}
      <p role="alert" className="cd-problem">
        {noAccount ? t('auth.changeEmail.noAccount') : problem?.field === null && problem.text}
      </p>
      <Button type="submit" look="primary" busy={busy} testId="auth-submit">
        {t(label)}
      </Button>
    </form>
  );
}

/** What went wrong on another way in, where the form tells only of its own fields. */
export function FormProblem({ text }: { text?: string }): ReactNode {
  // The paragraph stands there even while empty, because screen readers announce a text reliably
  // when it appears inside an alert that already exists.
  return (
    <p role="alert" className="cd-problem">
      {text}
    </p>
  );
}

/** What else somebody with an account can do. */
export function LoginWays({ steps }: { steps: SignInSteps }): ReactNode {
  const { t } = useTranslation();
  // The button for a forgotten password shows in password mode alone, where there is one to
  // forget. Both buttons rest while a request runs, so the way of signing in can't change under
  // it.
  const { usesPassword, busy } = steps;
  return (
    <div className="cd-others">
      <Button disabled={busy} testId="auth-mode" onClick={() => steps.choosePassword(!usesPassword)}>
        {t(usesPassword ? 'signIn.useCode' : 'signIn.usePassword')}
      </Button>
      {usesPassword && (
        <Button disabled={busy} testId="auth-forgot" onClick={() => steps.showReset('ask')}>
          {t('signIn.forgot')}
        </Button>
      )}
    </div>
  );
}

/**
 * The input and its paragraph have to agree on this id, since `aria-describedby` joins them by it:
 * `email` gives `auth-problem-email` on both sides.
 */
function problemId(field: string): string {
  return `auth-problem-${field}`;
}

/**
 * Stays empty unless the problem belongs to this very field, so a problem with the password leaves
 * the paragraph under the address blank.
 */
function FieldProblem({ field, problem }: { field: string; problem: SignInProblem | null }): ReactNode {
  return (
    <p id={problemId(field)} role="alert" className="cd-problem">
      {problem?.field === field && problem.text}
    </p>
  );
}
