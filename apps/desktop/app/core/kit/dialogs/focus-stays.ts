// What was pressed may be gone with what it has changed: a button with its step, a row with its list. The keyboard goes on
// from the same place, not from the top of the page.
import { type RefObject, useEffect } from 'react';

/** When what had the focus in this place is gone, the place itself takes it. It needs a `tabIndex` of -1, and is there at once. */
export function useFocusStays(ref: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const place = ref.current;
    if (!place) return;
    let wasInside = place.contains(document.activeElement);
    const note = ({ target }: Event): void => {
      const element = target as Element;
      // A question that was asked from here leads back.
      const question = element.closest?.('[aria-modal="true"]');
      const isAsked = question != null && !question.contains(place);
      wasInside = place.contains(element) || (wasInside && isAsked);
    };
    const changes = new MutationObserver(() => {
      if (wasInside && document.activeElement === document.body) place.focus({ preventScroll: true });
    });
    document.addEventListener('focusin', note);
    // Whoever presses where nothing takes the focus has left, too.
    document.addEventListener('pointerdown', note);
    // The question closes outside of this place.
    changes.observe(document.body, { childList: true, subtree: true });
    return () => {
      document.removeEventListener('focusin', note);
      document.removeEventListener('pointerdown', note);
      changes.disconnect();
    };
  }, [ref]);
}
