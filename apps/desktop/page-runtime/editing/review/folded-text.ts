/**
 * The words of a block as one line, and where each of its letters stands. Runs of white space are one space, so words are
 * found whatever elements and line breaks stand between them.
 *
 *   <p>one <b>two\n</b> three</p>     "one two three"
 */
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { placeAlone, placeOfWords } from '#shared/text/standing-words.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';

export interface FoldedText {
  text: string;
  /** The range of the letters from one place in the text to another. */
  rangeOf(from: number, to: number): Range;
}

export function foldText(block: Element): FoldedText {
  let text = '';
  const nodes: Text[] = [];
  const offsets: number[] = [];
  let gap: { node: Text; offset: number } | null = null;
  let last: Text | null = null;
  const add = (letter: string, node: Text, offset: number) => {
    text += letter;
    nodes.push(node);
    offsets.push(offset);
  };
  const walker = document.createTreeWalker(block, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, (node) => {
    if (node instanceof Text || node.nodeName === 'BR') return NodeFilter.FILTER_ACCEPT;
    return (node as Element).matches(SKIPPED) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP;
  });
  while (walker.nextNode()) {
    const node = walker.currentNode;
    if (!(node instanceof Text)) {
      if (last) gap ??= { node: last, offset: last.length };
      continue;
    }
    last = node;
    for (let i = 0; i < node.length; i++) {
      const letter = node.data[i]!;
      if (/\s/.test(letter)) {
        gap ??= { node, offset: i };
        continue;
      }
      if (gap && text) add(' ', gap.node, gap.offset);
      gap = null;
      add(letter, node, i);
    }
  }
  return {
    text,
    rangeOf(from, to) {
      const range = document.createRange();
      range.setStart(nodes[from]!, offsets[from]!);
      range.setEnd(nodes[to - 1]!, offsets[to - 1]! + 1);
      return range;
    },
  };
}

/**
 * The first place where some words stand by themselves in a block, or null. With `isPart`, they may also be a part of others. `from`
 * and `to` cut out some of their letters.
 */
export function rangeFor(
  block: Element,
  words: string,
  isPart = false,
  from = 0,
  to = words.length,
): Range | null {
  const folded = foldText(block);
  const at = (isPart ? placeOfWords : placeAlone)(folded.text, words);
  return at < 0 ? null : folded.rangeOf(at + from, at + to);
}

/** Blocks inside hold their words themselves; what is struck, computed or drawn is no text to work on. */
const SKIPPED = [
  TEXT_BLOCKS,
  `[${OVERLAY_ATTR}], [contenteditable="false"], del[${SUGGESTION_ATTRS.id}]`,
  'script, style, noscript, template, svg, math, textarea, select',
].join(', ');
