// Blocks that say the same thing in two languages. The service names a few of them by their opening words; the others
// are found by how the letters of the two languages follow each other.
import { fold } from '../../text/fold.ts';

export interface PairBlock {
  text: string;
  tag: string;
  /** How deep it lies in the page. */
  depth: number;
  /** It belongs to a pair already. */
  paired: boolean;
  /** Its text to compare, once somebody has asked for it. */
  squashed?: string;
}

export interface LinkPair {
  a: string;
  b: string;
  la?: string;
  lb?: string;
}

export interface PairMatch {
  /** The indexes of the two blocks. */
  a: number;
  b: number;
  la?: string;
  lb?: string;
  key: string;
  /** The service named it. */
  named: boolean;
}

/** A text without cases, accents, spaces and signs. */
export function squashText(text: string): string {
  return fold(text.normalize('NFC')).replace(/[^\p{L}\p{M}\p{N}]+/gu, '');
}

/** The innermost block that begins with these words, numbered or not; -1 when there is none. */
export function blockStartingWith(
  blocks: readonly PairBlock[],
  words: string,
  taken: ReadonlySet<number>,
): number {
  const wanted = squashText(words);
  if (wanted.length < SHORTEST_OPENING) return -1;
  let found = -1;
  for (const [at, block] of blocks.entries()) {
    if (block.paired || taken.has(at)) continue;
    const isOpening =
      squashed(block).startsWith(wanted) || squashText(block.text.replace(NUMBERING, '')).startsWith(wanted);
    if (isOpening && block.depth > (blocks[found]?.depth ?? -1)) found = at;
  }
  return found;
}

export function findPairs(blocks: readonly PairBlock[], pairs: readonly LinkPair[]): PairMatch[] {
  const taken = new Set<number>();
  const named: PairMatch[] = [];
  for (const { a, b, ...languages } of pairs) {
    const first = blockStartingWith(blocks, a, taken);
    if (first < 0) continue;
    taken.add(first);
    const second = blockStartingWith(blocks, b, taken);
    if (second < 0) {
      taken.delete(first);
      continue;
    }
    taken.add(second);
    named.push({ a: first, b: second, ...languages, key: a + b, named: true });
  }
  const directions = new Set(named.map(({ la = '', lb = '' }) => `${la}>${lb}`));
  if (directions.size !== 1) return named;
  const { la, lb } = named[0]!;
  const found = patternPairs(
    blocks,
    named.map((match): [number, number] => [match.a, match.b]),
    taken,
  );
  return [
    ...named,
    ...found.map(([a, b]) => ({
      a,
      b,
      named: false,
      key: squashed(blocks[a]!).slice(0, 80) + squashed(blocks[b]!).slice(0, 80),
      ...(la && { la }),
      ...(lb && { lb }),
    })),
  ];
}

/** Neighbours whose letters follow each other as in the named pairs. */
export function patternPairs(
  blocks: readonly PairBlock[],
  named: readonly [number, number][],
  taken: Set<number>,
): [number, number][] {
  const areNeighbours = named.every(
    ([a, b]) => nextSibling(blocks, a) === b && blocks[a]!.tag === blocks[b]!.tag,
  );
  if (named.length < 2 || !areNeighbours) return [];
  const pa = profile(named.map(([a]) => blocks[a]!.text));
  const pb = profile(named.map(([, b]) => blocks[b]!.text));
  if (similarity(pa, pb) > 0.9) return [];
  const tags = new Set(named.map(([a]) => blocks[a]!.tag));
  const isOpen = (at: number) => !blocks[at]!.paired && !taken.has(at) && hasWords(blocks[at]!.text);
  const found: [number, number][] = [];
  for (let a = 0; a < blocks.length; a++) {
    const b = nextSibling(blocks, a);
    if (b < 0 || !tags.has(blocks[a]!.tag) || blocks[b]!.tag !== blocks[a]!.tag || !isOpen(a) || !isOpen(b))
      continue;
    const [one, other] = [profile([blocks[a]!.text]), profile([blocks[b]!.text])];
    if (similarity(one, pa) - similarity(one, pb) <= 0.03) continue;
    if (similarity(other, pb) - similarity(other, pa) <= 0.03) continue;
    taken.add(a).add(b);
    found.push([a, b]);
    a = b;
  }
  return found;
}

/** How often each two letters follow each other. */
export function profile(texts: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>();
  let total = 0;
  for (const text of texts) {
    const letters = [
      ...` ${text
        .normalize('NFC')
        .toLowerCase()
        .replace(/[^\p{L}\p{M}]+/gu, ' ')} `,
    ];
    for (let at = 1; at < letters.length; at++) {
      const pair = letters[at - 1]! + letters[at];
      if (pair === '  ') continue;
      counts.set(pair, (counts.get(pair) ?? 0) + 1);
      total++;
    }
  }
  for (const [pair, count] of counts) counts.set(pair, count / (total || 1));
  return counts;
}

const SHORTEST_OPENING = 6;
const NUMBERING = /^\s*(?:\(?(?:\p{N}+|\p{L}|[ivxlc]+)(?:[.)]\p{N}*)+\s+|[•·*–-]\s+)/u;

function squashed(block: PairBlock): string {
  block.squashed ??= squashText(block.text);
  return block.squashed;
}

/** The next block at the same depth, with nothing between them but what lies deeper. */
function nextSibling(blocks: readonly PairBlock[], at: number): number {
  const { depth } = blocks[at]!;
  const next = blocks.findIndex((block, index) => index > at && block.depth <= depth);
  return next >= 0 && blocks[next]!.depth === depth ? next : -1;
}

function hasWords(text: string): boolean {
  return (text.match(/\p{L}/gu)?.length ?? 0) >= 12;
}

function similarity(a: ReadonlyMap<string, number>, b: ReadonlyMap<string, number>): number {
  let product = 0;
  for (const [pair, share] of a) product += share * (b.get(pair) ?? 0);
  const length = (one: ReadonlyMap<string, number>) =>
    Math.sqrt([...one.values()].reduce((sum, share) => sum + share * share, 0));
  return product / (length(a) * length(b) || 1);
}
