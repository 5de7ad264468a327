// Confirms the address of a new account by the code that was sent there. The confirmation has a token, which stands for
// the account: it works in any browser, and each new code may bring another.
import { apiBase } from '../../core/service/api-address.ts';
import { payloadOf } from '../codes/auth-outcome.ts';
import { postSignIn, type SignInAnswer } from '../codes/code-requests.ts';

/** `message`: the service's own words, if it has any. */
export type Confirmed =
  { ok: true; recentToken: string | null } | { ok: false; status: number; message: string | null };

/** Rejects without an answer, as all of these do. */
export async function confirmAddress(verifyToken: string, code: string): Promise<Confirmed> {
  const body = { token: verifyToken, code };
  const answer = await postSignIn(apiBase(), 'POST /auth/verify-email-confirm', body, null, 'omit');
  if (!answer.ok || answer.data.verified !== true) {
    return { ok: false, status: answer.status, message: wordsOf(answer) };
  }
  const { recentToken } = answer.data;
  return { ok: true, recentToken: typeof recentToken === 'string' && recentToken ? recentToken : null };
}

export type Resent = { ok: true; verifyToken: string | null } | { ok: false; message: string | null };

/** `token` is the new account's. */
export async function resendConfirmation(locale: string, token: string | null): Promise<Resent> {
  const answer = await postSignIn(apiBase(), 'POST /auth/resend-verification', { locale }, token);
  return answer.ok ? { ok: true, verifyToken: tokenIn(answer) } : { ok: false, message: wordsOf(answer) };
}

export type EmailChange =
  | { ok: true; email: string; verifyToken: string | null }
  | { ok: false; reason: 'taken' | 'invalid' | 'rate' | 'other'; message?: string };

/** The texts that say why an address wasn't taken. */
export const CHANGE_PROBLEMS: Record<Extract<EmailChange, { ok: false }>['reason'], string> = {
  taken: 'verify.change.taken',
  invalid: 'auth.emailInvalid',
  rate: 'verify.change.rate',
  other: 'auth.changeEmail.failed',
};

/** Of an account that isn't confirmed yet. */
export async function changePendingEmail(
  apiRoot: string,
  email: string,
  locale: string,
  token: string | null,
): Promise<EmailChange> {
  const body = { email: email.trim(), locale };
  const answer = await postSignIn(apiRoot, 'POST /auth/change-pending-email', body, token);
  const { data } = answer;
  if (answer.ok && typeof data.email === 'string') {
    return { ok: true, email: data.email, verifyToken: tokenIn(answer) };
  }
  const reason = data.error ?? payloadOf(data).error;
  if (reason === 'EmailTaken') return { ok: false, reason: 'taken' };
  if (reason === 'InvalidEmail') return { ok: false, reason: 'invalid' };
  if (answer.status !== 429) return { ok: false, reason: 'other' };
  return { ok: false, reason: 'rate', ...(typeof data.message === 'string' && { message: data.message }) };
}

function tokenIn({ data }: SignInAnswer): string | null {
  return typeof data.emailVerifyToken === 'string' ? data.emailVerifyToken : null;
}

/** They may lie inside a JSON text. */
function wordsOf({ data }: SignInAnswer): string | null {
  const { message } = payloadOf(data);
  if (typeof message === 'string') return message;
  return typeof data.message === 'string' ? data.message : null;
}
