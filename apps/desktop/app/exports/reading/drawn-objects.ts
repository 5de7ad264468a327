// What a page draws itself: charts, diagrams, signatures. A format can hold a picture of them, or tell their words.

/** The drawings of a page, none inside another. */
export function drawnObjects(doc: Document): Element[] {
  return [...doc.querySelectorAll(DRAWN)].filter(
    (el) =>
      !el.closest('[data-lx-equation], math, [data-veskarune-overlay], [hidden], noscript') &&
      !el.parentElement?.closest(DRAWN),
  );
}

const DRAWN = '[data-lx-draw], svg';

/** Puts the words of each drawing in its place. */
export function describeObjects(doc: Document): void {
  for (const el of drawnObjects(doc)) {
    const words = descriptionOf(el);
    el.replaceWith(...(words ? [` ${words} `] : []));
  }
}

/** Its name and what is written in it: "How a stall gets its place: A maker applies, Room left?" */
export function descriptionOf(el: Element): string {
  const name = oneLine(
    (el.getAttribute('aria-label') ?? el.closest('figure')?.getAttribute('aria-label')) || '',
  );
  const places = new Set<Element>();
  const texts = el.ownerDocument.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const parent = texts.currentNode.parentElement!;
    if (!parent.closest(UNWRITTEN)) places.add(parent.closest(TEXTS) ?? parent);
  }
  const written = [...places].map((place) => oneLine(place.textContent)).filter((text) => /\p{L}/u.test(text));
  const words = [...new Set(written)].filter((text) => text !== name).join(', ');
  return name && words ? `${name}: ${words}` : name || words;
}

const UNWRITTEN = 'title, desc, metadata, defs, style, script, template, [data-veskarune-overlay]';
const TEXTS = 'text, p, li, h1, h2, h3, h4, h5, h6, [data-lx-shape-text]';

function oneLine(text: string | null): string {
  return (text ?? '').replace(/\s+/g, ' ').trim();
}
