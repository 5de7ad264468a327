// A program outside the browser wants to sign in: the command-line tool, or the teammate's agent on a computer. It has
// opened a page with a code, and somebody who is signed in here approves it.
import { branding } from '../../core/account/branding.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { clearAuthToken, getAuthToken, hasSessionHint } from '../../core/session/auth-token.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface CliRequest {
  code: string;
  /** Where the tool listens on this computer, and the value by which it knows its own request. */
  callback: string;
  state: string;
}

export type CliClient = 'cli' | 'teammate';

export type CliStart =
  | { phase: 'login-redirect' }
  | { phase: 'consent'; client: CliClient; email: string | null; displayName: string | null }
  | { phase: 'error'; error: string };

export function cliRequestIn(query: URLSearchParams): CliRequest {
  const read = (name: string): string => query.get(name)?.trim() ?? '';
  return { code: read('code'), callback: read('callback'), state: read('state') };
}

export async function openCliRequest({ code }: CliRequest, t: Translate): Promise<CliStart> {
  if (!code) return { phase: 'error', error: t('cliAuth.missingCode') };
  if (!getAuthToken() && !hasSessionHint()) return { phase: 'login-redirect' };
  try {
    const me = await ask('/auth/me');
    // A service that is out of order has ended nobody's session.
    if (me.status >= 500) throw new Error(`status ${me.status}`);
    if (!me.ok) {
      clearAuthToken();
      return { phase: 'login-redirect' };
    }
    const answer = await me.json();
    const { isGuest, email = null, displayName = null } = answer?.user ?? answer ?? {};
    const client = await clientOf(code);
    if (!isGuest) return { phase: 'consent', client, email, displayName };
    const error =
      client === 'teammate'
        ? t('cliAuth.teammate.guestBlocked', { button: t('teammate.app.signIn.button') })
        : t('cliAuth.guestBlocked');
    return { phase: 'error', error };
  } catch {
    return { phase: 'error', error: t('cliAuth.unreachable', { domain: branding().domain }) };
  }
}

/** Null when the tool may go on; otherwise what went wrong. */
export async function approveCliRequest(request: CliRequest, t: Translate): Promise<string | null> {
  try {
    const answer = await ask('/auth/cli/approve', { user_code: request.code });
    if (!answer.ok) return refusalText(answer.status, await answer.json().catch(() => null), t);
  } catch (error) {
    return (error as Error)?.message || t('cliAuth.failed');
  }
  await tellListener(request);
  return null;
}

/** Where the token may be handed to: the tool's own listener on this computer, and nothing that only looks like it. */
export function listenerAddress({ callback, state }: CliRequest, token: string | null): string | null {
  if (!token || !state || !/^http:\/\/127\.0\.0\.1:\d+\/callback$/.test(callback) || !URL.canParse(callback))
    return null;
  const address = new URL(callback);
  address.searchParams.set('state', state);
  address.searchParams.set('token', token);
  return address.href;
}

/** Without it the tool asks the service, and goes on a little later. */
async function tellListener(request: CliRequest): Promise<void> {
  const address = listenerAddress(request, getAuthToken());
  if (address) await fetch(address, { mode: 'no-cors' }).catch(() => {});
}

async function clientOf(code: string): Promise<CliClient> {
  try {
    const answer = await ask(`/auth/cli/session?user_code=${encodeURIComponent(code)}`);
    return answer.ok && (await answer.json())?.client === 'teammate' ? 'teammate' : 'cli';
  } catch {
    return 'cli';
  }
}

function refusalText(status: number, body: unknown, t: Translate): string {
  const message = (body as { message?: unknown } | null)?.message;
  if (!message) return t('cliAuth.refused', { status });
  return typeof message === 'string' ? message : JSON.stringify(message);
}

function ask(path: string, body?: object): Promise<Response> {
  return fetch(apiBase() + path, {
    credentials: 'include',
    headers: { ...(body && { 'Content-Type': 'application/json' }), ...credentialHeaders() },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
}
