// Which elements of a page an edit has changed. A change inside an element that has its own id counts for that one alone.
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';

const MARKED = `[${ELEMENT_ID_ATTR}]`;

export function changedIds(
  before: string,
  after: string,
  parse: (html: string) => Document = parsePage,
): string[] {
  const docs: Document[] = [];
  const open = (html: string) => {
    docs.push(parse(html));
    return elementsById(docs.at(-1)!);
  };
  try {
    const [old, now] = [open(before), open(after)];
    const changed: string[] = [];
    for (const [id, el] of now) {
      const was = old.get(id);
      if (was) {
        if (ownMarkup(was) !== ownMarkup(el)) changed.push(id);
        continue;
      }
      // A new section is told by its top element.
      const above = el.parentElement?.closest(MARKED)?.getAttribute(ELEMENT_ID_ATTR);
      if (!above || old.has(above)) changed.push(id);
    }
    return changed;
  } finally {
    for (const doc of docs) releaseParsedDocument(doc);
  }
}

function elementsById(doc: Document): Map<string, Element> {
  const found = new Map<string, Element>();
  for (const el of doc.body.querySelectorAll(MARKED)) {
    const id = el.getAttribute(ELEMENT_ID_ATTR);
    if (id && !found.has(id)) found.set(id, el);
  }
  return found;
}

/** The element's markup with each marked element within it as its id alone. */
function ownMarkup(el: Element): string {
  const copy = el.cloneNode(true) as Element;
  for (const inner of copy.querySelectorAll(MARKED)) {
    if (copy.contains(inner)) inner.replaceWith(`⟦${inner.getAttribute(ELEMENT_ID_ATTR)}⟧`);
  }
  return copy.outerHTML.replace(/\s+/g, ' ');
}
