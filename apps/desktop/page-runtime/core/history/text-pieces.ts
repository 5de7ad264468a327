/**
 * A long text before and after a step, and where the two differ. Put together into one string, a book takes longer than the
 * step itself, so its text stays in the pieces that the page has.
 */
import { computeMinimalEdit } from '#shared/text/text-merge.ts';

/** The texts below `root`, in order; `upTo` and what lies behind it are left out. */
export function textPieces(root: Node, upTo: Node | null = null): string[] {
  const pieces: string[] = [];
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (upTo && upTo.compareDocumentPosition(text) & Node.DOCUMENT_POSITION_FOLLOWING) break;
    pieces.push(text.data);
  }
  return pieces;
}

/** Where the change ends in the later text: the same as `computeMinimalEdit` finds in the whole. Null when the texts are equal. */
export function endOfChange(before: readonly string[], now: readonly string[]): number | null {
  const fewer = Math.min(before.length, now.length);
  let first = 0;
  while (first < fewer && before[first] === now[first]) first++;
  let behind = 0;
  while (behind < fewer - first && before.at(-1 - behind) === now.at(-1 - behind)) behind++;
  for (;;) {
    const was = before.slice(first, before.length - behind).join('');
    const is = now.slice(first, now.length - behind).join('');
    const change = computeMinimalEdit(was, is);
    if (!change) return null;
    // Up to its end, one of them may begin as the other does. Then what lies behind tells how far that goes.
    const isWithin = change.index < Math.min(was.length, is.length);
    if (isWithin || !behind) return lengthOf(now, first) + change.index + change.insert.length;
    behind = behind >> 1;
  }
}

function lengthOf(pieces: readonly string[], count: number): number {
  let length = 0;
  for (let at = 0; at < count; at++) length += pieces[at]!.length;
  return length;
}
