// What a person changes of the page, put into the shared text so that others’ words stand where they belong: what comes back is the
// very same that had gone, and a word goes on behind its own beginning.
import * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementAt, ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import { isInReference, splicesBetween } from '#shared/text/markup-splices.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { isBackAt } from './carried-lines.ts';
import { hasPutAlike } from './done-alike.ts';
import { growRows } from './grown-rows.ts';
import { behindBreak, goingOn, insertBehindOwn, insertBehindWord } from './insert-behind.ts';
import { itemOf, letterAt } from './letters.ts';
import { hasWords, leftIn, placeOfLost, startTagOf, withoutNew } from './lost-text.ts';
import { inFrontOfBegun } from './mending/begun-together.ts';
import { aroundNews } from './mending/emptied-lines.ts';
import { FORMATTING } from './mending/homeless-words.ts';
import { withoutKept } from './mending/kept-meanwhile.ts';
import { withWordBegun } from './mending/parted-words.ts';
import { type WholeNumbers, wholeNumbers } from './mending/whole-numbers.ts';
import { kindOfNumber, putValues } from './mending/whole-values.ts';
import { aroundOthers, linesBackIn } from './mending/words-back.ts';
import { passingWords } from './mending/words-on-their-way.ts';
import type { PageMemory } from './page-memory.ts';
import { reviveAll, reviveWhole, reviveWords } from './revived-text.ts';
import { splice, textNow } from './shared-text.ts';

export interface WrittenChange {
  /** What the page was to say in the end. */
  next: string;
  /** Something has come back around others' words. */
  isAround: boolean;
  /** Some words stay, as whoever has written them there is going to take them along. */
  isPassing: boolean;
}

/** Makes the shared text say `wanted`; or makes these very splices in it, where it says something else than the person sees. */
export function writeChange(
  memory: PageMemory,
  shared: Y.Text,
  wanted: string,
  beside: readonly TextSplice[] | null,
  isSheet: boolean,
  isCarried: boolean,
): WrittenChange {
  let next = wanted;
  let isAround = false;
  let text = textNow(shared);
  const isRead = memory.readByAll();
  const isNews = (letter: { id: Y.ID }) => !memory.authors.has(letter.id.client) && !isRead(letter);
  const splicesTo = (wanted: string) => {
    let places: ReadonlySet<number> | null = null;
    return splicesBetween(text, wanted, (place) => (places ??= placesOfWriting(shared, isNews)).has(place));
  };
  let splices: readonly TextSplice[] = beside ?? splicesTo(next);
  const parted = beside ? next : partedAsBefore(memory, shared, text, splices, next);
  if (parted !== next) {
    isAround = true;
    next = parted;
    splices = splicesTo(next);
  }
  // In a sheet, each cell's value is taken whole.
  const missing = beside || isSheet ? next : withoutKept(memory, shared, text, splices, next);
  if (missing !== next) {
    isAround = true;
    next = missing;
    splices = splicesTo(next);
  }
  const withLines = beside ? null : bringLinesBack(memory, shared, text, next);
  if (withLines !== null) {
    text = textNow(shared);
    // All of it is there, around the colleague's words. If not, the page says what is missing.
    isAround ||= withLines;
    if (withLines) next = text;
    splices = splicesTo(next);
  }
  const brought = beside ? null : bringBack(memory, shared, text, splices, next, isCarried);
  if (brought !== null) {
    isAround ||= brought !== next;
    next = brought;
    text = textNow(shared);
    splices = splicesTo(next);
  }
  for (const { index, deleteCount } of splices) {
    const removed = text.slice(index, index + deleteCount);
    for (const [, id] of removed.matchAll(ID_IN_TAG)) {
      memory.removed.add(id!);
      memory.joined.delete(id!);
    }
  }
  // A cell that gets another value is no line that somebody empties.
  if (!isSheet) splices = behindBreak(shared, text, aroundNews(shared, text, splices, isNews), memory.authors);
  const isOwn = (item: Y.Item) => memory.authors.has(item.id.client) || hasPutAlike(shared, item);
  const around = beside ? null : aroundOthers(shared, text, splices, memory.taken, isOwn, isCarried);
  isAround ||= around !== null;
  splices = around?.rest ?? splices;
  const [only] = splices.length === 1 ? splices : [];
  const passing =
    beside || only ? null : passingWords(text, splices, (words) => areMoving(memory, shared, text, words));
  const one =
    only && (goingOn(shared, text, only, memory.authors) ?? inFrontOfBegun(shared, text, only, isNews));
  const changes = one ? [one] : (passing ?? splices);
  // There, each cell's value is one thing anyway.
  const numbers = isSheet
    ? { splices: changes, areBeside: false }
    : withWholeNumbers(memory, shared, text, changes);
  isAround ||= numbers.areBeside;
  write(shared, growRows(shared, numbers.splices), memory.authors);
  if (around) reviveWords(shared, around.back);
  return { next, isAround, isPassing: passing !== null };
}

/** Where others are writing: behind each letter that somebody has just written, unless the next one is theirs, too. */
function placesOfWriting(shared: Y.Text, isNews: (letter: { id: Y.ID }) => boolean): ReadonlySet<number> {
  const places = new Set<number>();
  let at = 0;
  let last: Y.Item | null = null;
  for (let item = shared._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    if (last && last.id.client !== item.id.client && isNews({ id: last.lastId })) places.add(at);
    at += item.length;
    last = item;
  }
  return places;
}

/** What a person has changed, who has written under these numbers. */
export function write(
  text: Y.Text,
  splices: readonly TextSplice[],
  authors: ReadonlySet<number> = new Set([text.doc!.clientID]),
): boolean {
  const before = textNow(text);
  const isTyping = splices.length < MOST_TYPED;
  return splice(text, splices, (index, insert, place) => {
    const kind = kindOfNumber(before, splices, place);
    if (kind) {
      putValues(text, [{ index, deleteCount: 0, insert, ...kind }]);
      return;
    }
    const isMark = insert.startsWith(` ${ELEMENT_ID_ATTR}=`) || isInTag(before, index);
    // Whoever ends a word and parts the line behind it may be heard with both at once.
    const words = isTyping && !isMark ? /^[^<>]*/.exec(insert)![0] : '';
    // What takes the place of something stands in front of that.
    const goesOn = words !== '' && !splices[place]!.deleteCount && insertBehindOwn(text, index, words, authors);
    const isBehind = goesOn || insertBehindWord(text, index, words, authors);
    const done = isBehind ? words.length : 0;
    if (done < insert.length) text.insert(index + done, insert.slice(done));
  });
}

/** Whoever changes more places at once goes on with no word, and looking for each of them takes its time. */
const MOST_TYPED = 100;

/** Lines that the person has taken away, and takes back now. Null when there are none; false when some of their letters have gone since. */
function bringLinesBack(memory: PageMemory, shared: Y.Text, text: string, next: string): boolean | null {
  const lines = linesBackIn(memory, shared, text, next);
  if (!lines) return null;
  const same = computeMinimalEdit(text, next)?.index ?? 0;
  // "&nbsp;" begins as "&amp;" does.
  const start = isInTag(text, same) ? '<' : isInReference(text, same) ? '&' : '';
  const index = start ? text.lastIndexOf(start, same - 1) : same;
  // A break has held the emptied line open, or the person has written a space over the lines.
  const instead = /^(?:<br>|&nbsp;| )/.exec(text.slice(index, index + '&nbsp;'.length))?.[0] ?? '';
  const isTheirs = instead === '<br>' || (instead && memory.hasWritten(shared, index));
  if (isTheirs && timesIn(text, instead) + timesIn(lines.text, instead) > timesIn(next, instead))
    splice(shared, [{ index, deleteCount: instead.length, insert: '' }]);
  memory.taken = memory.taken.filter((lost) => lost !== lines);
  splice(shared, withoutNew(shared, lines));
  return reviveAll(shared, lines);
}

/**
 * What somebody has deleted, and this person has written in or takes back: others may be bringing it back, too. Answers `next` with
 * what has come around others' letters, or null when there is nothing.
 */
function bringBack(
  memory: PageMemory,
  shared: Y.Text,
  text: string,
  splices: readonly TextSplice[],
  next: string,
  isCarried: boolean,
): string | null {
  const back = splices.flatMap((splice) =>
    Array.from(splice.insert.matchAll(ID_IN_TAG), ({ 0: mark, 1: id, index: at }) => ({
      splice,
      mark,
      at,
      lost: memory.lost.get(id!),
    })),
  );
  // Each gets an author of its own, and a text with thousands of them is slow.
  if (!back.some(({ lost }) => lost) || back.length > MOST_BROUGHT_BACK) return null;
  const known = new Set(Array.from(text.matchAll(ID_IN_TAG), ([mark]) => mark));
  const edit = computeMinimalEdit(text, next)!;
  const here = back.flatMap(({ splice, mark, at, lost }) => {
    // The bold words of a line that was cut come back with its others.
    if (!lost || known.has(mark) || (isCarried && FORMATTING.test(startTagOf(lost)))) return [];
    const place = placeOfLost(shared, lost);
    const between = text.slice(place, splice.index);
    // The page may set it in behind a line break of the markup.
    const isThere =
      place > splice.index
        ? isBackAt(text, place, next, next.lastIndexOf('<', next.indexOf(mark)), edit)
        : place >= 0 && (!between.trim() || between.trim() === leftIn(shared, lost).trim());
    return isThere ? [{ splice, mark, at, lost, between }] : [];
  });
  let whole = next;
  for (const { splice, mark, at, lost, between } of here) {
    memory.broughtBack.add(mark);
    const markup =
      elementAt(splice.insert, splice.insert.lastIndexOf('<', at)) ??
      // Others are writing in it, so it isn't put in as a whole.
      elementAt(next, next.lastIndexOf('<', next.indexOf(mark)));
    reviveWhole(shared, lost, markup ?? '');
    const isSame = markup === lost.from.text.slice(lost.start, lost.end);
    if (between.trim() && isSame) whole = withElementOf(textNow(shared), mark, whole, between);
  }
  return here.length > 0 ? whole : null;
}

function withWholeNumbers(
  memory: PageMemory,
  shared: Y.Text,
  text: string,
  splices: readonly TextSplice[],
): WholeNumbers {
  // The ids of a page that had none are counted from what the splices before them have made.
  const isCounted = splices.some(
    ({ index, deleteCount }, at) => at > 0 && index + deleteCount > splices[at - 1]!.index,
  );
  if (isCounted || splices.length > MOST_TYPED) return { splices, areBeside: false };
  const isRead = memory.readByAll();
  return wholeNumbers(text, splices, (place) => {
    const id = letterAt(shared, place);
    if (id === null || isRead({ id })) return null;
    if (memory.authors.has(id.client)) return 'own';
    // What has come with the tag behind it was moved, and is typed by nobody. Nor is what this window has just brought back.
    const item = itemOf(shared, id)!;
    const { content, id: first } = item;
    const isMoved = content instanceof Y.ContentString && content.str.includes('<', id.clock - first.clock);
    return isMoved || hasPutAlike(shared, item) ? null : 'others';
  });
}

/** A paragraph that this person has joined to another, and parts from it again, begins where it began. */
function partedAsBefore(
  memory: PageMemory,
  shared: Y.Text,
  text: string,
  splices: readonly TextSplice[],
  next: string,
): string {
  if (!memory.taken.length || splices.length > MOST_TYPED) return next;
  // Words that come back with it stood in these very lines.
  if (splices.some(({ insert }) => hasWords(insert))) return next;
  const marks = splices.flatMap(({ insert }) => insert.match(ID_IN_TAG) ?? []);
  return marks.reduce((whole, mark) => {
    const from = memory.taken.find((lost) => lost.text.includes(mark));
    if (!from || text.includes(mark)) return whole;
    const start = from.text.lastIndexOf('<', from.text.indexOf(mark));
    return start < 0 ? whole : withWordBegun(whole, mark, text, placeOfLost(shared, { from, start }));
  }, next);
}

/** Their element stands elsewhere, and whoever has written them there is going to take them along. */
function areMoving(memory: PageMemory, shared: Y.Text, text: string, words: string): boolean {
  return memory.lost
    .entries()
    .some(([id, lost]) => leftIn(shared, lost).includes(words) && text.includes(` ${ELEMENT_ID_ATTR}="${id}"`));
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

function timesIn(text: string, mark: string): number {
  return text.split(mark).length - 1;
}

const MOST_BROUGHT_BACK = 200;
