// Most of a long page is the same in all of its versions. Only the blocks between have to be compared.
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import type { Texts } from './both.ts';

/** The elements that stand for themselves, and don't run on in a line. */
export const BLOCKS =
  'address|article|aside|blockquote|body|canvas|caption|dd|details|dialog|div|dl|dt|fieldset|figcaption|figure|' +
  'footer|form|h[1-6]|head|header|hr|html|iframe|img|li|link|main|meta|nav|ol|p|picture|pre|script|section|style|' +
  'summary|svg|table|tbody|td|tfoot|th|thead|title|tr|ul|video|audio';

/** Where the first block begins in which the three differ, and how much stands behind the last one. */
export function differingBlocks([base, mine, theirs]: Texts): [from: number, tail: number] {
  const edits = [mine, theirs].flatMap((text) => computeMinimalEdit(base, text) ?? []);
  if (edits.length === 0) return [base.length, 0];
  const start = Math.min(...edits.map(({ index }) => index));
  const end = Math.max(...edits.map(({ index, deleteCount }) => index + deleteCount));
  let from = base.lastIndexOf('<', start);
  // Its tag must have the same name in all of them.
  while (from > 0 && !BEGINS_BLOCK.test(base.slice(from, Math.min(start, from + LONGEST_TAG))))
    from = base.lastIndexOf('<', from - 1);
  const next = base.slice(end).search(BLOCK);
  return [Math.max(from, 0), next < 0 ? 0 : base.length - end - next];
}

const BLOCK = new RegExp(`<(?:${BLOCKS})\\b`, 'i');
const BEGINS_BLOCK = new RegExp(`^<(?:${BLOCKS})[\\s>]`, 'i');
const LONGEST_TAG = '<figcaption '.length;
