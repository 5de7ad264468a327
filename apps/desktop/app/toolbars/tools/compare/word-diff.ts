// What differs between two texts, word by word.

export interface DiffPiece {
  t: string;
  k: 'same' | 'del' | 'ins';
}

/** Tables beyond this take more time and memory than a shorter difference is worth. */
const MOST_CELLS = 4_000_000;

/** Kinds alternate, and what went stands before what came. What both say is told in the old words. */
export function wordDiff(was: string, now: string, isSame = isEqual): DiffPiece[] {
  const [a, b] = [tokens(was), tokens(now)];
  const pieces: DiffPiece[] = [];
  const add = (k: DiffPiece['k'], words: readonly string[]) => {
    const t = words.join('');
    const last = pieces.at(-1);
    if (!t) return;
    if (last?.k === k) last.t += t;
    else pieces.push({ t, k });
  };
  let [i, j] = [0, 0];
  for (const [toI, toJ] of [...lcsPairs(a, b, isSame), [a.length, b.length] as const]) {
    add('del', a.slice(i, toI));
    add('ins', b.slice(j, toJ));
    add('same', a.slice(toI, toI + 1));
    [i, j] = [toI + 1, toJ + 1];
  }
  return pieces;
}

function isEqual(one: string, other: string): boolean {
  return one === other;
}

/** The places of the longest sequence that both hold, or of one that is found in a single pass where they are long. */
export function lcsPairs<Item>(
  a: readonly Item[],
  b: readonly Item[],
  isSame: (one: Item, other: Item) => boolean,
): [number, number][] {
  if (a.length * b.length > MOST_CELLS) return greedyPairs(a, b, isSame);
  const width = b.length + 1;
  /** How much both still have in common from a place on. */
  const lengths = new Uint16Array((a.length + 1) * width);
  for (let i = a.length - 1; i >= 0; i--) {
    for (let j = b.length - 1; j >= 0; j--) {
      lengths[i * width + j] = isSame(a[i]!, b[j]!)
        ? lengths[(i + 1) * width + j + 1]! + 1
        : Math.max(lengths[(i + 1) * width + j]!, lengths[i * width + j + 1]!);
    }
  }
  const pairs: [number, number][] = [];
  for (let i = 0, j = 0; i < a.length && j < b.length; ) {
    if (isSame(a[i]!, b[j]!)) pairs.push([i++, j++]);
    else if (lengths[(i + 1) * width + j]! >= lengths[i * width + j + 1]!) i++;
    else j++;
  }
  return pairs;
}

function greedyPairs<Item>(
  a: readonly Item[],
  b: readonly Item[],
  isSame: (one: Item, other: Item) => boolean,
): [number, number][] {
  const pairs: [number, number][] = [];
  let from = 0;
  for (let i = 0; i < a.length && from < b.length; i++) {
    const j = b.findIndex((other, at) => at >= from && isSame(a[i]!, other));
    if (j < 0) continue;
    pairs.push([i, j]);
    from = j + 1;
  }
  return pairs;
}

/** Words, blanks and signs, which make up the text again. A script without blanks is cut into its characters. */
function tokens(text: string): string[] {
  return (
    text.match(
      /\s+|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]|(?:(?![\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}])[\p{L}\p{M}\p{N}_'’-])+|[^\s\p{L}\p{M}\p{N}_]/gu,
    ) ?? []
  );
}
