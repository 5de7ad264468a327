// The frame, out of sight and out of reach, in which pages are loaded to have their picture taken.
import { pause } from '../../../core/pause.ts';
import { fileAddress } from '../read-file.ts';

export const OFFSCREEN_W = 1024;
export const OFFSCREEN_H = 768;
/** For fonts, and for what scripts draw when the page has loaded. */
export const OFFSCREEN_SETTLE_MS = 250;
export const OFFSCREEN_LOAD_TIMEOUT_MS = 8000;

/** The page stays in the app's origin, or it could not be read. So its scripts run only when they are trusted. */
export function addOffscreenFrame(allowScripts: boolean): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.setAttribute('aria-hidden', 'true');
  frame.setAttribute('sandbox', allowScripts ? 'allow-same-origin allow-scripts' : 'allow-same-origin');
  frame.inert = true;
  frame.allow = "autoplay 'none'";
  frame.style.cssText = `position: fixed; left: -10000px; top: 0; pointer-events: none; opacity: 0; border: 0;
    width: ${OFFSCREEN_W}px; height: ${OFFSCREEN_H}px; color-scheme: light`;
  document.body.append(frame);
  if (allowScripts) keepKeyboardFrom(frame);
  return frame;
}

/** Ends when the page has loaded and settled, or has had its time. */
export async function loadOffscreenPreview(
  frame: HTMLIFrameElement,
  path: string,
  allowScripts: boolean,
): Promise<void> {
  const address = `${fileAddress(path)}?mode=preview&capture=1${allowScripts ? '' : '&noscript=1'}`;
  // With Back, the browser would lead it to the page before, and lose its place in the window's history over that: it begins anew.
  document.body.append(frame);
  await new Promise((resolve) => {
    frame.addEventListener('load', resolve, { once: true });
    setTimeout(resolve, OFFSCREEN_LOAD_TIMEOUT_MS);
    try {
      // So the frame leaves no steps in the window's history.
      frame.contentWindow!.location.replace(address);
    } catch {
      frame.src = address;
    }
  });
  await pause(OFFSCREEN_SETTLE_MS);
  for (let waited = 0; waited < BLOCKS_PATIENCE_MS && isDrawingBlocks(frame); waited += OFFSCREEN_SETTLE_MS)
    await pause(OFFSCREEN_SETTLE_MS);
}

const BLOCKS_PATIENCE_MS = 3000;

/** Galleries and live data ask the service before they show anything. */
function isDrawingBlocks({ contentDocument }: HTMLIFrameElement): boolean {
  const all = [...(contentDocument?.querySelectorAll('*') ?? [])];
  return all.some(({ shadowRoot }) => shadowRoot?.querySelector('[aria-busy="true"]'));
}

/** A page's script can take the focus even from out of sight. It is given back at once. */
function keepKeyboardFrom(frame: HTMLIFrameElement): void {
  const gone = new AbortController();
  let holder: Element | null = null;
  const look = (): void => {
    const now = document.activeElement;
    const isOver = !frame.isConnected;
    if (isOver) gone.abort();
    // With a frame that is taken away, the focus that it had is gone, too.
    if (now !== frame && !(isOver && now === document.body)) {
      holder = now;
      return;
    }
    window.focus();
    if (holder?.isConnected) (holder as HTMLElement).focus({ preventScroll: true });
  };
  look();
  window.addEventListener('focusin', look, { signal: gone.signal });
  // While the focus is on its way, the browser lets nobody turn it round.
  window.addEventListener('blur', () => setTimeout(look), { signal: gone.signal });
  // Nothing tells of it when another frame had the keyboard, such as the page in which the person is writing.
  const timer = setInterval(look, LOOK_EVERY_MS);
  gone.signal.addEventListener('abort', () => clearInterval(timer));
}

const LOOK_EVERY_MS = 30;
