/**
 * The lines in which words are looked for: texts that stand side by side, whatever formats they have. Blocks, cells, line
 * breaks, pictures and computed words part them.
 *
 *   <p><b>Hel</b>lo<br>you</p>     ["Hel", "lo"], ["you"]
 */

import { DOC_TAB } from '../session/text-hosts.ts';

/** In document order; each has letters. */
export type Line = readonly Text[];

/** Where some words begin and end. */
export type Span = readonly [from: number, to: number];

/** The parts of matches that lie in one text, and which match each of them belongs to. */
export interface Parts {
  text: Text;
  spans: Span[];
  matches: number[];
}

/** All lines under a root but those in the first elements. What stands in the second ones is a line for itself. */
export function searchedLines(root: Element, notSearched: string, apart: string): Line[] {
  const passedOver = new Set<Node>();
  const parting = new Set<Node>(root.querySelectorAll(apart));
  for (const el of root.querySelectorAll(notSearched)) {
    parting.add(el);
    const inside = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
    while (inside.nextNode()) passedOver.add(inside.currentNode);
  }
  const known = new Map<Element, boolean>();
  const isWithin = (el: Element) => {
    if (!INLINE.has(el.localName)) return false;
    let answer = known.get(el);
    if (answer === undefined) known.set(el, (answer = !parting.has(el) && isInline(el)));
    return answer;
  };
  const lines: Text[][] = [];
  let line: Text[] = [];
  let around: Element | null = null;
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (node.nodeType === Node.ELEMENT_NODE) {
      if (!isWithin(node as Element)) around = null;
      continue;
    }
    const text = node as Text;
    let block = text.parentElement!;
    while (block !== root && isWithin(block)) block = block.parentElement!;
    const goesOn = block === around;
    // What stands before the first word is the space of the page's markup.
    if (!(goesOn ? text.length : /\S/.test(text.data)) || passedOver.has(text)) continue;
    if (!goesOn) lines.push((line = []));
    around = block;
    line.push(text);
  }
  for (const each of lines) while (!/\S/.test(each.at(-1)!.data)) each.pop();
  return lines;
}

export function wordsOf(line: Line): string {
  let words = line[0]!.data;
  for (let i = 1; i < line.length; i++) words += line[i]!.data;
  return words;
}

/** Cuts matches at the edges of the texts. */
export function partsOf(line: Line, spans: readonly Span[]): Parts[] {
  const parts = line.map((text): Parts => ({ text, spans: [], matches: [] }));
  let first = 0;
  let start = 0;
  for (const [match, [from, to]] of spans.entries()) {
    while (start + line[first]!.length <= from) start += line[first++]!.length;
    for (let i = first, at = start; at < to; at += line[i++]!.length) {
      parts[i]!.spans.push([Math.max(from - at, 0), Math.min(to - at, line[i]!.length)]);
      parts[i]!.matches.push(match);
    }
  }
  return parts.filter((part) => part.spans.length);
}

/** Whether nothing has come between the texts since they were found. */
export function isWhole(line: Line): boolean {
  return line.every((text, i) => {
    if (!text.isConnected || !text.length) return false;
    const next = line[i + 1];
    return !next || (next.isConnected && isBeside(text, next));
  });
}

/** Without a range: thousands of them would slow down each change of the page. */
function isBeside(text: Text, next: Text): boolean {
  for (let at = text.parentElement!; !at.contains(next); at = at.parentElement!)
    if (!isInline(at)) return false;
  const walker = document.createTreeWalker(document, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  walker.currentNode = text;
  for (let node = walker.nextNode(); node !== next; node = walker.nextNode()) {
    if (!node || (node instanceof Text && node.length)) return false;
    if (node instanceof Element && !(node.contains(next) ? isInline(node) : INLINE.has(node.localName)))
      return false;
  }
  return true;
}

/** A page's own styles can make any element stand for itself. Formats in a document are never more than that. */
function isInline(el: Element): boolean {
  if (!INLINE.has(el.localName)) return false;
  const isPlain = !el.hasAttribute('style') && !el.hasAttribute('class') && el.closest(DOC_TAB) !== null;
  return isPlain || /^(inline|contents)$/.test(getComputedStyle(el).display);
}

const INLINE = new Set(
  'a abbr b bdi bdo big cite code data del dfn em font i ins kbd mark q s samp small span strike strong sub sup time tt u var wbr'.split(
    ' ',
  ),
);
