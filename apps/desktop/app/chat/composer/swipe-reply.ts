// A finger that draws a message aside replies to it.
import { type PointerEvent, useMemo, useRef } from 'react';

/**
 * One touch under way: `x` and `y` are where it began, `offset` is how far the element is drawn
 * aside in pixels, and `isClaimed` says that the movement counts as a swipe.
 */
interface Swipe {
  id: string;
  element: HTMLElement;
  x: number;
  y: number;
  offset: number;
  isClaimed: boolean;
}

export type SwipeHandlers = Record<
  'onPointerDown' | 'onPointerMove' | 'onPointerUp' | 'onPointerCancel',
  (event: PointerEvent<HTMLElement>) => void
>;

/**
 * All distances are in pixels. REPLIES_AT may not exceed FARTHEST: the offset is capped there, so
 * no swipe could reply any more.
 */
const CLAIMED_AT = 12;
const SCROLLS_AT = 10;
const REPLIES_AT = 56;
const FARTHEST = 72;
const BUZZ_MS = 8;

/** For the elements that carry a message's id as `data-msg-id`. */
export function useSwipeReply({ onReply }: { onReply(messageId: string): void }): SwipeHandlers {
  const reply = useRef(onReply);
  reply.current = onReply;
  // Made once, because the swipe under way lives in the closure and new handlers would lose it.
  // The ref still brings them the latest `onReply`.
  return useMemo(() => swipeHandlers((id) => reply.current(id)), []);
}

function swipeHandlers(onReply: (messageId: string) => void): SwipeHandlers {
  let swipe: Swipe | null = null;
  const end = () => {
    if (!swipe) return;
    const { id, element, isClaimed, offset } = swipe;
    // Cleared before `onReply` runs, so a second ending event finds nothing to do.
    swipe = null;
    element.style.removeProperty('transform');
    element.style.removeProperty('--swipe');
    delete element.dataset.swiping;
    // Counts the offset of the last move, so a message that is drawn to 60 and back to 30 doesn't
    // reply.
    if (!isClaimed || offset < REPLIES_AT) return;
    navigator.vibrate?.(BUZZ_MS);
    onReply(id);
  };
  return {
    onPointerDown({ pointerType, currentTarget: element, pointerId, clientX: x, clientY: y }) {
      const id = element.dataset.msgId;
      if (pointerType !== 'touch' || !id) return;
      swipe = { id, element, x, y, offset: 0, isClaimed: false };
      try {
        element.setPointerCapture(pointerId);
      } catch {
        // The finger is already gone.
      }
    },
    onPointerMove({ clientX, clientY }) {
      if (!swipe) return;
      const [across, down] = [clientX - swipe.x, Math.abs(clientY - swipe.y)];
      if (!swipe.isClaimed) {
        // Before the claim, 11 down and 5 across is a scroll and drops the swipe; no style has
        // been written yet, so nothing needs undoing. 12 across and 8 down claims it, and from
        // then on vertical movement is ignored. A move to the left is negative and claims nothing.
        if (down > SCROLLS_AT && down > Math.abs(across)) swipe = null;
        if (!swipe || across < CLAIMED_AT) return;
        swipe.isClaimed = true;
      }
      swipe.offset = Math.max(0, Math.min(FARTHEST, across));
      const { style, dataset } = swipe.element;
      style.transform = `translateX(${swipe.offset}px)`;
      // Progress towards a reply for the stylesheet: 28 px give 0.5, and 56 px or more give 1.
      style.setProperty('--swipe', `${Math.min(1, swipe.offset / REPLIES_AT)}`);
      dataset.swiping = '';
    },
    onPointerUp: end,
    onPointerCancel: end,
  };
}
