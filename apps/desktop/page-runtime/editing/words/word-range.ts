/** Words and stretches of text in a block, whatever markup stands between their letters. */
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { isUnseen, nodesIn } from '../blocks/range-nodes.ts';

/** The word around a bare caret. Null at the edge of a word: nobody can tell then that it is meant. */
export function wordRangeAt(block: Element, caret: Range): Range | null {
  if (!caret.collapsed || !block.contains(caret.startContainer)) return null;
  const { text, start, offset } = lineAround(block, caret.startContainer, caret.startOffset);
  const word = segmenterFor(block).segment(text).containing(offset);
  if (!word?.isWordLike || word.index === offset) return null;
  return rangeForTextOffsets(block, start + word.index, start + word.index + word.segment.length);
}

/** What stands before a place in its line. */
export function lineBefore(block: Element, node: Node, offset: number): string {
  const line = lineAround(block, node, offset);
  return line.text.slice(0, line.offset);
}

/** Offsets count the letters of the block's texts in document order. Null when one lies beyond them. */
export function rangeForTextOffsets(block: Element, start: number, end: number): Range | null {
  const range = document.createRange();
  let from = 0;
  let begun = false;
  for (const text of textsOf(block)) {
    const to = from + text.length;
    if (!begun && (start < to || (start === to && (!text.length || start === end)))) {
      range.setStart(text, start - from);
      begun = true;
    }
    if (begun && end <= to) {
      range.setEnd(text, end - from);
      return range;
    }
    from = to;
  }
  return null;
}

/**
 * The texts that a range touches, in document order. What nobody can write in is left out, and so are the line breaks
 * that stand between the blocks of the markup.
 */
export function textNodesIn(range: Range): Text[] {
  return [...nodesIn(range)].filter(
    (node): node is Text =>
      node instanceof Text &&
      !isUnseen(node) &&
      !node.parentElement?.closest('[contenteditable="false"]') &&
      (/\S/.test(node.data) || node.parentElement?.closest(TEXT_BLOCKS) != null),
  );
}

function* textsOf(root: Element): Generator<Text> {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) yield texts.currentNode as Text;
}

interface Line {
  text: string;
  /** Where the line begins in the block's text, and where the place is in the line. */
  start: number;
  offset: number;
}

/**
 * The text around a place, up to the next line break, picture or inner block on either side: words don't run across
 * those, though their letters follow each other.
 */
function lineAround(block: Element, node: Node, offset: number): Line {
  // Each range that is alive slows the page's changes down: for a place in a text, none is needed.
  let at = node instanceof Text ? null : lengthBefore(block, node, offset);
  const nodes = document.createTreeWalker(block, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  let text = '';
  let start = 0;
  let holder: Element | null = null;
  let broken = false;
  let found = false;
  while (nodes.nextNode()) {
    const here = nodes.currentNode;
    if (!(here instanceof Text)) {
      broken ||= (here as Element).matches(BREAKS);
      continue;
    }
    const itsBlock = here.parentElement!.closest(TEXT_BLOCKS);
    if (broken || itsBlock !== holder) {
      if (found) break;
      start += text.length;
      text = '';
    }
    if (here === node) at = start + text.length + offset;
    text += here.data;
    holder = itsBlock;
    broken = false;
    found ||= at !== null && (here === node || start + text.length > at);
  }
  return { text, start, offset: (at ?? 0) - start };
}

function lengthBefore(block: Element, node: Node, offset: number): number {
  const before = document.createRange();
  before.setStart(block, 0);
  before.setEnd(node, offset);
  return before.toString().length;
}

const BREAKS = 'br, img, svg, video, audio, [contenteditable="false"]';

/** Where words begin and end depends on the language: some put no spaces between them. */
function segmenterFor(block: Element): Intl.Segmenter {
  const lang = block.closest('[lang]')?.getAttribute('lang') || undefined;
  try {
    return new Intl.Segmenter(lang, { granularity: 'word' });
  } catch {
    return new Intl.Segmenter(undefined, { granularity: 'word' });
  }
}
