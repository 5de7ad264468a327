// What every kind of undo entry is asked when one side of it is shown: which side that is, where, and what it changes there.
import { withColumnsOfBoth } from '#shared/page/cells-of-columns.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { withMovesOfBoth } from '#shared/page/merging/moves-of-both.ts';
import { takeBack } from '#shared/text/markup-merge.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { mergeWordEdit } from '#shared/text/text-merge-words.ts';
import { withWordsApart } from '#shared/text/words-apart.ts';
import { generateVeskaruneId } from '../../identity/element-ids.ts';
import { liveElementsByIds } from '../../identity/live-elements.ts';
import { withoutDeletedRows } from '../deleted-rows.ts';
import { withoutBroughtBack } from './brought-back.ts';
import { withIdsOnce } from './ids-once.ts';
import { withRowsWhole } from './whole-rows.ts';
import { withDrawnOf, withResultsOf } from './worked-out.ts';

export type Side = 'before' | 'after';

/** The side to show, and the one that the page should show now. */
export function sides<T>(side: Side, before: T, after: T): [wanted: T, written: T] {
  return side === 'before' ? [before, after] : [after, before];
}

/** The markup to show. Null when others have changed what the step is about. */
export function differenceIn(
  now: string,
  written: string,
  wanted: string,
  othersWrote: boolean,
): string | null {
  if (now === written) return wanted;
  if (!othersWrote) return withSameColumns(mergeWordEdit(written, wanted, now) ?? wanted, written, wanted, now);
  const [was, before] = [written, wanted].map((html) => withResultsOf(now, html)) as [string, string];
  // What others have written in a row goes along with it, as where a table was sorted.
  const [from, to, moved] = withMovesOfBoth([was, before, now]);
  const [known, back] = withoutDeletedRows([from, to], moved);
  const [missing, there] = withoutBroughtBack(back, known, moved);
  const rest = withRowsWhole(known, missing, there);
  if (rest === null) return null;
  const left = withDrawnOf(there, rest, missing);
  const html =
    backBehindOthers(left, missing, there) ??
    mergeWordEdit(left, missing, there) ??
    takeBack(left, missing, there);
  const apart = html && withWordsApart(html, there, missing);
  return apart && withIdsOnce(withSameColumns(apart, left, missing, there), there, generateVeskaruneId);
}

/**
 * Somebody has gone on writing right where letters were deleted. These come back behind the other's words: in front of the word, or at the
 * end of the line, where they stood. Null where nobody has written just there.
 */
function backBehindOthers(written: string, wanted: string, now: string): string | null {
  // At the end of a line, a space is there for the next word.
  const left = written.replace(SPACE_AT_END, '');
  const edit = computeMinimalEdit(left, wanted);
  if (!edit || edit.deleteCount > 0 || /[<>]/.test(edit.insert)) return null;
  const [before, after] = [left.slice(0, edit.index), left.slice(edit.index)];
  const isApart = after.startsWith('<') && /^\s/.test(edit.insert);
  // Of a tag or a number, nobody can tell which part is whose.
  if (/<[^<>]*$/.test(before) || !(isApart || /^\p{L}/u.test(after))) return null;
  if (now.length <= left.length || !now.startsWith(before) || !now.endsWith(after)) return null;
  const theirs = now.slice(before.length, -after.length);
  // They may have put the letters back themselves, or have written behind all that stands here: in another line of the list, say.
  const next = /^(?:<[^<>]*>|[^<]+)/.exec(after)![0];
  return theirs === edit.insert || theirs.includes(next) ? null : before + theirs + edit.insert + after;
}

const SPACE_AT_END = /(?:\s|&nbsp;)(?=<\/[^<>]*>$)/;

/** Rows that have come since the step get the columns that it gives the others. */
function withSameColumns(html: string, written: string, wanted: string, now: string): string {
  return html.includes('<tr') ? withColumnsOfBoth(written, now, wanted, html) : html;
}

/** An older entry may know its element by a selector only. */
export function elementOf(entry: UndoEntry): Element | null {
  if ('elementId' in entry && entry.elementId) return liveElementsByIds([entry.elementId])[0] ?? null;
  const selector = 'cssSelector' in entry ? entry.cssSelector : null;
  try {
    return selector ? document.querySelector(selector) : null;
  } catch {
    return null;
  }
}
