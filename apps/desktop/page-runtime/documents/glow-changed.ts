/** Shows a person what Vyr has just changed in the page: a ring runs out from each element, one after the other. */
import { selectorForElementId } from '#shared/page/element-id.ts';

/**
 * Lights the elements with these ids and answers how many there are. One report of a change, known by its nonce, lights
 * them once.
 */
export function glowChanged(
  doc: Document,
  ids: readonly string[],
  nonce: string,
  bringIntoView: (el: Element) => void,
): number {
  if (nonce && seen.has(nonce)) return 0;
  const elements = ids.slice(0, MOST).flatMap((id) => doc.querySelector(selectorForElementId(id)) ?? []);
  const [first] = elements;
  if (!first) return 0;
  if (nonce) seen.add(nonce);
  const { top, bottom } = first.getBoundingClientRect();
  const view = doc.defaultView ?? window;
  if (bottom < 0 || top > view.innerHeight) bringIntoView(first);
  if (view.matchMedia('(prefers-reduced-motion: reduce)').matches) return elements.length;
  elements.forEach((el, at) => {
    try {
      el.animate(GLOW, { duration: 1500, delay: 90 * Math.min(at, 8), easing: 'cubic-bezier(.2,.75,.15,1)' });
    } catch {
      // The others glow all the same.
    }
  });
  return elements.length;
}

const MOST = 24;
const seen = new Set<string>();

const GLOW: Keyframe[] = [
  { boxShadow: '0 0 0 0 rgba(20,184,166,0)', backgroundColor: 'rgba(20,184,166,0)' },
  { boxShadow: '0 0 0 4px rgba(20,184,166,.32)', backgroundColor: 'rgba(20,184,166,.09)', offset: 0.32 },
  { boxShadow: '0 0 0 12px rgba(20,184,166,0)', backgroundColor: 'rgba(20,184,166,0)' },
];
