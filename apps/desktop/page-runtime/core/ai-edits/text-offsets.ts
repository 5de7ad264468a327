/** Ranges of text as offsets inside a host element, and back. They outlive the nodes that the text stands in. */
import type { AiTextRange } from '#shared/frame/ai-edit.ts';
import { RANGE_WRAPPER_ATTR } from '#shared/frame/ai-edit.ts';
import { ELEMENT_ID_ATTR, selectorForElementId } from '#shared/page/element-id.ts';
import { isCommented } from '../comments/comment-marks.ts';
import { getElementId } from '../identity/element-ids.ts';

export interface TextOffsets {
  start: number;
  end: number;
}

/** Offsets of the range's text from the start of the host, or null when it holds no text. */
export function textOffsetsOf(range: Range, host: Element): TextOffsets | null {
  try {
    const before = document.createRange();
    before.setStart(host, 0);
    before.setEnd(range.startContainer, range.startOffset);
    const { length } = range.toString();
    const start = before.toString().length;
    return length ? { start, end: start + length } : null;
  } catch {
    return null;
  }
}

/**
 * The range between two offsets, or null when it would be empty or lies beyond the text. On the border of two texts it
 * begins and ends in the earlier one.
 */
export function rangeFromTextOffsets(host: Element, start: number, end: number): Range | null {
  if (!(end > start)) return null;
  const walker = document.createTreeWalker(host, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  let total = 0;
  let started = false;
  for (let text = walker.nextNode() as Text | null; text; text = walker.nextNode() as Text | null) {
    const within = (offset: number) => Math.min(Math.max(offset - total, 0), text.length);
    if (!started && total + text.length >= start) {
      range.setStart(text, within(start));
      started = true;
    }
    if (started && total + text.length >= end) {
      range.setEnd(text, within(end));
      return range.collapsed ? null : range;
    }
    total += text.length;
  }
  return null;
}

/**
 * What the person has selected inside `target`, when that is a part of its text and not all of it. `hostOf` answers the
 * nearest identified element from a node up to the target, `idOf` an element's id, `clean` markup without chrome.
 */
export function captureAiTextRange(
  target: Element,
  selection: Selection | null,
  hostOf: (node: Node) => Element | null,
  idOf: (el: Element) => string,
  clean: (html: string) => string,
): AiTextRange | null {
  try {
    if (!selection?.rangeCount || selection.isCollapsed) return null;
    const range = selection.getRangeAt(0);
    const text = range.toString();
    if (!text.trim() || !target.contains(range.commonAncestorContainer)) return null;
    const host = hostOf(range.commonAncestorContainer);
    if (!host || !target.contains(host) || text.trim() === target.textContent.trim()) return null;
    const offsets = textOffsetsOf(range, host);
    if (!offsets) return null;
    const holder = document.createElement('div');
    holder.append(range.cloneContents());
    const html = `<span ${RANGE_WRAPPER_ATTR}="">${clean(holder.innerHTML)}</span>`;
    return { hostId: idOf(host), ...offsets, text, html };
  } catch {
    return null;
  }
}

/** Puts a reply in the place of the range, when its text still reads as it did. Answers the new nodes, or null. */
export function spliceRangeReply(host: Element, range: AiTextRange, replyHtml: string): ChildNode[] | null {
  const place = rangeFromTextOffsets(host, range.start, range.end);
  if (!place || place.toString() !== range.text) return null;
  const template = document.createElement('template');
  template.innerHTML = replyHtml;
  const nodes = [...template.content.childNodes];
  if (!nodes.length) return null;
  const words = wordsIn(host, range, template.content.textContent) ?? place;
  // Without the space behind it, a link that begins the line would be all, and the new one would get into it.
  const { commonAncestorContainer: around } = place;
  const ends = [words.startContainer, words.endContainer].filter((text) => text !== around);
  const commented = ends.flatMap((text) => commentedAround(text, around) ?? []);
  const selected = words.toString().trim();
  // A bold word or link that is said anew alone, and without its own markup, stays what it is.
  const stays = commented.find((el) => el.textContent.trim() === selected && !isSaidIn(template.content, el));
  words.deleteContents();
  for (const text of ends) removeEmptied(text, around, stays);
  for (const el of commented) if (!around.contains(el)) keepComment(template.content, el);
  if (stays) words.selectNodeContents(stays);
  words.insertNode(template.content);
  return nodes;
}

function commentedAround(text: Node, around: Node): Element | null {
  let el = text.parentElement;
  while (el && el !== around && !isCommented(el)) el = el.parentElement;
  return el === around ? null : el;
}

/** A link or bold words of which nothing is left. */
function removeEmptied(text: Node, around: Node, stays?: Element): void {
  let el = text.parentElement;
  while (el && el !== around && el !== stays && !el.textContent && !el.firstElementChild) {
    const { parentElement } = el;
    el.remove();
    el = parentElement;
  }
}

function isSaidIn(reply: DocumentFragment, el: Element): boolean {
  return reply.querySelector(`${el.localName}, ${selectorForElementId(getElementId(el)!)}`) !== null;
}

/** The comment on an element that is gone is for its like in the reply, or for all of the new words. They look as the reply says. */
function keepComment(reply: DocumentFragment, gone: Element): void {
  const id = getElementId(gone)!;
  if (reply.querySelector(selectorForElementId(id))) return;
  let holder = reply.querySelector(`${gone.localName}:not([${ELEMENT_ID_ATTR}])`);
  if (!holder) {
    holder = document.createElement('span');
    holder.append(...reply.childNodes);
    reply.append(holder);
  }
  holder.setAttribute(ELEMENT_ID_ATTR, id);
}

/** Without the spaces at its ends that the reply leaves out: a double click often selects the one behind a word too. */
function wordsIn(host: Element, { start, end, text }: AiTextRange, reply: string): Range | null {
  const before = /^\s/.test(reply) ? 0 : text.length - text.trimStart().length;
  const after = /\s$/.test(reply) ? 0 : text.length - text.trimEnd().length;
  return rangeFromTextOffsets(host, start + before, end - after);
}
