/**
 * Tidies what the browser's own formatting commands leave behind: one tag for each format in documents, no `font`
 * elements, and no wrapper that changes nothing.
 */
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { isCommented } from '../../core/comments/comment-marks.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';

/** The tag that documents keep for each format. `ins` and `del` are suggestions and stay. */
export const DOC_INLINE_TAG: Readonly<Record<string, string>> = { b: 'strong', i: 'em', strike: 's' };

/** What an attribute of `font` is as a style. */
export const FONT_ATTR_CSS: Readonly<Record<string, string>> = {
  color: 'color',
  face: 'font-family',
  size: 'font-size',
};

const ID_ATTRS: readonly string[] = [...ELEMENT_ID_ATTRS, 'data-lumivex-id'];
const PASSES = 4;

/** Gives the inline elements of a document the tags that documents keep. Elsewhere nothing changes. */
export function normalizeDocInlineTags(root: ParentNode & Node): void {
  try {
    if (root instanceof Element && !isCaretTextHost(root) && !root.closest(DOC_TAB)) return;
    for (const [tag, kept] of Object.entries(DOC_INLINE_TAG)) {
      for (const el of root.querySelectorAll(tag)) renamed(el, kept);
    }
    for (const font of root.querySelectorAll('font')) fontToSpan(font);
  } catch {
    // What was tidied so far is right by itself.
  }
}

/** Takes away the spans and fonts that look like what is around them. */
export function normalizeFormattingCruft(root: ParentNode & Node): void {
  try {
    for (let pass = 0; pass < PASSES; pass++) {
      const empty = [...root.querySelectorAll('span, font')].filter(
        (el) => !isOverlayElement(el) && !isCommented(el) && changesNothing(el),
      );
      if (!empty.length) break;
      for (const el of empty) el.replaceWith(...el.childNodes);
    }
    root.normalize();
  } catch {
    // The same holds here.
  }
}

/** Puts an element of another tag in this one's place, with all that it has and holds. */
export function renamed(el: Element, tag: string): Element {
  const other = document.createElement(tag);
  for (const { name, value } of el.attributes) other.setAttribute(name, value);
  other.append(...el.childNodes);
  el.replaceWith(other);
  return other;
}

function fontToSpan(font: Element): void {
  const span = document.createElement('span');
  for (const { name, value } of font.attributes) {
    const property = FONT_ATTR_CSS[name];
    if (!property) span.setAttribute(name, value);
    else if (name !== 'size' || /[a-z%]/i.test(value)) span.style.setProperty(property, value);
  }
  const own = (font as HTMLElement).style;
  for (const property of own) span.style.setProperty(property, own.getPropertyValue(property));
  span.append(...font.childNodes);
  font.replaceWith(span);
}

function changesNothing(el: Element): boolean {
  const names = el.getAttributeNames().filter((name) => !ID_ATTRS.includes(name));
  if (!names.length) return true;
  if (names.length > 1 || names[0] !== 'style' || !el.parentElement) return false;
  const own = getComputedStyle(el);
  const around = getComputedStyle(el.parentElement);
  return [...(el as HTMLElement).style].every(
    (property) => own.getPropertyValue(property) === around.getPropertyValue(property),
  );
}
