// This window was cut off and has gone on in the document that the room left it, as others have in the room. Both are put together
// here, letter by letter, and what that leaves is put in order by whoever comes back.
// `mending/after-step.ts` lists the repairs, with the reasons for their order.
import * as Y from 'yjs';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { rowsBesideColumns } from '#shared/page/rows-beside-columns.ts';
import { partTwinRows } from '#shared/page/twin-rows.ts';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { formulasWritten } from '#shared/sheets/formula/formulas-of-both.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { LetterGap } from './done-alike.ts';
import { lettersOf, placeOf } from './letters.ts';
import { putIntoPoints, putUnderColumns } from './mending/after-step.ts';
import { attributesAlong, type LeftAttribute, ownLeftAttributes } from './mending/attributes-along.ts';
import { gapsToOpen, openGaps, partWords, wordsRunOn } from './mending/begun-together.ts';
import { leavingDeletions, type TextStep } from './mending/homeless-words.ts';
import { cellName } from './mending/left-in-rows.ts';
import { completeWords, linesOfBoth, wordsLeft } from './mending/lines-of-both.ts';
import { followMoves, houseLeft, returnHomes } from './mending/own-words.ts';
import { stepsWithout, strayAttributes } from './mending/stray-attributes.ts';
import { stylesOfBoth } from './mending/styles-of-both.ts';
import { dropWrittenTwice, writtenTwice } from './mending/written-twice.ts';
import type { PageMemory } from './page-memory.ts';
import { fromEnd, splice, textNow } from './shared-text.ts';
import { FROM_ROOM, isMove, runsOf, takeIn, withMovesApart } from './told-changes.ts';

export interface Absence {
  /** The document that the window went on with. */
  before: Y.Doc;
  /** What that says. */
  text: string;
  /** Its changes that may not be in the room yet, one by one. */
  unstored: Uint8Array[];
  /** The page as the room held it when all had reached it. */
  base: string | null;
}

/** Answers what the window's own document said. */
export function putTogether(memory: PageMemory, shared: Y.Text, absence: Absence): string {
  const { before, unstored, base } = absence;
  const doc = shared.doc!;
  const inRoom = textNow(shared);
  const isSheet = isOfSheet(inRoom);
  const theirs = Y.encodeStateAsUpdate(doc, Y.encodeStateVector(before));
  const known = new Map(
    Array.from(doc.store.clients.keys(), (author) => [author, Y.getState(doc.store, author)]),
  );
  const isNew = ({ client, clock }: Y.ID) => clock >= (known.get(client) ?? 0);
  const was = before.getText(SHARED_TEXT);
  const areParted = isSheet && partOwnRows(was, inRoom, isNew, base);
  const sides = unstored.length === 0 || isSheet ? null : ([before, doc].map(Y.snapshot) as Sides);
  // Of several moves at once, others could not tell what belongs where.
  if (!areParted)
    for (const { updates } of withMovesApart(unstored)) Y.applyUpdate(doc, Y.mergeUpdates(updates));
  Y.applyUpdate(doc, Y.encodeStateAsUpdate(before, Y.encodeStateVector(doc)));
  const mineThere = areParted ? textNow(was) : absence.text;
  const runs = isMove(Y.decodeUpdate(theirs)) ? runsOf(was) : null;
  const told = takeIn(was, [theirs]);
  // The room has forgotten what stood around them.
  const left = sides && wordsLeft(was, ...sides);
  const strays = fromEnd([...strayAttributes(was, textNow(was), told), ...(left?.corrections ?? [])]);
  const given = isSheet && base !== null ? ownAttributes(memory, was, { base, mineThere, told, strays }) : [];
  splice(shared, strays);
  before.transact(() => splice(was, strays), FROM_ROOM);
  const steps = stepsWithout(told, strays);
  const now = textNow(shared);
  const lines = sides ? linesOfBoth(was, now, ...sides) : [];
  const places = lines.map(({ index }) => Y.createRelativePositionFromTypeIndex(shared, index));
  const isInLine = ({ second }: LetterGap) => {
    const at = placeOf(shared, second)!;
    return lines.some(({ index, text }) => index <= at && at <= index + text.length);
  };
  const gaps = gapsToOpen(shared, now, steps).filter((gap) => !isInLine(gap));
  const twice = isSheet ? [] : writtenTwice(shared, now, steps, isNew);
  const runOn = wordsRunOn(shared, mineThere, now, steps, isNew);
  if (!runs || !followMoves(memory, shared, mineThere, steps, runs)) {
    const deletions = leavingDeletions(mineThere, now, steps);
    if (!returnHomes(memory, shared, deletions) && /<t[dh]\b/.test(now)) houseLeft(memory, shared, deletions);
  }
  // From the last to the first, so that one reading of a long page serves all of them.
  const whole = textNow(shared);
  const placed = lines.map((line, at) => ({
    ...line,
    start: Y.createAbsolutePositionFromRelativePosition(places[at]!, doc)?.index ?? 0,
  }));
  placed.sort((one, other) => other.start - one.start);
  for (const [at, { start, text, splices }] of placed.entries()) {
    if (start === placed[at - 1]?.start || !whole.startsWith(text, start)) continue;
    splice(
      shared,
      splices.map((one) => ({ ...one, index: start + one.index })),
    );
  }
  putIntoPoints(memory, shared);
  if (unstored.length > 0 && base !== null) {
    splice(shared, stylesOfBoth(base, mineThere, inRoom, textNow(shared)));
    splice(shared, rowsBesideColumns(base, mineThere, inRoom, textNow(shared)));
    putUnderColumns(memory, shared);
  }
  splice(shared, attributesAlong(textNow(shared), given));
  openGaps(shared, dropWrittenTwice(shared, twice, gaps));
  partWords(shared, [...runOn, ...(left?.joined ?? [])]);
  completeWords(shared, left?.begun ?? []);
  return mineThere;
}

/** Formulas and looks that the person has given to cells whose rows others have moved meanwhile. */
function ownAttributes(
  memory: PageMemory,
  was: Y.Text,
  {
    base,
    mineThere,
    told,
    strays,
  }: { base: string; mineThere: string; told: TextStep[]; strays: TextSplice[] },
): LeftAttribute[] {
  const left = ownLeftAttributes(mineThere, textNow(was), told, strays, (at) => memory.hasWritten(was, at));
  if (left.length === 0) return [];
  const { cells } = formulasWritten(base, mineThere);
  return left.filter(
    ({ cell, text }) => !text.startsWith(` ${GRID_ATTRS.formula}=`) || cells.has(cellName(cell)),
  );
}

/**
 * The rows that this person has added at the end of a sheet, when others have written something else in theirs. To be done before
 * anybody sees them, who would take both for one. Answers whether there are any.
 */
function partOwnRows(
  was: Y.Text,
  inRoom: string,
  isNew: (letter: Y.ID) => boolean,
  base: string | null,
): boolean {
  const idOf = lettersOf(was);
  const text = textNow(was);
  // Whoever has sorted the others has put these in anew.
  const isAdded = (at: number) =>
    !base?.includes(text.slice(at, text.indexOf('>', at)).match(ID_IN_TAG)?.[0] ?? '');
  const mark = `-${was.doc!.clientID.toString(36)}`;
  const apart = partTwinRows(text, inRoom, (at) => isNew(idOf(at)) && isAdded(at), mark);
  if (apart.length === 0) return false;
  was.doc!.transact(() => splice(was, apart), FROM_ROOM);
  return true;
}

type Sides = [mine: Y.Snapshot, theirs: Y.Snapshot];
