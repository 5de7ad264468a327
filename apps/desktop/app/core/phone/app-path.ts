// Links that the phone opens into the app: a notification that was tapped, or an address of the service.
import { createLogger } from '../log/logger.ts';

/** Where the phone program begins: the app itself knows the best place there. */
export const APP_FRONT_DOOR = '/app';

/** A link that has just opened a place must not be replaced by the place where the person was before. */
const DEEP_LINK_FRESH_MS = 10_000;

const log = createLogger('native');
let linkOpenedAt = Number.NEGATIVE_INFINITY;

/** The path, query and fragment of an address that the app shows; null for every other one. */
export function appPathFromNativeUrl(raw: unknown, origin: string = location.origin): string | null {
  if (typeof raw !== 'string' || !raw || !URL.canParse(raw, origin)) return null;
  const url = new URL(raw, origin);
  if (
    url.origin !== origin ||
    !/^\/(?:app|feed|share|invite|i|open|teammate|tiravel)(?:\/|$)/.test(url.pathname)
  )
    return null;
  return url.pathname + url.search + url.hash;
}

const claims = new Set<(path: string) => boolean>();

/** What opens such a path in place, without loading the page anew, answers true. Until the function that this answers is called. */
export function claimAppPaths(take: (path: string) => boolean): () => void {
  claims.add(take);
  return () => void claims.delete(take);
}

export function openAppPath(raw: unknown): void {
  const path = appPathFromNativeUrl(raw);
  if (path === null) {
    log.warn('ignored a native URL outside the app');
    return;
  }
  noteDeepLink();
  if ([...claims].some((take) => take(path))) return;
  if (appReplacesMarketingPath(path.replace(/[?#].*$/s, ''))) location.assign(APP_FRONT_DOOR);
  else if (path !== location.pathname + location.search + location.hash) location.assign(path);
}

export function noteDeepLink(): void {
  linkOpenedAt = performance.now();
}

export function isDeepLinkFresh(): boolean {
  return performance.now() - linkOpenedAt < DEEP_LINK_FRESH_MS;
}

/** Pages that present the product on the web. Whoever has the phone program knows it. */
export function appReplacesMarketingPath(pathname: string): boolean {
  return /^\/(?:(?:about|desktop|downloads|guides|pricing|updates)\/?)?$/.test(pathname);
}
