/** The scripts that a page with forms needs. Served pages bring them along; one that gets its first form here doesn't. */
import { BOOT_TEXT, ENSURED_BOOT_ATTR, LX_RUNTIME_LIB_SRCS } from '#shared/documents/form-markup.ts';
import { pageBootsRuntime } from './declared-forms.ts';

export function __lxEnsureReactiveScripts(): void {
  try {
    if (!document.querySelector('script[src*="/static/lx-reactive-runtime"]')) {
      for (const src of LX_RUNTIME_LIB_SRCS) {
        const script = document.createElement('script');
        script.src = src;
        script.async = false;
        (document.head ?? document.documentElement).append(script);
      }
    }
    if (!pageBootsRuntime(document)) bootWhenLoaded();
  } catch {
    // The page can still be written; its forms say that they aren't connected.
  }
}

const LOOKS_EVERY_MS = 100;
const MOST_LOOKS = 100;

let isWaiting = false;
let isStarted = false;

function bootWhenLoaded(): void {
  if (isWaiting || isStarted) return;
  isWaiting = true;
  let looks = 0;
  const look = () => {
    const isThere = 'LXReactiveRuntime' in window;
    if (!isThere && looks++ < MOST_LOOKS) {
      setTimeout(look, LOOKS_EVERY_MS);
      return;
    }
    isWaiting = false;
    if (!isThere) return;
    isStarted = true;
    if (document.querySelector(`script[${ENSURED_BOOT_ATTR}]`)) {
      // A script that came with somebody else's change of the page doesn't run. Starting twice does no harm.
      (window as { LXReactiveRuntime?: { boot?(options: object): void } }).LXReactiveRuntime?.boot?.({});
      return;
    }
    const script = document.createElement('script');
    script.setAttribute(ENSURED_BOOT_ATTR, '');
    script.textContent = BOOT_TEXT;
    (document.body ?? document.documentElement).append(script);
  };
  look();
}
