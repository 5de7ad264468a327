// A newer build takes the place of the one that a window runs, and the code of a screen that was never opened is gone.
// The window then loads itself anew, once; if that doesn't help, once more without workers and caches; and if that
// doesn't help either, the crash screen says so. Unsaved work stops each step.
import { showToast } from '../kit/notices/notices.ts';
import { createLogger } from '../log/logger.ts';
import { BEFORE_HARD_RECOVER_EVENT, BEFORE_SOFT_RELOAD_EVENT, sendWindowEvent } from '../window-events.ts';
import { translateStandalone } from '../words/translate.ts';

/** When this tab last did each, in milliseconds since 1970. Kept for the tab, so that windows don't count together. */
export const RELOAD_AT_KEY = 'lx_reload_at';
export const HARD_RECOVER_AT_KEY = 'lx_hard_recover_at';

export const RELOAD_COOLDOWN_MS = 2 * 60_000;
export const HARD_RECOVER_COOLDOWN_MS = 10 * 60_000;

/** Marks an address that was loaded past every cache. */
export const FRESH_PARAMETER = '_fresh';

/** Listens for code that can't be loaded. Once per page. */
export function installDeployResilience(): void {
  if (typeof window === 'undefined' || isInstalled) return;
  isInstalled = true;
  window.addEventListener(CHUNK_LOAD_ERROR_EVENT, (event) => {
    if (loadsAhead === 0 && recoverFromChunkError(event.type)) event.preventDefault();
  });
  window.addEventListener('error', ({ error, message }) => {
    recoverIfChunkError(error?.message ?? message, 'window.error');
  });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    recoverIfChunkError(reason?.message ?? reason, 'unhandledrejection');
  });
}

/** For code that nobody waits for yet: when it can't be had, nothing is done about it. */
export async function loadAhead(load: () => Promise<unknown>): Promise<void> {
  loadsAhead++;
  try {
    await load();
  } catch {
    // Whoever needs it finds out.
  } finally {
    loadsAhead--;
  }
}

/** False when nothing is left to try: the error may then reach the crash screen. */
export function recoverFromChunkError(reason: string): boolean {
  // Without a connection the code can't be had either, and a reload would leave an empty window.
  if (navigator.onLine === false) return false;
  const now = Date.now();
  // One lost build fails in several places at once.
  if (now < stepUntil) return true;
  const sinceSoftMs = now - stampOf(RELOAD_AT_KEY);
  const sinceHardMs = now - stampOf(HARD_RECOVER_AT_KEY);
  if ((sinceSoftMs >= RELOAD_COOLDOWN_MS || isDeployDraining()) && stamp(RELOAD_AT_KEY, now)) {
    stepUntil = now + STEP_TAKES_MS;
    reloadSoftly(reason);
    return true;
  }
  if (sinceHardMs >= HARD_RECOVER_COOLDOWN_MS && stamp(HARD_RECOVER_AT_KEY, now)) {
    stepUntil = now + STEP_TAKES_MS;
    log.warn(
      '[deploy-resilience] soft reload did not clear the stale chunk — auto-escalating to hardRecover (SW unregister + cache purge)',
      { reason, sinceSoftMs },
    );
    void hardRecover();
    return true;
  }
  log.warn('[deploy-resilience] soft+hard recovery exhausted — showing manual boundary', {
    reason,
    sinceSoftMs,
    sinceHardMs,
  });
  return false;
}

/** The same for any error: false for one that has another cause. */
export function recoverIfChunkError(message: unknown, reason = 'render'): boolean {
  return looksLikeChunkError(message) && recoverFromChunkError(reason);
}

/** What browsers and the bundle's loader say when a screen's code or style sheet can't be had. */
export function looksLikeChunkError(message: unknown): boolean {
  return typeof message === 'string' && CHUNK_ERROR.test(message);
}

/**
 * Loads the page past workers and caches, at the target or where it is. False when unsaved work stood in the way: the
 * caches are empty then all the same.
 */
export async function hardRecover(targetPath?: string): Promise<boolean> {
  await Promise.all([unregisterWorkers(), deleteCaches()]);
  if (!sendWindowEvent(BEFORE_HARD_RECOVER_EVENT, { targetPath: targetPath ?? null })) return false;
  try {
    // Joined, not resolved: a path that begins with two slashes would name another site.
    const address = new URL(location.origin + (targetPath ?? location.pathname + location.search));
    address.searchParams.set(FRESH_PARAMETER, Date.now().toString(36));
    location.replace(address.href);
  } catch {
    location.reload();
  }
  return true;
}

/** The service is being updated now: whatever is missing may be there at the next try. */
export function isDeployDraining(): boolean {
  return isDraining;
}

/** For whoever hears it from the service. A fact of this page load only. */
export function setDeployDraining(isNowDraining: boolean): void {
  isDraining = isNowDraining;
}

const CHUNK_LOAD_ERROR_EVENT = 'vite:preloadError';
const CHUNK_ERROR =
  /dynamically imported module|importing a module script failed|unable to preload css|loading (?:css )?chunk \S+ failed|chunkloaderror|not a valid javascript mime type/i;

/** How long a page may take to go away after a step was begun. */
const STEP_TAKES_MS = 3000;

const log = createLogger('boot');

let isInstalled = false;
let isDraining = false;
let stepUntil = 0;
let loadsAhead = 0;

function reloadSoftly(reason: string): void {
  if (!sendWindowEvent(BEFORE_SOFT_RELOAD_EVENT, { reason })) {
    log.warn('[deploy-resilience] soft-reload vetoed by listener', { reason });
    offerReload();
    return;
  }
  log.warn('[deploy-resilience] stale chunk — soft reloading once', { reason });
  try {
    location.reload();
  } catch (error) {
    log.error('[deploy-resilience] location.reload() failed', String(error).slice(0, 120));
  }
}

/** Work that isn't saved yet keeps the page: the person reloads when it suits them. */
function offerReload(): void {
  showToast(translateStandalone('boot.updated'), {
    durationMs: Number.POSITIVE_INFINITY,
    action: { label: translateStandalone('boot.reload'), onClick: () => reloadSoftly('offered') },
  });
}

/** Long ago when there is none. */
function stampOf(key: string): number {
  try {
    return Number(sessionStorage.getItem(key)) || 0;
  } catch {
    return 0;
  }
}

/** False when the next page wouldn't see it: that page would begin again from the first step, for ever. */
function stamp(key: string, now: number): boolean {
  try {
    sessionStorage.setItem(key, String(now));
  } catch {
    // Asked below.
  }
  return stampOf(key) === now;
}

async function unregisterWorkers(): Promise<void> {
  try {
    const registrations = await navigator.serviceWorker.getRegistrations();
    await Promise.allSettled(registrations.map((registration) => registration.unregister()));
  } catch {
    // A page without workers has none to get past.
  }
}

async function deleteCaches(): Promise<void> {
  try {
    await Promise.allSettled((await caches.keys()).map((name) => caches.delete(name)));
  } catch {
    // As above.
  }
}
