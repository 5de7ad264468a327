/** A slide carries two marks. Pages that were written elsewhere sometimes have only one of them. */
import { PRESENTATION_ROOT_SELECTOR } from '#shared/page/format/visual-contracts.ts';

const MARKS = ['data-lumivex-slide', 'data-lumivex-canvas'] as const;

/** Completes the sections of every deck below the root that have one of the marks; answers what was added where. */
export function repairSlideMarkers(root: Element): { element: Element; attribute: string }[] {
  const decks = [root, ...root.querySelectorAll(PRESENTATION_ROOT_SELECTOR)].filter((el) =>
    el.matches(PRESENTATION_ROOT_SELECTOR),
  );
  const sections = new Set(decks.flatMap((deck) => [...deck.querySelectorAll('section')]));
  return [...sections].flatMap((element) => {
    const missing = MARKS.filter((mark) => !element.hasAttribute(mark));
    if (missing.length !== 1) return [];
    element.setAttribute(missing[0]!, '');
    return [{ element, attribute: missing[0]! }];
  });
}
