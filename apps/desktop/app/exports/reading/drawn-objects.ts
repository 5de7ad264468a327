// What a page draws itself: charts, diagrams, signatures. A format can hold a picture of them, or tell their words.

/** The drawings of a page. */
const DRAWN = '[data-lx-draw], svg';
/** Pictures that are shown in part, or in other colours than their files have. */
const CHANGED = '[data-lx-crop], img[data-lx-adjust]';

/** Everything that looks otherwise in the page than any file does, none inside another. */
export function drawnObjects(doc: Document): Element[] {
  return outermost(doc, `${DRAWN}, ${CHANGED}`);
}

/** Puts the words of each drawing in its place. */
export function describeObjects(doc: Document): void {
  for (const el of outermost(doc, DRAWN)) {
    const words = descriptionOf(el);
    el.replaceWith(...(words ? [` ${words} `] : []));
  }
}

function outermost(doc: Document, selector: string): Element[] {
  return [...doc.querySelectorAll(selector)].filter(
    (el) => !el.closest(NOT_SHOWN) && !el.parentElement?.closest(selector),
  );
}

const NOT_SHOWN = '[data-lx-equation], math, [data-veskarune-overlay], [hidden], noscript';

/** Its name and what is written in it: "How a stall gets its place: A maker applies, Room left?" */
export function descriptionOf(el: Element): string {
  const picture = el.matches(CHANGED) && (el.matches('img') ? el : el.querySelector('img'));
  if (picture) return picture.getAttribute('alt') ?? '';
  const name = oneLine(
    (el.getAttribute('aria-label') ?? el.closest('figure')?.getAttribute('aria-label')) || '',
  );
  const places = new Set<Element>();
  const texts = el.ownerDocument.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const parent = texts.currentNode.parentElement!;
    if (texts.currentNode.nodeValue?.trim() && !parent.closest(UNWRITTEN))
      places.add(parent.closest(TEXTS) ?? parent);
  }
  const written = [...places].map((place) => oneLine(place.textContent)).filter((text) => !TICK.test(text));
  const words = [...new Set(written)].filter((text) => text !== name).join(', ');
  return name && words ? `${name}: ${words}` : name || words;
}

/** The numbers beside a chart, such as "1.5k", say nothing by themselves. */
const TICK = /^[^\p{L}]*$|^\d[\d.,\s]*\p{L}?$/u;
const UNWRITTEN = 'title, desc, metadata, defs, style, script, template, [data-veskarune-overlay]';
const TEXTS = 'text, p, li, h1, h2, h3, h4, h5, h6, [data-lx-shape-text]';

function oneLine(text: string | null): string {
  return (text ?? '').replace(/\s+/g, ' ').trim();
}
