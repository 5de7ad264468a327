// Google's own account chooser over the page. One prompt at a time: whoever starts it last has it. Whatever fails while it
// is set up leaves it off; nobody is told, since every other way in is there.
import { inAppBrowserHere } from '../../core/account/browser-handoff.ts';
import { isAppShell } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { AuthAttempt } from '../../core/sign-in/auth-attempt.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { postSignIn } from '../codes/code-requests.ts';
import { type ProviderAnswer, providerAnswerIn } from './provider-answer.ts';

export interface OneTapOptions {
  apiBase: string;
  /** The wording of the chooser. */
  context: 'signin' | 'signup';
  /** Signing up here accepts the terms. */
  terms: boolean;
  attempt?: AuthAttempt;
  /** A guest's. */
  authToken?: string | null;
  /** Awaited before the account is asked for. */
  saveFirst?(): Promise<unknown>;
  onPicked(): void;
  onError(message: string): void;
  onResult(answer: ProviderAnswer): void;
}

interface GoogleId {
  initialize(settings: Record<string, unknown>): void;
  prompt(): void;
  cancel(): void;
}

interface OneTapSession {
  clientId: string;
  nonce: string;
  library: GoogleId;
  at: number;
}

declare global {
  interface Window {
    google?: { accounts?: { id?: GoogleId } };
  }
}

const GOOGLE_SCRIPT = 'https://accounts.google.com/gsi/client';
/** The service forgets a nonce after a while. */
const SESSION_LIFE_MS = 10 * 60_000;
const log = createLogger('one-tap');

let script: Promise<GoogleId> | null = null;
let session: OneTapSession | null = null;
let prompting = false;
let handled = false;
let current: OneTapOptions | null = null;

/** Answers the function that stops it, also where it doesn't run. */
export async function startOneTap(options: OneTapOptions): Promise<() => void> {
  if (isAppShell() || inAppBrowserHere()) return () => {};
  current = options;
  const isFresh = session && Date.now() - session.at < SESSION_LIFE_MS;
  const ready = isFresh ? session : await setUp(options.apiBase);
  if (!ready || current !== options) return () => {};
  if (!prompting && !handled) {
    prompting = true;
    try {
      ready.library.prompt();
    } catch (error) {
      prompting = false;
      log.warn('[one-tap] prompt failed', error);
    }
  }
  return () => {
    if (current !== options) return;
    current = null;
    cancelPrompt(ready.library);
  };
}

async function setUp(apiBase: string): Promise<OneTapSession | null> {
  const config = await readConfig(apiBase);
  if (!config) return null;
  let library: GoogleId;
  try {
    library = await loadLibrary();
  } catch (error) {
    log.warn('[one-tap] Google script failed', error);
    return null;
  }
  cancelPrompt(library);
  session = { ...config, library, at: Date.now() };
  handled = false;
  library.initialize({
    client_id: config.clientId,
    nonce: config.nonce,
    context: current?.context ?? 'signin',
    auto_select: false,
    cancel_on_tap_outside: true,
    itp_support: true,
    use_fedcm_for_prompt: true,
    callback: (answer: { credential?: string } | null) => void takeCredential(answer?.credential),
  });
  return session;
}

async function readConfig(apiBase: string): Promise<{ clientId: string; nonce: string } | null> {
  try {
    const response = await fetch(`${apiBase}/auth/oauth/google/one-tap`, { credentials: 'include' });
    if (!response.ok) return null;
    const { enabled, clientId, nonce } = (await response.json()) ?? {};
    return enabled && clientId && nonce ? { clientId, nonce } : null;
  } catch (error) {
    log.warn('[one-tap] config failed', error);
    return null;
  }
}

/** A script that didn't arrive is asked for again the next time. */
function loadLibrary(): Promise<GoogleId> {
  const there = window.google?.accounts?.id;
  if (there) return Promise.resolve(there);
  script ??= new Promise((resolve, reject) => {
    const element = document.createElement('script');
    element.src = GOOGLE_SCRIPT;
    element.async = true;
    element.defer = true;
    element.onload = () => {
      const loaded = window.google?.accounts?.id;
      if (loaded) resolve(loaded);
      else reject(new Error('gsi: no google.accounts.id'));
    };
    element.onerror = () => {
      script = null;
      element.remove();
      reject(new Error('gsi: script failed to load'));
    };
    document.head.append(element);
  });
  return script;
}

async function takeCredential(credential: string | undefined): Promise<void> {
  prompting = false;
  const caller = current;
  if (!caller || handled || !credential) return;
  handled = true;
  caller.onPicked();
  const { apiBase, terms, attempt, authToken = null, saveFirst, onError, onResult } = caller;
  try {
    await saveFirst?.().catch(() => {});
    const body = { credential, terms, ...Object.fromEntries(new URLSearchParams(attempt?.oauthStartQuery)) };
    const answer = await postSignIn(apiBase, 'POST /auth/oauth/google/one-tap', body, authToken);
    session = null;
    const signedIn = answer.ok ? providerAnswerIn(answer.data) : null;
    if (signedIn) return onResult(signedIn);
    handled = false;
    log.warn('[one-tap] sign-in refused', answer.status);
    onError(
      typeof answer.data.message === 'string'
        ? answer.data.message
        : translateStandalone('signIn.googleFailed'),
    );
  } catch (error) {
    handled = false;
    session = null;
    log.warn('[one-tap] sign-in failed', error);
    onError(translateStandalone('signIn.googleFailed'));
  }
}

function cancelPrompt(library: GoogleId): void {
  if (!prompting) return;
  prompting = false;
  try {
    library.cancel();
  } catch {
    // It closes by itself.
  }
}
