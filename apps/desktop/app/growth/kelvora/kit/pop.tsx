// What opens beside a control of the console. The wrapper holds both:
//
//   <span>
//     <button aria-expanded={isOpen} …>…</button>
//     <Pop open={isOpen} onClose={close}>…</Pop>
//   </span>
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { MARGIN } from '../../../core/kit/menus/menu-placement.ts';
import { useHasMore } from './has-more.ts';
import './surfaces.css';

/**
 * Pop mounts its inner part only while it is open, so listeners, placement and focus handling
 * begin and end with each opening. It doesn't close itself: a press outside the wrapper or an
 * unclaimed Escape calls onClose, and the owner then changes open.
 */
export interface PopProps {
  open: boolean;
  onClose(): void;
  /** Above the control. */
  up?: boolean;
  children: ReactNode;
}

export function Pop({ open, ...more }: PopProps): ReactNode {
  return open && <OpenPop {...more} />;
}

function OpenPop({ onClose, up, children }: Omit<PopProps, 'open'>): ReactNode {
  const [ref, hasMore] = useHasMore(true);
  const close = useRef(onClose);
  // Renewed at each render, so the listeners call the latest onClose without being attached again.
  close.current = onClose;
  useEffect(() => {
    const press = ({ target }: MouseEvent): void => {
      // Tested against the wrapper, not the popover, so that a press on the control is left to the
      // control.
      if (!ref.current?.parentElement?.contains(target as Node)) close.current();
    };
    // What closes something else by this key has taken it.
    const key = (event: KeyboardEvent): void => {
      if (keyOf(event) === 'Escape' && !event.defaultPrevented) close.current();
    };
    document.addEventListener('mousedown', press);
    document.addEventListener('keydown', key);
    return () => {
      document.removeEventListener('mousedown', press);
      document.removeEventListener('keydown', key);
    };
  }, [ref]);
  useLayoutEffect(() => {
    const pop = ref.current!;
    const opener = document.activeElement;
    holdInWindow(pop);
    return () => {
      // Layout cleanup runs before the element is taken out, while the focus can still be found
      // inside. Focus that has moved elsewhere is left there.
      if (pop.contains(document.activeElement) && opener instanceof HTMLElement) opener.focus();
    };
  }, [ref]);
  const classes = ['kl-light-pop', up && 'kl-light-up', hasMore && 'kl-light-hasmore'];
  return (
    <div ref={ref} className={classes.filter(Boolean).join(' ')}>
      {children}
    </div>
  );
}

function holdInWindow(pop: HTMLElement): void {
  const { left, right } = pop.getBoundingClientRect();
  const over = Math.max(0, right - innerWidth + MARGIN);
  // If MARGIN were 8 in a window of 1200, a popover from 900 to 1210 would move left by 18; one
  // from 10 to 1210 only by 2, as its left edge may not pass the margin.
  const move = over ? -Math.min(over, left - MARGIN) : Math.max(0, MARGIN - left);
  if (move) pop.style.translate = `${move}px`;
}

export interface PopRowProps {
  icon?: ReactNode;
  k?: string;
  children: ReactNode;
}

export function PopRow({ icon, k, children }: PopRowProps): ReactNode {
  return (
    <p className="kl-light-poprow">
      {icon && <i aria-hidden="true">{icon}</i>}
      {k && <b>{k}</b>}
      <span>{children}</span>
    </p>
  );
}
