// A model copies ids along with markup. An id may stay where its element was quoted, once; a new element gets its own.
import { ELEMENT_ID_ATTR } from '../element-id.ts';
import type { PatchBlock } from './patch-reply.ts';

const ID = new RegExp(`\\s${ELEMENT_ID_ATTR}\\s*=\\s*"([^"]*)"`, 'g');

/** `dropped` counts the ids that were taken out of the replacements. */
export function keepOwnElementIds(blocks: readonly PatchBlock[]): { blocks: PatchBlock[]; dropped: number } {
  const free = new Set(blocks.flatMap(({ search }) => [...search.matchAll(ID)].map(([, id]) => id!)));
  let dropped = 0;
  const own = blocks.map((block) => ({
    ...block,
    replace: block.replace.replace(ID, (written, id: string) => {
      if (free.delete(id)) return written;
      dropped++;
      return '';
    }),
  }));
  return { blocks: own, dropped };
}
