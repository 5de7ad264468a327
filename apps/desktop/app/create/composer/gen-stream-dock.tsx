// The foot of a surface on which something is made: its buttons, always in reach. While somebody types on a touch screen it
// lies in the surface's own flow, so that it never covers the line that they write.
import { type ComponentProps, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isTextEntry } from '../../core/phone/typing.ts';
import './gen-stream-dock.css';

interface GenStreamDockProps extends ComponentProps<'div'> {
  /** As wide as a column of text. */
  narrow?: boolean;
  /** False: it stays where it stands in the page. */
  floats?: boolean;
}

/** The next field has the focus by then. */
const SETTLE_MS = 120;

export function GenStreamDock({
  narrow = false,
  floats = true,
  className = '',
  children,
  ...more
}: GenStreamDockProps): ReactNode {
  const bar = useRef<HTMLDivElement>(null);
  const isTyping = useTypingOutside(bar);
  const isFloating = floats && !isTyping;
  useRoomFor(bar, isFloating);
  return (
    <div
      {...more}
      ref={bar}
      className={`gsd ${className}`.trim()}
      data-narrow={narrow || undefined}
      data-floats={isFloating || undefined}
      data-toast-avoid=""
    >
      {children}
    </div>
  );
}

export function takesKeyboard(element: Element | null): boolean {
  return isTextEntry(element) || (element instanceof HTMLSelectElement && !element.disabled);
}

/** Where the pointer is a finger: does somebody type in a field that isn't the dock's own? */
function useTypingOutside(bar: { current: HTMLElement | null }): boolean {
  const [isTyping, setTyping] = useState(false);
  useEffect(() => {
    if (!window.matchMedia('(pointer: coarse)').matches) return;
    let settle: ReturnType<typeof setTimeout> | undefined;
    const isOutside = (element: Element | null) => takesKeyboard(element) && !bar.current?.contains(element);
    const enter = () => {
      if (!isOutside(document.activeElement)) return;
      clearTimeout(settle);
      setTyping(true);
    };
    const leave = ({ target }: FocusEvent) => {
      if (!takesKeyboard(target as Element)) return;
      clearTimeout(settle);
      settle = setTimeout(() => setTyping(isOutside(document.activeElement)), SETTLE_MS);
    };
    enter();
    document.addEventListener('focusin', enter);
    document.addEventListener('focusout', leave);
    return () => {
      clearTimeout(settle);
      document.removeEventListener('focusin', enter);
      document.removeEventListener('focusout', leave);
    };
  }, [bar]);
  return isTyping;
}

/** What scrolls beneath a floating dock ends above it. */
function useRoomFor(bar: { current: HTMLElement | null }, isFloating: boolean): void {
  useLayoutEffect(() => {
    const surface = bar.current?.parentElement;
    if (!surface || !isFloating) return;
    const measure = () => surface.style.setProperty('--gsd-room', `${bar.current?.offsetHeight ?? 0}px`);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(bar.current!);
    return () => {
      observer.disconnect();
      surface.style.removeProperty('--gsd-room');
    };
  }, [bar, isFloating]);
}
