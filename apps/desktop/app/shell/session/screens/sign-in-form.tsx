// The fields by which somebody signs in with an email address and a password.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { ApiError, apiFetch } from '../../../core/service/api-client.ts';
import type { CurrentUser } from '../../../core/session/session.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { onAuth } from '../sign-in.ts';

/** `onSignedIn` runs when the app goes on in this window; it doesn't when the window loads afresh. */
export function SignInForm({ onSignedIn }: { onSignedIn(): unknown }): ReactNode {
  const { t, applyUserLocale } = useTranslation();
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [emailId, passwordId, problemId] = [useId(), useId(), useId()];

  const submit = async (event: FormEvent<HTMLFormElement>): Promise<void> => {
    event.preventDefault();
    if (isBusy) return;
    // The inputs hold their own values and are read at the submit, so what a password manager
    // filled in counts even if React heard of no change. `currentTarget` has to be read before the
    // first await, since the browser clears it once the event has been handled.
    const fields = new FormData(event.currentTarget);
    const email = String(fields.get('email')).trim();
    // Not trimmed, unlike the address: a space can be part of a password.
    const password = String(fields.get('password'));
    // `noValidate` on the form turns the browser's own checks off, so empty fields are caught
    // here.
    if (!email || !password) return setProblem(t('auth.loginCredentialsRequired'));
    setProblem('');
    setBusy(true);
    try {
      const { token, user } = await logIn(email, password);
      // When `onAuth` gives false, the window is about to load afresh: nothing more runs and the
      // button stays busy until then. The await keeps a failure of `onSignedIn` inside this try,
      // so that it is shown under the fields.
      if (onAuth(token, user, { applyUserLocale })) await onSignedIn();
    } catch (error) {
      setProblem(serviceWords(error) ?? t('auth.somethingWentWrong'));
      setBusy(false);
    }
  };
  // Both fields get the same marks, whichever of them is at fault. Without a problem the
  // attributes are left out altogether.
  const marks = problem ? { 'aria-invalid': true, 'aria-describedby': problemId } : {};
  return (
    <form className="si-form" onSubmit={(event) => void submit(event)} noValidate>
      <QuietField label={t('auth.email')} htmlFor={emailId}>
        <input
          id={emailId}
          name="email"
          type="email"
          autoComplete="username"
          className={quietInputClass}
          data-autofocus=""
          {...marks}
        />
      </QuietField>
      <QuietField label={t('auth.password')} htmlFor={passwordId}>
        <input
          id={passwordId}
          name="password"
          type="password"
          autoComplete="current-password"
          className={quietInputClass}
          {...marks}
        />
      </QuietField>
      <p id={problemId} role="alert" className="si-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={isBusy} testId="sign-in">
        {t('auth.signIn')}
      </Button>
    </form>
  );
}

/** The service's own words for a refusal; nothing for an answer that never came. */
export function serviceWords(error: unknown): string | null {
  // Takes whatever was thrown. An error of another kind, a missing body or a message that isn't
  // text all give null, so callers add their own words with `??`. An empty message is still text
  // and is returned as it is.
  const data = error instanceof ApiError ? (error.data as { message?: unknown } | null) : null;
  return typeof data?.message === 'string' ? data.message : null;
}

/**
 * Failures aren't handled here; they reach the catch in `submit`, which puts them into words and
 * frees the button.
 */
function logIn(email: string, password: string): Promise<{ token: string; user: CurrentUser }> {
  const options = { noRetry: true, silent: true, credentials: 'include' } as const;
  return apiFetch('POST', '/auth/login', { email, password }, options);
}
