/** A slide carries two marks. Pages that were written elsewhere sometimes have only one of them. */
import { PRESENTATION_ROOT_SELECTOR, PRESENTATION_V1 } from '#shared/page/format/visual-contracts.ts';

/** The attributes by which the contract knows a slide. */
export const SLIDE_MARKER_ATTRS = Array.from(
  PRESENTATION_V1.editorProfile.container.matchAll(/\[([\w-]+)\]/g),
  ([, name]) => name!,
);

/** Completes the sections of every deck below the root that have one of the marks; answers what was added where. */
export function repairSlideMarkers(root: Element): { el: Element; attribute: string }[] {
  if (SLIDE_MARKER_ATTRS.length !== 2) return [];
  const decks = [root, ...root.querySelectorAll(PRESENTATION_ROOT_SELECTOR)].filter((el) =>
    el.matches(PRESENTATION_ROOT_SELECTOR),
  );
  const sections = new Set(decks.flatMap((deck) => [...deck.querySelectorAll('section')]));
  return [...sections].flatMap((el) => {
    const missing = SLIDE_MARKER_ATTRS.filter((mark) => !el.hasAttribute(mark));
    if (missing.length !== 1) return [];
    el.setAttribute(missing[0]!, '');
    return [{ el, attribute: missing[0]! }];
  });
}
