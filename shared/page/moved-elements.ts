// Tabs, slides, blocks and rows that stand in another place than before. Each is shared as it is, taken out and put in
// again letter by letter, so that everybody can tell it for a move, and carries along what they were changing in it.
import { heaviestRising } from '../text/heaviest-rising.ts';
import { computeMinimalEdit, type TextSplice } from '../text/text-merge.ts';
import { withSplices } from '../text/with-splices.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { TagReader } from './markup-tags.ts';
import {
  type Elements,
  elementsOf,
  LOOSE,
  lineAt,
  type PageElement,
  type ReadElements,
  readingOnce,
} from './placed-elements.ts';

/** The moves that lead from one text towards the other, from its end to its start. What else has changed is left out. */
export function movesBetween(prev: string, next: string, edit = computeMinimalEdit(prev, next)): TextSplice[] {
  const moved = movedElements(prev, next, edit);
  return moved.size ? movesOf(moved, prev, next) : [];
}

/** Whether anything stands elsewhere in the next text, and be it in a new element. */
export function hasMoved(prev: string, next: string): boolean {
  return movedElements(prev, next).size > 0;
}

/** The same moves as they are made in a text that somebody else has changed. */
export function movesBeside(text: string, prev: string, next: string): TextSplice[] {
  return movesOf(movedElements(prev, next, computeMinimalEdit(prev, next)), text, next);
}

/** The ids of those that stand elsewhere in the next text, in its order. */
export function movedElements(
  prev: string,
  next: string,
  edit = computeMinimalEdit(prev, next),
  read: ReadElements = elementsOf,
): Set<string> {
  const removed = edit && prev.slice(edit.index, edit.index + edit.deleteCount);
  if (!edit?.insert.includes(ELEMENT_ID_ATTR) || !removed?.includes(ELEMENT_ID_ATTR)) return new Set();
  // Two tags may begin alike.
  const from = prev.lastIndexOf('<', edit.index);
  const end = edit.index + edit.deleteCount;
  const within = [...read(prev)].filter(([, { start }]) => from <= start && start < end);
  return movedAmong(within, read(next));
}

/**
 * How elements get to their places: `alone`, or as `lines`, each with the line break beside it, and in new elements, too, such as a point in its
 * new list. `with new` also puts in those that the text lacks.
 */
type How = 'alone' | 'lines' | 'with new';

/** Both texts with these elements where `like` has them. */
export function withElementsAs(
  like: string,
  ids: ReadonlySet<string>,
  texts: readonly [string, string],
  how: How,
  read = readingOnce(),
): [string, string] {
  const placed = (text: string) => withSplices(text, movesOf(ids, text, like, how, read));
  return ids.size > 0 ? [placed(texts[0]), placed(texts[1])] : [...texts];
}

function movesOf(
  moved: ReadonlySet<string>,
  prev: string,
  next: string,
  how: How = 'alone',
  read: ReadElements = elementsOf,
): TextSplice[] {
  const [old, now] = [read(prev), read(next)];
  /** What is put in at each place, in the order of the page. */
  const arriving = new Map<number, string>();
  const gone: TextSplice[] = [];
  const pages: Pages = { prev, next, old, now, moved, firsts: new Map() };
  for (const id of moved) {
    const [element, wanted] = [old.get(id), now.get(id)];
    const place = wanted ? placeOf(firstOf(id, pages), pages, how !== 'alone') : null;
    if (place === null || (!element && how !== 'with new')) continue;
    const { start, markup, gap } = element ? lineAt(prev, element) : lineAt(next, wanted!);
    if (how === 'alone') {
      gone.push({ index: element!.start, deleteCount: markup.length, insert: '' });
      arriving.set(place, (arriving.get(place) ?? '') + markup);
      continue;
    }
    if (element) gone.push({ index: start, deleteCount: markup.length + gap.length, insert: '' });
    const at = gap ? prev.slice(0, place).trimEnd().length : place;
    const isFirst = /^<\w/.test(prev.slice(at, at + 2));
    arriving.set(at, (arriving.get(at) ?? '') + (isFirst ? markup + gap : gap + markup));
  }
  const isCut = [...arriving.keys()].some((place) => gone.some((one) => isWithin(place, one)));
  if (isCut) return [];
  const splices = [...gone, ...[...arriving].map(([index, insert]) => ({ index, deleteCount: 0, insert }))];
  // What is put in where something is taken out goes in front of it.
  return splices.sort((one, other) => other.index - one.index || other.deleteCount - one.deleteCount);
}

/** The outermost of those that stand in another order, as few and as short as can be, in their new order. */
function movedAmong(elements: [string, PageElement][], now: ReadonlyMap<string, PageElement>): Set<string> {
  const order = new Map([...now.keys()].map((id, place) => [id, place]));
  const both = elements.filter(([id]) => order.has(id));
  const top = Math.min(...both.map(([, { depth }]) => depth));
  const anchors = both.map(([id, { start, end, depth }], at) => ({
    at,
    newAt: order.get(id)!,
    weight: id.startsWith(LOOSE)
      ? 2 ** 48
      : 1024 * 64 ** Math.max(0, 5 - depth + top) + Math.min(end - start, 1023),
  }));
  const stay = new Set(heaviestRising(anchors).map(([at]) => at));
  let end = 0;
  const moved = both.filter(([id, element], at) => {
    if (stay.has(at) || element.start < end || id.startsWith(LOOSE)) return false;
    end = element.end;
    return true;
  });
  return new Set(moved.map(([id]) => id).sort((one, other) => order.get(one)! - order.get(other)!));
}

interface Pages {
  prev: string;
  next: string;
  old: Elements;
  now: Elements;
  moved: ReadonlySet<string>;
  /** Of those that were asked for. */
  firsts: Map<string, string>;
}

/**
 * Whoever sorts a long sheet moves thousands of rows behind each other: all of them go to the place of the first one. What is new there
 * will stand between them.
 */
function firstOf(id: string, { old, now, moved, firsts }: Pages): string {
  let first = id;
  let after = now.get(id)!.after;
  while (after !== null && (!old.has(after) || moved.has(after))) {
    first = firsts.get(after) ?? after;
    after = now.get(first)!.after;
  }
  firsts.set(id, first);
  return first;
}

/** Where the first one belongs in the old text; null when what it now stands in is new, unless that place is meant, too. */
function placeOf(id: string, pages: Pages, intoNew: boolean): number | null {
  const { prev, next, old, now } = pages;
  const { after, within, start, end, depth } = now.get(id)!;
  if (after !== null) {
    const [was, is] = [old.get(after)!, now.get(after)!];
    return was.end + sameBefore(prev, was.end, next, is.end, start, end);
  }
  if (!depth) return sameBefore(prev, 0, next, 0, start, end);
  const around = within === null ? undefined : old.get(within);
  // In a page with a missing end tag there may be none.
  if (within === null || !now.has(within)) return null;
  if (!around) return intoNew ? placeOf(firstOf(within, pages), pages, intoNew) : null;
  const [was, is] = [startTagEnd(prev, around.start), startTagEnd(next, now.get(within)!.start)];
  return was + sameBefore(prev, was, next, is, start, end);
}

function startTagEnd(text: string, start: number): number {
  const tag = new TagReader(text, start);
  tag.next();
  return tag.end;
}

/** What stands in front of it in both texts, such as white space or words that somebody is just taking elsewhere. */
function sameBefore(prev: string, at: number, next: string, newAt: number, start: number, end: number): number {
  let length = 0;
  while (newAt + length < start && prev[at + length] === next[newAt + length]) length++;
  const before = next.slice(newAt, start);
  if (length < before.length && !before.includes('<') && before.trim()) {
    const place = placeInWords(textAt(prev, at), before, textAt(next, end));
    if (place !== null) return place;
  }
  const same = next.slice(newAt, newAt + length).replace(/<[^>]*$|[\ud800-\udbff]$/, '');
  return same.length;
}

/** A picture has come between these words, of which somebody may have changed some. Null where it stands among the changed ones. */
function placeInWords(words: string, before: string, behind: string): number | null {
  const edit = computeMinimalEdit(before + behind, words);
  if (!edit || before.length <= edit.index) return before.length;
  const moved = before.length - edit.deleteCount;
  return moved < edit.index ? null : moved + edit.insert.length;
}

function textAt(text: string, at: number): string {
  const end = text.indexOf('<', at);
  return text.slice(at, end < 0 ? text.length : end);
}

function isWithin(place: number, { index, deleteCount }: TextSplice): boolean {
  return index < place && place < index + deleteCount;
}
