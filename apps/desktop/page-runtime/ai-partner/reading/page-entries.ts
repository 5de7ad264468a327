/**
 * The page as Vyr reads it: one entry for each block of text and each object, in the notation of suggestions. Which
 * elements have entries is kept until blocks come or go, and a line is read when somebody asks for it, so that a long page
 * costs a key nothing.
 */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { notationOf } from '#shared/page/suggestion/dom/notation.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { PLACEHOLDER_TEXT_ATTR } from '../../core/operations/fit-wrappers.ts';
import { PLACED, placedEntry } from './placed-entry.ts';

export interface PageEntry {
  readonly el: HTMLElement;
  /** A list item with a list inside has several lines. */
  readonly line: string;
  readonly list: boolean;
  readonly heading: boolean;
  /** What stands before each line inside a quotation or a callout. */
  readonly quote?: string;
}

/** The entries below a root, in document order. */
export function entriesOf(root: Element): PageEntry[] {
  const written = writtenObject(root);
  const known = kept.get(root);
  if (known && known.written === written && !isStale()) return known.entries;
  const entries = readEntries(root, written);
  kept.set(root, { written, entries });
  return entries;
}

export function entryOf(el: HTMLElement, quote = ''): PageEntry {
  return {
    el,
    get line() {
      const line = lineOf(el);
      return quote && line.trim() ? line.replace(/^/gm, quote) : line;
    },
    list: el.localName === 'li',
    heading: HEADING.test(el.localName),
    ...(quote ? { quote } : {}),
  };
}

/** List entries follow each other line by line, others with an empty line between. */
export function joinEntries(entries: readonly PageEntry[]): string {
  let text = '';
  entries.forEach((entry, at) => {
    if (at) text += entry.list && entries[at - 1]!.list ? '\n' : '\n\n';
    text += entry.line;
  });
  return text;
}

/** An element's words without marks. */
export function textOf(el: Element): string {
  return oneLine(wordsIn(el));
}

/** The words of a prompt in an empty box: nobody wrote them. */
export function isPromptWords(el: Element): boolean {
  return el.closest(`[${PLACEHOLDER_TEXT_ATTR}]`) !== null;
}

export const BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, aside, tr, pre, figcaption, dt, dd';
const QUOTES = 'blockquote, aside';
const HEADING = /^h[1-6]$/;

interface Kept {
  written: Element | null;
  entries: PageEntry[];
}

let kept = new WeakMap<Element, Kept>();
let watch: MutationObserver | null = null;

/** Words that come and go leave the entries as they are. */
function isStale(): boolean {
  if (!watch) {
    watch = new MutationObserver(forgetIfBlocks);
    watch.observe(document, { subtree: true, childList: true });
    return true;
  }
  return forgetIfBlocks(watch.takeRecords());
}

function forgetIfBlocks(changes: MutationRecord[]): boolean {
  const isBlock = (node: Node) => node instanceof Element && !node.hasAttribute(OVERLAY_ATTR);
  const found = changes.some(
    ({ target, addedNodes, removedNodes }) =>
      ([...addedNodes].some(isBlock) || [...removedNodes].some(isBlock)) && !isOverlayElement(target),
  );
  if (found) kept = new WeakMap();
  return found;
}

function readEntries(root: Element, written: Element | null): PageEntry[] {
  const all = [...root.querySelectorAll<HTMLElement>(`${BLOCKS}, ${PLACED}`)];
  const isFrame = (el: Element) => el.matches(QUOTES) && el.querySelector(BLOCKS) !== null;
  const frames = new Set<Element>(all.filter(isFrame));
  const members = new Set<Element>(all.filter((el) => !frames.has(el)));
  const entries: PageEntry[] = [];
  for (const el of all) {
    if (frames.has(el) || isOverlayElement(el)) continue;
    if (el.matches(PLACED) && !(written && el.contains(written))) {
      if (!el.parentElement?.closest(PLACED)) entries.push(placedEntry(el));
      continue;
    }
    if (isPromptWords(el)) continue;
    let quote = '';
    let isInside = false;
    for (let at = el.parentElement; at && at !== root && !isInside; at = at.parentElement) {
      isInside = members.has(at);
      if (frames.has(at)) quote = (at.localName === 'aside' ? '!> ' : '> ') + quote;
    }
    if (!isInside) entries.push(entryOf(el, quote));
  }
  return entries;
}

/** The object that the person is writing in: it is read like any other text. */
function writtenObject(root: Element): Element | null {
  const at = getSelection()?.anchorNode;
  const el = at instanceof Element ? at : at?.parentElement;
  const object = el && root.contains(el) ? el.closest(PLACED) : null;
  return object && (object as HTMLElement).isContentEditable ? object : null;
}

function lineOf(el: HTMLElement): string {
  const tag = el.localName;
  if (tag === 'tr') return [...el.children].map(textOf).join(' | ');
  if (tag === 'pre') return wordsIn(el).trimEnd();
  if (HEADING.test(tag)) return `${'#'.repeat(Number(tag[1]))} ${textOf(el)}`;
  if (tag === 'li') return itemLines(el);
  const words = notationOf(el, isOverlayElement);
  if (tag === 'blockquote') return `> ${words}`;
  return tag === 'aside' ? `!> ${words}` : words;
}

function itemLines(item: HTMLElement): string {
  const list = item.parentElement;
  const at = list ? [...list.children].filter((el) => !isOverlayElement(el)).indexOf(item) : 0;
  const start = Number.parseInt(list?.getAttribute('start') ?? '', 10);
  const mark = list?.localName === 'ol' ? `${(Number.isNaN(start) ? 1 : start) + at}.` : '-';
  const nested = [...item.children].filter((el) => el.matches('ol, ul'));
  const own = notationOf(item, (el) => isOverlayElement(el) || nested.includes(el));
  const below = nested.flatMap((inner) =>
    [...inner.children]
      .filter((el) => !isOverlayElement(el))
      .map((el, place) => `   ${subMark(inner, place)} ${notationOf(el, isOverlayElement)}`),
  );
  return [`${mark} ${own}`, ...below].join('\n');
}

function subMark(list: Element, at: number): string {
  if (list.localName === 'ul') return '-';
  const type = list.getAttribute('type');
  if (type === 'a' || type === 'A') return `${String.fromCharCode(type.charCodeAt(0) + (at % 26))})`;
  return `${at + 1}.`;
}

function wordsIn(el: Element): string {
  if (!el.querySelector(`[${OVERLAY_ATTR}]`)) return el.textContent.replaceAll('\u200B', '');
  const walker = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  let text = '';
  while (walker.nextNode()) if (!isOverlayElement(walker.currentNode)) text += walker.currentNode.nodeValue;
  return text.replaceAll('\u200B', '');
}
