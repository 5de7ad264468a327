// Finds the tabs of a page in its text. Only the opening tag of each tab is parsed, so a long page costs one search.
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';

/** The elements that carry the attribute, each without what stands in it. A failure ends the list where it happens. */
export function elementsMarked(html: string, attribute: string): Element[] {
  const found: Element[] = [];
  try {
    for (let at = html.indexOf(attribute); at >= 0; ) {
      const tag = tagAround(html, at);
      const el = tag && parseTag(tag.text);
      if (el?.hasAttribute(attribute)) found.push(el);
      at = html.indexOf(attribute, tag ? tag.end : at + attribute.length);
    }
  } catch {
    // What was found so far is shown.
  }
  return found;
}

/** A whole opening tag. A ">" inside a quoted value does not end it. */
const TAG = /<[a-z](?:[^"'>]|"[^"]*"|'[^']*')*>/iy;

/** Values hold a "<" now and then; a text with many of them is no tag. */
const MOST_STARTS = 8;

function tagAround(html: string, at: number): { text: string; end: number } | null {
  let start = at;
  for (let tries = 0; tries < MOST_STARTS && start > 0; tries++) {
    start = html.lastIndexOf('<', start - 1);
    if (start < 0) return null;
    TAG.lastIndex = start;
    const text = TAG.exec(html)?.[0];
    if (text && start + text.length > at) return { text, end: start + text.length };
  }
  return null;
}

function parseTag(tag: string): Element | null {
  return inertTemplate(tag).content.firstElementChild;
}
