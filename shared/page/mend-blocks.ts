// What is left of a paragraph or heading when two people have changed its tags at once, or when one has taken away what
// the other was writing in: a tag too many, or an end that is missing. Browsers would put the rest of the page into it.
import type { TextSplice } from '../text/text-merge.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';

/** An element's id as it stands in its tag. */
export const ID_IN_TAG = new RegExp(` ${ELEMENT_ID_ATTR}="([^"]*)"`, 'g');

const HOLDERS =
  'address|article|aside|blockquote|body|caption|dd|details|div|dl|dt|fieldset|figcaption|figure|footer|form|header|hr|' +
  'li|main|nav|ol|pre|section|summary|table|tbody|td|tfoot|th|thead|tr|ul';
const TAG = new RegExp(`<(/?)(?:(p|h[1-6])|(?:${HOLDERS}))(?=[\\s>/])[^<>]*>`, 'gi');
const ID = new RegExp(ID_IN_TAG.source);

/** A paragraph or heading as it is read: its start tag, and its end tag once that has been met. */
interface Block {
  name: string;
  id: string | undefined;
  /** Where the tag before it ends. */
  gap: number;
  start: TextSplice;
  end: TextSplice | null;
  /** The paragraph right before it has no end of its own. */
  isBehindOpen: boolean;
}

/**
 * The splices that mend the text, from its end to its start; none for a page in order. Everybody who meets the damage
 * may mend it: what is mended twice is found and mended again.
 */
export function mendBlocks(text: string): TextSplice[] {
  const splices: TextSplice[] = [];
  let block: Block | null = null;

  /** Another block begins, or what holds this one ends. True when the new tag is a second start of the same block. */
  function leave(
    { name, id, gap, start, end, isBehindOpen }: Block,
    at: number,
    nextId: string | undefined,
  ): boolean {
    const inner = start.index + start.deleteCount;
    const loose = unpaired(text.slice(inner, end?.index ?? at), inner);
    const around = unpaired(text.slice(gap, start.index), gap);
    const isDropped = ({ index: at }: TextSplice) =>
      splices.some((other) => other.index === at && !other.insert);
    const pairs = around.filter((tag) => loose.some((other) => isPair(text, tag, other)));
    // In a block without an end, the one before has dropped it already.
    splices.push(...loose, ...pairs.filter((tag) => !isDropped(tag)));
    if (end) {
      const after = end.index + end.deleteCount;
      // Somebody has joined the words behind it to the one in front of it, while it was put in between.
      if (isBehindOpen && hasWords(text.slice(after, at))) {
        splices.push(name === 'p' ? { ...end, insert: '' } : { index: after, deleteCount: 0, insert: '<p>' });
        return false;
      }
      if (end.insert !== text.slice(end.index, end.index + end.deleteCount)) splices.push(end);
      return false;
    }
    const written = text.slice(inner, at).replace(/<[^<>]*>/g, '');
    if (!written.trim()) splices.push(start);
    else if (id && id === nextId) return true;
    else if (name !== 'p') splices.push({ index: at, deleteCount: 0, insert: `</${name}>` });
    return false;
  }

  let gap = 0;
  for (const { 0: tag, 1: slash, 2: name, index } of text.matchAll(TAG)) {
    const from = gap;
    gap = index + tag.length;
    const drop = { index, deleteCount: tag.length, insert: '' };
    if (slash && name) {
      // In a part of a page, the paragraph to which somebody had joined these words may have stood first.
      const isBegun = from === 0 && /[^\s\u0080-\u009f]/.test(text.slice(0, index));
      if (!block && isBegun) splices.push({ index: 0, deleteCount: 0, insert: `<${name}>` });
      else if (!block) {
        const start = startOfFirst(text, from, index);
        splices.push(start < 0 ? drop : { index: start, deleteCount: 0, insert: `<${name}>` });
      } else {
        if (block.end && isOfAnother(text, block, name, index)) {
          splices.push({ index: from, deleteCount: 0, insert: `<${name}>` });
          continue;
        }
        const { end } = block;
        const isEnded = end !== null && text.startsWith(end.insert, end.index);
        // Whoever has moved what stood there takes this one away, too: both windows are to leave the first.
        if (isEnded && !text.slice(end.index + end.deleteCount, index).trim()) {
          splices.push(drop);
          continue;
        }
        // Of two ends the last counts: what stands between them was written in the block.
        if (block.end) splices.push({ ...block.end, insert: '' });
        block.end = { ...drop, insert: `</${block.name}>` };
      }
      continue;
    }
    const id = name && ID.exec(tag)?.[1];
    const isBehindOpen: boolean = isOpen(block) && hasWords(text.slice(from, index));
    if (block && leave(block, index, id)) splices.push(drop);
    else block = name ? { name, id, gap: from, start: drop, end: null, isBehindOpen } : null;
  }

  const gone = splices.filter(({ insert }) => !insert);
  let last = -1;
  for (const { 0: id, index } of text.matchAll(ID_IN_TAG)) {
    if (gone.some((tag) => tag.index < index && index < tag.index + tag.deleteCount)) continue;
    // Two people have given the element its id, or its tag is gone.
    const isSecond = last >= 0 && !text.slice(last, index).includes('>');
    if (isSecond || !isInTag(text, index)) splices.push({ index, deleteCount: id.length, insert: '' });
    else last = index;
  }
  // An end may come where a start tag goes: that first, or other letters would go.
  return splices.sort((a, b) => b.index - a.index || b.deleteCount - a.deleteCount);
}

/**
 * Somebody has joined the first paragraph of a part to one that was moved from in front of it, or one to which another has put a picture in
 * between: its words have no start tag any more. Answers where they begin, or -1 when there are none.
 */
function startOfFirst(text: string, from: number, end: number): number {
  const words = text.slice(from, end);
  const isFirst = BEGINS_PART.test(text.slice(Math.max(0, from - LONGEST_TAG), from));
  // Its id may have stayed.
  const [gap] = new RegExp(`^(?:${ID_IN_TAG.source}|\\s)*`).exec(words)!;
  return isFirst && /\S/.test(words.slice(gap.length).replace(/<[^<>]*>/g, '')) ? from + gap.length : -1;
}

const LONGEST_TAG = 1000;
const BEGINS_PART =
  /(?:<(?:article|body|div|main|section)(?=[\s>])[^<>]*|<\/(?:blockquote|figure|ol|table|ul))>$/i;

/** A heading has its own end: the words up to the end of a paragraph are what is left of that paragraph. */
function isOfAnother(text: string, { name, end }: Block, nextName: string, at: number): boolean {
  const after = end!.index + end!.deleteCount;
  return name !== nextName && text.startsWith(`</${name}`, end!.index) && /\S/.test(text.slice(after, at));
}

/**
 * Takes away what two windows have given an element alike, and what is left of a change of an element that somebody else has
 * deleted: an attribute between two tags.
 */
export function dropTwinAttributes(text: string): TextSplice[] {
  const splices: TextSplice[] = [];
  for (const { 0: tag, index } of text.matchAll(
    /<[a-z][^<>]*>|(?<=>)(?:\s+[a-z][\w:-]*="[^"<>]*")+(?=\s*<)/gi,
  )) {
    const known = new Set<string>();
    for (const { 0: attribute, 1: name, index: at } of tag.matchAll(/\s+([a-z][\w:-]*)="[^"<>]*"/gi)) {
      if (!tag.startsWith('<') || known.has(name!)) {
        splices.unshift({ index: index + at, deleteCount: attribute.length, insert: '' });
      }
      known.add(name!);
    }
  }
  return splices;
}

/**
 * Two people have made one element into two: the later one loses its id. When it says the same as the first, because both
 * have put it back, it goes. Of an empty line and one with words, the words keep the id, since somebody may be writing there. Rows of a
 * table that say something else are left as they are, and so are all new cells of one row: what is in them belongs in one.
 */
export function dropTwinIds(text: string): TextSplice[] {
  const known = new Map<string, number>();
  const splices: TextSplice[] = [];
  let gone = 0;
  for (const { 0: id, index } of text.matchAll(ID_IN_TAG)) {
    if (index < gone) continue;
    const start = text.lastIndexOf('<', index);
    const first = known.get(id);
    if (first === undefined) {
      known.set(id, start);
      continue;
    }
    const [one, other] = [elementAt(text, first), elementAt(text, start)];
    const isCell =
      /^<t[dh]\b/.test(other ?? '') && NAMED_BY_ROW.test(id) && !text.slice(first, start).includes('<tr');
    if (isCell) continue;
    const isCopy = one && other && first + one.length <= start && contentOf(one) === contentOf(other);
    const isRow = other?.startsWith('<tr') === true;
    const isLeftEmpty = EMPTY_LINE.test(one ?? '') && other !== null && contentOf(other) !== '';
    if (isCopy || isRow) gone = start + other!.length;
    if (isCopy) splices.push({ index: start, deleteCount: other.length, insert: '' });
    else if (isLeftEmpty) {
      splices.push({ index: text.indexOf(id, first), deleteCount: id.length, insert: '' });
      known.set(id, start);
    } else if (!isRow) splices.push({ index, deleteCount: id.length, insert: '' });
  }
  return splices.sort((one, other) => other.index - one.index);
}

const EMPTY_LINE = /^<(p|h[1-6]|li)\b[^<>]*>(?:\s|<br>)*<\/\1>$/;

const NAMED_BY_ROW = /-\d+"$/;

/** Two people have put back the same element at once, one into the other: all that stands in them is in one. */
export function unwrapTwins(text: string): TextSplice[] {
  const splices: TextSplice[] = [];
  const first = new Map<string, number>();
  for (const { 0: mark, 1: id, index } of text.matchAll(ID_IN_TAG)) {
    const start = text.lastIndexOf('<', index);
    const around = first.get(id!);
    if (around === undefined) {
      first.set(id!, start);
      continue;
    }
    const [outer, inner] = [elementAt(text, around), elementAt(text, start)];
    if (!outer || !inner || start + inner.length > around + outer.length) continue;
    const end = start + inner.lastIndexOf('<');
    splices.push({ index: end, deleteCount: start + inner.length - end, insert: '' });
    splices.push({ index: start, deleteCount: text.indexOf('>', index + mark.length) + 1 - start, insert: '' });
  }
  return splices.sort((a, b) => b.index - a.index);
}

/** The markup of the element whose tag begins there, with its end tag; null when it has none. */
export function elementAt(text: string, start: number): string | null {
  const name = /^<[a-z][\w-]*/i.exec(text.slice(start, start + 60))?.[0].slice(1);
  if (!name) return null;
  const tags = new RegExp(`<(/?)${name}(?=[\\s>/])[^<>]*>`, 'gi');
  tags.lastIndex = start;
  let depth = 0;
  for (let tag = tags.exec(text); tag; tag = tags.exec(text)) {
    depth += tag[1] ? -1 : 1;
    if (depth === 0) return text.slice(start, tags.lastIndex);
  }
  return null;
}

function isOpen(block: Block | null): boolean {
  return block?.name === 'p' && !block.end;
}

function hasWords(markup: string): boolean {
  return /\S/.test(markup.replace(/<[^<>]*>/g, '').replace(ID_IN_TAG, ''));
}

/** What a reader sees of an element, however it is cut into paragraphs. */
function contentOf(markup: string): string {
  return markup.replace(/<(?![^<>]*\ssrc=)[^<>]*>|\s|&nbsp;/g, '').replace(ID_IN_TAG, '');
}

const FORMATTING = /<(\/?)(a|b|code|del|em|i|ins|mark|s|small|span|strong|sub|sup|u)(?=[\s>])[^<>]*>/g;

/** Formatting that ends nowhere in its block would go on in all that follow. */
function unpaired(inner: string, offset: number): TextSplice[] {
  const open: { name: string; splice: TextSplice }[] = [];
  for (const { 0: tag, 1: slash, 2: name, index } of inner.matchAll(FORMATTING)) {
    const start = slash ? open.findLastIndex((one) => one.name === name) : -1;
    if (start >= 0) open.splice(start, 1);
    else
      open.push({
        name: slash ? '' : name!,
        splice: { index: offset + index, deleteCount: tag.length, insert: '' },
      });
  }
  return open.map(({ splice }) => splice);
}

/** Formatting that begins before a block and ends in it. */
function isPair(text: string, start: TextSplice, end: TextSplice): boolean {
  const nameOf = ({ index, deleteCount }: TextSplice) =>
    /^<\/?\w+/.exec(text.slice(index, index + deleteCount))?.[0];
  return nameOf(end) === nameOf(start)?.replace('<', '</');
}

export function isInTag(text: string, at: number): boolean {
  return at > 0 && text.lastIndexOf('<', at - 1) > text.lastIndexOf('>', at - 1);
}
