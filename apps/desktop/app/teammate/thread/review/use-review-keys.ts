// The keys of a review. They work in the dock, and on the bare page as long as nothing else could be meant.
import { type RefObject, useEffect, useRef } from 'react';
import { type ReviewAction, reviewKey } from './review-input.ts';
import { hasTypedLately, isStray } from './typed-lately.ts';

const FIELDS = 'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [role="menu"]';
const MODALS = 'dialog[open], [aria-modal="true"]';
/** What the bare page counts. */
export const CARD = '[data-testid="teammate-review-card"]';

/** `act` answers whether the key is used up. */
export function useReviewKeys(
  dock: RefObject<HTMLElement | null>,
  act: (action: ReviewAction, event: KeyboardEvent) => boolean,
): void {
  const latest = useRef(act);
  latest.current = act;
  useEffect(() => {
    const hear = (event: KeyboardEvent): void => {
      const target = event.target as Element;
      if (event.defaultPrevented || target.closest?.(`${FIELDS}, ${MODALS}`)) return;
      if (dock.current?.contains(target) ? isStray(event) : !isMeantOnPage(target)) return;
      const action = reviewKey(event);
      if (action && latest.current(action, event)) event.preventDefault();
    };
    document.addEventListener('keydown', hear);
    return () => document.removeEventListener('keydown', hear);
  }, [dock]);
}

function isMeantOnPage(target: Element): boolean {
  const isBare = target === document.body || target === document.documentElement;
  return isBare && !hasTypedLately() && document.querySelectorAll(CARD).length === 1 && !isModalOpen();
}

/** Some stand there closed. */
function isModalOpen(): boolean {
  return [...document.querySelectorAll(MODALS)].some(
    (modal) => modal.checkVisibility({ visibilityProperty: true }) && !modal.closest('[inert]'),
  );
}
