// Keeps the end of a conversation in view while it grows, until the person scrolls up. Back at the end, it follows again.
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';

const AT_END_PX = 48;

/** The scrolled element's first child is the content. Another `key` is another conversation, which shows its end. */
export function useFollowEnd(scroller: RefObject<HTMLElement | null>, key: string): { follow(): void } {
  const isFollowing = useRef(true);
  const last = useRef(0);
  const toEnd = useRef(() => {
    const { current } = scroller;
    if (!current || !isFollowing.current) return;
    current.scrollTop = current.scrollHeight;
    last.current = current.scrollTop;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each conversation begins at its end.
  useLayoutEffect(() => {
    isFollowing.current = true;
    toEnd.current();
  }, [key]);
  useEffect(() => {
    const frame = scroller.current;
    if (!frame) return;
    const onScroll = () => {
      const { scrollTop, scrollHeight, clientHeight } = frame;
      const isAtEnd = scrollHeight - clientHeight - scrollTop < AT_END_PX;
      if (isAtEnd) isFollowing.current = true;
      else if (scrollTop < last.current) isFollowing.current = false;
      last.current = scrollTop;
    };
    frame.addEventListener('scroll', onScroll, { passive: true });
    const growing = new ResizeObserver(toEnd.current);
    growing.observe(frame);
    if (frame.firstElementChild) growing.observe(frame.firstElementChild);
    return () => {
      frame.removeEventListener('scroll', onScroll);
      growing.disconnect();
    };
  }, [scroller]);
  const handle = useRef({
    follow() {
      isFollowing.current = true;
      toEnd.current();
    },
  });
  return handle.current;
}
