// The elements of a page that a person would say have changed: which they are, where they stand, and what to call them.

import { FIELD_ATTR, FOOTNOTE_ATTR, TOC_ATTR } from '#shared/documents/document-markup.ts';
import { ELEMENT_ID_ATTRS, UNIDENTIFIED_ELEMENTS } from '#shared/page/element-id.ts';
import { oneLine } from '#shared/text/one-line.ts';

/** The page's element id and its older spellings, in the order in which they count. */
export const ID_ATTRS: readonly string[] = ELEMENT_ID_ATTRS;

export interface ComparableEntry {
  el: Element;
  id: string | null;
  path: string;
  /** The place among the listed elements, in document order. */
  order: number;
}

export type ElementRole =
  | 'heading'
  | 'paragraph'
  | 'image'
  | 'button'
  | 'field'
  | 'link'
  | 'listItem'
  | 'list'
  | 'table'
  | 'quote'
  | 'video'
  | 'card'
  | 'section'
  | 'text';

export function collect(doc: Document): ComparableEntry[] {
  const elements = doc.body ? [...doc.body.querySelectorAll('*')].filter(isComparable) : [];
  const steps = new Map<Element, string>();
  return elements.map((el, order) => ({ el, id: existingId(el), path: pathOf(el, steps), order }));
}

/**
 * Such as "DIV1/P0": the first paragraph of the second division under the body. `known` keeps the steps between calls,
 * so that the children of an element are counted once.
 */
export function pathOf(element: Element, known = new Map<Element, string>()): string {
  const steps: string[] = [];
  const { body, documentElement } = element.ownerDocument;
  for (let el: Element | null = element; el && el !== body && el !== documentElement; el = el.parentElement) {
    if (!known.has(el)) {
      const counts = new Map<string, number>();
      for (const sibling of el.parentNode?.children ?? [el]) {
        const earlier = counts.get(sibling.tagName) ?? 0;
        known.set(sibling, sibling.tagName + earlier);
        counts.set(sibling.tagName, earlier + 1);
      }
    }
    steps.unshift(known.get(el)!);
  }
  return steps.join('/');
}

export function roleOf(el: Element): ElementRole {
  const tag = el.localName;
  if (tag === 'input') {
    return /^(?:submit|button|reset)$/i.test(el.getAttribute('type') ?? '') ? 'button' : 'field';
  }
  if (tag === 'a') return looksLikeButton(el) ? 'button' : 'link';
  const role = ROLES.get(tag);
  if (role) return role;
  if (GENERIC_TAGS.has(tag) && looksLikeButton(el)) return 'button';
  if (looksLikeCard(el)) return 'card';
  return SECTIONS.has(tag) ? 'section' : 'text';
}

export function labelOf(el: Element): string {
  const attribute = (name: string): string => oneLine(el.getAttribute(name) ?? '');
  if (roleOf(el) === 'image') {
    const picture = el.localName === 'img' ? el : (el.querySelector('img') ?? el);
    return shorten(oneLine(picture.getAttribute('alt') ?? '') || fileNameIn(picture.getAttribute('src') ?? ''));
  }
  if (el.localName === 'input') {
    return shorten(attribute('placeholder') || attribute('name') || attribute('value'));
  }
  return shorten(oneLine(el.textContent ?? ''));
}

/** What a person would call the changed thing: the button, not the text inside it. */
export function describeTarget(el: Element): { role: ElementRole; label: string } {
  let named = el;
  if (roleOf(el) === 'text') {
    let above = el.parentElement;
    for (let steps = 0; steps < 3 && above; steps++, above = above.parentElement) {
      if (['text', 'section'].includes(roleOf(above))) continue;
      named = above;
      break;
    }
  }
  return { role: roleOf(named), label: labelOf(named) };
}

/** The program writes its words: contents, page numbers, the numbers of figures and notes. They follow what people change. */
export function isWorkedOut(el: Element): boolean {
  return el.matches(WORKED_OUT);
}

const WORKED_OUT = [TOC_ATTR, FIELD_ATTR, FOOTNOTE_ATTR].map((name) => `[${name}]`).join();

/** Formatting inside a text belongs to that text; what is never seen doesn't count, and what is worked out neither. */
export function isComparable(el: Element): boolean {
  if (UNIDENTIFIED_ELEMENTS.has(el.localName) || UNSEEN.has(el.localName)) return false;
  if (el.parentElement?.closest(`svg, math, ${WORKED_OUT}`)) return false;
  return !FORMATTING.has(el.localName) || !hasOwnText(el.parentElement);
}

export function existingId(el: Element): string | null {
  for (const name of ID_ATTRS) {
    const id = el.getAttribute(name);
    if (id) return id;
  }
  return null;
}

const LONGEST_LABEL = 60;

function shorten(text: string): string {
  const letters = [...text];
  return letters.length > LONGEST_LABEL
    ? `${letters
        .slice(0, LONGEST_LABEL - 1)
        .join('')
        .trimEnd()}…`
    : text;
}

const ROLES = new Map<string, ElementRole>(
  Object.entries({
    heading: 'h1 h2 h3 h4 h5 h6',
    paragraph: 'p',
    image: 'img picture figure',
    button: 'button',
    field: 'select textarea label option',
    listItem: 'li dt dd',
    list: 'ul ol dl',
    table: 'table thead tbody tfoot tr td th',
    quote: 'blockquote q',
    video: 'video audio iframe embed',
  }).flatMap(([role, tags]) => tags.split(' ').map((tag): [string, ElementRole] => [tag, role as ElementRole])),
);
const SECTIONS = new Set([
  'section',
  'article',
  'header',
  'footer',
  'main',
  'nav',
  'aside',
  'form',
  'figcaption',
]);
const GENERIC_TAGS = new Set(['div', 'span']);
const FORMATTING = new Set(
  'a abbr b bdi bdo br cite code del em font i ins kbd mark s samp small span strong sub sup time u var wbr'.split(
    ' ',
  ),
);
const UNSEEN = new Set([
  'script',
  'style',
  'link',
  'meta',
  'template',
  'noscript',
  'source',
  'track',
  'title',
  'base',
]);

function looksLikeButton(el: Element): boolean {
  return (
    el.getAttribute('role') === 'button' || /(?:^|[\s_-])(?:btn|button|cta)(?:$|[\s_-])/i.test(classOf(el))
  );
}

function looksLikeCard(el: Element): boolean {
  return /(?:^|[\s_-])(?:card|tile)(?:$|\s)/i.test(classOf(el));
}

function classOf(el: Element): string {
  return el.getAttribute('class') ?? '';
}

function hasOwnText(el: Element | null): boolean {
  return [...(el?.childNodes ?? [])].some(
    (node) => node.nodeType === Node.TEXT_NODE && oneLine(node.nodeValue ?? ''),
  );
}

function fileNameIn(source: string): string {
  if (source.startsWith('data:')) return '';
  const name = source.split(/[?#]/, 1)[0]!.split('/').at(-1)!;
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
