// The open page's text, shared with everybody who is in its room. While the room is out of reach, the document that it
// left here goes on taking the person's changes; when the room answers again, both are put together letter by letter,
// each change once. Only with a room that knows nothing of that document any more are texts compared.
import * as Y from 'yjs';
import { type CellValue, valuesBeside, valuesBetween, withValuesOfBoth } from '#shared/page/cell-values.ts';
import { cellsUnderColumns } from '#shared/page/cells-of-columns.ts';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { dropTwinAttributes } from '#shared/page/mend-blocks.ts';
import type { Texts } from '#shared/page/merging/both.ts';
import { mergePages, mergeVersions } from '#shared/page/merging/merge-pages.ts';
import { mergePieces } from '#shared/page/merging/merge-pieces.ts';
import { mergeSheets } from '#shared/page/merging/merge-sheets.ts';
import { movesBeside, movesBetween } from '#shared/page/moved-elements.ts';
import { outsideScripts } from '#shared/page/outside-scripts.ts';
import { joinTwinRows, mayHoldNewRows, withOwnRows } from '#shared/page/twin-rows.ts';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { cellIdsGone, idsMissing, markedLike, marksPage } from '#shared/text/id-splices.ts';
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import { mergeMarkup } from '#shared/text/markup-merge.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import { startOfOthers } from '#shared/text/start-of-others.ts';
import { computeMinimalEdit, deletesUnseenText, rebaseEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { mergeWords } from '#shared/text/text-merge-words.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { withWordsApart } from '#shared/text/words-apart.ts';
import { createLogger } from '../../core/log/logger.ts';
import { type Absence, absenceOf, toldTogether } from './after-absence.ts';
import { linesElsewhere, stepsToCarry } from './carried-lines.ts';
import { carriedSplices } from './carried-splices.ts';
import { insertAlike } from './done-alike.ts';
import { keptAfter } from './known-letters.ts';
import { mendAfterStep, type StepOutcome } from './mending/after-step.ts';
import { rowsByFilter } from './mending/filters-of-both.ts';
import { looseWords } from './mending/loose-words.ts';
import { mendText, type Repair } from './mending/mended-text.ts';
import { houseOwnWords } from './mending/own-words.ts';
import { changeFormulas, formulasBeside, haveSameColumns, rowsGone } from './mending/rows-of-both.ts';
import { joinOwnRows } from './mending/twins-gone.ts';
import { TypedFormulas } from './mending/typed-formulas.ts';
import {
  authorsOf,
  lettersInCells,
  numbersTyped,
  putValues,
  resultsTyped,
  settleCells,
} from './mending/whole-values.ts';
import { write, writeChange } from './own-change.ts';
import { PageMemory } from './page-memory.ts';
import { joinedIn, RecentChanges, type SeenByAuthor, type Signature, sayJoined } from './recent-changes.ts';
import { fromEnd, holdsSheet, noteText, splice, textNow } from './shared-text.ts';
import { type ChangesTogether, FROM_ROOM, runsOf, takeIn, withMovesApart } from './told-changes.ts';

export interface RoomLine {
  /** Takes a change of this window's own to the room. */
  send(update: Uint8Array): void;
  /** Some of them may not be there yet: what others do now is done beside them. */
  isSending(): boolean;
  /** False while nobody else is on the page: there are no words of others to take along. */
  hasOthers?(): boolean;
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

const log = createLogger('sync');

export class RoomText {
  readonly #line: RoomLine;
  readonly #memory = new PageMemory();
  #isOpen = false;
  #isSynced = false;
  /** What the room last gave, with all changes since; null before its first answer. */
  #doc: Y.Doc | null = null;
  /** What the changes stand on that the room hasn't seen; null when nobody has said. */
  #base: string | null = null;
  /** The page as the room held it when all had reached it. Whoever is cut off writes on for a while before they know. */
  #inRoom: string | null = null;
  readonly #recent = new RecentChanges();
  readonly #typed = new TypedFormulas();
  /** The page, as it is shared or is going to be. */
  #text = '';
  /** The page as this window has it, where that isn't the shared text: somebody else has rows to join there. */
  #shown: string | null = null;
  /** Somebody else is just moving rows: what the page said before that, and the numbers under which they do so. */
  #moves: { before: string; by: ReadonlySet<number> } | null = null;
  /** Words that stood outside of all cells of a table when the room answered: they are on their way to none. */
  #leftLoose: ReadonlySet<string> = new Set();
  /** Nobody else has changed anything since the room answered: what comes back goes around nobody's words. */
  #isAlone = true;
  /** What was cut is on its way to where it is pasted. Nobody is to see the steps between. */
  #isCarrying = false;
  /** What others changed between a join and its answer. */
  #early: Uint8Array[] = [];
  /** This window's changes that may not be in the room yet, one by one. */
  #unstored: Uint8Array[] = [];
  /** Those that wait until all is in order; null when each goes there at once. */
  #held: Uint8Array[] | null = null;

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

  /**
   * The page as the room held it when all that was changed here had reached it. Null when nobody knows, or while this window shows
   * other rows than are shared.
   */
  get inRoom(): string | null {
    return this.#shown === null ? this.#inRoom : null;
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
    this.#recent.clear();
    this.#typed.clear();
    this.#moves = null;
    this.#text = '';
    this.#shown = null;
    this.#memory.forget();
    this.#early = [];
    this.#unstored = [];
  }

  /** The room is out of reach. */
  drop(): void {
    if (this.#isSynced) this.#base = this.#text;
    this.#isSynced = false;
    this.#moves = null;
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
    if ((baseHtml ?? this.#text) === this.#text && this.#carry(shared, newHtml)) return;
    if (baseHtml !== null && mayHoldNewRows(this.#text, baseHtml)) {
      // They are known by their ids.
      if (rowsIn(baseHtml) > rowsIn(this.#text)) this.#text = this.#named(shared, this.#text, newHtml);
      [baseHtml, newHtml] = withOwnRows(this.#text, baseHtml, newHtml);
    }
    const seen = baseHtml ?? this.#shown ?? this.#text;
    this.#memory.followed.clear();
    this.#memory.noteKnown(shared.doc!, this.#line.isSending());
    this.#moves = null;
    const before = this.#text;
    if (this.#shown !== null && baseHtml === null) this.#moveShown(shared, this.#shown, newHtml);
    const isOnShared = this.#shown === null && (baseHtml ?? this.#text) === this.#text;
    if (isOnShared) this.#text = this.#named(shared, this.#text, newHtml);
    const unnamed = cellIdsGone(this.#text, isOnShared ? newHtml : (baseHtml ?? newHtml));
    if (splice(shared, unnamed)) this.#text = textNow(shared);
    const from = isOnShared || baseHtml === null ? null : this.#moveBeside(shared, baseHtml, newHtml);
    const base = isOnShared ? this.#text : (from ?? this.#shown ?? this.#text);
    // Each step by itself: a move is known by what it takes out and puts in.
    const isOnText = base === this.#text;
    const found = isOnText ? computeMinimalEdit(base, newHtml) : null;
    if (isOnText) splice(shared, movesBetween(base, newHtml, found));
    const isSheet = holdsSheet(shared);
    const { isBeside, next, isAround, isPassing } = shared.doc!.transact((transaction) => {
      let beside: TextSplice[] | null = null;
      let wanted = newHtml;
      if (!isOnText) {
        const mine = this.#putValuesBeside(shared, base, newHtml);
        beside = this.#besideShared(shared, mine, newHtml);
        wanted = (!beside && withChange(mine, newHtml, this.#text)) || newHtml;
        if (!beside) splice(shared, movesBetween(this.#text, wanted, computeMinimalEdit(this.#text, wanted)));
      }
      if (!beside) putValues(shared, valuesBetween(textNow(shared), wanted));
      const written = writeChange(this.#memory, shared, wanted, beside, isSheet, this.#isCarrying);
      const inCells = lettersInCells(transaction);
      putValues(shared, resultsTyped(shared, base, inCells));
      putValues(shared, numbersTyped(shared, inCells));
      if (this.#isAlone && isOnText && (written.isAround || written.isPassing)) {
        splice(shared, splicesBetween(textNow(shared), newHtml));
      }
      const gone = this.#isSynced && isSheet ? rowsGone(before, textNow(shared)) : null;
      if (gone) this.#recent.sign(shared.doc!, gone);
      if (gone) this.#typed.note(shared.doc!, seen, newHtml);
      return { ...written, isBeside: beside !== null };
    });
    const isAsWritten = !isBeside && !isPassing && !isAround;
    if (isAsWritten) noteText(shared, next);
    this.#text = isAsWritten ? next : textNow(shared);
    if (this.#shown !== null || isPassing) this.#shown = newHtml === this.#text ? null : newHtml;
    this.#memory.inCells = [];
    if (isAround) this.#show(shared, newHtml, false);
  }

  /** Puts what was cut where it is pasted, with all that others are writing in it. False while there is no such thing. */
  #carry(shared: Y.Text, newHtml: string): boolean {
    if (this.#isCarrying || !this.#isSynced || this.#shown !== null) return false;
    const cut = linesElsewhere(this.#memory, shared, this.#text, newHtml);
    const isShared = cut.length > 0 && this.#line.hasOthers?.() !== false;
    const steps = isShared ? stepsToCarry(this.#memory, shared, this.#text, newHtml, cut) : null;
    if (!steps?.length) return false;
    this.#isCarrying = true;
    try {
      for (const step of steps) this.updateContent(step(this.#text));
    } finally {
      this.#isCarrying = false;
    }
    this.#show(shared, newHtml, false);
    return true;
  }

  /** Puts the person's text, made from `base`, on what the room holds. */
  reapplyOnRoom(base: string | null, wanted: string, roomText: string, allowReplace = true): Reapplied {
    const shared = this.#shared();
    if (!shared || wanted === roomText) return 'none';
    if (base === wanted) return 'none';
    if (base === null && !allowReplace) return 'dropped';
    const together = base === null ? wanted : withBoth(base, wanted, roomText);
    write(shared, splicesBetween(roomText, together));
    return base === null ? 'replaced' : 'rebased';
  }

  /** Takes the whole state of the room, the answer to a join. Throws for bytes that are no update. */
  applyRoomState(state: Uint8Array): void {
    if (!this.#isOpen) return;
    if (this.#isSynced) {
      this.applyUpdate([state]);
      return;
    }
    const mine = this.#shown ?? this.#text;
    const told = [state, ...this.#early.splice(0)];
    this.#leftLoose = new Set(
      looseWords(mine).map(({ index, deleteCount }) => mine.slice(index, index + deleteCount)),
    );
    this.#isAlone = true;
    this.#memory.forgetKnown();
    const room = this.#doc && docOf(told);
    if (room && shareHistory(this.#doc!, room)) this.#comeBack(room);
    else this.#meet(docOf(told), mine);
    room?.destroy();
    this.#base = null;
    this.#show(this.#shared()!, mine, true);
  }

  /** The room is there again, and this window has gone on in its own document: what others have done meanwhile is one more step of theirs. */
  #comeBack(room: Y.Doc): void {
    const shared = this.#shared()!;
    const unstored = [...this.#unstored];
    this.#isSynced = true;
    this.#recent.meet(room);
    this.#memory.noteKnown(room, false);
    // Others would mend at once what isn't whole yet, or show it.
    this.#held = [];
    const absence = absenceOf(shared, room, unstored, this.#inRoom);
    const mine = textNow(shared);
    this.#text = mine;
    for (const update of absence.news) this.#recent.add(update);
    this.#typed.comeBack(shared.doc!, this.#base ?? mine, mine, this.#memory.authors);
    try {
      this.#take([absence.theirs], absence);
      // What was said with each of these changes didn't reach them.
      const gone = absence.base && rowsGone(absence.base, mine);
      if (gone) this.#recent.sign(shared.doc!, gone);
    } finally {
      const changes = [...absence.news, ...this.#held];
      this.#held = null;
      this.#inRoom = absence.inRoom;
      for (const update of toldTogether(changes, unstored)) this.#line.send(update);
    }
  }

  /** A room that knows nothing of this window's document: the texts are compared. */
  #meet(doc: Y.Doc, mine: string): void {
    const before = this.#doc;
    this.#follow(doc);
    this.#memory.forgetLost();
    this.#recent.meet(doc);
    this.#memory.noteKnown(doc, this.#line.isSending());
    this.#isSynced = true;
    const shared = doc.getText(SHARED_TEXT);
    const inRoom = textNow(shared);
    if (inRoom === '') {
      applyMinimalEdit(shared, mine);
    } else {
      // Others who have just opened it have marked the same in its tags, and may not have mended that yet.
      splice(shared, outsideScripts(inRoom, dropTwinAttributes(inRoom)));
      const named = this.#named(shared, textNow(shared), mine);
      // Every window gives a page the same ids. They are nobody's change.
      const withIds = (text: string) => (marksPage(text, named) ? (this.#line.withIds?.(text) ?? text) : text);
      // The room follows the page's file: some of what is new here may be there already.
      const saved = (before ? [this.#inRoom ?? mine] : (this.#line.savedTexts?.() ?? [])).map(withIds);
      const base =
        this.#base === null
          ? null
          : startOfOthers([withIds(this.#base), ...saved], saved[0], named, mergePages);
      this.reapplyOnRoom(base, mine, named, before !== null);
    }
    before?.destroy();
    this.#inRoom = inRoom;
    for (const author of authorsOf(doc.clientID)) this.#memory.authors.add(author);
    houseOwnWords(this.#memory, shared, { before: mine, left: [] });
    joinOwnRows(this.#memory, shared);
    sayJoined(doc, this.#memory.justJoined.splice(0));
    settleCells(this.#memory, shared);
    this.#text = mendText(this.#memory, shared, mine);
  }

  /** From now on, this is the document that this window shares. */
  #follow(doc: Y.Doc): void {
    this.#doc = doc;
    this.#unstored = [];
    doc.on('update', (update: Uint8Array, from: unknown) => {
      if (from === FROM_ROOM) return;
      this.#unstored.push(update);
      this.#recent.add(update);
      if (this.#held) this.#held.push(update);
      else this.#line.send(update);
    });
    doc.getText(SHARED_TEXT).observe((event) => {
      this.#memory.noteChange(event, event.transaction.origin !== FROM_ROOM);
      if (doc === this.#doc) this.#memory.inCells.push(...lettersInCells(event.transaction));
    });
  }

  /** All that was sent has reached the room: from now on, others can read it. */
  noteStored(): void {
    if (!this.#isSynced || !this.#doc) return;
    this.#memory.noteKnown(this.#doc, this.#line.isSending());
    this.#memory.noteStored(this.#doc.store);
    this.#inRoom = this.#text;
    this.#unstored = [];
    this.#typed.forgetKnown();
  }

  /** Takes changes of others. Throws for bytes that are no update. */
  applyUpdate(updates: Uint8Array[]): void {
    if (!this.#isOpen) return;
    if (!this.#isSynced || !this.#doc) {
      this.#early.push(...updates);
      return;
    }
    this.#isAlone = false;
    const [before, shown] = [this.#text, this.#shown];
    const { hasRows, kept } = this.#take(updates);
    if (!this.#line.isSending()) this.#inRoom = this.#text;
    if (hasRows || shown !== null) this.#show(this.#shared()!, shown ?? before, false);
    else if (this.#text !== before || this.#line.isAhead?.())
      this.#line.changed(this.#text, false, ...(kept ? [kept] : []));
  }

  /** Answers whether rows or cells of a table have come, and which letters are still there that it had. */
  #take(
    updates: readonly Uint8Array[],
    absence: Absence | null = null,
  ): { hasRows: boolean; kept: KeptLetters[] | null } {
    const shared = this.#shared()!;
    const before = this.#text;
    let hasRows = false;
    let repairs: readonly Repair[] = [];
    let isFiltered = false;
    // In a sheet, each cell's value is taken whole.
    let kept = holdsSheet(shared) ? null : [{ was: 0, is: 0, length: before.length }];
    const follow = (event: Y.YTextEvent) => {
      kept &&= keptAfter(kept, event.delta);
    };
    shared.observe(follow);
    try {
      for (const together of withMovesApart(updates)) {
        const taken = this.#takeStep(shared, together, absence);
        hasRows ||= taken.hasRows;
        isFiltered ||= taken.isFiltered;
        if (taken.repairs.length > repairs.length) repairs = taken.repairs;
      }
      // Looking through a long page with each letter of somebody else would hold up whoever writes.
      if (repairs.length > 0 && this.#isSending()) this.#text = mendText(this.#memory, shared, before, repairs);
      if (isFiltered) this.#filterRows(shared, before);
      if (isFiltered && absence) this.#filterRows(shared, absence.inRoom, false);
    } finally {
      shared.unobserve(follow);
    }
    return { hasRows, kept };
  }

  /** By the filters that this person has chosen, or by those of others. */
  #filterRows(shared: Y.Text, before: string, byOwn = true): void {
    const isMeant = (at: number) => this.#memory.hasWritten(shared, at) === byOwn;
    if (splice(shared, rowsByFilter(before, this.#text, isMeant))) this.#text = textNow(shared);
  }

  #isSending(): boolean {
    return this.#held !== null || this.#line.isSending();
  }

  #takeStep(shared: Y.Text, together: ChangesTogether, absence: Absence | null): StepOutcome {
    const { updates, changes, isMove } = together;
    this.#memory.noteKnown(shared.doc!, this.#isSending());
    const runs = isMove ? runsOf(shared) : null;
    const before = this.#text;
    const told = takeIn(shared, updates);
    const signature = absence ? null : this.#recent.addTold(changes);
    const outcome = mendAfterStep(this.#memory, shared, {
      before,
      told,
      runs,
      hasTypedFormula: (cell) => this.#typed.has(cell),
      absence,
      joined: joinedIn(changes),
    });
    this.#text = outcome.text;
    sayJoined(shared.doc!, this.#memory.justJoined.splice(0));
    const haveMoved = absence !== null || changeFormulas(told);
    if ((haveMoved || signature) && isOfSheet(before)) {
      // Also for rows that another program has put into the file: to leave its formulas as it wrote them was tried, but the open sheet moves
      // them along all the same.
      if (changeFormulas(told, 'rows')) this.#typed.noteMoved();
      const seen = absence ? seenApart(absence) : haveMoved ? this.#recent.asSeen(shared) : null;
      this.#followCells(shared, before, together, seen, signature, absence !== null);
    }
    return outcome;
  }

  /** Formulas name cells by their places, which others have just changed. They have `seen` other ones than this person. */
  #followCells(
    shared: Y.Text,
    before: string,
    { changes, isMove }: ChangesTogether,
    seen: SeenByAuthor | null,
    signature: Signature | null,
    isAll: boolean,
  ): void {
    // Whoever sorts tells of the rows first, and then of their formulas: until then, the page holds something between the two.
    const by = new Set(changes.flatMap(({ structs }) => structs.map(({ id }) => id.client)));
    const mine = this.#moves && !this.#moves.by.isDisjointFrom(by) ? this.#moves.before : before;
    const isBetween = isMove && !signature && !isAll;
    this.#moves = isBetween ? { before: mine, by } : null;
    if (seen && (isAll || haveSameColumns(seen.after, this.#text)))
      this.#carryFormulas(shared, formulasBeside(seen, mine, this.#text));
    if (isBetween) return;
    const isOwn = (at: number) => this.#memory.hasWritten(shared, at);
    this.#typed.keep(shared, this.#text, signature, isOwn, (formulas) =>
      this.#carryFormulas(shared, formulas, false),
    );
  }

  /** Whoever has put rows in, or taken some out, couldn't know of those that this person has changed. */
  #carryFormulas(shared: Y.Text, formulas: readonly TextSplice[], isMending = true): void {
    if (formulas.length === 0) return;
    shared.doc!.transact(() => {
      splice(shared, formulas);
      this.#recent.sign(shared.doc!, [], isMending);
    });
    this.#text = textNow(shared);
  }

  /**
   * Until whoever has made the same rows as somebody else has joined them, they stand in the shared text twice. Nobody is to
   * see that: it would push down the row in which they are typing.
   */
  #show(shared: Y.Text, before: string, fromReconcile: boolean): void {
    const unsettled = this.#unsettled(shared);
    this.#shown = unsettled.length > 0 ? withSplices(this.#text, unsettled) : null;
    const now = this.#shown ?? this.#text;
    if (this.#isCarrying) return;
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
    return textNow(shared);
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
    // The page may show values ahead of the text. Words between rows could be taken for these.
    const settled = withSplices(this.#text, unsettled);
    const there = settled === shown ? mine : carriedSplices(shown, mine, splicesBetween(shown, settled));
    return there && carriedSplices(settled, there, takenBack(this.#text, unsettled));
  }

  /**
   * What joins the rows that two people have made at once, and puts each cell in its column, from the end of the text to its start: whoever saw
   * a row that lacks a cell would take another for it. Words that stand outside of all cells are on their way to one.
   */
  #unsettled(shared: Y.Text): TextSplice[] {
    const text = textNow(shared);
    const joined = fromEnd([...looseWords(text, this.#leftLoose), ...joinTwinRows(text, () => true)]);
    const whole = withSplices(text, joined);
    const inColumns = cellsUnderColumns(whole);
    return inColumns.length > 0 ? splicesBetween(text, withSplices(whole, inColumns)) : joined;
  }

  /** What stands elsewhere now, each as it is, so that everybody can tell it for a move. */
  #moveShown(shared: Y.Text, shown: string, wanted: string): void {
    const moves = movesBetween(shown, wanted, computeMinimalEdit(shown, wanted));
    const carried = moves.length > 0 ? this.#carried(shared, shown, moves) : null;
    if (!carried) return;
    splice(shared, carried);
    this.#text = textNow(shared);
    this.#shown = withSplices(shown, moves);
  }

  /**
   * The same for a page that was made from another text, such as one with cells that others have told ahead of it: these don't travel
   * with their rows. Answers that text with the moves in it.
   */
  #moveBeside(shared: Y.Text, base: string, wanted: string): string {
    const moves = movesBetween(base, wanted, computeMinimalEdit(base, wanted));
    if (moves.length === 0) return base;
    this.#text = this.#named(shared, this.#text, wanted);
    splice(shared, movesBeside(this.#text, base, wanted));
    this.#text = textNow(shared);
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
    this.#text = textNow(shared);
    const put = values.filter((value) => there.has(value));
    if (this.#shown !== null)
      this.#shown = withSplices(this.#shown, fromEnd(valuesBeside(this.#shown, base, put).values()));
    return withSplices(base, put);
  }

  #shared(): Y.Text | null {
    return this.#doc?.getText(SHARED_TEXT) ?? null;
  }
}

/** Makes a shared text say something else, by the smallest splices and in one step. False when it already does. */
export function applyMinimalEdit(text: Y.Text, nextHtml: string): boolean {
  return write(text, splicesBetween(textNow(text), nextHtml));
}

/** Where both have changed the same words, their letters are put together, and of two values in a cell one stays: nobody is there to ask. */
function withBoth(base: string, wanted: string, inRoom: string): string {
  const mergeAll = ([from, theirs, mine]: Texts): string => {
    if (isOfSheet(inRoom)) [from, mine, theirs] = withValuesOfBoth(from, mine, theirs);
    const merged = mergePieces([from, mine, theirs], 'null');
    if (merged !== null) return merged;
    const letters = mergeMarkup(from, theirs, mine)?.html ?? lettersOfBoth(from, mine, theirs);
    const both = withWordsApart(letters, theirs, mine);
    return holdsOthers(both, [mine, theirs]) ? (mergeWords(from, mine, theirs) ?? both) : both;
  };
  // Where both have given one name to different rows, the last one's get another: nobody has seen this person's yet.
  return mergeVersions([base, inRoom, wanted], mergeAll, mergeSheets)!;
}

/** Of "Friday" and "Sunday", which two have put in the place of one word, nobody wants "SuFriday". */
function holdsOthers(both: string, made: readonly string[]): boolean {
  const wordsIn = (text: string) => text.replace(/<[^<>]*>|&nbsp;/g, ' ').match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
  const known = new Set(made.flatMap(wordsIn));
  return !wordsIn(both).every((word) => known.has(word));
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

function rowsIn(text: string): number {
  return text.match(/<tr\b/gi)?.length ?? 0;
}

/** `target` with the change from `base` to `wanted` where it belongs; null when no place is certain. */
function withChange(base: string, wanted: string, target: string): string | null {
  const edit = base === target ? null : computeMinimalEdit(base, wanted);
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

function docOf(updates: readonly Uint8Array[]): Y.Doc {
  const doc = new Y.Doc({ gcFilter: ({ length }) => length > LONGEST_REMEMBERED });
  for (const update of updates) Y.applyUpdate(doc, update, FROM_ROOM);
  return doc;
}

/** What others had before their changes and after them, who were cut off from this window; null where this one has changed nothing. */
function seenApart({ base, inRoom }: Absence): SeenByAuthor | null {
  return base === null ? null : { before: base, after: inRoom };
}

/** A room that the service has filled anew shares no author with the document that an earlier one left here. */
function shareHistory(one: Y.Doc, other: Y.Doc): boolean {
  const authors = Y.decodeStateVector(Y.encodeStateVector(other));
  return [...Y.decodeStateVector(Y.encodeStateVector(one)).keys()].some((author) => authors.has(author));
}
