// A third person deletes the paragraph, or the tab, in which two others are writing, and both of their windows put it back: it
// stands there twice, one beside the other or in it. All that either wrote belongs in the first.
import { commonMarkup } from '../text/common-markup.ts';
import { mergeMarkup } from '../text/markup-merge.ts';
import { splicesBetween } from '../text/markup-splices.ts';
import type { TextSplice } from '../text/text-merge.ts';
import { withSplices } from '../text/with-splices.ts';
import { elementAt, ID_IN_TAG, isInTag } from './mend-blocks.ts';

/** What everybody will have done when they have joined theirs, step by step. */
export function stepsToJoinTwins(text: string): TextSplice[][] {
  const steps: TextSplice[][] = [];
  for (let now = text; steps.length < MOST_TWINS; now = withSplices(now, steps.at(-1)!)) {
    const next = joinTwinBlocks(now);
    if (!next.length) break;
    steps.push(next);
  }
  return steps;
}

const MOST_TWINS = 20;

/** The next splices that put two of them together, from the end of the text to its start; none when all stand alone. */
function joinTwinBlocks(text: string): TextSplice[] {
  const twins = twinsIn(text);
  for (const [first, second] of twins) {
    const nested = unwrapped(text, first, second);
    if (nested) return nested;
    const [one, other] = [elementAt(text, first), elementAt(text, second)];
    const both = one && other && first + one.length <= second ? withBoth(one, other) : null;
    if (both === null) continue;
    const more = splicesBetween(one!, both).map((splice) => ({ ...splice, index: splice.index + first }));
    return [{ index: second, deleteCount: other!.length, insert: '' }, ...more];
  }
  return [];
}

/** Where two elements with the same id begin. Those of a table are put together cell by cell. */
function twinsIn(text: string): [first: number, second: number][] {
  const known = new Map<string, number>();
  const twins: [number, number][] = [];
  for (const { 1: id, index } of text.matchAll(ID_IN_TAG)) {
    // Its tag has just been taken away.
    if (!isInTag(text, index)) continue;
    const first = known.get(id!);
    if (first === undefined) {
      known.set(id!, index);
      continue;
    }
    const [one, other] = [text.lastIndexOf('<', first), text.lastIndexOf('<', index)];
    // Two people can have given an element its id at once.
    if (one !== other && !IN_TABLE.test(text.slice(other, other + 8))) twins.push([one, other]);
  }
  return twins;
}

const IN_TABLE = /^<t(?:r|d|h|body|able)\b/i;

/** Of two paragraphs, the inner one comes out first: both hold the same words. */
function unwrapped(text: string, first: number, second: number): TextSplice[] | null {
  const [outer, inner] = [elementAt(text, first), elementAt(text, second)];
  if (!outer || !inner || second + inner.length > first + outer.length) return null;
  if (TEXT_BLOCK.test(outer)) {
    return [
      { index: first + outer.length, deleteCount: 0, insert: inner },
      { index: second, deleteCount: inner.length, insert: '' },
    ];
  }
  const end = second + inner.lastIndexOf('<');
  return [
    { index: end, deleteCount: second + inner.length - end, insert: '' },
    { index: second, deleteCount: text.indexOf('>', second) + 1 - second, insert: '' },
  ];
}

/** Null for two paragraphs that have nothing in common: somebody has made two of one. */
function withBoth(one: string, second: string): string | null {
  // The same tag can be written in two ways.
  const other = one.slice(0, one.indexOf('>')) + second.slice(second.indexOf('>'));
  // One has come back without words, because nobody was writing in it, and the other with them.
  if (HOLLOW.test(one) || HOLLOW.test(second)) return HOLLOW.test(one) ? other : one;
  const common = commonMarkup(one, other);
  const hasWords = /\S/.test(common?.replace(/<[^<>]*>|&nbsp;/g, '') ?? '');
  if (!common || (TEXT_BLOCK.test(one) && !hasWords)) return null;
  return mergeMarkup(common, one, other)?.html ?? null;
}

const HOLLOW = /^<[^<>]*>\s*<\/[^<>]*>$/;
const TEXT_BLOCK = /^<(?:p|h[1-6]|li|blockquote|pre|figcaption)[\s>]/i;
