// Signing in with an outside provider from the phone or the desktop program. The provider's pages open in a browser
// session of the system; the app gets back a code, which is worth something only together with a secret that never left
// this page.
import { NATIVE_AUTH_RETURN_PATH, NATIVE_AUTH_SCHEME } from '#shared/shell/native-sign-in.ts';
import { currentCampaign } from '../ads/campaign.ts';
import { hasNativeCap, nativeCall } from '../phone/bridge.ts';

export type ProviderId = 'google' | 'facebook' | 'apple';

/** The service's answer to a sign-in, handed on as it came. */
export interface SignInAnswer {
  token?: string;
  next?: string;
  [field: string]: unknown;
}

export interface WebSession {
  url: string;
  /** Where the browser session ends. */
  returnUrl: string;
}

export interface SignInRunner {
  /** Absolute. */
  apiBase: string;
  /** Rejects with a `NativeCallError` "cancelled" when the person closes the browser session. */
  run(session: WebSession): Promise<{ callbackUrl: string }>;
}

export interface NativeSignInOptions {
  /** The person accepted the terms on this screen. */
  terms?: boolean;
  signupIntent?: string;
  /** Names the sign-in attempt. */
  attemptQuery?: string;
  /** Another way than the phone's. */
  via?: SignInRunner;
}

const API_PATH = '/api/v1';

/** Rejects with the service's words, with the error word of the callback, or with the browser session's own error. */
export async function nativeOAuthSignIn(
  provider: ProviderId,
  { terms, signupIntent, attemptQuery, via }: NativeSignInOptions = {},
): Promise<SignInAnswer> {
  const apiBase = via?.apiBase ?? API_PATH;
  const { verifier, challenge } = await pkcePair();
  const { ticket, returnUrl } = await postJson<{ ticket: string; returnUrl: string }>(
    '/auth/oauth/native/ticket',
    { provider, challenge, terms: terms === true, signupIntent },
    apiBase,
  );
  const start = `${via ? apiBase : location.origin + API_PATH}/auth/oauth/${provider}/native-start`;
  const query = [`ticket=${encodeURIComponent(ticket)}`, campaignQuery(), attemptQuery]
    .filter(Boolean)
    .join('&');
  const run = via?.run ?? ((session: WebSession) => openWebSession(session));
  const { callbackUrl } = await run({ url: `${start}?${query}`, returnUrl });
  const reading = readNativeCallback(callbackUrl, returnUrl);
  if ('error' in reading) throw new Error(reading.error);
  return postJson('/auth/oauth/native/redeem', { code: reading.code, verifier }, apiBase);
}

export function nativeAppleAvailable(): boolean {
  return hasNativeCap('auth.apple');
}

/** With the phone's own Apple account sheet. */
export async function nativeAppleSignIn({
  terms,
  attempt,
}: {
  terms?: boolean;
  /** The sign-in attempt's id. */
  attempt?: string;
} = {}): Promise<SignInAnswer> {
  const response = await fetch(`${API_PATH}/auth/oauth/apple/native-nonce`, { credentials: 'include' });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const { nonce } = (await response.json()) as { nonce: string };
  const account = await nativeCall<Record<string, unknown>>('auth.apple', { nonce });
  const { identityToken, authorizationCode, givenName, familyName } = account;
  return postJson('/auth/oauth/apple/native', {
    identityToken,
    authorizationCode,
    givenName,
    familyName,
    terms: terms === true,
    ...(attempt && { attempt }),
  });
}

/** Rejects with the answer's `message`, or with its status. */
export async function postJson<Answer = SignInAnswer>(
  path: string,
  body: unknown,
  apiBase: string = API_PATH,
): Promise<Answer> {
  const response = await fetch(apiBase + path, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  const answer = await response.json().catch(() => ({}));
  if (!response.ok) throw new Error(answer?.message || `HTTP ${response.status}`);
  return answer;
}

/** Never throws. With `expected`, a web address must be that one. */
export function readNativeCallback(address: string, expected?: string): { code: string } | { error: string } {
  const bad = { error: 'bad_callback' };
  if (!URL.canParse(address)) return bad;
  const { protocol, host, origin, pathname, searchParams } = new URL(address);
  const isOwnScheme = protocol === NATIVE_AUTH_SCHEME && host === 'auth';
  const isReturn = protocol === 'https:' && pathname === NATIVE_AUTH_RETURN_PATH;
  if (!isOwnScheme && !isReturn) return bad;
  if (isReturn && expected && origin + pathname !== expected) return bad;
  const code = searchParams.get('code');
  return code ? { code } : { error: searchParams.get('error') || bad.error };
}

/** In the phone's system browser. */
export function openWebSession(session: WebSession): Promise<{ callbackUrl: string }> {
  return nativeCall('auth.webSession', session);
}

/** The service gets the challenge first and the verifier last: only who has both is given the session. */
export async function pkcePair(): Promise<{ verifier: string; challenge: string }> {
  const verifier = base64Url(crypto.getRandomValues(new Uint8Array(32)));
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier));
  return { verifier, challenge: base64Url(new Uint8Array(digest)) };
}

function base64Url(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replace(/=+$/, '');
}

function campaignQuery(): string {
  return new URLSearchParams(currentCampaign() ?? {}).toString();
}
