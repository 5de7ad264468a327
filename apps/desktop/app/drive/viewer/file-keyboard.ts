// A file that has just been opened can be read on by keyboard at once: Page Down turns its pages, and the arrows move in it.
import { type RefObject, useEffect } from 'react';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';

/** What scrolls or plays a file. */
const SHOWN = 'section[tabindex="0"], iframe.fv-doc.fv-lands, audio, video';

/** The file comes into `body` after a while. Whoever has gone somewhere else meanwhile stays there. */
export function useFileKeyboard(body: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const view = body.current;
    if (!view) return;
    const offer = (): void => {
      const file = view.querySelector<HTMLElement>(SHOWN);
      if (!file) return;
      arrival.disconnect();
      const { activeElement: now } = document;
      if ((now && now !== document.body) || isDialogOpen()) return;
      // As a page that was just opened, it has no ring until the keyboard comes back to it.
      file.dataset.arrived = '';
      file.addEventListener('blur', () => delete file.dataset.arrived, { once: true });
      file.focus({ preventScroll: true });
    };
    const arrival = new MutationObserver(offer);
    arrival.observe(view, { childList: true, subtree: true, attributeFilter: ['class'] });
    offer();
    return () => arrival.disconnect();
  }, [body]);
}
