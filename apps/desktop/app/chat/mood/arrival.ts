// The last messages of a conversation arrive one after the other when it is opened. One that has just begun here has
// nothing to arrive: its messages come as they are written.

import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import './arrival.css';

export const ARRIVE_CAP = 8;
const ARRIVE_MS = 520 + ARRIVE_CAP * 45 + 60;

export function useThreadArrival(
  scroller: RefObject<HTMLElement | null>,
  thread: { id: string; isLoaded: boolean; isTurnActive: boolean },
): void {
  const { id, isLoaded, isTurnActive } = thread;
  const born = useRef<{ id: string; isHere: boolean }>(null);
  if (born.current?.id !== id) born.current = { id, isHere: isTurnActive };
  // biome-ignore lint/correctness/useExhaustiveDependencies: each conversation arrives by itself.
  useLayoutEffect(() => {
    if (!isLoaded || !scroller.current || born.current?.isHere || prefersReducedMotion()) return;
    const arriving = messagesInView(scroller.current);
    for (const [step, message] of arriving.entries()) {
      message.dataset.arrive = '';
      message.style.setProperty('--ds-i', String(step));
    }
    const end = () => {
      for (const message of arriving) {
        delete message.dataset.arrive;
        message.style.removeProperty('--ds-i');
      }
    };
    const timer = setTimeout(end, ARRIVE_MS);
    return () => {
      clearTimeout(timer);
      end();
    };
  }, [id, isLoaded, scroller]);
}

/** Looked for from the end, so that a long conversation costs no more than a short one. */
function messagesInView(scroller: HTMLElement): HTMLElement[] {
  const { top, bottom } = scroller.getBoundingClientRect();
  const messages = scroller.getElementsByClassName('cht-msg');
  const seen: HTMLElement[] = [];
  for (let at = messages.length - 1; at >= 0 && seen.length < ARRIVE_CAP; at -= 1) {
    const message = messages[at] as HTMLElement;
    const box = message.getBoundingClientRect();
    if (box.height === 0 || box.top >= bottom) continue;
    if (box.bottom <= top) break;
    seen.push(message);
  }
  return seen.reverse();
}
