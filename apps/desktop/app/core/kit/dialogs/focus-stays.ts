// Where one step follows the other, the button that was pressed is gone with its step. The keyboard goes on from the same
// place, not from the top of the page.
import { type RefObject, useEffect } from 'react';

/** When what had the focus in this place is gone, the place itself takes it. It needs a `tabIndex` of -1. */
export function useFocusStays(ref: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const place = ref.current;
    if (!place) return;
    let wasInside = place.contains(document.activeElement);
    const note = ({ target }: FocusEvent): void => {
      wasInside = place.contains(target as Node);
    };
    const changes = new MutationObserver(() => {
      if (wasInside && document.activeElement === document.body) place.focus({ preventScroll: true });
    });
    document.addEventListener('focusin', note);
    changes.observe(place, { childList: true, subtree: true });
    return () => {
      document.removeEventListener('focusin', note);
      changes.disconnect();
    };
  }, [ref]);
}
