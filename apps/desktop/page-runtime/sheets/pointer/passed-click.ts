import { countAsDrag } from '../../core/hover/gesture-phase.ts';
import { onEscape } from '../../core/input/on-escape.ts';

/** The click that ends a drag is about nothing that lies under it. To be called when the pointer is released. */
export function passOverClick(): void {
  const end = new AbortController();
  addEventListener('click', (event) => event.stopImmediatePropagation(), { signal: end.signal, capture: true });
  setTimeout(() => end.abort());
}

/**
 * What the pointer is doing is given up by Escape, by an undo, and when another window or a scrolling finger takes it. To be called when
 * it begins; `signal` is aborted at its end.
 */
export function whenGivenUp(signal: AbortSignal, cancel: () => void): void {
  const giveUp = () => {
    cancel();
    // The pointer is still down. Where another window has heard it go up, the next press is one of its own.
    const end = new AbortController();
    addEventListener('pointerup', passOverClick, { once: true, capture: true, signal: end.signal });
    addEventListener('pointerdown', () => end.abort(), { once: true, capture: true });
  };
  underWay = { signal, giveUp };
  countAsDrag(isUnderWay, giveUpNow);
  onEscape(signal, giveUp);
  addEventListener('blur', giveUp, { signal });
  addEventListener('pointercancel', cancel, { signal });
}

let underWay: { signal: AbortSignal; giveUp(): void } | null = null;

function isUnderWay(): boolean {
  return underWay?.signal.aborted === false;
}

function giveUpNow(): void {
  underWay?.giveUp();
}
