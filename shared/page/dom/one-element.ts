// Markup that stands for one element, as an edit carries it.
//
// A parser alone takes some of it apart. A paragraph that holds a division can exist in a page, but read from text the
// paragraph ends where the division begins, and putting the pieces in its place would leave the old words standing
// beside the new ones, once more with every keystroke. Such markup is built tag by tag instead.
import { keepLeadingLineFeeds, skipElement, TagReader, VOID_ELEMENTS } from '../markup-tags.ts';

/** The one element that the markup stands for, not yet in any page, where it runs and loads nothing; null when it is none or several. */
export function oneElement(doc: Document, html: string): Element | null {
  const template = doc.createElement('template');
  template.innerHTML = html;
  const parsed = template.content;
  const only = parsed.childElementCount === 1 && !hasLooseText(parsed) ? parsed.firstElementChild : null;
  const written = html.trim();
  if (only && markupOf(only) === written) return only;
  // Nothing was taken apart, so there are several.
  if (!only && template.innerHTML === html) return null;
  const literal = buildLiterally(parsed.ownerDocument, written);
  return literal && markupOf(literal) === written ? literal : only;
}

/** The element's markup in a form that gives the same element when it is parsed. */
export function markupOf(el: Element): string {
  return keepLeadingLineFeeds(el.outerHTML);
}

function parseInto(doc: Document, html: string): DocumentFragment {
  const template = doc.createElement('template');
  template.innerHTML = html;
  return template.content;
}

function hasLooseText(fragment: DocumentFragment): boolean {
  for (const node of fragment.childNodes) {
    if (node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim()) return true;
  }
  return false;
}

/** Every tag becomes what it says, wherever it stands. Null when the tags do not pair up into one element. */
function buildLiterally(doc: Document, html: string): Element | null {
  const holder = doc.createElement('div');
  const open: Element[] = [];
  const inside = () => {
    const el = open.at(-1) ?? holder;
    return el instanceof HTMLTemplateElement ? el.content : el;
  };
  const tags = new TagReader(html);
  let textStart = 0;
  while (tags.next()) {
    const { kind, name, start, end } = tags;
    appendText(inside(), html.slice(textStart, start));
    textStart = end;
    if (kind === 'close') {
      if (open.pop()?.localName !== name) return null;
      // Something follows the element, so it isn't the only one: nothing more needs to be built.
      if (!open.length && end < html.length) return null;
    } else if (kind === 'other') {
      inside().append(parseInto(doc, html.slice(start, end)));
    } else if (name === 'svg' || name === 'math') {
      textStart = skipElement(tags);
      if (textStart === -1) return null;
      inside().append(parseInto(doc, html.slice(start, textStart)));
    } else {
      const el = elementFromTag(doc, name, html.slice(tags.nameEnd, end));
      inside().append(el);
      if (!VOID_ELEMENTS.has(name)) open.push(el);
    }
  }
  const isOneElement = !open.length && textStart === html.length && holder.childNodes.length === 1;
  const only = isOneElement ? holder.firstElementChild : null;
  only?.remove();
  return only;
}

/** `rest` is the start tag without its name: the attributes and the closing mark. */
function elementFromTag(doc: Document, name: string, rest: string): Element {
  const el = doc.createElement(name);
  const bearer = parseInto(doc, `<i${rest}`).firstElementChild;
  for (const attribute of [...(bearer?.attributes ?? [])]) {
    bearer!.removeAttributeNode(attribute);
    el.setAttributeNode(attribute);
  }
  return el;
}

function appendText(parent: ParentNode & Node, text: string): void {
  if (!text) return;
  const doc = parent.ownerDocument!;
  const isPlain =
    parent instanceof Element && /^(script|style|xmp|iframe|noembed|noframes)$/.test(parent.localName);
  if (isPlain || !/[&\0\r]/.test(text)) parent.appendChild(doc.createTextNode(text));
  else parent.append(parseInto(doc, text));
}
