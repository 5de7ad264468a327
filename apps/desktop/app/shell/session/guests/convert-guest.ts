// The requests by which a guest becomes an account, with an email address and the codes that are sent to it. Each carries
// the guest's token, so that the service knows whose work comes along.
import type { SlugRename } from '../../../core/account/announcements.ts';
import { ApiError, apiFetch } from '../../../core/service/api-client.ts';
import type { CurrentUser } from '../../../core/session/session.ts';
import type { PendingCode } from './guest-save.ts';

export interface Converted {
  token: string;
  user: CurrentUser;
  /** The address has still to be confirmed. */
  pending: PendingCode | null;
  renames: SlugRename[];
}

interface SignUpAnswer {
  token: string;
  user: CurrentUser;
  emailVerifyToken?: string;
  workspaceSlugRenames?: SlugRename[];
}

/** "taken": the address has an account already, and a code that lets its owner in is on its way there. */
export async function signUpGuest(email: string, locale: string): Promise<Converted | 'taken'> {
  try {
    const answer = await ask<SignUpAnswer>('/auth/signup', { email, locale, acceptedTerms: true });
    return convertedBy(answer, email);
  } catch (error) {
    if (!(error instanceof ApiError) || error.status !== 409) throw error;
    await ask('/auth/email-code/start', { email, locale, reason: 'signup' });
    return 'taken';
  }
}

/** Into the account that the address has. */
export async function signInWithCode(email: string, code: string): Promise<Converted> {
  return convertedBy(await ask<SignUpAnswer>('/auth/email-code/verify', { email, code }), email);
}

export async function confirmAddress(verifyToken: string, code: string): Promise<void> {
  const { verified } = await ask<{ verified?: boolean }>('/auth/verify-email-confirm', {
    token: verifyToken,
    code,
  });
  if (!verified) throw new ApiError(400, 'not verified');
}

/** Answers the token that the new code goes with. */
export async function sendCodeAgain(verifyToken: string, locale: string): Promise<string> {
  const answer = await ask<{ emailVerifyToken?: string }>('/auth/resend-verification', { locale });
  return answer?.emailVerifyToken ?? verifyToken;
}

function convertedBy(
  { token, user, emailVerifyToken, workspaceSlugRenames }: SignUpAnswer,
  email: string,
): Converted {
  return {
    token,
    user,
    pending: emailVerifyToken ? { verifyToken: emailVerifyToken, email } : null,
    renames: workspaceSlugRenames ?? [],
  };
}

function ask<Answer>(path: string, body: unknown): Promise<Answer> {
  return apiFetch<Answer>('POST', path, body, { credentials: 'include', noRetry: true, silent: true });
}
