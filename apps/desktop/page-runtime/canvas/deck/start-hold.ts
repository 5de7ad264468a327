/**
 * While a deck opens, its slides wait until the shell has said how it is edited and how large a slide is. Otherwise the
 * person would see them all in a column first, and then one that changes its size.
 */
import { onHostMessage } from '../../core/frame/host-link.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';

/** So long a shell is waited for that says nothing: after the page has loaded, and for the size. */
const LONGEST_MS = 1000;
const LONGEST_FOR_SIZE_MS = 400;
const SECOND_SIZE_MS = 150;

export function installStartHold(): void {
  chromeStyle(HOLD_ID, 'start-hold', '[data-lumivex-slide] { visibility: hidden !important; }');
  const releaseIn = (ms: number) => setTimeout(showSlides, ms);
  // What the message asks for is done once everybody has heard it.
  onHostMessage('deck:configure', ({ enabled }) => releaseIn(enabled ? LONGEST_FOR_SIZE_MS : 0));
  // The first size is the slide's own; the next one is what the frame has told to fit.
  let sizes = 0;
  onHostMessage('view-zoom:set', ({ mode }) => mode === 'stage' && releaseIn(sizes++ ? 0 : SECOND_SIZE_MS));
  addEventListener('load', () => releaseIn(LONGEST_MS), { once: true });
  onHostMessage('page:write-on', showSlides);
}

const HOLD_ID = 'lx-start-hold';

/** Also for whoever writes before all is said: in what can't be seen, the browser writes nothing. */
export function showSlides(): void {
  document.getElementById(HOLD_ID)?.remove();
}
