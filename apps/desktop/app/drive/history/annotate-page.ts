// A copy of a page that shows what changed in it: changed elements are marked, removed ones stand where they were.
import { ID_ATTRS } from './page-elements.ts';

export type ChangeKind = 'text' | 'style' | 'attr' | 'added' | 'removed';

/** Elements of the older page and what they are in the newer one. */
export type Pairing = ReadonlyMap<Element, Element>;

export const HIGHLIGHT_CSS = `
[data-vh-change]{outline:2px solid #b7791f!important;outline-offset:2px;background-color:#f6ad5533!important;border-radius:3px}
[data-vh-change=style],[data-vh-change=attr]{outline-color:#3b6fc4!important;background-color:#5b8def26!important}
[data-vh-change=added]{outline-color:#22703f!important;background-color:#38a16933!important}
[data-vh-change=removed]{outline:2px dashed #b3291f!important;background-color:#e53e3e26!important;opacity:.7;text-decoration:line-through}
`;

/** Changes the newer page and gives its text. `firstRemoved` is the number of the first removed element's change. */
export function annotate(
  newer: Document,
  marks: ReadonlyMap<Element, ChangeKind>,
  removed: readonly Element[],
  numbers: ReadonlyMap<Element, number> = new Map(),
  firstRemoved = 0,
  pairing?: Pairing,
): string {
  for (const script of newer.querySelectorAll('script')) script.remove();
  for (const [el, kind] of marks) {
    el.setAttribute('data-vh-change', kind);
    const number = numbers.get(el);
    if (number !== undefined) el.setAttribute('data-vh-index', String(number));
  }
  // What was removed in a row stands in a row: each behind the one before it.
  const standing = new Map(pairing);
  removed.forEach((el, nth) => {
    const ghost = newer.importNode(el, true);
    for (const active of ghost.querySelectorAll('script, iframe, object, embed')) active.remove();
    for (const name of ID_ATTRS) ghost.removeAttribute(name);
    ghost.setAttribute('data-vh-change', 'removed');
    ghost.setAttribute('data-vh-index', String(firstRemoved + nth));
    if (place(newer, el, ghost, standing)) standing.set(el, ghost);
  });
  const style = newer.createElement('style');
  style.setAttribute('data-vh-style', '');
  style.textContent = HIGHLIGHT_CSS;
  (newer.head ?? newer.documentElement).append(style);
  return `<!DOCTYPE html>${newer.documentElement.outerHTML}`;
}

/** Puts a removed element's ghost beside its old neighbours, or else into what held it. False: nothing is left of them. */
export function place(newer: Document, removed: Element, ghost: Element, pairing?: Pairing): boolean {
  const counterpart = (el: Element): Element | null => counterpartOf(newer, el, pairing);
  for (let el = removed.previousElementSibling; el; el = el.previousElementSibling) {
    const found = counterpart(el);
    if (found) return put(() => found.after(ghost));
  }
  for (let el = removed.nextElementSibling; el; el = el.nextElementSibling) {
    const found = counterpart(el);
    if (found) return put(() => found.before(ghost));
  }
  for (let el = removed.parentElement; el; el = el.parentElement) {
    const found = counterpart(el);
    if (found) return put(() => found.append(ghost));
  }
  return false;
}

function put(step: () => void): true {
  step();
  return true;
}

function counterpartOf(newer: Document, el: Element, pairing?: Pairing): Element | null {
  const paired = pairing?.get(el);
  if (paired && newer.contains(paired)) return paired;
  for (const name of ID_ATTRS) {
    const id = el.getAttribute(name);
    const found = id && newer.querySelector(`[${name}="${CSS.escape(id)}"]`);
    if (found) return found;
  }
  return null;
}
