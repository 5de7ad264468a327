// Two people have moved the same row, slide or paragraph, and one of both goes. Whoever goes on moving it may take away the other one before
// they could know: then none is left, though nobody has deleted it.
import type * as Y from 'yjs';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { joinTwinRows } from '#shared/page/twin-rows.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { growRows } from '../grown-rows.ts';
import { lettersOf } from '../letters.ts';
import { authorIn, isWithin, type LostElement, placeOfLost, startTagOf } from '../lost-text.ts';
import type { PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import type { ChangedPlace, Changes } from './changed-places.ts';
import { isInTextBlock } from './homeless-words.ts';
import { joinMovedTwice } from './moved-twice.ts';

/** Of two people who have made the same rows or columns of a sheet, whoever wrote the second puts both together. */
export function joinOwnRows(memory: PageMemory, shared: Y.Text): void {
  dropTwins(
    memory,
    shared,
    joinTwinRows(textNow(shared), (at) => memory.hasWritten(shared, at)),
  );
}

/** The same for what two have moved. Twins that stood there before are left as their author wrote them. */
export function joinOwnMovedTwice(memory: PageMemory, shared: Y.Text, before: string, changes: Changes): void {
  const hasLeft = (id: string) => memory.lost.has(id);
  const bringsOne = ({ arrived }: ChangedPlace) => arrived.matchAll(ID_IN_TAG).some(([, id]) => hasLeft(id!));
  if (memory.lost.size === 0 || !changes.some(bringsOne)) return;
  if (joinMovedTwice(before, hasLeft, () => false).length > 0) return;
  const text = textNow(shared);
  const idOf = lettersOf(shared);
  const isOwn = (at: number, id: string, place: number) => {
    const [tag, letter, lost] = [idOf(at - place - 1), idOf(at), memory.lost.get(id)];
    // Whoever moved it has copied what others had written, and may have written more in the copy since.
    const isCopied = lost && letter.client === tag.client && letter.clock > tag.clock;
    const author = isCopied ? authorIn(lost, letter.clock - tag.clock - 1, text[at]!) : null;
    return memory.authors.has(author ?? letter.client);
  };
  dropTwins(memory, shared, joinMovedTwice(text, hasLeft, isOwn));
}

/** Makes the splices, which take away what stands there twice. */
function dropTwins(memory: PageMemory, shared: Y.Text, splices: readonly TextSplice[]): void {
  const text = textNow(shared);
  for (const { index, deleteCount } of splices) {
    const tag = text.slice(index, Math.min(index + deleteCount, text.indexOf('>', index)));
    for (const [, id] of tag.matchAll(ID_IN_TAG)) {
      memory.joined.add(id!);
      memory.justJoined.push(id!);
    }
  }
  splice(shared, growRows(shared, splices));
}

/**
 * Somebody else says that they have joined these. Whoever has taken away the other one of two brings it back where none is left. Where
 * several do, one of these goes again.
 */
export function bringTwinsBack(memory: PageMemory, shared: Y.Text, theirs: readonly string[]): void {
  const both = theirs.filter((id) => memory.joined.has(id));
  if (both.length === 0) return;
  const there = new Set(Array.from(textNow(shared).matchAll(ID_IN_TAG), ([, id]) => id!));
  // In one go: there may be thousands, and others look through the page with each message.
  shared.doc!.transact(() => {
    for (const id of both) {
      const lost = there.has(id) ? undefined : memory.lost.get(id);
      const at = lost ? placeOfLost(shared, lost) : -1;
      const text = textNow(shared);
      if (!lost || at < 0 || hasGoneWithMore(memory, lost) || !isPlaceFor(startTagOf(lost), text, at)) continue;
      splice(shared, [{ index: at, deleteCount: 0, insert: lost.from.text.slice(lost.start, lost.end) }]);
    }
  });
}

/** Somebody has deleted the slide or the list in which it stood. */
function hasGoneWithMore(memory: PageMemory, lost: LostElement): boolean {
  return memory.lost.values().some((other) => other !== lost && isWithin(lost, other));
}

function isPlaceFor(tag: string, text: string, at: number): boolean {
  // Nobody moves a cell by itself: it has gone with its column.
  if (/^<t[dh]\b/i.test(tag)) return false;
  if (!/^<tr\b/i.test(tag)) return !isInTextBlock(text, at);
  return BETWEEN_ROWS.test(text.slice(Math.max(0, at - LONGEST_TAG), at));
}

const LONGEST_TAG = 300;
const BETWEEN_ROWS = /<(?:\/tr|t(?:able|body|foot|head)\b[^<>]*)>\s*$/i;
