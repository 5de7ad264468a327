// An undo that goes away while the keyboard is on it leaves the keyboard at its line, not at the top of the page.
import { type RefObject, useEffect, useRef } from 'react';

export function useFocusAfterUndo(
  isShown: boolean,
  undo: RefObject<HTMLElement | null>,
  target: RefObject<HTMLElement | null>,
): void {
  const wasOnUndo = useRef(false);
  useEffect(() => {
    if (!isShown) {
      const { activeElement: now, body } = document;
      if (wasOnUndo.current && (!now || now === body)) target.current?.focus({ preventScroll: true });
      wasOnUndo.current = false;
      return;
    }
    const mark = ({ target: to }: FocusEvent): void => {
      wasOnUndo.current = to === undo.current;
    };
    const unmark = ({ target: from, relatedTarget: to }: FocusEvent): void => {
      if (from === undo.current && to) wasOnUndo.current = false;
    };
    wasOnUndo.current = document.activeElement === undo.current;
    document.addEventListener('focusin', mark);
    document.addEventListener('focusout', unmark);
    return () => {
      document.removeEventListener('focusin', mark);
      document.removeEventListener('focusout', unmark);
    };
  }, [isShown, undo, target]);
}
