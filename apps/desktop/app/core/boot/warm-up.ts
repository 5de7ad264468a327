// Fetches what the person will probably open next, while the shell has nothing else to do: the first use of a screen
// then finds its code here.
import { localFamilyOf } from '#shared/shell/local-hosts.ts';
import { PRELOAD_SRC } from '#shared/shell/page-runtime-address.ts';
import { hasSessionHint } from '../session/auth-token.ts';
import { loadAhead } from './deploy-resilience.ts';
import { shouldWarmEditorAssets } from './editor-assets.ts';

/**
 * One load after the other, each when the shell is idle: what is fetched runs, too, and a key may come in between. Only for a person
 * who is signed in.
 */
export async function warmUpWhenIdle(screens: readonly (() => Promise<unknown>)[]): Promise<void> {
  for (const load of screens) {
    await idle();
    if (!mayFetchAhead()) return;
    await loadAhead(load);
  }
  // Where each page has a host of its own, this script comes from there: nothing to share.
  if (!localFamilyOf(location.hostname)) fetch(PRELOAD_SRC).catch(() => {});
}

/** Longer than somebody looks at a list before they scroll it or type a name: a piece may take a tenth of a second. */
const REST_MS = 10_000;
/** A page in which somebody writes tells of it by messages; one that nobody touches sends none. */
const HANDS = ['keydown', 'pointerdown', 'pointermove', 'wheel', 'message'] as const;

/**
 * The same for code that takes long to run for the first time: it comes only while the person does nothing, or it would hold up
 * their next press.
 */
export async function warmUpAtRest(
  loads: readonly (() => Promise<unknown>)[],
  ready: Promise<unknown>,
): Promise<void> {
  await ready;
  const end = new AbortController();
  let restsSince = performance.now();
  const stir = (): void => {
    restsSince = performance.now();
  };
  for (const name of HANDS) addEventListener(name, stir, { capture: true, passive: true, signal: end.signal });
  for (const load of loads) {
    const left = () => restsSince + REST_MS - performance.now();
    while (left() > 0) await new Promise((resolve) => setTimeout(resolve, left()));
    await idle();
    if (!mayFetchAhead()) break;
    await loadAhead(load);
  }
  end.abort();
}

/**
 * Fetches the scripts that the start page lists under a name, and has them compiled beside everything else. None is run yet, so this
 * keeps no key waiting.
 */
export async function readAhead(list: string, ready: Promise<unknown>): Promise<void> {
  await ready;
  await idle();
  const files = document.querySelector<HTMLMetaElement>(`meta[name="${list}"]`)?.content.split(' ') ?? [];
  if (!mayFetchAhead()) return;
  for (const file of files) {
    const link = document.createElement('link');
    document.head.append(Object.assign(link, { rel: 'modulepreload', crossOrigin: '', href: `/${file}` }));
  }
}

function mayFetchAhead(): boolean {
  return hasSessionHint() && shouldWarmEditorAssets();
}

/** Settles when nothing else runs, or after a while where the browser doesn't tell. */
function idle(): Promise<unknown> {
  return new Promise((resolve) => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(resolve, { timeout: 10_000 });
    else setTimeout(resolve, 200);
  });
}
