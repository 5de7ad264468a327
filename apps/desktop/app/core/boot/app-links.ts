// On the desktop program's own pages, a link to a place of the app moves the app there instead of loading it anew.
import { isDesktopAppPage } from '#shared/shell/local-hosts.ts';
import { createLogger } from '../log/logger.ts';

/** Once per page, and only where the desktop program serves it. */
export function armDesktopAppLinks(): void {
  if (typeof window === 'undefined' || isArmed || !isDesktopAppPage(location)) return;
  isArmed = true;
  window.addEventListener('click', (event) => {
    try {
      followInApp(event);
    } catch (error) {
      log.warn('[desktop-app-links] in-app move failed', String(error).slice(0, 120));
    }
  });
}

/** The one button, no key held, and nobody has dealt with it yet. */
export function isPlainClick(event: MouseEvent): boolean {
  const hasKey = event.metaKey || event.ctrlKey || event.shiftKey || event.altKey;
  return event.button === 0 && !hasKey && !event.defaultPrevented;
}

/** The path, query and hash of an address that leads to a place of this app; null for every other one. */
export function inAppPath(href: string, page: { href: string; origin: string } = location): string | null {
  if (!URL.canParse(href, page.href)) return null;
  const { origin, pathname, search, hash } = new URL(href, page.href);
  return origin === page.origin && /^\/app(?:\/|$)/.test(pathname) ? pathname + search + hash : null;
}

const log = createLogger('boot');
let isArmed = false;

function followInApp(event: MouseEvent): void {
  if (!isPlainClick(event) || !(event.target instanceof Element)) return;
  const link = event.target.closest<HTMLAnchorElement>('a[href]');
  if (!link || (link.target && link.target !== '_self') || link.hasAttribute('download')) return;
  const path = inAppPath(link.href);
  if (path === null) return;
  event.preventDefault();
  moveInApp(path);
}

/** Shows another place of the app, as a link to it does. `path` may have a query and a fragment. */
export function moveInApp(path: string): void {
  if (path === location.pathname + location.search + location.hash) return;
  history.pushState({}, '', path);
  window.dispatchEvent(new PopStateEvent('popstate', { state: {} }));
}
