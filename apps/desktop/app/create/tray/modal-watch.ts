// When the tray steps back: while a dialog is open, and while a screen wants all of the person's attention.
import { type RefObject, useEffect, useState } from 'react';
import { sendWindowEvent } from '../../core/window-events.ts';

/** The detail is whether any screen wants it. */
export const FOCUS_SURFACE_EVENT = 'lx:focus-surface';

const MODAL = '[aria-modal="true"]';

let holders = 0;

/** Wants all attention until the function that it answers is called. */
export function holdFocusSurface(): () => void {
  let isHeld = true;
  count(1);
  return () => {
    if (isHeld) count(-1);
    isHeld = false;
  };
}

function count(change: 1 | -1): void {
  holders += change;
  sendWindowEvent(FOCUS_SURFACE_EVENT, holders > 0);
}

export function useFocusSurfaceHeld(): boolean {
  const [isHeld, setHeld] = useState(holders > 0);
  useEffect(() => {
    const hear = (event: Event) => setHeld((event as CustomEvent).detail === true);
    setHeld(holders > 0);
    window.addEventListener(FOCUS_SURFACE_EVENT, hear);
    return () => window.removeEventListener(FOCUS_SURFACE_EVENT, hear);
  }, []);
  return isHeld;
}

/** A modal dialog is open in the window, other than one in `exclude`. */
export function useModalOpen(exclude: RefObject<Element | null>, enabled = true): boolean {
  const [isOpen, setOpen] = useState(false);
  const isWatching = enabled && typeof MutationObserver !== 'undefined';
  useEffect(() => {
    if (!isWatching) return;
    let frame = 0;
    const check = () => {
      frame = 0;
      setOpen(isModalOpen(exclude.current));
    };
    const observer = new MutationObserver(() => {
      frame ||= requestAnimationFrame(check);
    });
    observer.observe(document.body, {
      subtree: true,
      childList: true,
      attributeFilter: ['aria-modal', 'style', 'class', 'hidden'],
    });
    check();
    return () => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [isWatching, exclude]);
  return isWatching && isOpen;
}

function isModalOpen(exclude: Element | null): boolean {
  return [...document.querySelectorAll(MODAL)].some(
    (dialog) => !exclude?.contains(dialog) && dialog.checkVisibility({ visibilityProperty: true }),
  );
}
