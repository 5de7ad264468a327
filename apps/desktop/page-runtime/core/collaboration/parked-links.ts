/**
 * A link that is being edited is parked: without its address a press in its text puts the caret there and drags
 * nothing. Markup that leaves the frame meanwhile has the address all the same.
 */
import { PARKED_ATTR } from '../operations/taken-attributes.ts';

export function parkLink(a: HTMLAnchorElement): void {
  if (parked.has(a)) return;
  const had = { href: a.getAttribute('href'), draggable: a.getAttribute('draggable') };
  parked.set(a, had);
  a.setAttribute(PARKED_ATTR, JSON.stringify(had));
  a.removeAttribute('href');
  a.setAttribute('draggable', 'false');
}

/** Gives a parked link back what it had. False for one that is not parked. */
export function restoreLink(a: HTMLAnchorElement): boolean {
  const had = parked.get(a);
  if (!had) return false;
  parked.delete(a);
  a.removeAttribute(PARKED_ATTR);
  if (!a.hasAttribute('href') && had.href !== null) a.setAttribute('href', had.href);
  if (had.draggable === null) a.removeAttribute('draggable');
  else a.setAttribute('draggable', had.draggable);
  return true;
}

const parked = new WeakMap<HTMLAnchorElement, { href: string | null; draggable: string | null }>();
