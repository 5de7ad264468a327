// A page whose scripts run while it loads no longer looks like its file when the editor first sees it. Such a page is
// served with a number on each start tag and with an outline of its file: the tags alone, with the same numbers. From
// the outline the frame learns which id the file's elements have, wherever a script has put them by then.
import { isElementIdAttr, PRELOAD_ATTR, RUNTIME_ATTR_PREFIX } from './editor-marks.ts';
import { UNIDENTIFIED_ELEMENTS } from './element-id.ts';
import { attributeSpans, attributeText, TagReader } from './markup-tags.ts';

/** The number of the start tag that an element was read from. Gone once the elements have their ids. */
export const SOURCE_MARK_ATTR = `${RUNTIME_ATTR_PREFIX}source`;

/** Finds the element that brings the outline. */
export const OUTLINE_SELECTOR = `script[${PRELOAD_ATTR}="outline"]`;

/**
 * Null for a page that loads as its file says: without scripts, and unless it `isChanged` before it is sent. `outline` is
 * an element to put before the page's first script.
 */
export function markedSource(html: string, isChanged = false): { html: string; outline: string } | null {
  if (!isChanged && !SCRIPT.test(html)) return null;
  const tags = new TagReader(html);
  const page: string[] = [];
  let outline = '';
  let copied = 0;
  let at = 0;
  let count = 0;
  let runs = isChanged;
  /** Inside some elements everything is text, or belongs to no page and is copied into it by scripts. */
  let closed = '';
  let depth = 0;
  while (tags.next()) {
    const { kind, name, start, nameEnd, end } = tags;
    const gap = html.slice(at, start);
    at = end;
    if (closed) {
      if (name === closed) depth += kind === 'open' ? 1 : -1;
      if (depth) continue;
      closed = '';
    } else if (gap) {
      outline += /\S/.test(gap) ? 'x' : ' ';
    }
    if (kind === 'other') {
      if (/^<!doctype/i.test(html.slice(start, start + 9))) outline += html.slice(start, end);
      continue;
    }
    if (kind === 'close') {
      outline += `</${name}>`;
      continue;
    }
    runs ||= name === 'script' && isProgram(html, nameEnd, end);
    if (HOLDS_NO_ELEMENTS.has(name)) [closed, depth] = [name, 1];
    const isMarked = !UNIDENTIFIED_ELEMENTS.has(name) && !ONE_OF_A_KIND.has(name);
    const mark = isMarked ? ` ${SOURCE_MARK_ATTR}="${count++}"` : '';
    outline += `<${name}${mark}${tellingAttributes(html, nameEnd)}${html[end - 2] === '/' ? '/' : ''}>`;
    if (!mark) continue;
    page.push(html.slice(copied, nameEnd), mark);
    copied = nameEnd;
  }
  if (!runs) return null;
  page.push(html.slice(copied));
  const text = outline.replaceAll('<', STANDS_FOR_TAG);
  return {
    html: page.join(''),
    outline: `<script type="text/plain" ${PRELOAD_ATTR}="outline">${text}</script>`,
  };
}

/** The outline as markup, from the text of its element. */
export function outlineMarkup(text: string): string {
  return text.replaceAll(STANDS_FOR_TAG, '<');
}

/** A character that no page uses, so that nothing in the outline can end its element. */
const STANDS_FOR_TAG = '\u0001';

/** Spelled out, which is many times faster than ignoring the case. */
const SCRIPT = /<[sS][cC][rR][iI][pP][tT][\s/>]/;

const HOLDS_NO_ELEMENTS = new Set(['template', 'noscript', 'script', 'style', 'title', 'textarea']);

/** Every page has exactly one of these, so they need no number. */
const ONE_OF_A_KIND = new Set(['html', 'head', 'body', 'title']);

/** Attributes by which a parser decides where an element goes, or the editor which id it gets. */
const TELLING = /^(?:type|encoding|color|face|size|data-lx.*)$/;

function tellingAttributes(html: string, nameEnd: number): string {
  let kept = '';
  for (const span of attributeSpans(html, nameEnd)) {
    if (!TELLING.test(span.name) && !isElementIdAttr(span.name)) continue;
    const value = attributeText(html, span);
    kept += value.length > 100 ? ` ${span.name}` : ` ${span.name}="${value.replaceAll('"', '&quot;')}"`;
  }
  return kept;
}

/** A script that the browser runs, not data that a page keeps in one. */
function isProgram(html: string, nameEnd: number, end: number): boolean {
  if (html.slice(nameEnd, end).includes(PRELOAD_ATTR)) return false;
  const type = attributeSpans(html, nameEnd).find(({ name }) => name === 'type');
  return !type || isProgramType(attributeText(html, type));
}

/** Whether a browser runs a script of this type. Any other holds data, as for search engines. */
export function isProgramType(type: string): boolean {
  return /^\s*(?:|module|(?:text|application)\/(?:java|ecma|x-java)script)\s*$/i.test(type);
}
