// The one place for the person's credential with the service. The desktop program keeps the token in its own storage;
// in a browser the service's cookie carries the session, and only a hint that there may be one is stored.

import { TOKEN_KEY } from '#shared/shell/auth-token.ts';
import { isElectronRuntime, isLocalContext } from '../host/host.ts';
import { createLogger } from '../log/logger.ts';

/** Names the stored hint and the cookie that the service sets beside its session. */
export const SESSION_HINT_KEY = 'lx_session';
/** Says that this tab signed out. */
export const LOGOUT_MARKER = 'veskarune_explicit_logout';

const log = createLogger('auth');

let held: string | null = null;
let handedOver: { token: string | null; done: Promise<void> } | undefined;
const hearers = new Set<(token: string | null) => void>();

/** The held token, or null. */
export function getAuthToken(): string | null {
  if (!held) held = read(() => localStorage.getItem(TOKEN_KEY)) || null;
  void syncAuthCookie(held);
  return held;
}

export function setAuthToken(token: string | null | undefined): void {
  held = token || null;
  void syncAuthCookie(held);
  read(() => {
    store(localStorage, TOKEN_KEY, isElectronRuntime() ? held : null);
    if (!isElectronRuntime()) store(localStorage, SESSION_HINT_KEY, held && '1');
  });
  tellOfChange();
}

export function clearAuthToken(): void {
  held = null;
  void syncAuthCookie(null);
  read(() => localStorage.removeItem(TOKEN_KEY));
  read(() => localStorage.removeItem(SESSION_HINT_KEY));
  read(() => {
    // biome-ignore lint/suspicious/noDocumentCookie: expires the hint that the service has set.
    document.cookie = `${SESSION_HINT_KEY}=; path=/; max-age=0; SameSite=Lax`;
  });
  tellOfChange();
}

/** Hears each sign-in and sign-out of this page. Gives the function that stops it. */
export function onAuthChange(hear: (token: string | null) => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

/** May there be a session? Answered without asking the service. */
export function hasSessionHint(): boolean {
  return (
    Boolean(getAuthToken()) || read(() => localStorage.getItem(SESSION_HINT_KEY)) === '1' || sessionHintCookie()
  );
}

/** Worth showing the app before the service has answered. The desktop's main process may know more than the page. */
export function mayBeSignedIn(): boolean {
  return !loggedOutInThisTab() && (isElectronRuntime() || hasSessionHint());
}

/** True while this tab has signed out and nobody has signed in again elsewhere. */
export function loggedOutInThisTab(): boolean {
  if (read(() => sessionStorage.getItem(LOGOUT_MARKER)) !== '1') return false;
  if (!sessionHintCookie()) return true;
  read(() => sessionStorage.removeItem(LOGOUT_MARKER));
  return false;
}

export function markLoggedOutInThisTab(): void {
  read(() => sessionStorage.setItem(LOGOUT_MARKER, '1'));
}

/** Settles when the desktop's main process has taken the token. One token crosses to it once. */
export function syncAuthCookie(token: string | null = getAuthToken()): Promise<void> {
  if (!isElectronRuntime() || isLocalContext() || !window.veskarune) return Promise.resolve();
  if (handedOver && handedOver.token === token) return handedOver.done;
  const done = window.veskarune.invoke('auth:sync-cookie', token).then(
    () => {},
    () => {
      if (handedOver?.token === token) handedOver = undefined;
      log.warn('[auth-cookie] sync failed');
    },
  );
  handedOver = { token, done };
  return done;
}

function sessionHintCookie(): boolean {
  return read(() => new RegExp(`(?:^|; *)${SESSION_HINT_KEY}=1(?:;|$)`).test(document.cookie)) === true;
}

function tellOfChange(): void {
  for (const hear of hearers) hear(held);
}

function store(storage: Storage, key: string, value: string | null): void {
  if (value) storage.setItem(key, value);
  else storage.removeItem(key);
}

/** Storage that can't be used counts as empty. */
function read<T>(use: () => T): T | null {
  try {
    return use();
  } catch {
    return null;
  }
}
