// The requests of the sign-in screen that no other screen makes. None of them rejects.
import type { SignInRoutes } from '#shared/service/sign-in.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { INVITATION_REQUIRED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { type AuthOutcome, payloadOf, readAuthError, readAuthResult } from '../codes/auth-outcome.ts';
import { postSignIn } from '../codes/code-requests.ts';

export function attemptLogin(email: string, password: string): Promise<AuthOutcome> {
  return enter('POST /auth/login', { email, password });
}

export function attemptSignup(email: string, password: string, locale: string): Promise<AuthOutcome> {
  return enter('POST /auth/signup', { email, password, locale, acceptedTerms: true });
}

/** Sends a code for a new password. It says the same whether or not there is such an account. */
export async function askForResetCode(email: string, locale: string): Promise<boolean> {
  const answer = await postSignIn(apiBase(), 'POST /auth/forgot-password', { email, locale }, null).catch(
    () => null,
  );
  return answer?.ok ?? false;
}

export interface NewPassword {
  /** From the link in the mail. */
  token: string | null;
  email: string;
  code: string;
  newPassword: string;
}

/** Null when the new password holds; otherwise why it doesn't. */
export async function resetPassword({ token, ...typed }: NewPassword): Promise<string | null> {
  try {
    const body = { ...(token && { token }), ...typed };
    const { ok, data } = await postSignIn(apiBase(), 'POST /auth/reset-password', body, null);
    if (ok) return null;
    const { message } = payloadOf(data);
    return typeof message === 'string' && message ? message : translateStandalone('signIn.resetFailed');
  } catch (error) {
    return (error as Error)?.message || translateStandalone('signIn.resetFailedRetry');
  }
}

/** Whoever needs an invitation is shown where to enter it. */
async function enter<Route extends 'POST /auth/login' | 'POST /auth/signup'>(
  route: Route,
  body: SignInRoutes[Route]['body'],
): Promise<AuthOutcome> {
  const outcome = await postSignIn(apiBase(), route, body, null).then(
    ({ status, data }) => readAuthResult({ statusCode: status, ...data }),
    readAuthError,
  );
  if (outcome.kind === 'invitation-required') sendWindowEvent(INVITATION_REQUIRED_EVENT);
  return outcome;
}
