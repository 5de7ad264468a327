// Somebody parts a paragraph right behind a word, and can't know yet that its author is writing on in it. The letters that follow
// would begin the next paragraph; they belong to their word.
import * as Y from 'yjs';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { LETTER } from '#shared/text/words.ts';
import { itemOf, lettersOf } from '../letters.ts';
import type { Changes } from './changed-places.ts';

/** After these changes have led to this text: what takes such letters back, from its end to its start. `isOwn` tells by their author. */
export function joinParted(
  text: Y.Text,
  now: string,
  changes: Changes,
  isOwn: (author: number) => boolean,
): TextSplice[] {
  const splices: TextSplice[] = [];
  // Somebody may have made a word of each line bold.
  let idOf: ReturnType<typeof lettersOf> | null = null;
  for (const { is: at, arrived } of changes) {
    const end = at + arrived.length;
    const mayGoOn = PARTS.test(arrived) && LETTER.test(now[at - 1] ?? '') && end < now.length;
    const letters = mayGoOn ? goneOn(text, [at - 1, at, end].map((idOf ??= lettersOf(text))), isOwn) : '';
    if (letters) {
      splices.unshift(
        { index: end, deleteCount: letters.length, insert: '' },
        { index: at, deleteCount: 0, insert: letters },
      );
    }
  }
  return splices;
}

const PARTS = /^<\/.*>$/s;
const LETTERS = /^[\p{L}\p{M}\p{N}]+/u;

/**
 * Two joined paragraphs are parted again, and the author of the second one's first word has put back its beginning meanwhile. The page can't
 * tell whether these letters end the first: `place` is where the second began in the text `now`. Answers `next` with the word whole.
 */
export function withWordBegun(next: string, mark: string, now: string, place: number): string {
  const tag = next.lastIndexOf('<', next.indexOf(mark));
  const inner = next.indexOf('>', tag) + 1;
  const border = tag - (BORDER.exec(next.slice(Math.max(0, tag - LONGEST_GAP), tag))?.[0].length ?? tag);
  const rest = LETTERS.exec(next.slice(inner, inner + LONGEST_WORD))?.[0];
  const word = place < 0 ? undefined : LETTERS.exec(now.slice(place, place + LONGEST_WORD))?.[0];
  if (!rest || !word?.endsWith(rest)) return next;
  const begun = word.slice(0, -rest.length);
  if (!begun || !border || !next.endsWith(begun, border)) return next;
  return next.slice(0, border - begun.length) + next.slice(border, inner) + begun + next.slice(inner);
}

const BORDER = /<\/(?:p|h[1-6]|li)>\s*$/;
const LONGEST_GAP = 100;
const LONGEST_WORD = 100;

/** The letters from `first` on that were written right behind the `last` one, by somebody who didn't know of the `border` between them. */
function goneOn(text: Y.Text, letters: readonly Y.ID[], isOwn: (author: number) => boolean): string {
  const [last, border, first] = letters as [Y.ID, Y.ID, Y.ID];
  let item = itemAt(text, first);
  if (!item || !isOwn(item.id.client) || !Y.compareIDs(item.origin, last)) return '';
  if (Y.compareIDs(itemAt(text, border)?.rightOrigin ?? null, item.id)) return '';
  let written = '';
  for (let origin = item.origin; item && Y.compareIDs(item.origin, origin); item = item.right) {
    if (item.deleted || !(item.content instanceof Y.ContentString)) break;
    written += item.content.str;
    origin = item.lastId;
  }
  return LETTERS.exec(written)?.[0] ?? '';
}

/** The item that begins with this letter. */
function itemAt(text: Y.Text, id: Y.ID): Y.Item | null {
  const item = itemOf(text, id);
  return item && Y.compareIDs(item.id, id) ? item : null;
}
