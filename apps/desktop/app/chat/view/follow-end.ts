// Keeps the end of a conversation in view while it grows, until the person scrolls up. Back at the end, it follows again. What is
// being built stands below the last answer, and may fill the window: then the view stays with what was said last.
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';

const AT_END_PX = 48;
const ABOVE_SAID_PX = 16;

/** The scrolled element's first child is the content. Another `key` is another conversation, which shows its end. */
export function useFollowEnd(
  scroller: RefObject<HTMLElement | null>,
  key: string,
): { follow(said?: Element | null): void } {
  const isFollowing = useRef(true);
  const isHeld = useRef(false);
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
    isHeld.current = false;
    toEnd.current();
  }, [key]);
  useEffect(() => {
    const frame = scroller.current;
    if (!frame) return;
    const onScroll = () => {
      const { scrollTop, scrollHeight, clientHeight } = frame;
      if (isHeld.current && Math.abs(scrollTop - last.current) < 2) return;
      isHeld.current = false;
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
  const handle = useRef<{ follow(said?: Element | null): void }>({
    follow(said) {
      isFollowing.current = true;
      isHeld.current = false;
      toEnd.current();
      const { current: frame } = scroller;
      if (!frame || !said) return;
      const [{ top, bottom: end }, mine] = [frame.getBoundingClientRect(), said.getBoundingClientRect()];
      if (end - mine.bottom < frame.clientHeight / 2) return;
      isFollowing.current = false;
      isHeld.current = true;
      frame.scrollTop += mine.top - top - ABOVE_SAID_PX;
      last.current = frame.scrollTop;
    },
  });
  return handle.current;
}
