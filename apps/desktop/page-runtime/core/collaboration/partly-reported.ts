/**
 * One pause in typing can give several reports, one for each block that changed. A new page may have left the shell
 * when it had taken in only some of them; the others it drops. What it held then is put together here.
 */
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import { type Block, blocksOf, holdsId, joinBlocks } from './blocks.ts';

export interface KnownInner {
  inner: string;
  /** False when the shell may hold a part of what has changed beyond this. */
  exact: boolean;
  /** The letters of it that are still there in the newer version, where that is known. */
  kept?: readonly KeptLetters[] | undefined;
  /** What the element holds in the newer version, where that was read already. */
  newer?: string;
}

/**
 * `before` is what the element held when the reports began, `after` what it held when they were made. Reports are told
 * by the id of the element they are about; `taken` reached the shell, `pending` did not.
 */
export function innerPartlyReported(
  before: string,
  after: string,
  taken: readonly string[],
  pending: readonly string[],
): KnownInner {
  const known: Block[] = blocksOf(before);
  const now = blocksOf(after);
  let exact = true;
  for (const id of taken) {
    const block = now.find((each) => holdsId(each, id));
    const at = known.findIndex((each) => each.id === (block?.id ?? id));
    if (block && pending.some((other) => holdsId(block, other))) exact = false;
    else if (block && at >= 0) known[at] = block;
    else if (block) known.splice(placeAfterNeighbour(known, now, block), 0, block);
    else if (at >= 0) known.splice(at, 1);
    else exact = false;
  }
  return { inner: joinBlocks(known), exact };
}

/** A block that has just come stands after the nearest block before it that was there already. */
function placeAfterNeighbour(known: readonly Block[], now: readonly Block[], block: Block): number {
  for (let i = now.indexOf(block) - 1; i >= 0; i--) {
    const at = known.findIndex(({ id }) => id === now[i]!.id);
    if (at >= 0) return at + 1;
  }
  return 0;
}
