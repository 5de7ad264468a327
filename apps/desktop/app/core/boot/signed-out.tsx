// What the shell shows to a person who is not signed in: the way in, in their own language.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { useBranding } from '../account/branding.ts';
import { Button } from '../kit/controls/button.tsx';
import { LanguageList } from '../kit/controls/language-list.tsx';
import { QuietField, quietInputClass } from '../kit/dialogs/quiet-dialog.tsx';
import { BrandStar } from '../kit/marks/ai-mark.tsx';
import { ApiError, apiFetch } from '../service/api-client.ts';
import { LOGOUT_MARKER, setAuthToken } from '../session/auth-token.ts';
import { useTranslation } from '../words/provider.tsx';
import { NoticeScreen } from './notice-screen.tsx';

export function SignedOut({ onSignedIn }: { onSignedIn(): unknown }): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  return (
    <NoticeScreen
      testId="signed-out"
      icon={<BrandStar size={28} />}
      title={t('auth.title', { brand: name })}
      actions={<LanguageList />}
    >
      <SignInForm onSignedIn={onSignedIn} />
    </NoticeScreen>
  );
}

/** Signs in with an e-mail address and a password. `onSignedIn` runs once the sign-in is kept. */
export function SignInForm({ onSignedIn }: { onSignedIn(): unknown }): ReactNode {
  const { t } = useTranslation();
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [emailId, passwordId, problemId] = [useId(), useId(), useId()];

  const submit = async (event: FormEvent<HTMLFormElement>): Promise<void> => {
    event.preventDefault();
    if (isBusy) return;
    const fields = new FormData(event.currentTarget);
    const email = String(fields.get('email')).trim();
    const password = String(fields.get('password'));
    if (!email || !password) return setProblem(t('auth.loginCredentialsRequired'));
    setProblem('');
    setBusy(true);
    try {
      await signIn(email, password);
      await onSignedIn();
    } catch (error) {
      setProblem(problemOf(error) ?? t('auth.somethingWentWrong'));
    }
    setBusy(false);
  };
  const problemMarks = problem ? { 'aria-invalid': true, 'aria-describedby': problemId } : {};
  return (
    <form className="ns-form" onSubmit={(event) => void submit(event)} noValidate>
      <QuietField label={t('auth.email')} htmlFor={emailId}>
        <input
          id={emailId}
          name="email"
          type="email"
          autoComplete="username"
          className={quietInputClass}
          {...problemMarks}
        />
      </QuietField>
      <QuietField label={t('auth.password')} htmlFor={passwordId}>
        <input
          id={passwordId}
          name="password"
          type="password"
          autoComplete="current-password"
          className={quietInputClass}
          {...problemMarks}
        />
      </QuietField>
      <p id={problemId} role="alert" className="ns-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={isBusy} testId="sign-in">
        {t('auth.signIn')}
      </Button>
    </form>
  );
}

async function signIn(email: string, password: string): Promise<void> {
  const { token } = await apiFetch<{ token: string }>(
    'POST',
    '/auth/login',
    { email, password },
    { noRetry: true, silent: true, credentials: 'include' },
  );
  setAuthToken(token);
  try {
    sessionStorage.removeItem(LOGOUT_MARKER);
  } catch {
    // Without storage there is no mark of a sign-out either.
  }
}

/** The service's own words for a refusal; nothing for an answer that never came. */
function problemOf(error: unknown): string | null {
  const data = error instanceof ApiError ? (error.data as { message?: unknown } | null) : null;
  return typeof data?.message === 'string' ? data.message : null;
}
