// An empty line holds a break, which gives it its height. Somebody has emptied one while a colleague was writing in it, who doesn't know
// of the break: the words that come there would begin in a second line.
import * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { isInReference } from '#shared/text/markup-splices.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { LETTER } from '#shared/text/words.ts';
import { itemOf, letterAt, lettersOf } from '../letters.ts';
import type { Changes } from './changed-places.ts';

/**
 * Whoever empties a line, or writes something else in it, hasn't seen a colleague's last letters, and their page has taken these in since:
 * the letters stay where they are, instead of going and being put in anew.
 */
export function aroundNews(
  text: Y.Text,
  now: string,
  splices: readonly TextSplice[],
  isNews: (letter: { id: Y.ID }) => boolean,
): readonly TextSplice[] {
  let idOf: ((place: number) => Y.ID) | null = null;
  const keptIn = ({ index, deleteCount, insert }: TextSplice) => {
    const [words] = /[^<>;]*$/.exec(insert.slice(-MOST_NEWS))!;
    const removed =
      words && deleteCount > 0 && !isInTag(now, index) ? now.slice(index, index + deleteCount) : '';
    for (let from = 0; removed && !/[<>]/.test(removed) && from < words.length; from++) {
      const kept = words.slice(from);
      const letters = (at: number) => Array.from(kept, (_, place) => index + at + place);
      for (let at = removed.lastIndexOf(kept); at >= 0; at = at ? removed.lastIndexOf(kept, at - 1) : -1) {
        // The "p" in "&nbsp;" is none.
        if ([at, at + kept.length].some((border) => isInReference(now, index + border))) continue;
        // "Go" only shares a letter with their "fox".
        if (LETTER.test(now[index + at - 1] ?? '') && LETTER.test(words[from - 1] ?? '')) continue;
        idOf ??= lettersOf(text);
        if (letters(at).every((place) => isNews({ id: idOf!(place) })))
          return { start: index + at, length: kept.length };
      }
    }
    return null;
  };
  return splices.flatMap((splice) => {
    const kept = splice.deleteCount > MOST_REMOVED ? null : keptIn(splice);
    if (!kept) return [splice];
    const { index, deleteCount, insert } = splice;
    const end = kept.start + kept.length;
    return [
      { index: end, deleteCount: index + deleteCount - end, insert: '' },
      { index, deleteCount: kept.start - index, insert: insert.slice(0, -kept.length) },
    ];
  });
}

/** So many letters come before the page has them. */
const MOST_NEWS = 200;

/** More than a line. */
const MOST_REMOVED = 10_000;

/** What takes away the breaks of such lines, after these changes have led to this text, from its end to its start. */
export function breaksToDrop(text: Y.Text, now: string, changes: Changes): TextSplice[] {
  const splices: TextSplice[] = [];
  for (const [place, { is: at, arrived }] of changes.entries()) {
    if (!arrived) continue;
    const end = at + arrived.length;
    // Whoever writes in place of a second break knows of the first.
    const next = changes[place + 1];
    const isInstead = next?.removed && next.is === end;
    const start =
      isInstead || arrived.includes('<') ? null : LINE_START.exec(now.slice(Math.max(0, at - LONGEST), at));
    const before = start?.[1] ?? '';
    const behind = (start && !before && ONLY_BREAK.exec(now.slice(end, end + LONGEST))?.[0]) || '';
    if (before && !isWrittenBehind(text, at))
      splices.unshift({ index: at - before.length, deleteCount: before.length, insert: '' });
    if (behind) splices.unshift({ index: end, deleteCount: behind.length, insert: '' });
  }
  return splices;
}

/** Whoever has written there knew what stands in front of it: they have left the first line of the paragraph empty. */
function isWrittenBehind(text: Y.Text, at: number): boolean {
  const [last, first] = [letterAt(text, at - 1), letterAt(text, at)];
  const item = itemOf(text, first);
  if (!last || !item) return false;
  return Y.compareIDs(item.origin, last) || (last.client === first!.client && last.clock < first!.clock);
}

/** With the break, if that stands there. */
const LINE_START = /<(?:p|h[1-6]|li|blockquote)(?:\s[^<>]*)?>(<br(?:\s[^<>]*)?>)?$/i;
const ONLY_BREAK = /^<br(?:\s[^<>]*)?>(?=<\/)/i;
const LONGEST = 1000;
