// Keeps the newest card in view while the work goes on. Any gesture of the person takes the view over; scrolling back to the
// newest card gives it back.
import { type RefObject, useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';

/** Sent by a page inside a card that the person scrolls: its own gestures don't reach the surface. */
export const GEN_READER_SCROLL_EVENT = 'lx:gen-reader-scroll';

export interface CardPlace {
  /** Within the scrolled content. */
  top: number;
  height: number;
  isActive: boolean;
  /** Its end is to be seen, and not its top. */
  followsEnd: boolean;
}

const TOP_GAP_PX = 10;
/** So much of the finished cards stays visible above the newest. */
const RECORD_CONTEXT_PX = 240;
const MOST_CONTEXT_CARDS = 2;
const AT_BOTTOM_PX = 48;
/** A scroll event this soon after the surface's own scrolling isn't the person's. */
const OWN_SCROLL_WINDOW_MS = 160;
const EASE = 0.16;
/** In one animation frame. Less would be rounded away. */
const SLOWEST_PX = 2;

/** Where to scroll so that the newest card is read comfortably; null without cards. `end` is the largest position. */
export function followTarget(cards: readonly CardPlace[], viewHeight: number, end: number): number | null {
  const last = cards.at(-1);
  if (!last) return null;
  const within = (top: number) => Math.min(end, Math.max(0, top));
  if (last.followsEnd && last.height + TOP_GAP_PX > viewHeight)
    return within(last.top + last.height - viewHeight);
  const room = Math.min(RECORD_CONTEXT_PX, viewHeight - last.height - TOP_GAP_PX);
  let context = 0;
  for (const card of cards.slice(-1 - MOST_CONTEXT_CARDS, -1).reverse()) {
    if (card.isActive || context + card.height > room) break;
    context += card.height;
  }
  return within(last.top - TOP_GAP_PX - context);
}

/** `tick` grows with each new card. */
export function useFollowScroll(scroller: RefObject<HTMLElement | null>, tick: number): void {
  const follower = useRef<Follower | null>(null);
  useEffect(() => {
    if (!scroller.current) return;
    const begun = followCards(scroller.current);
    follower.current = begun;
    return begun.stop;
  }, [scroller]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new card is followed.
  useEffect(() => follower.current?.follow(), [tick]);
}

interface Follower {
  follow(): void;
  stop(): void;
}

export function followCards(scroller: HTMLElement): Follower {
  const heard = new AbortController();
  let isFollowing = true;
  let frame = 0;
  let ownScrollAt = Number.NEGATIVE_INFINITY;
  let ownTop = scroller.scrollTop;
  let lastTop = scroller.scrollTop;

  const end = () => Math.max(0, scroller.scrollHeight - scroller.clientHeight);
  const target = () => followTarget(placesOf(scroller), scroller.clientHeight, end()) ?? end();
  const moveTo = (top: number) => {
    ownScrollAt = performance.now();
    scroller.scrollTop = top;
    ownTop = scroller.scrollTop;
  };
  const step = () => {
    frame = 0;
    const from = scroller.scrollTop;
    const way = target() - from;
    if (!isFollowing || Math.abs(way) < 1) return;
    const isNear = prefersReducedMotion() || Math.abs(way) < 3;
    moveTo(from + (isNear ? way : Math.sign(way) * Math.max(SLOWEST_PX, Math.abs(way) * EASE)));
    if (!isNear && scroller.scrollTop !== from) frame = requestAnimationFrame(step);
  };
  const follow = () => {
    if (isFollowing) frame ||= requestAnimationFrame(step);
  };
  const letGo = () => {
    cancelAnimationFrame(frame);
    frame = 0;
    isFollowing = false;
  };
  const noteScroll = () => {
    const { scrollTop } = scroller;
    const moved = scrollTop - lastTop;
    lastTop = scrollTop;
    // A busy window hears of its own scrolling late.
    if (isFollowing && scrollTop === ownTop) return;
    if (performance.now() - ownScrollAt < OWN_SCROLL_WINDOW_MS) return;
    const wanted = target();
    isFollowing = !(moved < 0 && wanted > scrollTop) && Math.abs(scrollTop - wanted) <= AT_BOTTOM_PX;
  };

  const { signal } = heard;
  const passive = { passive: true, signal };
  for (const type of ['wheel', 'touchstart', 'pointerdown']) scroller.addEventListener(type, letGo, passive);
  for (const type of ['keydown', GEN_READER_SCROLL_EVENT]) scroller.addEventListener(type, letGo, { signal });
  scroller.addEventListener('scroll', noteScroll, passive);
  const growing = new ResizeObserver(follow);
  growing.observe(scroller);
  if (scroller.firstElementChild) growing.observe(scroller.firstElementChild);
  return {
    follow,
    stop() {
      heard.abort();
      growing.disconnect();
      cancelAnimationFrame(frame);
    },
  };
}

function placesOf(scroller: HTMLElement): CardPlace[] {
  const origin = scroller.getBoundingClientRect().top - scroller.scrollTop;
  return [...scroller.querySelectorAll<HTMLElement>('[data-testid^="gen-stream-card-"]')].map((card) => {
    const { top, height } = card.getBoundingClientRect();
    const { status, follow } = card.dataset;
    return { top: top - origin, height, isActive: status === 'active', followsEnd: follow === 'end' };
  });
}
