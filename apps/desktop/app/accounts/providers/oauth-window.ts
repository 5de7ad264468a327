// A provider's own page in a window beside the app. It ends at "/oauth-return", which hands a code to the tab that waits
// for it. Where the browser refuses the window, the tab itself goes there and comes back.
import { currentCampaign } from '../../core/ads/campaign.ts';
import { createLogger } from '../../core/log/logger.ts';
import { type AuthAttempt, rememberOAuthLeaving } from '../../core/sign-in/auth-attempt.ts';
import type { ProviderId } from '../../core/sign-in/native-sign-in.ts';
import { postSignIn } from '../codes/code-requests.ts';
import { type ProviderAnswer, providerAnswerIn } from './provider-answer.ts';

/** What "/oauth-return" tells the other tabs. The one that waits for this attempt answers with `taken`. */
export interface OAuthReturned {
  attempt: string;
  code?: string | null;
  taken?: boolean;
}

export const OAUTH_CHANNEL = 'lx-oauth';
/** In the tab's session store: where the person goes on after the way there and back. */
export const OAUTH_NEXT = 'lx_oauth_next';

const WINDOW_FEATURES = 'popup,width=480,height=640';
const WINDOW_NAME = 'lx-sign-in';
const LOOK_EVERY_MS = 500;
const log = createLogger('oauth-window');
let windowsOpened = 0;

export interface OAuthWindowOptions {
  apiBase: string;
  provider: ProviderId;
  attempt: AuthAttempt;
  terms: boolean;
  signupIntent?: string;
  /** Where to go on, when this tab has to leave. */
  next: string;
  /** A guest's. */
  authToken?: string | null;
  /** Awaited before the person leaves. */
  saveFirst?(): Promise<unknown>;
  /** The window was closed. An answer may still be on its way. */
  onClosed(): void;
  onError(message: string | null): void;
  onResult(answer: ProviderAnswer): void;
}

/** To be called in the press itself, or the browser refuses the window. Answers the function that stops waiting. */
export function signInByWindow(options: OAuthWindowOptions): () => void {
  const { attempt, saveFirst = async () => {}, next, onClosed } = options;
  const early = window.open('', freeName(WINDOW_NAME), WINDOW_FEATURES);
  const stop = new AbortController();
  const { signal } = stop;
  void (async () => {
    await saveFirst().catch(() => {});
    if (signal.aborted) return early?.close();
    const address = startAddress(options);
    const shown = sendOAuthWindow(early, address, WINDOW_NAME, WINDOW_FEATURES);
    if (!shown) return leaveForProvider(attempt, options.provider, address, next);
    waitForCode(options, signal);
    const look = setInterval(() => {
      if (!shown.closed) return;
      clearInterval(look);
      if (!signal.aborted) onClosed();
    }, LOOK_EVERY_MS);
    signal.addEventListener('abort', () => clearInterval(look));
  })();
  return () => stop.abort();
}

/** The window that shows the provider's page; null when the browser refused it. */
export function sendOAuthWindow(
  early: Window | null,
  address: string,
  name: string,
  features: string,
): Window | null {
  if (early && !early.closed) {
    try {
      early.location.replace(address);
      return early;
    } catch (error) {
      log.warn('[oauth-window] could not point the early window at the provider', error);
    }
  }
  return window.open(address, freeName(name), features);
}

/** Gives the code for a session. Rejects without an answer. */
export async function redeemOAuthCode(
  apiBase: string,
  code: string,
  attempt: string,
  authToken: string | null = null,
): Promise<{ answer: ProviderAnswer | null; message: string | null }> {
  const { ok, data } = await postSignIn(apiBase, 'POST /auth/oauth/redeem', { code, attempt }, authToken);
  const message = typeof data.message === 'string' ? data.message : null;
  return { answer: ok ? providerAnswerIn(data) : null, message };
}

function startAddress({ apiBase, provider, attempt, terms, signupIntent }: OAuthWindowOptions): string {
  const query = new URLSearchParams({
    ...currentCampaign(),
    ...(terms && { terms: '1' }),
    ...(signupIntent && { signupIntent }),
  });
  return `${apiBase}/auth/oauth/${provider}/start?${[attempt.oauthStartQuery, query].filter(String).join('&')}`;
}

function waitForCode(options: OAuthWindowOptions, signal: AbortSignal): void {
  const { apiBase, attempt, authToken, onError, onResult } = options;
  const { id } = attempt.record;
  const channel = new BroadcastChannel(OAUTH_CHANNEL);
  signal.addEventListener('abort', () => channel.close());
  channel.onmessage = async ({ data }: MessageEvent<OAuthReturned>) => {
    if (data?.attempt !== id || data.taken || signal.aborted) return;
    channel.postMessage({ attempt: id, taken: true } satisfies OAuthReturned);
    channel.close();
    if (!data.code) return onError(null);
    const redeemed = await redeemOAuthCode(apiBase, data.code, id, authToken).catch(() => null);
    if (signal.aborted) return;
    if (redeemed?.answer) onResult(redeemed.answer);
    else onError(redeemed?.message ?? null);
  };
}

function leaveForProvider(attempt: AuthAttempt, provider: ProviderId, address: string, next: string): void {
  rememberOAuthLeaving(attempt, provider);
  try {
    sessionStorage.setItem(OAUTH_NEXT, next);
  } catch {
    // They go on in the app.
  }
  location.assign(address);
}

/** A name that is taken would lead to the window of an earlier try. */
function freeName(name: string): string {
  windowsOpened++;
  return `${name}-${Date.now().toString(36)}-${windowsOpened}`;
}
