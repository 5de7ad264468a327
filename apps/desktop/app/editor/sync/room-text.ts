// The open page's text, shared with everybody who is in its room. While the room is out of reach, the document that it
// left here goes on taking the person's changes; when the room answers again, both are put together letter by letter,
// each change once. Only with a room that knows nothing of that document any more are texts compared.
import * as Y from 'yjs';
import {
  type CellValue,
  isOfSheet,
  valuesBeside,
  valuesBetween,
  withValuesOfBoth,
} from '#shared/page/cell-values.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { dropLooseCells } from '#shared/page/loose-cells.ts';
import {
  dropTwinAttributes,
  dropTwinIds,
  elementAt,
  ID_IN_TAG,
  isInTag,
  mendBlocks,
  unwrapTwins,
} from '#shared/page/mend-blocks.ts';
import { movesBeside, movesBetween } from '#shared/page/moved-elements.ts';
import { outsideScripts } from '#shared/page/outside-scripts.ts';
import { rowsBesideColumns } from '#shared/page/rows-beside-columns.ts';
import { joinTwinRows, mayHoldNewRows, partTwinRows, withOwnRows } from '#shared/page/twin-rows.ts';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { formulasOfBoth } from '#shared/sheets/formula/formulas-of-both.ts';
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import {
  cellIdsGone,
  idsMissing,
  isInReference,
  markedLike,
  marksPage,
  splicesBetween,
} from '#shared/text/markup-splices.ts';
import { smallestEdit } from '#shared/text/smallest-edit.ts';
import { deletesUnseenText, nearestText, rebaseEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { mergeWords } from '#shared/text/text-merge-words.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { gapsToOpen, inFrontOfBegun, openGaps, partWords, wordsRunOn } from './begun-together.ts';
import { carriedSplices } from './carried-splices.ts';
import {
  authorIn,
  hadWords,
  hasPutAlike,
  hasWords,
  insertAlike,
  isRebuilt,
  isWithin,
  type LetterGap,
  type LostElement,
  type LostText,
  leftIn,
  lostBefore,
  lostElements,
  lostText,
  placeOfLost,
  reviveAll,
  reviveElement,
  reviveWhole,
  reviveWords,
  startTagOf,
} from './done-alike.ts';
import { aroundNews, breaksToDrop } from './emptied-lines.ts';
import {
  begunWords,
  FORMATTING,
  houseWords,
  isInTextBlock,
  isText,
  type LeavingDeletion,
  leavingDeletions,
  TEXT_BLOCK,
  type TextStep,
} from './homeless-words.ts';
import { goingOn, insertBehindOwn } from './insert-behind.ts';
import { keptAfter } from './known-letters.ts';
import { behindRow, putIntoCells } from './left-in-rows.ts';
import { completeWords, linesOfBoth, wordsLeft } from './lines-of-both.ts';
import { leaveLooseWords, looseWords } from './loose-words.ts';
import { joinMovedTwice, lettersOf } from './moved-twice.ts';
import { afterMoves, leftAmongWords, type TextRun, wordsApart } from './moved-words.ts';
import { joinParted, withWordBegun } from './parted-words.ts';
import { stepsWithout, strayAttributes } from './stray-attributes.ts';
import { stylesOfBoth } from './styles-of-both.ts';
import { wholeNumbers } from './whole-numbers.ts';
import {
  authorsOf,
  dropFormulasTypedOver,
  kindOfNumber,
  lettersInCells,
  numbersTyped,
  putValues,
  resultsTyped,
  settleValues,
  valueAt,
} from './whole-values.ts';
import { aroundOthers, linesBackIn } from './words-back.ts';
import { wordsIntoPoints } from './words-into-points.ts';
import { passingWords } from './words-on-their-way.ts';
import { dropWrittenTwice, writtenTwice } from './written-twice.ts';

export interface RoomLine {
  /** Takes a change of this window's own to the room. */
  send(update: Uint8Array): void;
  /** Some of them may not be there yet: what others do now is done beside them. */
  isSending(): boolean;
  /** The page shows what others have told ahead of its text. That may say something else, and be no news here. */
  isAhead?(): boolean;
  /** What this window may have saved of the page while it couldn't reach the room. */
  savedTexts?(): readonly string[];
  /** A page's text with the ids that all windows give its elements. Without it, pages are taken to have them. */
  withIds?(text: string): string;
  /**
   * The text is another one now. `fromReconcile`: it is the room's and this window's, put together. `kept`: the letters that are still
   * there of what this window had, when others have changed that.
   */
  changed(text: string, fromReconcile: boolean, kept?: readonly KeptLetters[]): void;
}

export type Reapplied = 'none' | 'rebased' | 'dropped' | 'replaced';

/** Marks what came from the room, which must not go back there. */
const FROM_ROOM = 'room';

const log = createLogger('sync');

export class RoomText {
  readonly #line: RoomLine;
  #isOpen = false;
  #isSynced = false;
  /** What the room last gave, with all changes since; null before its first answer. */
  #doc: Y.Doc | null = null;
  /** What the changes stand on that the room hasn't seen; null when nobody has said. */
  #base: string | null = null;
  /** The page as the room held it when all had reached it. Whoever is cut off writes on for a while before they know. */
  #inRoom: string | null = null;
  /** The page, as it is shared or is going to be. */
  #text = '';
  /** The page as this window has it, where that isn't the shared text: somebody else has rows to join there. */
  #shown: string | null = null;
  /** Words that stood outside of all cells of a table when the room answered: they are on their way to none. */
  #leftLoose: ReadonlySet<string> = new Set();
  /** Nobody else has changed anything since the room answered: what comes back goes around nobody's words. */
  #isAlone = true;
  /** The numbers under which this window has written in the page: each document has another. */
  readonly #authors = new Set<number>();
  /** The ids of elements that this person has taken away or joined to others. */
  readonly #removed = new Set<string>();
  /** Those that have gone with their words. */
  readonly #deleted = new Set<string>();
  /** What was taken out of the page since the room answered, by its ids: it may have to come back. */
  #lost = new Map<string, LostElement>();
  /** What has followed others' words since the person last changed anything. Two windows could go on after each other for ever. */
  readonly #followed = new Set<string>();
  /** By the last change that took anything. */
  #justLost: [id: string, LostElement][] = [];
  /** What this person has taken away, the last first: they may take that back. */
  #taken: LostText[] = [];
  /** By the last change of anybody's that took as much. */
  #lastTaken: LostText | null = null;
  /** In the cells that have got a value or a formula since others were last settled. */
  #inCells: Y.ID[] = [];
  /** What everybody may have known of all letters in the last moments, the oldest first. */
  #lately: { known: Map<number, number>; time: number }[] = [];
  /** The ids of what others had deleted and this person has gone on in, as they stand in the tags. */
  readonly #broughtBack = new Set<string>();
  /** Words of paragraphs that this person has joined to others, taken along when somebody moved these; the first letter of each. */
  #takenAlong: { removed: string; first: Y.ID; words: string }[] = [];
  /** How much of what this window wrote has reached the room. */
  #stored = new Map<number, number>();
  /** What others changed between a join and its answer. */
  #early: Uint8Array[] = [];
  /** This window's changes that may not be in the room yet, one by one. */
  #unstored: Uint8Array[] = [];

  constructor(line: RoomLine) {
    this.#line = line;
  }

  get isSynced(): boolean {
    return this.#isSynced;
  }

  /** The room has answered for this page before. */
  get hasMetRoom(): boolean {
    return this.#doc !== null;
  }

  /** Begins with another page. Nothing of the one before is kept. */
  open(): void {
    this.close();
    this.#isOpen = true;
  }

  close(): void {
    this.#doc?.destroy();
    this.#isOpen = false;
    this.#isSynced = false;
    this.#doc = null;
    this.#base = null;
    this.#inRoom = null;
    this.#text = '';
    this.#shown = null;
    this.#forgetLost();
    this.#inCells = [];
    this.#lately = [];
    this.#takenAlong = [];
    for (const known of [this.#authors, this.#removed, this.#deleted, this.#followed, this.#broughtBack])
      known.clear();
    this.#stored.clear();
    this.#early = [];
    this.#unstored = [];
  }

  #forgetLost(): void {
    this.#lost.clear();
    this.#justLost = [];
    this.#taken = [];
    this.#lastTaken = null;
  }

  /** The room is out of reach. */
  drop(): void {
    if (this.#isSynced) this.#base = this.#text;
    this.#isSynced = false;
    this.#early = [];
  }

  seedContent(html: string): void {
    if (!this.#isOpen) return;
    if (this.#isSynced) {
      if (html !== this.#text) log.debug('[sync] seed ignored — doc already holds the room');
    } else if (this.#doc) {
      this.updateContent(html);
    } else {
      this.#base = html;
      this.#text = html;
    }
  }

  updateContent(newHtml: string, baseHtml: string | null = null): void {
    if (!this.#isOpen || newHtml === (this.#shown ?? this.#text)) return;
    const shared = this.#shared();
    if (!shared) {
      this.#base ??= baseHtml ?? this.#text;
      this.#text = newHtml;
      return;
    }
    if (baseHtml === newHtml) return;
    if (baseHtml !== null && mayHoldNewRows(this.#text, baseHtml)) {
      // They are known by their ids.
      if (rowsIn(baseHtml) > rowsIn(this.#text)) this.#text = this.#named(shared, this.#text, newHtml);
      [baseHtml, newHtml] = withOwnRows(this.#text, baseHtml, newHtml);
    }
    this.#followed.clear();
    this.#noteKnown(shared.doc!);
    if (this.#shown !== null && baseHtml === null) this.#moveShown(shared, this.#shown, newHtml);
    const isOnShared = this.#shown === null && (baseHtml ?? this.#text) === this.#text;
    if (isOnShared) this.#text = this.#named(shared, this.#text, newHtml);
    const unnamed = cellIdsGone(this.#text, isOnShared ? newHtml : (baseHtml ?? newHtml));
    if (splice(shared, unnamed)) this.#text = shared.toString();
    const from = isOnShared || baseHtml === null ? null : this.#moveBeside(shared, baseHtml, newHtml);
    const base = isOnShared ? this.#text : (from ?? this.#shown ?? this.#text);
    let beside: TextSplice[] | null = null;
    let passing: readonly TextSplice[] | null = null;
    let isAround = false;
    let next = newHtml;
    // Each step by itself: a move is known by what it takes out and puts in.
    const isOnText = base === this.#text;
    if (isOnText) splice(shared, movesBetween(base, next, smallestEdit(base, next)));
    shared.doc!.transact((transaction) => {
      if (!isOnText) {
        const mine = this.#putValuesBeside(shared, base, newHtml);
        beside = this.#besideShared(shared, mine, newHtml);
        next = (!beside && withChange(mine, newHtml, this.#text)) || newHtml;
        if (!beside) splice(shared, movesBetween(this.#text, next, smallestEdit(this.#text, next)));
      }
      if (!beside) putValues(shared, valuesBetween(shared.toString(), next));
      let text = shared.toString();
      let splices: readonly TextSplice[] = beside ?? splicesBetween(text, next);
      const parted = beside ? next : this.#partedAsBefore(shared, text, splices, next);
      if (parted !== next) {
        isAround = true;
        next = parted;
        splices = splicesBetween(text, next);
      }
      const lines = beside ? null : linesBackIn(shared, text, next, this.#taken);
      if (lines) {
        const same = smallestEdit(text, next)?.index ?? 0;
        // "&nbsp;" begins as "&amp;" does.
        const start = isInTag(text, same) ? '<' : isInReference(text, same) ? '&' : '';
        const index = start ? text.lastIndexOf(start, same - 1) : same;
        // A break has held the emptied line open, or the person has written a space over the lines.
        const instead = /^(?:<br>|&nbsp;| )/.exec(text.slice(index, index + '&nbsp;'.length))?.[0] ?? '';
        const isTheirs = instead === '<br>' || (instead && this.#hasWritten(shared, index));
        if (isTheirs && timesIn(text, instead) + timesIn(lines.text, instead) > timesIn(next, instead))
          splice(shared, [{ index, deleteCount: instead.length, insert: '' }]);
        const length = shared.length + lines.text.length;
        reviveAll(shared, lines);
        this.#taken = this.#taken.filter((lost) => lost !== lines);
        text = shared.toString();
        // All of it is there, around the colleague's words. If not, the page says what is missing.
        if (text.length === length) {
          isAround = true;
          next = text;
        }
        splices = splicesBetween(text, next);
      }
      const brought = beside ? null : this.#bringBack(shared, text, splices, next);
      if (brought !== null) {
        isAround ||= brought !== next;
        next = brought;
        text = shared.toString();
        splices = splicesBetween(text, next);
      }
      for (const { index, deleteCount } of splices) {
        const removed = text.slice(index, index + deleteCount);
        for (const [, id] of removed.matchAll(ID_IN_TAG)) this.#removed.add(id!);
      }
      const isRead = this.#readByAll();
      const isNews = (letter: { id: Y.ID }) => !this.#authors.has(letter.id.client) && !isRead(letter);
      // A cell that gets another value is no line that somebody empties.
      if (!isOfSheet(text)) splices = aroundNews(shared, text, splices, isNews);
      const isOwn = (item: Y.Item) => this.#authors.has(item.id.client) || hasPutAlike(shared, item);
      const around = beside ? null : aroundOthers(shared, text, splices, this.#taken, isOwn);
      isAround ||= around !== null;
      splices = around?.rest ?? splices;
      const [only] = splices.length === 1 ? splices : [];
      passing =
        beside || only ? null : passingWords(text, splices, (words) => this.#areMoving(shared, text, words));
      const one =
        only && (goingOn(shared, text, only, this.#authors) ?? inFrontOfBegun(shared, text, only, isNews));
      const changes = one ? [one] : (passing ?? splices);
      write(shared, this.#withWholeNumbers(shared, text, changes), this.#authors);
      if (around) reviveWords(shared, around.back);
      const inCells = lettersInCells(transaction);
      putValues(shared, resultsTyped(shared, base, inCells));
      putValues(shared, numbersTyped(shared, inCells));
      if (this.#isAlone && isOnText && (isAround || passing)) {
        splice(shared, splicesBetween(shared.toString(), newHtml));
      }
    });
    this.#text = beside || passing || isAround ? shared.toString() : next;
    if (this.#shown !== null || passing) this.#shown = newHtml === this.#text ? null : newHtml;
    this.#inCells = [];
    if (isAround) this.#show(shared, newHtml, false);
  }

  /** Puts the person's text, made from `base`, on what the room holds. */
  reapplyOnRoom(base: string | null, wanted: string, roomText: string, allowReplace = true): Reapplied {
    const shared = this.#shared();
    if (!shared || wanted === roomText) return 'none';
    if (base === wanted) return 'none';
    const [from, mine, theirs] =
      base && isOfSheet(roomText) ? withValuesOfBoth(base, wanted, roomText) : [base, wanted, roomText];
    const next = from === null ? null : withChange(from, mine, theirs);
    if (next !== null || base === roomText) {
      write(shared, splicesBetween(roomText, next ?? wanted));
      return 'rebased';
    }
    // Both have written in several places: as long as their words can be told apart, all of them stay.
    const together =
      from === null ? null : (mergeWords(from, mine, theirs) ?? lettersOfBoth(from, mine, theirs));
    if (together === null && !allowReplace) return 'dropped';
    applyMinimalEdit(shared, together ?? wanted);
    return together === null ? 'replaced' : 'rebased';
  }

  /** Takes the whole state of the room, the answer to a join. Throws for bytes that are no update. */
  applyRoomState(state: Uint8Array): void {
    if (!this.#isOpen) return;
    if (this.#isSynced) {
      this.applyUpdate([state]);
      return;
    }
    const [mine, before, unstored] = [this.#shown ?? this.#text, this.#doc, this.#unstored.splice(0)];
    const doc = new Y.Doc({ gcFilter: ({ length }) => length > LONGEST_REMEMBERED });
    for (const update of [state, ...this.#early]) Y.applyUpdate(doc, update, FROM_ROOM);
    let held: Uint8Array[] | null = null;
    doc.on('update', (update: Uint8Array, from: unknown) => {
      if (from === FROM_ROOM) return;
      this.#unstored.push(update);
      if (held) held.push(update);
      else this.#line.send(update);
    });
    this.#early = [];
    this.#doc = doc;
    this.#lately = [];
    this.#noteKnown(doc);
    this.#isSynced = true;
    this.#isAlone = true;

    this.#leftLoose = new Set(
      looseWords(mine).map(({ index, deleteCount }) => mine.slice(index, index + deleteCount)),
    );
    const shared = doc.getText(SHARED_TEXT);
    shared.observe((event) => {
      const taken = lostText(event);
      this.#lastTaken = taken ?? this.#lastTaken;
      if (taken && event.transaction.origin !== FROM_ROOM)
        this.#taken = [taken, ...this.#taken].slice(0, MOST_TAKEN);
      const lost = taken ? lostElements(taken) : [];
      if (lost.length > 0) this.#justLost = lost;
      if (doc === this.#doc) this.#inCells.push(...lettersInCells(event.transaction));
      for (const [id, element] of lost) {
        this.#lost.set(id, element);
        if (event.transaction.origin !== FROM_ROOM && hadWords(element)) this.#deleted.add(id);
      }
    });
    const inRoom = shared.toString();
    const isSameText = before !== null && shareHistory(before, doc);
    if (!isSameText) this.#forgetLost();
    this.#taken = [];
    const common = isSameText && unstored.length > 0 ? this.#inRoom : null;
    let there = mine;
    if (isSameText) {
      // Others would mend at once what isn't whole yet.
      held = [];
      try {
        there = this.#putTogether(before, shared, unstored);
      } finally {
        const changes = held;
        held = null;
        for (const together of withMovesApart(changes)) this.#line.send(Y.mergeUpdates(together));
      }
    } else if (inRoom === '') {
      applyMinimalEdit(shared, mine);
    } else {
      // The room follows the page's file: some of what is new here may be there already.
      const saved = before ? [this.#inRoom ?? mine] : (this.#line.savedTexts?.() ?? []);
      const base = this.#base === null ? null : nearestText([this.#base, ...saved], inRoom);
      const named = this.#named(shared, inRoom, mine);
      const isNew = base !== null && named !== inRoom;
      this.reapplyOnRoom(isNew ? this.#line.withIds!(base) : base, mine, named, before !== null);
    }
    before?.destroy();
    this.#base = null;
    this.#inRoom = inRoom;
    for (const author of authorsOf(doc.clientID)) this.#authors.add(author);
    this.#houseOwnWords(shared, { before: mine, left: [] });
    this.#joinOwnRows(shared);
    this.#settleValues(shared);
    this.#text = this.#mended(shared, mine);
    if (common !== null && putFormulas(shared, formulasOfBoth(common, there, inRoom, this.#text)))
      this.#text = shared.toString();
    this.#show(shared, mine, true);
  }

  /** The document that the room has, and the one that this window went on with while it was cut off. Answers what that one said. */
  #putTogether(before: Y.Doc, shared: Y.Text, unstored: Uint8Array[]): string {
    const doc = shared.doc!;
    const inRoom = shared.toString();
    const isSheet = isOfSheet(inRoom);
    const theirs = Y.encodeStateAsUpdate(doc, Y.encodeStateVector(before));
    const known = new Map(
      Array.from(doc.store.clients.keys(), (author) => [author, Y.getState(doc.store, author)]),
    );
    const isNew = ({ client, clock }: Y.ID) => clock >= (known.get(client) ?? 0);
    const was = before.getText(SHARED_TEXT);
    const areParted = isSheet && this.#partOwnRows(was, inRoom, isNew);
    const sides = unstored.length === 0 || isSheet ? null : ([before, doc].map(Y.snapshot) as Sides);
    // Of several moves at once, others could not tell what belongs where.
    if (!areParted)
      for (const together of withMovesApart(unstored)) Y.applyUpdate(doc, Y.mergeUpdates(together));
    Y.applyUpdate(doc, Y.encodeStateAsUpdate(before, Y.encodeStateVector(doc)));
    const mineThere = this.#text;
    const runs = isMove(theirs) ? runsOf(was) : null;
    const told = this.#takeIn(before, was, [theirs]);
    // The room has forgotten what stood around them.
    const left = sides && wordsLeft(was, ...sides);
    const strays = fromEnd([...strayAttributes(was, was.toString(), told), ...(left?.corrections ?? [])]);
    splice(shared, strays);
    before.transact(() => splice(was, strays), FROM_ROOM);
    const steps = stepsWithout(told, strays);
    const now = shared.toString();
    const lines = sides ? linesOfBoth(was, now, ...sides) : [];
    const places = lines.map(({ index }) => Y.createRelativePositionFromTypeIndex(shared, index));
    const isInLine = ({ second }: LetterGap) => {
      const place = Y.createRelativePositionFromJSON({ item: second });
      const at = Y.createAbsolutePositionFromRelativePosition(place, doc)!.index;
      return lines.some(({ index, text }) => index <= at && at <= index + text.length);
    };
    const gaps = gapsToOpen(shared, now, steps).filter((gap) => !isInLine(gap));
    const twice = isSheet ? [] : writtenTwice(shared, now, steps, isNew);
    const runOn = wordsRunOn(shared, this.#text, now, steps, isNew);
    if (!runs || !this.#followMoves(shared, steps, runs)) {
      const deletions = leavingDeletions(this.#text, now, steps);
      if (!this.#returnHomes(shared, deletions) && /<t[dh]\b/.test(now)) this.#houseLeft(shared, deletions);
    }
    // From the last to the first, so that one reading of a long page serves all of them.
    const whole = shared.toString();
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
    this.#putIntoPoints(shared);
    const base = unstored.length > 0 ? this.#inRoom : null;
    if (base !== null) {
      splice(shared, stylesOfBoth(base, mineThere, inRoom, shared.toString()));
      splice(shared, rowsBesideColumns(base, mineThere, inRoom, shared.toString()));
    }
    openGaps(shared, dropWrittenTwice(shared, twice, gaps));
    partWords(shared, [...runOn, ...(left?.joined ?? [])]);
    completeWords(shared, left?.begun ?? []);
    return mineThere;
  }

  /** All that was sent has reached the room: from now on, others can read it. */
  noteStored(): void {
    if (!this.#isSynced || !this.#doc) return;
    this.#noteKnown(this.#doc);
    this.#inRoom = this.#text;
    this.#unstored = [];
  }

  /** Takes changes of others. Throws for bytes that are no update. */
  applyUpdate(updates: Uint8Array[]): void {
    if (!this.#isOpen) return;
    if (!this.#isSynced || !this.#doc) {
      this.#early.push(...updates);
      return;
    }
    this.#isAlone = false;
    const shared = this.#shared()!;
    const before = this.#text;
    const shown = this.#shown ?? before;
    let hasRows = this.#shown !== null;
    let repairs: readonly Repair[] = [];
    // In a sheet, each cell's value is taken whole.
    let kept = isOfSheet(before) ? null : [{ was: 0, is: 0, length: before.length }];
    const follow = (event: Y.YTextEvent) => {
      kept &&= keptAfter(kept, event.delta);
    };
    shared.observe(follow);
    try {
      for (const together of withMovesApart(updates)) {
        const taken = this.#takeStep(this.#doc, shared, together);
        hasRows ||= taken.hasRows;
        if (taken.repairs.length > repairs.length) repairs = taken.repairs;
      }
      // Looking through a long page with each letter of somebody else would hold up whoever writes.
      if (repairs.length > 0 && this.#line.isSending()) this.#text = this.#mended(shared, before, repairs);
    } finally {
      shared.unobserve(follow);
    }
    if (!this.#line.isSending()) this.#inRoom = this.#text;
    if (hasRows) this.#show(shared, shown, false);
    else if (this.#text !== before || this.#line.isAhead?.())
      this.#line.changed(this.#text, false, ...(kept ? [kept] : []));
  }

  /**
   * Until whoever has made the same rows as somebody else has joined them, they stand in the shared text twice. Nobody is to
   * see that: it would push down the row in which they are typing.
   */
  #show(shared: Y.Text, before: string, fromReconcile: boolean): void {
    const unsettled = this.#unsettled(shared);
    this.#shown = unsettled.length > 0 ? withSplices(this.#text, unsettled) : null;
    const now = this.#shown ?? this.#text;
    if (now !== before || this.#line.isAhead?.()) this.#line.changed(now, fromReconcile);
  }

  /**
   * The shared text, to be changed to `next`. Whoever changes a page without ids first gives its elements theirs. When several do
   * so at once, they do it as one, and each knows what the others are changing.
   */
  #named(shared: Y.Text, text: string, next: string): string {
    const ids = marksPage(text, next) ? idsMissing(text, this.#line.withIds?.(text) ?? text) : [];
    if (ids.length === 0) return text;
    insertAlike(shared, ids);
    return shared.toString();
  }

  /**
   * What somebody has deleted, and this person has written in or takes back: others may be bringing it back, too. Answers `next` with
   * what has come around others' letters, or null when there is nothing.
   */
  #bringBack(shared: Y.Text, text: string, splices: readonly TextSplice[], next: string): string | null {
    const back = splices.flatMap((splice) =>
      Array.from(splice.insert.matchAll(ID_IN_TAG), ({ 0: mark, 1: id, index: at }) => ({
        splice,
        mark,
        at,
        lost: this.#lost.get(id!),
      })),
    );
    // Each gets an author of its own, and a text with thousands of them is slow.
    if (!back.length || back.length > MOST_BROUGHT_BACK) return null;
    const known = new Set(Array.from(text.matchAll(ID_IN_TAG), ([mark]) => mark));
    const here = back.flatMap(({ splice, mark, at, lost }) => {
      if (!lost || known.has(mark)) return [];
      const between = text.slice(placeOfLost(shared, lost), splice.index);
      const isThere =
        placeOfLost(shared, lost) === splice.index || (between && between === leftIn(shared, lost));
      return isThere ? [{ splice, mark, at, lost, between }] : [];
    });
    let whole = next;
    for (const { splice, mark, at, lost, between } of here) {
      this.#broughtBack.add(mark);
      const markup =
        elementAt(splice.insert, splice.insert.lastIndexOf('<', at)) ??
        // Others are writing in it, so it isn't put in as a whole.
        elementAt(next, next.lastIndexOf('<', next.indexOf(mark)));
      reviveWhole(shared, lost, markup ?? '');
      const isSame = markup === lost.from.text.slice(lost.start, lost.end);
      if (between && isSame) whole = withElementOf(shared.toString(), mark, whole, between);
    }
    return here.length > 0 ? whole : null;
  }

  /** In a sheet, each cell's value is one thing anyway. */
  #withWholeNumbers(shared: Y.Text, text: string, splices: readonly TextSplice[]): readonly TextSplice[] {
    if (splices.length > MOST_TYPED || isOfSheet(text)) return splices;
    const isRead = this.#readByAll();
    return wholeNumbers(text, splices, (place) => {
      const id = Y.createRelativePositionFromTypeIndex(shared, place).item;
      return id !== null && !isRead({ id });
    });
  }

  /** A paragraph that this person has joined to another, and parts from it again, begins where it began. */
  #partedAsBefore(shared: Y.Text, text: string, splices: readonly TextSplice[], next: string): string {
    if (!this.#taken.length || splices.length > MOST_TYPED) return next;
    // Words that come back with it stood in these very lines.
    if (splices.some(({ insert }) => hasWords(insert))) return next;
    const marks = splices.flatMap(({ insert }) => insert.match(ID_IN_TAG) ?? []);
    return marks.reduce((whole, mark) => {
      const from = this.#taken.find((lost) => lost.text.includes(mark));
      if (!from || text.includes(mark)) return whole;
      const start = from.text.lastIndexOf('<', from.text.indexOf(mark));
      return start < 0 ? whole : withWordBegun(whole, mark, text, placeOfLost(shared, { from, start }));
    }, next);
  }

  /** Their element stands elsewhere, and whoever has written them there is going to take them along. */
  #areMoving(shared: Y.Text, text: string, words: string): boolean {
    return this.#lost
      .entries()
      .some(
        ([id, lost]) => leftIn(shared, lost).includes(words) && text.includes(` ${ELEMENT_ID_ATTR}="${id}"`),
      );
  }

  /** The change from `base` to `wanted`, as it is made in the shared text, which is another one. */
  #besideShared(shared: Y.Text, base: string, wanted: string): TextSplice[] | null {
    const shown = this.#shown;
    if (shown === null) return changeBeside(base, wanted, this.#text);
    const mine = base === shown ? splicesBetween(shown, wanted) : changeBeside(base, wanted, shown);
    return mine && this.#carried(shared, shown, mine);
  }

  /** A change of what this window shows, as it is made in the shared text. */
  #carried(shared: Y.Text, shown: string, mine: readonly TextSplice[]): TextSplice[] | null {
    const unsettled = this.#unsettled(shared);
    const isAsShown = withSplices(this.#text, unsettled) === shown;
    const apart = isAsShown ? takenBack(this.#text, unsettled) : splicesBetween(shown, this.#text);
    return carriedSplices(shown, mine, apart);
  }

  /**
   * What joins the rows that two people have made at once, from the end of the text to its start. Words that stand outside of all cells
   * are on their way to one.
   */
  #unsettled(shared: Y.Text): TextSplice[] {
    const text = shared.toString();
    return fromEnd([...looseWords(text, this.#leftLoose), ...joinTwinRows(text, () => true)]);
  }

  /** What stands elsewhere now, each as it is, so that everybody can tell it for a move. */
  #moveShown(shared: Y.Text, shown: string, wanted: string): void {
    const moves = movesBetween(shown, wanted, smallestEdit(shown, wanted));
    const carried = moves.length > 0 ? this.#carried(shared, shown, moves) : null;
    if (!carried) return;
    splice(shared, carried);
    this.#text = shared.toString();
    this.#shown = withSplices(shown, moves);
  }

  /**
   * The same for a page that was made from another text, such as one with cells that others have told ahead of it: these don't travel
   * with their rows. Answers that text with the moves in it.
   */
  #moveBeside(shared: Y.Text, base: string, wanted: string): string {
    const moves = movesBetween(base, wanted, smallestEdit(base, wanted));
    if (moves.length === 0) return base;
    this.#text = this.#named(shared, this.#text, wanted);
    splice(shared, movesBeside(this.#text, base, wanted));
    this.#text = shared.toString();
    if (this.#shown !== null) this.#shown = withSplices(this.#shown, movesBeside(this.#shown, base, wanted));
    return withSplices(base, moves);
  }

  /** Answers `base` with the values in it that the person has put into it, and that have a cell in the shared text. */
  #putValuesBeside(shared: Y.Text, base: string, wanted: string): string {
    const values = valuesBetween(base, wanted);
    if (values.length === 0) return base;
    this.#text = this.#named(shared, this.#text, wanted);
    const there = valuesBeside(this.#text, base, values);
    const isNew = ({ index, deleteCount, insert, isResult }: CellValue) =>
      !isResult || this.#text.slice(index, index + deleteCount) !== insert;
    putValues(shared, there.values().filter(isNew).toArray());
    this.#text = shared.toString();
    if (this.#shown !== null)
      this.#shown = withSplices(this.#shown, fromEnd(valuesBeside(this.#shown, base, values).values()));
    return withSplices(
      base,
      values.filter((value) => there.has(value)),
    );
  }

  #settleValues(shared: Y.Text): void {
    const letters = this.#inCells;
    if (letters.length === 0) return;
    settleValues(shared, letters);
    dropFormulasTypedOver(shared, letters);
    this.#inCells = [];
  }

  #takeStep(doc: Y.Doc, shared: Y.Text, updates: Uint8Array[]): StepTaken {
    this.#noteKnown(doc);
    const runs = isMove(updates[0]!) ? runsOf(shared) : null;
    const told = this.#takeIn(doc, shared, updates);
    const arrived = shared.toString();
    const strays = strayAttributes(shared, arrived, told);
    const steps = stepsWithout(told, strays);
    const now = splice(shared, strays) ? shared.toString() : arrived;
    const repairs = repairsAfter(this.#text, steps);
    const gaps = gapsToOpen(shared, now, steps);
    const isRead = this.#readByAll();
    const runOn = wordsRunOn(
      shared,
      this.#text,
      now,
      steps,
      (letter) => this.#authors.has(letter.client) && !isRead({ id: letter }),
    );
    const parted = joinParted(shared, now, steps, (author) => this.#authors.has(author));
    const bringsRow = ({ insert }: TextStep) => typeof insert === 'string' && insert.includes('<tr');
    let hasRows = steps.some(bringsRow) || leaveLooseWords(now, steps);
    if ((!runs || !this.#followMoves(shared, steps, runs)) && !this.#followWords(shared, now, steps)) {
      const all = this.#withoutCorrections(shared, leavingDeletions(this.#text, now, steps));
      const deletions = all.filter((deletion) => !this.#hasKeptWords(shared, deletion));
      const mayReturn = deletions.length > 0 || isBare(now, steps);
      const areHome = mayReturn && this.#returnHomes(shared, deletions);
      if (!areHome && this.#houseLeft(shared, deletions)) hasRows = true;
      // Whoever has deleted a row has changed the formulas in which it counted.
      if (deletions.length > 0 && isOfSheet(now))
        putFormulas(shared, formulasOfBoth(this.#text, this.#text, now, shared.toString()));
    }
    if (this.#line.isSending() && changeCells(this.#text, steps)) this.#widenOwnRows(shared);
    if (steps.some(({ insert }) => typeof insert === 'string' && /<[ou]l\b/i.test(insert)))
      this.#putIntoPoints(shared);
    if (this.#takenAlong.length > 0) this.#leaveMoved(shared, steps);
    if (hasRows) this.#joinOwnRows(shared);
    else if (this.#lost.size > 0 && steps.some((step) => this.#bringsLost(step))) this.#joinMovedTwice(shared);
    for (const mend of [parted, breaksToDrop(shared, now, steps)])
      if (mend.length > 0 && shared.toString() === now) splice(shared, mend);
    openGaps(shared, gaps);
    partWords(shared, runOn);
    this.#settleValues(shared);
    this.#text = shared.toString();
    return { hasRows, repairs: this.#text === now ? repairs : REPAIRS };
  }

  /** Gives what this person has written, and the deletions have left, a home again. Answers whether some of it was in a row. */
  #houseLeft(shared: Y.Text, deletions: readonly LeavingDeletion[]): boolean {
    const taken: TextSplice[][] = [];
    for (const deletion of deletions) {
      // What went into a row further up has pushed on the rest.
      const left = deletion.left.map((letters) => ({ ...letters, is: taken.reduce(placeAfter, letters.is) }));
      const here = { ...deletion, left };
      const inRows = putIntoCells(shared.toString(), here, (at) => this.#hasWritten(shared, at));
      if (inRows) splice(shared, inRows);
      else this.#houseOwnWords(shared, here);
      if (inRows) taken.push(inRows);
    }
    return taken.length > 0;
  }

  /** Answers what they have changed. */
  #takeIn(doc: Y.Doc, shared: Y.Text, updates: Uint8Array[]): TextStep[] {
    let steps: TextStep[] = [];
    const note = (event: Y.YTextEvent) => {
      steps = event.delta;
    };
    shared.observe(note);
    try {
      doc.transact(() => {
        for (const update of updates) Y.applyUpdate(doc, update, FROM_ROOM);
      }, FROM_ROOM);
    } finally {
      shared.unobserve(note);
    }
    return steps;
  }

  /**
   * What somebody has deleted, and others were writing in, comes back with nothing but their words: everybody does so at once,
   * and alike. False when there is no such thing, or when it belongs to a table, where cells must keep their columns.
   */
  #returnHomes(shared: Y.Text, deletions: readonly LeavingDeletion[]): boolean {
    const now = shared.toString();
    const lists = this.#ownLostLists(shared);
    const isRead = this.#readByAll();
    const homes = this.#justLost.filter(([id, lost]) => {
      const left = FORMATTING.test(startTagOf(lost)) ? '' : leftIn(shared, lost);
      if (!left || !hasWords(left) || (TEXT_BLOCK.test(startTagOf(lost)) && !isText(left))) return false;
      if (now.includes(` ${ELEMENT_ID_ATTR}="${id}"`) || isRebuilt(shared, lost)) return false;
      if (lists.some((list) => isWithin(lost, list))) return true;
      // Only its tags were taken away, from around words that stay.
      if (!hadWords(lost) && hasWords(leftIn(shared, lost, isRead))) return false;
      return (
        (hadWords(lost) || TEXT_BLOCK.test(startTagOf(lost))) && !isInTextBlock(now, placeOfLost(shared, lost))
      );
    });
    if (!homes.length || homes.some(([, home]) => IN_TABLE.test(startTagOf(home)))) return false;
    shared.doc!.transact(() => {
      for (const { is, begun } of deletions.flatMap(begunWords)) {
        if (this.#hasWritten(shared, is)) this.#putBack(shared, is, begun);
      }
      for (const [, home] of homes) reviveElement(shared, home);
    });
    return true;
  }

  /** The beginning of a word. Whoever has deleted it may be taking that back: it is to stand there once. */
  #putBack(shared: Y.Text, at: number, begun: string): void {
    const letter = Y.createRelativePositionFromTypeIndex(shared, at).item;
    const lost = letter && this.#lastTaken && lostBefore(shared, this.#lastTaken, letter, begun);
    if (lost) reviveWords(shared, lost);
    else splice(shared, [{ index: at, deleteCount: 0, insert: begun }]);
  }

  /**
   * Points, and lists of them, that somebody has deleted while this person was writing there. Within another point, what is left
   * of them looks like words that were kept and joined to that one. Only who has just written them knows better.
   */
  #ownLostLists(shared: Y.Text): LostElement[] {
    const isOld = this.#readByAll();
    const isOwn = (item: Y.Item) => this.#authors.has(item.id.client) && !isOld(item);
    return this.#justLost
      .map(([, lost]) => lost)
      .filter((lost) => IN_LIST.test(startTagOf(lost)) && hasWords(leftIn(shared, lost, isOwn)))
      .filter((lost) => hadWords(lost) && !hasWords(leftIn(shared, lost, isOld)));
  }

  /** Tells the letters that others have had the time to read: whoever leaves them where they are means it. */
  #readByAll(): (letter: { id: Y.ID }) => boolean {
    const known = this.#lately.find(({ time }) => time > Date.now() - UNSEEN_MS)?.known;
    return ({ id }) => !known || id.clock < (known.get(id.client) ?? 0);
  }

  /**
   * Somebody may have corrected a word in thousands of places. That matters only where this person was writing at that moment: of what
   * others had read, they have left what they wanted to.
   */
  #withoutCorrections(shared: Y.Text, deletions: LeavingDeletion[]): LeavingDeletion[] {
    if (!deletions.some(({ isCorrection }) => isCorrection)) return deletions;
    const isRead = this.#readByAll();
    const unread: { first: Y.ID; from: number; end: number }[] = [];
    let at = 0;
    for (let item = shared._start; item; item = item.right) {
      if (item.deleted || !item.countable) continue;
      const end = at + item.length;
      if (this.#authors.has(item.id.client) && !isRead({ id: item.lastId }))
        unread.push({ first: item.id, from: at, end });
      at = end;
    }
    const isUnread = ({ is }: { is: number }) =>
      unread.some(
        ({ first: { client, clock }, from, end }) =>
          from <= is && is < end && !isRead({ id: Y.createID(client, clock + is - from) }),
      );
    return deletions.filter(({ isCorrection, left }) => !isCorrection || left.some(isUnread));
  }

  /** Somebody has taken away nothing but the tags around words that they had read. */
  #hasKeptWords(shared: Y.Text, { removed, left }: LeavingDeletion): boolean {
    if (removed === undefined || hasWords(removed)) return false;
    const isRead = this.#readByAll();
    const text = shared.toString();
    return left.some(({ is, length }) => {
      const at = is + text.slice(is, is + length).search(/[^\s<]/);
      const letter = at < is ? null : Y.createRelativePositionFromTypeIndex(shared, at).item;
      return letter !== null && isRead({ id: letter });
    });
  }

  #noteKnown({ store }: Y.Doc): void {
    const time = Date.now();
    this.#lately = this.#lately.filter((one) => one.time > time - UNSEEN_MS);
    const known = new Map(Array.from(store.clients.keys(), (author) => [author, Y.getState(store, author)]));
    const isSending = this.#line.isSending();
    for (const author of this.#authors) {
      if (isSending) known.set(author, this.#stored.get(author) ?? 0);
      else this.#stored.set(author, known.get(author) ?? 0);
    }
    this.#lately.push({ known, time });
  }

  /**
   * Everybody sees them; whoever wrote any of them gives them their home back, and so can go on in it at once. Where several
   * do, the same tags stand there twice, which is mended.
   */
  #houseOwnWords(shared: Y.Text, { before, left }: LeavingDeletion): void {
    const now = shared.toString();
    const homes = houseWords(before, now, left);
    const words = homes.findLast(({ insert }) => insert) ?? homes.at(-1);
    if (!words) {
      // They still have one, or somebody else has been quicker. How they began, their author sees to.
      for (const { is, begun } of begunWords({ before, left })) {
        if (now.endsWith(begun, is) || !this.#hasBegun(shared, is)) continue;
        this.#putBack(shared, is, begun);
      }
      return;
    }
    const places = [words.index, ...left.map(({ is }) => is)];
    if (places.some((at) => this.#hasWritten(shared, at)))
      splice(shared, isOfSheet(now) ? behindRow(now, homes) : homes);
  }

  /**
   * Whoever was writing in an element that somebody else has moved takes their words there; what was taken away goes there,
   * too, whoever sees it first. False when there was neither.
   */
  #followMoves(shared: Y.Text, steps: readonly TextStep[], runs: readonly TextRun[]): boolean {
    const now = shared.toString();
    const { left, back } = afterMoves(this.#text, now, steps, runs, (id) => this.#deleted.has(id));
    /** Null when nobody has joined them to what stands before them. */
    const hasJoined = (removed: string) => {
      const ids = Array.from(removed.matchAll(ID_IN_TAG), ([, id]) => id!);
      return ids.length > 0 ? ids.some((id) => this.#removed.has(id)) : null;
    };
    const own = left
      .flatMap((run) => (valueAt(shared, run.is) ? [run] : wordsApart(now, run)))
      .filter((run) => hasJoined(run.removed) ?? this.#isOwnRun(shared, now, run));
    const values = own.flatMap(({ was, is, length }): CellValue[] => {
      const kind = isInTag(this.#text, was) ? null : valueAt(shared, is);
      const value = { index: was, deleteCount: length, insert: now.slice(is, is + length), ...kind! };
      return kind && valuesBeside(now, this.#text, [value]).size > 0 ? [value] : [];
    });
    const carried = new Map<TextSplice, string>();
    // Several may belong in front of the same end, which goes once.
    const lastAt = new Map(own.map((run) => [run.belongsAt, run]));
    const splices = [
      ...back.map(({ is, length }) => ({ index: is, deleteCount: length, insert: '' })),
      ...own.flatMap((run) => {
        const { was, is, length, belongsAt, replaces } = run;
        const deleteCount = lastAt.get(belongsAt) === run ? replaces : 0;
        const words = { index: belongsAt - replaces, deleteCount, insert: now.slice(is, is + length) };
        if (hasJoined(run.removed)) carried.set(words, run.removed);
        const isValue = values.some(({ index }) => index === was);
        return [{ index: is, deleteCount: length, insert: '' }, ...(isValue ? [] : [words])];
      }),
    ];
    // Where several meet, what goes comes first, and then the words from the last to the first.
    const isOnlyGone = ({ insert }: TextSplice) => (insert ? 0 : 1);
    splices.reverse();
    splices.sort((one, other) => other.index - one.index || isOnlyGone(other) - isOnlyGone(one));
    const { clientID, store } = shared.doc!;
    shared.doc!.transact(() => {
      splice(shared, splices, (index, insert, place) => {
        const removed = carried.get(splices[place]!);
        const first = Y.createID(clientID, Y.getState(store, clientID));
        if (removed) this.#takenAlong.push({ removed, first, words: /^[^<]*/.exec(insert)![0] });
        shared.insert(index, insert);
      });
      if (values.length > 0)
        putValues(shared, [...valuesBeside(shared.toString(), this.#text, values).values()]);
    });
    return left.length + back.length > 0;
  }

  #isOwnRun(shared: Y.Text, now: string, run: { is: number; length: number }): boolean {
    const markup = now.slice(run.is, run.is + run.length);
    const hasBroughtBack = Array.from(markup.matchAll(ID_IN_TAG)).some(([mark]) => this.#broughtBack.has(mark));
    return hasBroughtBack || this.#hasWritten(shared, run.is + this.#tagsBefore(now, run));
  }

  /** The tags around words that somebody had deleted come back from everybody alike: they are nobody's. */
  #tagsBefore(text: string, { is, length }: { is: number; length: number }): number {
    const [tags] = /^(?:<[^<>]*>|\s)*/.exec(text.slice(is, is + length))!;
    const hasComeBack = Array.from(tags.matchAll(ID_IN_TAG)).some(([, id]) => this.#lost.has(id!));
    return hasComeBack && tags.length < length ? tags.length : 0;
  }

  /**
   * Somebody has moved a paragraph before they could know that this person has joined it to another one, with which its words have gone
   * elsewhere: it stays a paragraph, where they have put it.
   */
  #leaveMoved(shared: Y.Text, steps: readonly TextStep[]): void {
    const isRead = this.#readByAll();
    this.#takenAlong = this.#takenAlong.filter(({ first }) => !isRead({ id: first }));
    const arrived = steps.flatMap(({ insert }) => (typeof insert === 'string' ? insert : []));
    const twice = this.#takenAlong.filter(({ removed, words }) =>
      Array.from(removed.matchAll(ID_IN_TAG)).some(([mark]) =>
        arrived.some((markup) => {
          const at = markup.indexOf(mark);
          return at > 0 && elementAt(markup, markup.lastIndexOf('<', at))?.includes(words.trim());
        }),
      ),
    );
    for (const { first, words } of twice) splice(shared, fromEnd(lettersFrom(shared, first, words.length)));
    this.#takenAlong = this.#takenAlong.filter((one) => !twice.includes(one));
  }

  /** The same where only words were taken elsewhere. */
  #followWords(shared: Y.Text, now: string, steps: readonly TextStep[]): boolean {
    const isRead = this.#readByAll();
    const splices = leftAmongWords(this.#text, now, steps).flatMap(({ is, length, belongsAt }) => {
      const insert = now.slice(is, is + length);
      const letter = Y.createRelativePositionFromTypeIndex(shared, is).item;
      // Somebody may have taken the words around it elsewhere, and mean to leave it.
      if (this.#followed.has(insert) || !this.#hasWritten(shared, is) || isRead({ id: letter! })) return [];
      this.#followed.add(insert);
      return [
        { index: is, deleteCount: length, insert: '' },
        { index: belongsAt, deleteCount: 0, insert },
      ];
    });
    return splice(shared, fromEnd(splices));
  }

  /** Whether the step puts in an element that has left its place: only such a one can stand there twice. */
  #bringsLost({ insert }: TextStep): boolean {
    return typeof insert === 'string' && insert.matchAll(ID_IN_TAG).some(([, id]) => this.#lost.has(id!));
  }

  /** Twins that stood there before are left as their author wrote them. */
  #joinMovedTwice(shared: Y.Text): void {
    const hasLeft = (id: string) => this.#lost.has(id);
    if (joinMovedTwice(this.#text, hasLeft, () => false).length > 0) return;
    const text = shared.toString();
    const idOf = lettersOf(shared);
    const isOwn = (at: number, id: string, place: number) => {
      const [tag, letter, lost] = [idOf(at - place - 1), idOf(at), this.#lost.get(id)];
      // Whoever moved it has copied what others had written, and may have written more in the copy since.
      const isCopied = lost && letter.client === tag.client && letter.clock > tag.clock;
      const author = isCopied ? authorIn(lost, letter.clock - tag.clock - 1, text[at]!) : null;
      return this.#authors.has(author ?? letter.client);
    };
    splice(shared, joinMovedTwice(text, hasLeft, isOwn));
  }

  #putIntoPoints(shared: Y.Text): void {
    const text = shared.toString();
    const isOwn = (at: number) => this.#hasWritten(shared, at);
    splice(shared, outsideScripts(text, wordsIntoPoints(text, isOwn)));
  }

  /** Somebody has changed a table's columns, and couldn't know of rows that this person has just added: these get them, too. */
  #widenOwnRows(shared: Y.Text): void {
    const [base, before, now] = [this.#inRoom, this.#text, shared.toString()];
    if (base === null) return;
    const known = new Set(base.match(ID_IN_TAG));
    const theirs = now.replace(WHOLE_ROW, (row, mark: string) =>
      known.has(mark) || !before.includes(row) ? row : '',
    );
    if (theirs !== now) splice(shared, rowsBesideColumns(base, now, theirs, now));
  }

  /**
   * The rows that this person has added at the end of a sheet, when others have written something else in theirs. To be done before
   * anybody sees them, who would take both for one. Answers whether there are any.
   */
  #partOwnRows(was: Y.Text, inRoom: string, isNew: (letter: Y.ID) => boolean): boolean {
    const idOf = lettersOf(was);
    const text = was.toString();
    // Whoever has sorted the others has put these in anew.
    const isAdded = (at: number) =>
      !this.#inRoom?.includes(text.slice(at, text.indexOf('>', at)).match(ID_IN_TAG)?.[0] ?? '');
    const mark = `-${was.doc!.clientID.toString(36)}`;
    const apart = partTwinRows(text, inRoom, (at) => isNew(idOf(at)) && isAdded(at), mark);
    if (apart.length === 0) return false;
    was.doc!.transact(() => splice(was, apart), FROM_ROOM);
    this.#text = was.toString();
    return true;
  }

  /** Of two people who have made the same rows of a sheet, whoever wrote the second puts both together. */
  #joinOwnRows(shared: Y.Text): void {
    splice(
      shared,
      joinTwinRows(shared.toString(), (at) => this.#hasWritten(shared, at)),
    );
  }

  /** This person has written both the letter there and the one in front of it, which somebody has taken away. */
  #hasBegun(shared: Y.Text, at: number): boolean {
    const id = Y.createRelativePositionFromTypeIndex(shared, at).item;
    const item: unknown = id && Y.getItem(shared.doc!.store, id);
    const author = item instanceof Y.Item && id!.clock === item.id.clock ? item.left?.id.client : id?.client;
    return this.#hasWritten(shared, at) && author !== undefined && this.#authors.has(author);
  }

  #hasWritten(shared: Y.Text, at: number): boolean {
    const author = Y.createRelativePositionFromTypeIndex(shared, at).item?.client;
    return author !== undefined && this.#authors.has(author);
  }

  /** The text after two people's changes have met. What wasn't in order before is left as its author wrote it. */
  #mended(shared: Y.Text, before: string, all = REPAIRS): string {
    for (const repairsOf of all) {
      const text = shared.toString();
      const repairs = outsideScripts(text, repairsOf(text));
      if (repairs.length === 0) continue;
      const isOwn = (at: number) => this.#hasWritten(shared, at);
      splice(
        shared,
        newRepairs(text, repairs, before, repairsOf(before)).map((repair) =>
          wordsKeptApart(text, repair, isOwn),
        ),
      );
    }
    return shared.toString();
  }

  #shared(): Y.Text | null {
    return this.#doc?.getText(SHARED_TEXT) ?? null;
  }
}

type Sides = [mine: Y.Snapshot, theirs: Y.Snapshot];

interface StepTaken {
  /** Rows of a table have come, or have been joined. */
  hasRows: boolean;
  /** What may be wrong by now; none where only letters between the tags have changed. */
  repairs: readonly Repair[];
}

type Repair = (text: string) => TextSplice[];

const REPAIRS: readonly Repair[] = [mendBlocks, unwrapTwins, dropLooseCells, dropTwinAttributes, dropTwinIds];

const MOST_BROUGHT_BACK = 200;
const MOST_TAKEN = 20;
/** Within it, nobody else can have read a word and chosen to keep it. */
const UNSEEN_MS = 1000;
const IN_LIST = /^<(?:li|ol|ul)[\s>]/i;
const WHOLE_ROW = new RegExp(`<tr\\b[^<>]*( ${ELEMENT_ID_ATTR}="[^"]*").*?</tr>`, 'gis');
const CELL_TAG = /<t[dh]\b/i;
const IN_TABLE = /^<t(?:able|body|d|foot|h|head|r)[\s>]/i;

/** Makes a shared text say something else, by the smallest splices and in one step. False when it already does. */
export function applyMinimalEdit(text: Y.Text, nextHtml: string): boolean {
  return write(text, splicesBetween(text.toString(), nextHtml));
}

/** Two texts that were made of one and differ in too many places to compare their words. */
function lettersOfBoth(base: string, ...made: readonly string[]): string {
  const start = new Y.Doc();
  start.getText(SHARED_TEXT).insert(0, base);
  const both = new Y.Doc();
  for (const next of made) {
    const doc = new Y.Doc();
    Y.applyUpdate(doc, Y.encodeStateAsUpdate(start));
    applyMinimalEdit(doc.getText(SHARED_TEXT), next);
    Y.applyUpdate(both, Y.encodeStateAsUpdate(doc));
  }
  return both.getText(SHARED_TEXT).toString();
}

/** What a person has changed, who has written under these numbers. */
function write(
  text: Y.Text,
  splices: readonly TextSplice[],
  authors: ReadonlySet<number> = new Set([text.doc!.clientID]),
): boolean {
  const before = text.toString();
  const isTyping = splices.length < MOST_TYPED;
  return splice(text, splices, (index, insert, place) => {
    const kind = kindOfNumber(before, splices, place);
    if (kind) {
      putValues(text, [{ index, deleteCount: 0, insert, ...kind }]);
      return;
    }
    const areWords =
      !/[<>]/.test(insert) && !insert.startsWith(` ${ELEMENT_ID_ATTR}=`) && !isInTag(before, index);
    if (!isTyping || !areWords || !insertBehindOwn(text, index, insert, authors)) text.insert(index, insert);
  });
}

/** Whoever changes more places at once goes on with no word, and looking for each of them takes its time. */
const MOST_TYPED = 100;

function splice(
  text: Y.Text,
  splices: readonly TextSplice[],
  put = (index: number, insert: string, _place: number) => text.insert(index, insert),
): boolean {
  const apply = () => {
    for (const [place, { index, deleteCount, insert }] of splices.entries()) {
      // What is new goes before what it replaces, on all sides alike.
      if (insert) put(index, insert, place);
      if (deleteCount > 0) text.delete(index + insert.length, deleteCount);
    }
  };
  if (splices.length > 0) text.doc ? text.doc.transact(apply) : apply();
  return splices.length > 0;
}

/** Several windows may do so at once: of what they put into one cell, the first stays. */
function putFormulas(text: Y.Text, formulas: readonly TextSplice[]): boolean {
  putValues(
    text,
    formulas.map((formula) => ({ ...formula, isResult: true })),
  );
  return formulas.length > 0;
}

/** What takes away these letters, as far as they are still there. */
function lettersFrom(text: Y.Text, { client, clock }: Y.ID, length: number): TextSplice[] {
  const splices: TextSplice[] = [];
  let at = 0;
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    const start = Math.max(clock - item.id.clock, 0);
    const end = Math.min(clock + length - item.id.clock, item.length);
    if (item.id.client === client && start < end)
      splices.push({ index: at + start, deleteCount: end - start, insert: '' });
    at += item.length;
  }
  return splices;
}

function fromEnd(splices: Iterable<TextSplice>): TextSplice[] {
  return [...splices].sort((one, other) => other.index - one.index);
}

/** Where a place is after the splices, which go from the end of the text to its start. */
function placeAfter(at: number, splices: readonly TextSplice[]): number {
  const before = splices.filter(({ index }) => index <= at);
  return before.reduce((place, { insert, deleteCount }) => place + insert.length - deleteCount, at);
}

/** The page with the marked element as it stands in `now`, and without the letters before it that are in there. */
function withElementOf(now: string, mark: string, page: string, letters: string): string {
  const [there, here] = [now, page].map((text) => text.lastIndexOf('<', text.indexOf(mark))) as [
    number,
    number,
  ];
  const [known, old] = [elementAt(now, there), elementAt(page, here)];
  if (!known || !old || !page.endsWith(letters, here)) return page;
  return page.slice(0, here - letters.length) + known + page.slice(here + old.length);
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
const LETTER = /[\p{L}\p{M}\p{N}]/u;

/** What makes the text again from what the splices, from its end to its start, have made of it. */
function takenBack(text: string, splices: readonly TextSplice[]): TextSplice[] {
  let shift = 0;
  return splices
    .toReversed()
    .map(({ index, deleteCount, insert }) => {
      const back = {
        index: index + shift,
        deleteCount: insert.length,
        insert: text.slice(index, index + deleteCount),
      };
      shift += insert.length - deleteCount;
      return back;
    })
    .reverse();
}

/**
 * What may be wrong after the steps, which were made in this text. Each looks through all of it, and a sheet's figures have their
 * attributes changed all day long.
 */
function repairsAfter(before: string, steps: readonly TextStep[]): readonly Repair[] {
  let was = 0;
  let repairs: readonly Repair[] = [];
  for (const { retain = 0, insert, delete: gone = 0 } of steps) {
    const at = was + retain;
    was = at + gone;
    const changed = before.slice(at, was) + (typeof insert === 'string' ? insert : '');
    if (/[<>]/.test(changed)) return REPAIRS;
    if (!changed || !isInTag(before, at)) continue;
    if (!IN_FIGURE.test(changed)) return REPAIRS;
    repairs = [dropTwinAttributes];
  }
  return repairs;
}

/** What a cell's value changes of its tag. */
const IN_FIGURE = /^(?: data-lx-grid-(?:num|value)="[^"]*")+$/;

/** Whether the steps, which have led to this text, have left or put words where there is no paragraph. */
function isBare(now: string, steps: readonly TextStep[]): boolean {
  let is = 0;
  return steps.some(({ retain = 0, insert, delete: gone }) => {
    const at = is;
    is += retain + (typeof insert === 'string' ? insert.length : 0);
    return (gone !== undefined || typeof insert === 'string') && !isInTextBlock(now, at);
  });
}

/** Whether the steps, made in the text `before`, have put in cells or taken some away. What is typed in them is no such thing. */
function changeCells(before: string, steps: readonly TextStep[]): boolean {
  let was = 0;
  return steps.some(({ retain = 0, insert, delete: gone = 0 }) => {
    const start = was + retain;
    was = start + gone;
    return CELL_TAG.test(before.slice(start, was) + (typeof insert === 'string' ? insert : ''));
  });
}

function timesIn(text: string, mark: string): number {
  return text.split(mark).length - 1;
}

function rowsIn(text: string): number {
  return text.match(/<tr\b/gi)?.length ?? 0;
}

/** `target` with the change from `base` to `wanted` where it belongs; null when no place is certain. */
function withChange(base: string, wanted: string, target: string): string | null {
  const edit = base === target ? null : smallestEdit(base, wanted);
  const there = edit && rebaseEdit(base, target, edit);
  if (!there || deletesUnseenText(base, target, edit, there)) return null;
  return target.slice(0, there.index) + there.insert + target.slice(there.index + there.deleteCount);
}

/** The change from `base` to `wanted` in a text that lacks what somebody else has put into `base`, or has more of it. */
function changeBeside(base: string, wanted: string, target: string): TextSplice[] | null {
  const [before, after] = markedLike(target, [base, wanted]) as [string, string];
  return carriedSplices(before, splicesBetween(before, after), splicesBetween(before, target));
}

/** What a tab or slide held before somebody took it away is known from elsewhere. */
const LONGEST_REMEMBERED = 10_000;

/** The shared text, and what has been taken out of it since the page was opened. */
function runsOf(shared: Y.Text): TextRun[] {
  const runs: TextRun[] = [];
  for (let item = shared._start; item; item = item.right) {
    if (item.content instanceof Y.ContentString) runs.push({ text: item.content.str, isGone: item.deleted });
  }
  return runs;
}

/** In their order. What isn't a move is taken in together. */
function withMovesApart(updates: Uint8Array[]): Uint8Array[][] {
  const parts: Uint8Array[][] = [];
  let last: Uint8Array[] | null = null;
  for (const update of updates) {
    if (isMove(update)) {
      parts.push([update]);
      last = null;
    } else if (last) last.push(update);
    else parts.push((last = [update]));
  }
  return parts;
}

/** Elements are taken out or put in, and perhaps both. */
function isMove(update: Uint8Array): boolean {
  const { structs, ds } = Y.decodeUpdate(update);
  const isElement = (struct: unknown) =>
    struct instanceof Y.Item &&
    struct.content instanceof Y.ContentString &&
    struct.content.str.includes(ELEMENT_ID_ATTR);
  return ds.clients.size > 0 && structs.some(isElement);
}

/** A room that the service has filled anew shares no author with the document that an earlier one left here. */
function shareHistory(one: Y.Doc, other: Y.Doc): boolean {
  const authors = Y.decodeStateVector(Y.encodeStateVector(other));
  return [...Y.decodeStateVector(Y.encodeStateVector(one)).keys()].some((author) => authors.has(author));
}
