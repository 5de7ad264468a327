// Somebody has joined a paragraph to the one above, in which another may be writing, or which they take elsewhere. Where it stands right behind
// that one in all texts, only a pair of tags is gone.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isInTag } from '#shared/page/mend-blocks.ts';
import {
  type Elements,
  elementsOf,
  lineAt,
  type PageElement,
  type ReadElements,
} from '#shared/page/placed-elements.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';

/** The ids of a paragraph, and of the one whose words stand before its own in one paragraph now. */
export type Joined = [id: string, before: string];

/** Those that `edit`, which makes `next` of `prev`, has joined. */
export function joinedParagraphs(
  prev: string,
  next: string,
  edit: TextSplice | null,
  read: ReadElements,
): Joined[] {
  if (!edit) return [];
  const from = isInTag(prev, edit.index) ? prev.lastIndexOf('<', edit.index - 1) : edit.index;
  if (!prev.slice(from, edit.index + edit.deleteCount).includes(ELEMENT_ID_ATTR)) return [];
  const [old, now] = [read(prev), read(next)];
  const gone = [...old].filter(([id, element]) => !now.has(id) && isParagraph(prev, element));
  // Whoever deletes a chapter has joined nothing.
  if (gone.length > MOST_JOINED) return [];
  const into = new Map<string, { id: string; at: number }[]>();
  for (const [id, { start, end }] of gone) {
    const word = longestWord(prev.slice(start, end));
    const at = word ? next.indexOf(word) : -1;
    let host = [...now].find(([, is]) => is.start < at && at < is.end && isParagraph(next, is))?.[0] ?? null;
    // It may be one that was parted from another.
    while (host !== null && !old.has(host)) host = now.get(host)!.after;
    const was = host === null ? undefined : old.get(host);
    if (was && !prev.slice(was.start, was.end).includes(word))
      into.set(host!, [...(into.get(host!) ?? []), { id, at }]);
  }
  return [...into].flatMap(([host, some]) => {
    const ids = [host, ...some.sort((one, other) => one.at - other.at).map(({ id }) => id)];
    return ids.slice(1).map((id, at): Joined => [id, ids[at]!]);
  });
}

/** The text with each of them behind the other one, and behind what has been parted from that: elements that aren't `known`. */
export function withJoinedBehind(text: string, joined: readonly Joined[], known: Elements): string {
  const before = new Map(joined);
  let [now, elements] = [text, elementsOf(text)];
  // A second time, for those that stood behind one that has gone elsewhere.
  for (const [id] of [...joined, ...joined]) {
    let last = before.get(id);
    for (let steps = 0; last && !elements.has(last) && steps < joined.length; steps++) last = before.get(last);
    const [one, other] = [elements.get(id), elements.get(last ?? '')];
    if (!one || !other || one === other) continue;
    let { end } = other;
    for (const [next, element] of elements)
      if (element.after === last && !known.has(next)) [last, end] = [next, element.end];
    if (one.after === last) continue;
    const { start, markup, gap } = lineAt(now, one);
    const gone = { index: start, deleteCount: markup.length + gap.length, insert: '' };
    const come = { index: end, deleteCount: 0, insert: gap + markup };
    now = withSplices(now, start < end ? [come, gone] : [gone, come]);
    elements = elementsOf(now);
  }
  return now;
}

const MOST_JOINED = 20;
const PARAGRAPH = /^<(?:p|h[1-6]|li|blockquote|pre)[\s>]/i;

function isParagraph(text: string, { start }: PageElement): boolean {
  return PARAGRAPH.test(text.slice(start, start + '<blockquote>'.length));
}

function longestWord(markup: string): string {
  const words = markup.replace(/<[^<>]*>|&#?\w+;/g, ' ').match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
  return words.reduce((longest, word) => (word.length > longest.length ? word : longest), '');
}
