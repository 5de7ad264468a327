/**
 * What the runtime takes off authored elements while a page is open, and how it comes back before markup leaves the
 * frame: event attributes, the address of a picture that did not load, and the typing in objects that are taken whole.
 * Whoever takes something writes it down here first. What the runtime lends a text that is written in is listed here, too.
 */

/** The event attributes that an element had, as a JSON object of name and text. */
export const HANDLERS_ATTR = 'data-lxp-handlers';

/** On a picture that shows a stand-in: a mark, its own address, and the address of the stand-in. */
export const IMG_FALLBACK_ATTR = 'data-veskarune-img-fallback';
export const IMG_AUTHORED_SRC_ATTR = 'data-lxp-authored-src';
export const IMG_STANDIN_ATTR = 'data-lxp-standin-src';

/** On an object that was closed to typing. Authors write `contenteditable="false"` themselves, and theirs stays. */
export const CLOSED_ATTR = 'data-lxp-closed';

/** Closes an object to typing for as long as the page is open. */
export function closeToTyping(el: Element): void {
  if (el.getAttribute('contenteditable') === 'false') return;
  el.setAttribute(CLOSED_ATTR, '');
  el.setAttribute('contenteditable', 'false');
}

/** On the text that somebody writes in, for as long as it has a role and a name for screen readers. */
export const NAMED_ATTR = 'data-lxp-named';
const NAMED_WITH = ['role', 'aria-label'];

/** Screen readers say the name when the keyboard comes into the text. An author who has given it a role or a name keeps them. */
export function lendName(el: Element, name: string): void {
  if (!name || [...NAMED_WITH, 'aria-labelledby'].some((own) => el.hasAttribute(own))) return;
  el.setAttribute(NAMED_ATTR, '');
  // A "textbox" would count as a control of the page, which presses go to.
  el.setAttribute('role', 'group');
  el.setAttribute('aria-label', name);
}

export function takeNameBack(el: Element): void {
  if (!el.hasAttribute(NAMED_ATTR)) return;
  for (const name of [...NAMED_WITH, NAMED_ATTR]) el.removeAttribute(name);
}

/** Takes one event attribute off the element and remembers it there. */
export function takeHandler(el: Element, name: string): void {
  const text = el.getAttribute(name);
  if (text === null) return;
  const taken = readTaken(el, HANDLERS_ATTR);
  el.setAttribute(HANDLERS_ATTR, JSON.stringify({ ...taken, [name]: text }));
  el.removeAttribute(name);
}

/** Puts everything back that was taken off this element. Attributes that were written since then win. */
export function giveBackTaken(el: Element): void {
  for (const [name, text] of Object.entries(readTaken(el, HANDLERS_ATTR))) {
    if (/^on/i.test(name)) setIfMissing(el, name, text);
  }
  if (el.hasAttribute(CLOSED_ATTR)) el.removeAttribute('contenteditable');
  takeNameBack(el);
  const standIn = el.getAttribute(IMG_STANDIN_ATTR);
  const authored = el.getAttribute(IMG_AUTHORED_SRC_ATTR);
  if (authored !== null && el.getAttribute('src') === standIn) el.setAttribute('src', authored);
}

function readTaken(el: Element, attribute: string): Record<string, unknown> {
  try {
    const taken: unknown = JSON.parse(el.getAttribute(attribute) ?? '{}');
    return typeof taken === 'object' && taken !== null ? (taken as Record<string, unknown>) : {};
  } catch {
    return {};
  }
}

function setIfMissing(el: Element, name: string, value: unknown): void {
  if (typeof value === 'string' && !el.hasAttribute(name)) el.setAttribute(name, value);
}
