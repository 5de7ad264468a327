// Two people have moved the same row, slide or paragraph, and one of both goes. Whoever goes on moving it may take away the other one before
// they could know: then none is left, though nobody has deleted it.
import type * as Y from 'yjs';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { isWithin, type LostElement, placeOfLost, startTagOf } from '../lost-text.ts';
import type { PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import { isInTextBlock } from './homeless-words.ts';

/** Makes the splices, which take away what stands there twice. */
export function dropTwins(memory: PageMemory, shared: Y.Text, splices: readonly TextSplice[]): void {
  const text = textNow(shared);
  for (const { index, deleteCount } of splices) {
    const tag = text.slice(index, Math.min(index + deleteCount, text.indexOf('>', index)));
    for (const mark of tag.match(ID_IN_TAG) ?? []) memory.joined.set(mark, Date.now());
  }
  splice(shared, splices);
}

/** Whoever has taken one away brings it back where none is left. Where several do, one of these goes again. */
export function bringTwinsBack(memory: PageMemory, shared: Y.Text): void {
  const marks = missing(memory, textNow(shared));
  if (marks.length === 0) return;
  // In one go: there may be thousands, and others look through the page with each message.
  shared.doc!.transact(() => {
    for (const mark of marks) {
      const lost = memory.lost.get(mark.split('"')[1]!);
      const at = lost ? placeOfLost(shared, lost) : -1;
      const text = textNow(shared);
      if (!lost || at < 0 || hasGoneWithMore(memory, lost) || !isPlaceFor(startTagOf(lost), text, at)) continue;
      splice(shared, [{ index: at, deleteCount: 0, insert: lost.from.text.slice(lost.start, lost.end) }]);
    }
  });
}

/** To be told what the page says after each change of this person's: they may have deleted it themselves. */
export function noteTwinsDeleted(memory: PageMemory, text: string): void {
  for (const mark of missing(memory, text)) memory.joined.delete(mark);
}

function missing({ joined }: PageMemory, text: string): string[] {
  const unheard = UNHEARD_MS + Math.min(joined.size, MOST_COUNTED) * TAKEN_IN_MS;
  for (const [mark, time] of joined) if (time < Date.now() - unheard) joined.delete(mark);
  if (joined.size === 0) return [];
  const there = new Set(text.match(ID_IN_TAG));
  return [...joined.keys()].filter((mark) => !there.has(mark));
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

/** After so long, others know that the one which they delete is the only one. */
const UNHEARD_MS = 2000;
/** Where many were sorted, every one of them holds up the others before they hear of it. */
const TAKEN_IN_MS = 4;
const MOST_COUNTED = 2000;
const LONGEST_TAG = 300;
const BETWEEN_ROWS = /<(?:\/tr|t(?:able|body|foot|head)\b[^<>]*)>\s*$/i;
