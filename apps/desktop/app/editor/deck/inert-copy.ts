// Copies of parts of a page that are safe to draw in the shell: nothing in them runs or loads another page.

const ACTIVE =
  'script, noscript, iframe, frame, frameset, object, embed, applet, portal, base, meta, template, animate, set';
const SCRIPT_ADDRESS = /^(?:javascript|vbscript):/i;
/** Browsers pass over these characters when they read an address. */
const UNSEEN = /[\u0000-\u0020]+/g;
const ADDRESSES = /^(?:href|xlink:href|src|action|formaction|data|ping|to|from|values)$/i;

/** Stays in the source's document, in which nothing runs, until whoever draws it takes it over. */
export function inertCopy(source: Element): Element {
  const copy = source.cloneNode(true) as Element;
  for (const el of copy.querySelectorAll(ACTIVE)) el.remove();
  for (const el of [copy, ...copy.querySelectorAll('*')]) makeInert(el);
  return copy;
}

export function mayStay(name: string, value: string): boolean {
  if (/^on/i.test(name) || /^(?:srcdoc|autoplay|autofocus|contenteditable|tabindex)$/i.test(name)) return false;
  return !ADDRESSES.test(name) || !SCRIPT_ADDRESS.test(value.replace(UNSEEN, ''));
}

function makeInert(el: Element): void {
  for (const { name, value } of [...el.attributes]) if (!mayStay(name, value)) el.removeAttribute(name);
}
