// For what may be open before the page beneath it is: a page that has just loaded takes the keyboard, and Escape and every
// letter would go there.
import { type RefObject, useEffect } from 'react';

/** Gives the keyboard back to the dialog when a frame outside of it has taken it, while the dialog lies over the page. */
export function useKeptKeyboard(dialog: RefObject<HTMLElement | null>, isOver = true): void {
  useEffect(() => {
    if (!isOver) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const takeBack = (): void => {
      // The frame has the focus only after this event.
      timer = setTimeout(() => {
        const { activeElement: now } = document;
        const isTaken = now instanceof HTMLIFrameElement && !now.closest('[aria-modal="true"]');
        if (!isTaken || !dialog.current) return;
        if (!dialog.current.hasAttribute('tabindex')) dialog.current.tabIndex = -1;
        dialog.current.focus();
      });
    };
    takeBack();
    window.addEventListener('blur', takeBack);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('blur', takeBack);
    };
  }, [dialog, isOver]);
}
