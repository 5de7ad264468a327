// Two people's changes, each in order, may together leave a page that isn't: an end without its beginning, an attribute that stands there
// twice. What that has broken is repaired, and nothing else.
import type * as Y from 'yjs';
import { dropLooseCells } from '#shared/page/loose-cells.ts';
import { dropTwinAttributes, dropTwinIds, isInTag, mendBlocks, unwrapTwins } from '#shared/page/mend-blocks.ts';
import { outsideScripts } from '#shared/page/outside-scripts.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { LETTER } from '#shared/text/words.ts';
import type { PageMemory } from '../page-memory.ts';
import { placeAfter, splice, textNow } from '../shared-text.ts';
import type { Changes } from './changed-places.ts';

/** Tells what to change of a text. */
export type Repair = (text: string) => TextSplice[];

export const REPAIRS: readonly Repair[] = [
  mendBlocks,
  unwrapTwins,
  dropLooseCells,
  dropTwinAttributes,
  dropTwinIds,
];

/** The text after two people's changes have met. What wasn't in order before is left as its author wrote it. */
export function mendText(memory: PageMemory, shared: Y.Text, before: string, all = REPAIRS): string {
  for (const repairsOf of all) {
    const text = textNow(shared);
    const repairs = outsideScripts(text, repairsOf(text));
    if (repairs.length === 0) continue;
    const isOwn = (at: number) => memory.hasWritten(shared, at);
    splice(
      shared,
      newRepairs(text, repairs, before, repairsOf(before)).map((repair) => wordsKeptApart(text, repair, isOwn)),
    );
  }
  return textNow(shared);
}

/**
 * What may be wrong after the changes, which were made in this text. Each looks through all of it, and a sheet's figures have their
 * attributes changed all day long.
 */
export function repairsAfter(before: string, changes: Changes): readonly Repair[] {
  let repairs: readonly Repair[] = [];
  for (const { was, removed, arrived } of changes) {
    const changed = removed || arrived;
    if (/[<>]/.test(changed)) return REPAIRS;
    if (!isInTag(before, was)) continue;
    if (!IN_FIGURE.test(changed)) return REPAIRS;
    repairs = [dropTwinAttributes];
  }
  return repairs;
}

/** Without those of what was broken in the same place before. */
function newRepairs(
  text: string,
  repairs: readonly TextSplice[],
  before: string,
  known: readonly TextSplice[],
): readonly TextSplice[] {
  if (known.length === 0) return repairs;
  const changes = splicesBetween(before, text);
  const placeNow = (at: number) => changes.reduce((place, change) => placeAfter(place, [change]), at);
  const places = new Set(known.map(({ index }) => placeNow(index)));
  return repairs.filter(({ index }) => !places.has(index));
}

/** Somebody has joined two paragraphs between which this person has just written another: the end of that goes, and its last word stays one. */
function wordsKeptApart(text: string, repair: TextSplice, isOwn: (at: number) => boolean): TextSplice {
  const { index, deleteCount, insert } = repair;
  const end = index + deleteCount;
  const isEnd = !insert && END_OF_LINE.test(text.slice(index, end)) && LETTER.test(text[index - 1] ?? '');
  return isEnd && LETTER.test(text[end] ?? '') && isOwn(index - 1) ? { ...repair, insert: ' ' } : repair;
}

/** Where bold words or a link end, the word may go on. */
const END_OF_LINE = /^<\/(?:p|h[1-6]|li)>$/i;

/** What a cell's value changes of its tag. */
const IN_FIGURE = /^(?: data-lx-grid-(?:num|value)="[^"]*")+$/;
