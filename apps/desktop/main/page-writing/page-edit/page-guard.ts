// What an edit must never do to a page, however its reply was broken.

import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { contractFromHtml } from '#shared/page/format/visual-contracts.ts';
import { TagReader } from '#shared/page/markup-tags.ts';
import { CLOSE, OPEN } from '#shared/page/patch/patch-reply.ts';
import { bringsForeign } from '../checks/foreign-addresses.ts';
import { validateInlineScripts } from '../checks/inline-scripts.ts';
import {
  type AnyNode,
  childrenOf,
  type Document,
  type Element,
  elementsIn,
  isEl,
  parsePage,
  placeOf,
} from '../source/page-tree.ts';
import { KEPT } from './edit-frame.ts';

/**
 * What is wrong with the edited page; null when nothing is. Only what the edit brought counts. `trees` are both, parsed;
 * `words` are the person's own, which may name an address for it.
 */
export function pageHarm(
  before: string,
  after: string,
  [old, now]: readonly [Document, Document] = [parsePage(before), parsePage(after)],
  words = '',
): string | null {
  for (const mark of [KEPT, OPEN, CLOSE]) if (count(after, mark) > count(before, mark)) return 'marker';
  if (!isOpen(before) && isOpen(after)) return 'open';
  if (validateInlineScripts(after).broken > validateInlineScripts(before).broken) return 'script';
  if (doubledIds(now) > doubledIds(old)) return 'ids';
  if (elementsIn(now, FOR_ALL).length > elementsIn(old, FOR_ALL).length) return 'structure';
  if (bringsForeign(now, { markup: before, tree: old, words })) return 'foreign';
  const contract = contractFromHtml(before);
  if (contract && contractFromHtml(after)?.id !== contract.id) return 'contract';
  return untouchedMoved(before, after, old, now) || untouchedLost(before, after, old, now) ? 'structure' : null;
}

/** Elements that change what stands around them: where links lead, and what is markup. */
const FOR_ALL = 'base, plaintext';

/** Something begins in the page that never ends: a comment, a tag, or an element that holds plain text. */
function isOpen(html: string): boolean {
  const tags = new TagReader(html);
  let end = 0;
  let holdsText = false;
  while (tags.next()) {
    end = tags.end;
    holdsText =
      tags.kind === 'open' && /^(?:script|style|textarea|title|xmp|iframe|noembed|noframes)$/.test(tags.name);
  }
  return holdsText || /<(?:!--|\/?[a-z])/i.test(html.slice(end));
}

function doubledIds(page: Document): number {
  const ids = elementsIn(page, `[${ELEMENT_ID_ATTR}]`).map(({ attribs }) => attribs[ELEMENT_ID_ATTR]);
  return ids.length - new Set(ids).size;
}

/**
 * Elements whose text stands before or behind all that changed must still be there, in the same parents: a tag too many
 * would draw them into the new text, or push them out of theirs.
 */
function untouchedMoved(before: string, after: string, old: Document, now: Document): boolean {
  const most = Math.min(before.length, after.length);
  let head = 0;
  while (head < most && before[head] === after[head]) head++;
  let tail = 0;
  while (tail < most - head && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
  const moved = after.length - before.length;
  /** Where the element's start tag has to be now; null for one in the changed part. */
  const placeNow = (element: Element): number | null => {
    const tag = placeOf(element)?.startTag;
    if (!tag) return null;
    if (tag.endOffset <= head) return tag.startOffset;
    return tag.startOffset >= before.length - tail ? tag.startOffset + moved : null;
  };
  const byPlace = new Map<number, Element>();
  for (const element of elementsIn(now, '*')) {
    const tag = placeOf(element)?.startTag;
    if (tag) byPlace.set(tag.startOffset, element);
  }
  return elementsIn(old, '*').some((element) => {
    const place = placeNow(element);
    if (place === null) return false;
    const same = byPlace.get(place);
    if (!same || same.name !== element.name) return true;
    const parent = writtenParent(element);
    const parentPlace = parent && placeNow(parent);
    return typeof parentPlace === 'number' && byPlace.get(parentPlace) !== writtenParent(same);
  });
}

/**
 * What still stands in the page's text as it was must still be seen, wherever the changes lie: a comment from one to the
 * next would take it away, and so would a hidden element around it.
 */
function untouchedLost(before: string, after: string, old: Document, now: Document): boolean {
  const seen = seenMarkup(after, now);
  const missing = [...seenMarkup(before, old)].filter(([markup, times]) => (seen.get(markup) ?? 0) < times);
  if (!missing.length) return false;
  // What a script holds is material of its own.
  const text = after.replace(/<script\b[\s\S]*?<\/script\s*>/gi, '');
  return missing.some(([markup, times]) => count(text, markup) >= times);
}

/** The markup of each element with words or a picture of its own, and how often it is seen. */
function seenMarkup(html: string, page: Document): Map<string, number> {
  const seen = new Map<string, number>();
  const visit = (node: AnyNode): void => {
    if (isEl(node) && isHidden(node)) return;
    const place = isEl(node) ? placeOf(node) : undefined;
    if (isEl(node) && place?.startTag && hasContent(node)) {
      const markup = html.slice(place.startOffset, place.endOffset);
      seen.set(markup, (seen.get(markup) ?? 0) + 1);
    }
    for (const child of childrenOf(node)) visit(child);
  };
  visit(page);
  return seen;
}

const SHOWN_ALONE = /^(?:img|input|video|audio|iframe|svg)$/;
const NEVER_SHOWN = /^(?:head|script|style|template|noscript|datalist|canvas|object|textarea|title)$/;

function hasContent(element: Element): boolean {
  return (
    SHOWN_ALONE.test(element.name) ||
    childrenOf(element).some((child) => child.type === 'text' && child.data.trim() !== '')
  );
}

function isHidden({ name, attribs }: Element): boolean {
  return (
    NEVER_SHOWN.test(name) ||
    attribs.hidden !== undefined ||
    (name === 'dialog' && attribs.open === undefined) ||
    /(?:display\s*:\s*none|visibility\s*:\s*hidden)/i.test(attribs.style ?? '')
  );
}

/** The closest one that the page writes itself. */
function writtenParent(element: Element): Element | null {
  for (let at: AnyNode | null = element.parent; at; at = at.parent)
    if (isEl(at) && placeOf(at)?.startTag) return at;
  return null;
}

function count(text: string, mark: string): number {
  return text.split(mark).length - 1;
}
