/**
 * Tells the shell that the person is typing, so that nothing of its own comes between two letters. What they change is
 * told late: a cell of a sheet once it is whole, a search or an answer in a form never.
 */
import { postToHost } from '../frame/host-link.ts';

const EACH_MS = 1000;

/** Must hear the keys before anybody stops them. */
export function installTypingSigns(): void {
  let toldAt = Number.NEGATIVE_INFINITY;
  const tell = (event: Event): void => {
    if (!event.isTrusted || event.timeStamp - toldAt < EACH_MS) return;
    toldAt = event.timeStamp;
    postToHost('person:typing');
  };
  addEventListener('keydown', tell, { capture: true, passive: true });
  // What is spoken, or written by hand, presses no key.
  addEventListener('input', tell, { capture: true, passive: true });
  const tellOfEscape = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape' || !event.isTrusted) return;
    // By then, everybody who could have a use for it has heard it.
    setTimeout(() => event.defaultPrevented || postToHost('person:escape'));
  };
  addEventListener('keydown', tellOfEscape, { capture: true, passive: true });
}

/**
 * The same for as long as a menu, a dialog or a hint stands open in the page: nothing comes over what the person looks at. `onGone` is
 * called soon after it has gone, however that came.
 */
export function tellWhileOpen(tool: Element, onGone?: () => void): void {
  postToHost('person:typing');
  const timer = setInterval(() => {
    if (tool.isConnected) {
      postToHost('person:typing');
      return;
    }
    clearInterval(timer);
    onGone?.();
  }, EACH_MS);
}
