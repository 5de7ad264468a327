// Holds the page at its top while what stands there comes in: browsers move it to keep in place what has just been moved down.
import { type RefObject, useEffect } from 'react';
import { isTextEntry } from '../core/phone/typing.ts';

const ENDS_AFTER_MS = 1500;
const ASSERTED_AT_MS = [0, 300, 900];
const SCROLLS = new Set(['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End', ' ', 'Spacebar']);

/** The address names a part of the page: that is what the person came to see. */
const INITIAL_SEE = typeof location !== 'undefined' && location.hash.length > 1;

export function useTopPin(scroller: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const area = scroller.current;
    if (area && !INITIAL_SEE) return holdAtTop(area);
  }, [scroller]);
}

/** Until the person scrolls, and not for long. Answers how to end it. */
export function holdAtTop(area: HTMLElement): () => void {
  const assert = () => {
    const field = document.activeElement;
    if (area.scrollTop !== 0 && !(area.contains(field) && isTextEntry(field))) area.scrollTop = 0;
  };
  const listening = new AbortController();
  const clocks = ASSERTED_AT_MS.map((ms) => setTimeout(assert, ms));
  const end = () => {
    listening.abort();
    for (const clock of clocks) clearTimeout(clock);
  };
  clocks.push(setTimeout(end, ENDS_AFTER_MS));
  const options = { signal: listening.signal, passive: true, capture: true };
  area.addEventListener('scroll', assert, options);
  area.addEventListener('wheel', end, options);
  area.addEventListener('touchstart', end, options);
  area.addEventListener(
    'pointerdown',
    ({ target }) => !(target instanceof HTMLIFrameElement) && end(),
    options,
  );
  const press = ({ key, target }: KeyboardEvent) => {
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (SCROLLS.has(key) && !isField) end();
  };
  window.addEventListener('keydown', press, options);
  return end;
}
