// One-time codes by email: the service sends one to an address, and lets in whoever types it. Each request may carry the
// token of a guest, whose work then comes along. A request that gets no answer is the caller's to explain.
import { addressOfRoute } from '#shared/service/routes.ts';
import type { SignInRoutes } from '#shared/service/sign-in.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { readVerifyFailure, type VerifyFailure } from './auth-outcome.ts';

export type CodeSent =
  /** With `noAccount`, nobody has this address and no code is on its way. */
  { ok: true; noAccount: boolean } | { ok: false; status: number };

export interface CodeSignIn {
  token: string;
  user: CurrentUser;
  firstSignIn: boolean;
  /** What came along from the guest that this browser was. */
  adopted?: Adopted;
}

/** What the service moved from a guest into the account. */
export interface Adopted {
  foldersMoved?: number;
  /** Drive paths that have moved, as the paths of a workspace do with its address. */
  renames?: { oldSlug: string; newSlug: string }[];
}

export type CodeChecked =
  { ok: true; result: CodeSignIn } | { ok: false; failure: VerifyFailure; status: number };

export async function sendSignInCode(
  apiRoot: string,
  email: string,
  locale: string,
  token: string | null = null,
  reason: string | null = null,
): Promise<CodeSent> {
  const body = { email: email.trim(), locale, ...(reason && { reason }) };
  const answer = await postSignIn(apiRoot, 'POST /auth/email-code/start', body, token);
  if (!answer.ok) return { ok: false, status: answer.status };
  return { ok: true, noAccount: answer.data.noAccount === true };
}

export async function signInWithCode(
  apiRoot: string,
  email: string,
  code: string,
  token: string | null = null,
): Promise<CodeChecked> {
  const body = { email: email.trim(), code };
  const answer = await postSignIn(apiRoot, 'POST /auth/email-code/verify', body, token);
  return readCodeSignIn(answer);
}

/** Of a code by email or by text message. */
export function readCodeSignIn({ ok, status, data }: SignInAnswer): CodeChecked {
  const user = data.user as CurrentUser | null | undefined;
  if (!ok || typeof data.token !== 'string' || !user?.id) {
    return { ok: false, failure: readVerifyFailure(status, data), status };
  }
  const adopted = data.adopted as Adopted | null | undefined;
  return {
    ok: true,
    result: { token: data.token, user, firstSignIn: data.firstSignIn === true, ...(adopted && { adopted }) },
  };
}

export interface SignInAnswer {
  ok: boolean;
  status: number;
  /** Empty when the answer is no JSON object. */
  data: Record<string, unknown>;
}

/** With the browser's cookies. */
export async function postSignIn<Route extends keyof SignInRoutes>(
  apiRoot: string,
  route: Route,
  body: SignInRoutes[Route]['body'],
  token: string | null,
  credentials: RequestCredentials = 'include',
  more: Record<string, string> = {},
): Promise<SignInAnswer> {
  const response = await fetch(apiRoot + addressOfRoute(route, {}).path, {
    method: 'POST',
    credentials,
    headers: {
      ...more,
      'Content-Type': 'application/json',
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    body: JSON.stringify(body),
  });
  const data: unknown = await response.json().catch(() => null);
  const isRecord = typeof data === 'object' && data !== null && !Array.isArray(data);
  return { ok: response.ok, status: response.status, data: isRecord ? (data as Record<string, unknown>) : {} };
}
