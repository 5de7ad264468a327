// Fetches what the person will probably open next, while the shell has nothing else to do: the first use of a screen
// then finds its code here.
import { isDesktopAppPage } from '#shared/shell/local-hosts.ts';
import { PRELOAD_SRC } from '#shared/shell/page-runtime-address.ts';
import { hasSessionHint } from '../session/auth-token.ts';
import { loadAhead } from './deploy-resilience.ts';
import { shouldWarmEditorAssets } from './editor-assets.ts';

/** Starts each load once the shell is idle, and waits for none. Only for a person who is signed in. */
export function warmUpWhenIdle(screens: readonly (() => Promise<unknown>)[]): void {
  whenIdle(() => {
    if (!hasSessionHint() || !shouldWarmEditorAssets()) return;
    for (const load of screens) void loadAhead(load);
    // The desktop program serves each page, and this script with it, from a host of its own: nothing to share there.
    if (!isDesktopAppPage(location)) fetch(PRELOAD_SRC).catch(() => {});
  });
}

/** Once a few screens have settled, or after a while where the browser doesn't tell. */
function whenIdle(run: () => void): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(run, { timeout: 10_000 });
  else setTimeout(run, 3000);
}
