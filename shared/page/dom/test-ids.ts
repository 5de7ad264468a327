// For tests: an element's position id, found by its way up, as the slow way to what `ensureElementIds` gives.
import { flyHash } from '#shared/text/content-hash.ts';
import { pathOfFor } from './id-paths.ts';

export function deterministicIdsFor(doc: Document): (el: Element, salt?: number) => string {
  const pathOf = pathOfFor(doc);
  return (el, salt = 0) => `e${flyHash(`${pathOf(el)}|${salt}`)}`;
}
