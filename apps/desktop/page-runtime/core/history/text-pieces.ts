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

/**
 * Where the change ends in the later text; null when the texts are equal. It is looked for only in the pieces that differ: where "The cat"
 * went from before "The dog", the whole text would as well have lost "cat The ", and the caret would stand in the next line. The same letters
 * can go from several places of one line, too: then it is the one at the `caret`, which is a place in the earlier text.
 */
export function endOfChange(
  before: readonly string[],
  now: readonly string[],
  caret: number | null = null,
): number | null {
  const fewer = Math.min(before.length, now.length);
  let first = 0;
  while (first < fewer && before[first] === now[first]) first++;
  let behind = 0;
  while (behind < fewer - first && before.at(-1 - behind) === now.at(-1 - behind)) behind++;
  const was = before.slice(first, before.length - behind);
  const is = now.slice(first, now.length - behind);
  const [old, text] = [was.join(''), is.join('')];
  const change = computeMinimalEdit(old, text);
  if (!change) return null;
  const start = lengthOf(now, first);
  const atCaret = caret === null ? null : endAtCaret(old, text, caret - start);
  return start + (endOfMoved(was, is) ?? atCaret ?? change.index + change.insert.length);
}

/** Null unless letters have only come, or only gone, right at the caret. A space is one of its own kind at the end of a line. */
function endAtCaret(old: string, text: string, caret: number): number | null {
  const [was, is] = [old, text].map((words) => words.replaceAll('\u00A0', ' ')) as [string, string];
  const end = caret + is.length - was.length;
  const [kept, rest] = [Math.min(caret, end), was.length - caret];
  const isThere = kept >= 0 && rest >= 0 && was.slice(caret) === is.slice(end);
  return isThere && was.slice(0, kept) === is.slice(0, kept) ? end : null;
}

/**
 * Where lines have gone past others: the fewer are those that have moved. Letter by letter, the change would end before a full stop that
 * the last line of before has, too. Null where anything else has changed.
 */
function endOfMoved(was: readonly string[], is: readonly string[]): number | null {
  const lines = was.filter(hasWords);
  const places = is.flatMap((piece, at) => (hasWords(piece) ? at : []));
  const count = lines.length;
  const above = places.findIndex((at) => is[at] === lines[0]);
  if (above < 1 || places.length !== count) return null;
  if (places.some((at, line) => is[at] !== lines[(line + count - above) % count])) return null;
  return lengthOf(is, places[above < count - above ? above - 1 : count - 1]! + 1);
}

/** Between lines stands what only parts them in the file. */
const hasWords = (piece: string): boolean => piece.trim() !== '';

function lengthOf(pieces: readonly string[], count: number): number {
  let length = 0;
  for (let at = 0; at < count; at++) length += pieces[at]!.length;
  return length;
}
