// While a deck is presented its slide has the keyboard: the arrows reach it without a click. Until the slide can be seen, the
// shell keeps the keys.
import { useEffect } from 'react';
import { editorFrame, isFrameTarget } from '../frame/frame-target.ts';

const EVERY_MS = 150;
const MOST_TRIES = 12;

export function usePresentFocus(presenting: boolean): void {
  useEffect(() => {
    if (!presenting) return;
    let tries = 0;
    const timer = setInterval(() => {
      const frame = slideFrame();
      if (!frame) return;
      tries++;
      frame.focus({ preventScroll: true });
      frame.contentWindow?.focus();
      if (tries === MOST_TRIES || document.activeElement === frame) clearInterval(timer);
    }, EVERY_MS);
    return () => {
      clearInterval(timer);
      const focused = document.activeElement;
      if (focused instanceof HTMLIFrameElement) focused.blur();
    };
  }, [presenting]);
}

/** The largest frame that is large enough for a slide. */
function slideFrame(): HTMLIFrameElement | null {
  const areaOf = (frame: HTMLIFrameElement) => {
    const { width, height } = frame.getBoundingClientRect();
    return width > 200 && height > 150 && frame.checkVisibility({ visibilityProperty: true })
      ? width * height
      : 0;
  };
  // The frame in which the deck was edited stays in sight until the presented one is there.
  const isLeft = (frame: HTMLIFrameElement) => isFrameTarget(frame) && frame !== editorFrame();
  const [largest] = [...document.querySelectorAll('iframe')]
    .filter((frame) => !isLeft(frame))
    .map((frame) => ({ frame, area: areaOf(frame) }))
    .filter(({ area }) => area > 0)
    .sort((a, b) => b.area - a.area);
  return largest?.frame ?? null;
}
