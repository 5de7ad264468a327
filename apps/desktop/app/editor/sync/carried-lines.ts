// Lines that a person has cut and pastes elsewhere, while others may still be writing in them. Told as a deletion and as new words, these would
// part from what the others write. So the lines first come back to where they were, around all that was written there since, and go to
// their new place from there.

import type * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { smallestEdit } from '#shared/text/smallest-edit.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { hadWords, isWithin, type LostElement, leftIn, placeOfLost, startTagOf } from './done-alike.ts';
import { TEXT_BLOCK } from './mending/homeless-words.ts';
import { isPartOf } from './mending/moved-words.ts';
import type { PageMemory } from './page-memory.ts';
import { fromEnd } from './shared-text.ts';

/** What a page is to say next, by what it has become. */
export type CarryingStep = (now: string) => string;

/** The steps that lead from the text to the next one: none where it can be told like any change. Null while nothing is pasted that was cut. */
export function stepsToCarry(
  memory: PageMemory,
  shared: Y.Text,
  text: string,
  next: string,
  ids: ReadonlySet<string>,
): CarryingStep[] | null {
  const all = linesCut(memory, ids);
  const found = all.flatMap((line) => pastedLine(shared, line, text, next) ?? []);
  // What looks like this person's words may be those of others, which have only just got into another of the lines.
  const lines = found.every(({ isWhole }) => isWhole)
    ? found
    : found.map((one) => ({ ...one, isWhole: false }));
  if (lines.length === 0) return haveCome(all, text, next) ? [] : null;
  const joined = lines.flatMap(({ id, isJoined }) => (isJoined ? id : []));
  if (joined.length > 0) emptied.set(memory, { ids: joined, time: Date.now() });
  const steps: CarryingStep[] = [(now) => withSplices(now, backIn(shared, now, lines))];
  if (lines.some(({ isJoined }) => isJoined)) steps.push((now) => pasted(now, next, lines, true));
  steps.push((now) => pasted(now, next, lines, false));
  return steps;
}

/**
 * Whoever was writing in a line that has become a part of another one takes their last words there, and leaves it empty in its old place.
 * Answers what takes it away. One that was empty `before` their change is this person's, who may be about to write there.
 */
export function emptiedLines(memory: PageMemory, before: string, text: string): TextSplice[] {
  const last = emptied.get(memory);
  if (!last) return [];
  if (last.time < Date.now() - FOLLOWS_WITHIN_MS) emptied.delete(memory);
  const hollow = (page: string, id: string) => elementsOf(page, id).filter(({ markup }) => HOLLOW.test(markup));
  const lines = last.ids.flatMap((id) => (hollow(before, id).length > 0 ? [] : hollow(text, id)));
  return fromEnd(lines.map(({ at, markup }) => ({ index: at, deleteCount: markup.length, insert: '' })));
}

const emptied = new WeakMap<PageMemory, { ids: readonly string[]; time: number }>();
const FOLLOWS_WITHIN_MS = 20_000;
const HOLLOW = /^<[^<>]*>(?:\s|&nbsp;|<br>)*<\/[^<>]*>$/;

interface Line {
  id: string;
  lost: LostElement;
  known: string;
}

interface PastedLine extends Line {
  /** Where it stands in the next text: an element, or only its words, which have become a part of another line. */
  at: number;
  length: number;
  isJoined: boolean;
  /** Nobody else has written in it since, and the person has all of it: it stays as they have it, in another look or with more words. */
  isWhole: boolean;
  /** What still stands in its old place. */
  left: PlacedElement[];
}

interface PlacedElement {
  at: number;
  markup: string;
}

/** In the order of the page. */
function linesCut(memory: PageMemory, ids: ReadonlySet<string>): Line[] {
  const all = [...ids].flatMap((id) => {
    const lost = memory.lost.get(id);
    return lost && TEXT_BLOCK.test(startTagOf(lost)) && hadWords(lost) ? [{ id, lost }] : [];
  });
  return all
    .filter(({ lost }) => !all.some((other) => other.lost !== lost && isWithin(lost, other.lost)))
    .map(({ id, lost }) => ({ id, lost, known: lost.from.text.slice(lost.inner, lost.innerEnd) }))
    .sort((one, other) => one.lost.start - other.lost.start);
}

function pastedLine(shared: Y.Text, line: Line, text: string, next: string): PastedLine | null {
  const { id, known } = line;
  const there = elementsOf(text, id)[0];
  // Nobody has taken it away, or it is back as a whole.
  if (there && isPartOf(wordsOf(known), wordsOf(there.markup))) return null;
  const same = elementsOf(next, id);
  const here = same.find(({ markup }) => saySame(known, markup));
  const place = here ? innerPlace(here) : joinedIn(known, text, next);
  if (!place) return null;
  const said = wordsOf(next.slice(place.at, place.at + place.length));
  const all = wordsOf(known) + wordsOf(there?.markup ?? '');
  const isWhole = isPartOf(all, said) && !there && !leftIn(shared, line.lost);
  // The person has written on in it at once, and lacks words of others: nobody can tell one from the other.
  if (!isWhole && !isPartOf(said, all)) return null;
  // Somebody has gone on in what had come back of it, just as it was pasted.
  const left = there ? same.filter((one) => one !== here) : [];
  return { ...line, ...place, isJoined: !here, isWhole, left };
}

/** Whether the next text says more of them, wherever that is. */
function haveCome(lines: readonly Line[], text: string, next: string): boolean {
  const [before, after] = [text, next].map(wordsOf) as [string, string];
  return lines.some(({ known }) => {
    const words = wordsOf(known);
    const begun = words.slice(0, Math.ceil(words.length / 2));
    return after.split(begun).length > before.split(begun).length;
  });
}

/** Where the words have come into another line. */
function joinedIn(known: string, text: string, next: string): { at: number; length: number } | null {
  const edit = smallestEdit(text, next);
  if (!edit) return null;
  const end = edit.index + edit.insert.length;
  const from = Math.max(0, next.lastIndexOf(` ${ELEMENT_ID_ATTR}="`, edit.index));
  for (const [, id] of next.slice(from, end).matchAll(ID_IN_TAG)) {
    const [was, is] = [text, next].map((page) => elementsOf(page, id!)[0]);
    if (!was || !is || was.markup === is.markup || !TEXT_BLOCK.test(is.markup)) continue;
    const place = placeOfWords(known, innerOf(was.markup), innerOf(is.markup));
    if (place) return { ...place, at: innerPlace(is).at + place.at };
  }
  return null;
}

/** What stood behind them may have gone to a line of its own. */
function placeOfWords(known: string, was: string, is: string): { at: number; length: number } | null {
  const start = sharedStart(was, is);
  // "a" in front of "and" may be read as more behind its first letter.
  for (let at = start; at >= Math.max(0, start - MOST_TURNED); at--) {
    const rest = was.slice(at);
    const end = is.endsWith(rest) ? is.length - rest.length : is.length;
    const piece = is.slice(at, end);
    if (!saySame(known, piece)) continue;
    // What stands around the words stays there.
    const before = /^(?:\s|&nbsp;)/.test(known) ? 0 : /^(?:\s|&nbsp;)*/.exec(piece)![0].length;
    return { at: at + before, length: piece.length - before };
  }
  return null;
}

const MOST_TURNED = 12;

function sharedStart(one: string, other: string): number {
  let length = 0;
  while (length < one.length && one[length] === other[length]) length++;
  return length;
}

/**
 * Others may have been writing in the line as it was cut: whoever cut it had not seen their last letters yet, and what they have written
 * since stands behind it.
 */
function saySame(known: string, markup: string): boolean {
  const [one, other] = [known, markup].map(wordsOf) as [string, string];
  const start = sharedStart(one, other);
  // Of a short line, any word might be the rest.
  const most = Math.min(MOST_UNSEEN, one.length / 2, one.length - start);
  for (let unseen = 0; unseen <= most; unseen++)
    if (other.startsWith(one.slice(start + unseen), start))
      return start + unseen < one.length || unseen < one.length;
  return false;
}

const MOST_UNSEEN = 12;

/** Each where it was. Somebody may have it back already, with nothing but what they are writing. */
function backIn(shared: Y.Text, now: string, lines: readonly PastedLine[]): TextSplice[] {
  const arriving = new Map<number, string>();
  const grown: TextSplice[] = [];
  for (const { id, lost, known } of lines) {
    const [there] = elementsOf(now, id);
    if (there) {
      const others = innerOf(there.markup);
      const index = there.at + there.markup.indexOf('>') + 1;
      const isEmpty = !wordsOf(others);
      grown.push({ index, deleteCount: isEmpty ? others.length : 0, insert: isEmpty ? known : `${known} ` });
    } else {
      const place = placeOfLost(shared, lost);
      const markup = lost.from.text.slice(lost.start, lost.end);
      // A space that somebody has just typed in it stands there alone, and is to come into it again.
      const left = leftIn(shared, lost);
      const behind = place >= 0 && !left.trim() && now.startsWith(left, place) ? place + left.length : place;
      if (place >= 0) arriving.set(behind, (arriving.get(behind) ?? '') + markup);
    }
  }
  return fromEnd([...grown, ...[...arriving].map(([index, insert]) => ({ index, deleteCount: 0, insert }))]);
}

/** `next` with all that stands in the lines by now. `areApart`: what has become a part of another line is still one of its own. */
function pasted(now: string, next: string, lines: readonly PastedLine[], areApart: boolean): string {
  const splices = lines.flatMap(({ id, at, length, isJoined, isWhole, left }): TextSplice[] => {
    const line = elementsOf(now, id)[0]?.markup;
    if (!line) return [];
    const insert = innerOf(line);
    const here = isWhole ? [] : [{ index: at, deleteCount: length, insert }];
    const words = isJoined && areApart ? apart(next, line, id, at, length) : here;
    return [...words, ...left.map((one) => ({ index: one.at, deleteCount: one.markup.length, insert: '' }))];
  });
  return withSplices(next, fromEnd(splices));
}

/** The line stands beside the one that is to take in its words, or between its halves. */
function apart(next: string, line: string, id: string, at: number, length: number): TextSplice[] {
  const [start] = [...next.slice(0, at).matchAll(START_OF_BLOCK)].slice(-1);
  const around = start && elementAt(next, start.index);
  if (!around || start.index + around.length < at + length)
    return [{ index: at, deleteCount: length, insert: innerOf(line) }];
  const [tag, name] = [start[0], start[1]!];
  const inner = start.index + tag.length;
  const end = start.index + around.lastIndexOf('<');
  const own = line.toLowerCase().startsWith(`<${name.toLowerCase()}`)
    ? line
    : `<${name} ${ELEMENT_ID_ATTR}="${id}">${innerOf(line)}</${name}>`;
  const [before, behind] = [next.slice(inner, at), next.slice(at + length, end)];
  const gone = { index: at, deleteCount: length, insert: '' };
  if (!wordsOf(before)) return [gone, { index: start.index, deleteCount: 0, insert: own }];
  if (!wordsOf(behind)) return [{ index: start.index + around.length, deleteCount: 0, insert: own }, gone];
  return [{ ...gone, insert: `</${name}>${own}<${name} ${ELEMENT_ID_ATTR}="${id}-rest">` }];
}

const START_OF_BLOCK = /<(p|h[1-6]|li|td|th|blockquote|pre|figcaption)(?=[\s>])[^<>]*>/gi;

function elementsOf(text: string, id: string): PlacedElement[] {
  const found: PlacedElement[] = [];
  const mark = ` ${ELEMENT_ID_ATTR}="${id}"`;
  for (let place = text.indexOf(mark); place >= 0; place = text.indexOf(mark, place + 1)) {
    const at = text.lastIndexOf('<', place);
    const markup = elementAt(text, at);
    if (markup) found.push({ at, markup });
  }
  return found;
}

function innerPlace({ at, markup }: PlacedElement): { at: number; length: number } {
  return { at: at + markup.indexOf('>') + 1, length: innerOf(markup).length };
}

function innerOf(markup: string): string {
  return markup.slice(markup.indexOf('>') + 1, markup.lastIndexOf('<'));
}

function wordsOf(markup: string): string {
  return markup.replace(/<[^<>]*>|\s|&nbsp;/g, '');
}
