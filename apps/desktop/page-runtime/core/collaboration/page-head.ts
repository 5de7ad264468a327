/**
 * The styles, links, descriptions and title of the page follow a newer version of it. Scripts stay as they are, and so
 * does what the page's own scripts have put into the head since it was loaded.
 */
import { STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';

/** Remembers which elements of the head belong to the page itself. Called once its text has been read. */
export function noteAuthoredHead(): void {
  noteAuthored(describing(document));
}

/** For what the person's own edit has put into the head. */
export function noteAuthored(elements: Iterable<Element>): void {
  for (const el of elements) authored.add(el);
}

export function followHead(incoming: Document): void {
  const here = describing(document);
  let last: Element | null = null;
  for (const next of describing(incoming)) {
    const at = here.findIndex((el) => el.outerHTML === next.outerHTML);
    const el = at < 0 ? document.importNode(next, true) : here.splice(at, 1)[0]!;
    authored.add(el);
    if (at < 0 && last) last.after(el);
    else if (at < 0) document.head.prepend(el);
    last = el;
  }
  for (const el of here) if (authored.has(el)) el.remove();
}

const authored = new WeakSet<Element>();

function describing(doc: Document): Element[] {
  const own = [...(doc.head?.children ?? [])].filter((el) => /^(style|link|meta|title)$/.test(el.localName));
  return own.filter((el) => !el.matches(STRIPPED_ON_SAVE));
}
