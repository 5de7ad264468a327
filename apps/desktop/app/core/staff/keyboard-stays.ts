// A button that was pressed may be gone with what it has changed. The keyboard stays in the place around it.
import { type FocusEvent, type RefObject, useEffect, useRef } from 'react';

/** For the element of `place`, which takes the focus (`tabIndex={-1}`) and gets what this answers. */
export function useKeyboardStays(place: RefObject<HTMLElement | null>) {
  const isWithin = useRef(false);
  useEffect(() => {
    if (isWithin.current && document.activeElement === document.body) place.current?.focus();
  });
  return {
    onFocusCapture: () => {
      isWithin.current = true;
    },
    onBlurCapture: ({ currentTarget, relatedTarget }: FocusEvent) => {
      // A question that was asked from here leads back.
      const isAsked = relatedTarget?.closest('[aria-modal="true"]') != null;
      isWithin.current = isAsked || currentTarget.contains(relatedTarget);
    },
  };
}
