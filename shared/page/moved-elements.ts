// Tabs, slides, blocks and rows that stand in another place than before. Each is shared as it is, taken out and put in
// again letter by letter, so that everybody can tell it for a move, and carries along what they were changing in it.
import { heaviestRising } from '../text/heaviest-rising.ts';
import { smallestEdit } from '../text/smallest-edit.ts';
import { computeMinimalEdit, type TextSplice } from '../text/text-merge.ts';
import { withSplices } from '../text/with-splices.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { TagReader, VOID_ELEMENTS } from './markup-tags.ts';
import { ID_IN_TAG, isInTag } from './mend-blocks.ts';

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
  return movesOf(movedElements(prev, next, smallestEdit(prev, next)), text, next);
}

/**
 * What two people have made of one text, and that text itself, with the elements in their places that either has moved. A paragraph
 * that either has joined to another one stands behind that in all of them.
 */
export function withMovesOfBoth(
  base: string,
  one: string,
  other: string,
): [base: string, one: string, other: string] {
  const read = readOnce();
  const [edit, otherEdit] = [computeMinimalEdit(base, one), computeMinimalEdit(base, other)];
  const toOne = movedElements(base, one, edit, read);
  const [from, theirs] = [base, other].map((text) => moving(toOne, text, one, read)) as [string, string];
  const toOther = movedElements(from, theirs, toOne.size ? undefined : otherEdit, read);
  const [same, mine] = [from, one].map((text) => moving(toOther, text, theirs, read)) as [string, string];
  const joined = [
    ...joinedParagraphs(base, other, otherEdit, read),
    ...joinedParagraphs(base, one, edit, read),
  ];
  if (!joined.length) return [same, mine, theirs];
  const known = read(base);
  return [same, mine, theirs].map((text) => together(text, joined, known)) as [string, string, string];
}

/** A paragraph, and the one whose words stand before its own in one paragraph now. */
type Joined = [id: string, before: string];

function joinedParagraphs(prev: string, next: string, edit: TextSplice | null, read: Read): Joined[] {
  if (!edit) return [];
  const from = isInTag(prev, edit.index) ? prev.lastIndexOf('<', edit.index - 1) : edit.index;
  if (!prev.slice(from, edit.index + edit.deleteCount).includes(ELEMENT_ID_ATTR)) return [];
  const [old, now] = [read(prev), read(next)];
  const isParagraph = (text: string, { start }: PageElement) => PARAGRAPH.test(text.slice(start, start + 12));
  const gone = [...old].filter(([id, element]) => !now.has(id) && isParagraph(prev, element));
  // Whoever deletes a chapter has joined nothing.
  if (gone.length > MOST_JOINED) return [];
  const into = new Map<string, { id: string; at: number }[]>();
  for (const [id, { start, end }] of gone) {
    const word = longestWord(prev.slice(start, end));
    const at = word ? next.indexOf(word) : -1;
    let host = [...now].find(([, is]) => is.start < at && at < is.end && isParagraph(next, is))?.[0] ?? null;
    // It may be one that was parted from another.
    while (host !== null && !old.has(host)) host = now.get(host)!.after;
    const was = host === null ? undefined : old.get(host);
    if (was && !prev.slice(was.start, was.end).includes(word))
      into.set(host!, [...(into.get(host!) ?? []), { id, at }]);
  }
  return [...into].flatMap(([host, some]) => {
    const ids = [host, ...some.sort((one, other) => one.at - other.at).map(({ id }) => id)];
    return ids.slice(1).map((id, at): Joined => [id, ids[at]!]);
  });
}

const MOST_JOINED = 20;
const PARAGRAPH = /^<(?:p|h[1-6]|li|blockquote|pre)[\s>]/i;

function longestWord(markup: string): string {
  const words = markup.replace(/<[^<>]*>|&#?\w+;/g, ' ').match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
  return words.reduce((longest, word) => (word.length > longest.length ? word : longest), '');
}

/** The text with each such paragraph behind the other one, and behind what has been parted from that. */
function together(text: string, joined: readonly Joined[], known: ReadonlyMap<string, unknown>): string {
  const behind = new Map(joined);
  // A second time, for those that stood behind one that has gone elsewhere.
  return [...joined, ...joined].reduce((now, [id, before]) => {
    const elements = elementsOf(now);
    let last: string | undefined = before;
    for (let steps = 0; last && !elements.has(last) && steps < joined.length; steps++) last = behind.get(last);
    const [one, other] = [elements.get(id), elements.get(last ?? '')];
    if (!one || !other || one === other) return now;
    let { end } = other;
    for (const [next, element] of elements)
      if (element.after === last && !known.has(next)) [last, end] = [next, element.end];
    if (one.after === last) return now;
    const gone = { index: one.start, deleteCount: one.end - one.start, insert: '' };
    const come = { index: end, deleteCount: 0, insert: now.slice(one.start, one.end) };
    return withSplices(now, one.start < end ? [come, gone] : [gone, come]);
  }, text);
}

function moving(moved: ReadonlySet<string>, text: string, like: string, read: Read): string {
  return moved.size > 0 ? withSplices(text, movesOf(moved, text, like, 'lines', read)) : text;
}

/** What the elements of a text are. */
type Read = (text: string) => Elements;

/** In a long sheet, this takes longer than all else. */
function readOnce(): Read {
  const known = new Map<string, Elements>();
  return (text) => known.get(text) ?? known.set(text, elementsOf(text)).get(text)!;
}

/** The ids of those that stand elsewhere in the next text, in its order. */
function movedElements(
  prev: string,
  next: string,
  edit = computeMinimalEdit(prev, next),
  read: Read = elementsOf,
): Set<string> {
  const removed = edit && prev.slice(edit.index, edit.index + edit.deleteCount);
  if (!edit?.insert.includes(ELEMENT_ID_ATTR) || !removed?.includes(ELEMENT_ID_ATTR)) return new Set();
  // Two tags may begin alike.
  const from = prev.lastIndexOf('<', edit.index);
  const end = edit.index + edit.deleteCount;
  const within = [...read(prev)].filter(([, { start }]) => from <= start && start < end);
  return movedAmong(within, read(next));
}

/** Both texts with these elements where `like` has them, and with those that are new there. */
export function withElementsOf(
  ids: ReadonlySet<string>,
  texts: readonly [string, string],
  like: string,
): [string, string] {
  const read = readOnce();
  const put = (text: string) => withSplices(text, movesOf(ids, text, like, 'with new', read));
  return ids.size > 0 ? [put(texts[0]), put(texts[1])] : [...texts];
}

/**
 * `lines`: each goes with the line break beside it, and what now stands in a new element to where that is, such as a point to its new list.
 * `with new`: the same, and what only the next text has is put in.
 */
function movesOf(
  moved: ReadonlySet<string>,
  prev: string,
  next: string,
  how: 'alone' | 'lines' | 'with new' = 'alone',
  read: Read = elementsOf,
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

/** With the line break in front of it, or else the one behind it. */
function lineAt(text: string, { start, end }: PageElement): { start: number; markup: string; gap: string } {
  const markup = text.slice(start, end);
  const [before] = /(?<=>)\s*\n\s*$|$/.exec(text.slice(Math.max(0, start - LONGEST_GAP), start))!;
  const [behind] = before ? [''] : /^\s*\n\s*(?=<)|/.exec(text.slice(end, end + LONGEST_GAP))!;
  return { start: start - before.length, markup, gap: before + behind };
}

const LONGEST_GAP = 100;

const ID = new RegExp(ID_IN_TAG.source);

interface PageElement {
  start: number;
  end: number;
  depth: number;
  /** The element that it stands behind, or else the one that it begins. */
  after: string | null;
  within: string | null;
}

/** Marks words between two elements. Somebody may just be taking them elsewhere, so the elements move around them. */
const LOOSE = '>';
const HOLDS_ELEMENTS = /^(?:article|body|div|main|ol|section|table|tbody|tr|ul|)$/;

/** Whether it begins or ends. */
const ENDS_PARAGRAPH =
  /^(?:address|article|aside|blockquote|body|details|div|dl|fieldset|figcaption|figure|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|table|td|th|ul)$/;

type Elements = ReadonlyMap<string, PageElement>;

interface OpenElement {
  name: string;
  id: string | null;
  element: PageElement | null;
  /** The last that ended in it. */
  last: string | null;
}

/** Those with an id and both tags, in the order of the page. */
function elementsOf(text: string): Elements {
  const elements = new Map<string, PageElement>();
  /** The first stands for whatever the text was taken from. */
  const open: OpenElement[] = [{ name: '', id: null, element: null, last: null }];
  const tags = new TagReader(text);
  /** A paragraph needs no end tag. */
  const endParagraph = () => {
    const { id, element } = open.pop()!;
    const end = text.slice(0, tags.start).trimEnd().length;
    if (id && !elements.has(id)) elements.set(id, Object.assign(element!, { end }));
    open.at(-1)!.last = id;
  };
  while (tags.next()) {
    const isOver = open.at(-1)!.name === 'p' && ENDS_PARAGRAPH.test(tags.name);
    if (isOver && (tags.kind === 'open' || tags.name !== 'p')) endParagraph();
    if (tags.kind === 'open') {
      const around = open.at(-1)!;
      const id = ID.exec(text.slice(tags.nameEnd, tags.end))?.[1] ?? nameOf(tags.name, around);
      const element = {
        start: tags.start,
        end: tags.end,
        depth: open.length - 1,
        after: around.last,
        within: around.id,
      };
      if (VOID_ELEMENTS.has(tags.name)) {
        if (id && !elements.has(id)) elements.set(id, element);
        around.last = id;
      } else open.push({ name: tags.name, id, element, last: null });
    } else if (tags.kind === 'close') {
      const at = open.findLastIndex(({ name }) => name === tags.name);
      if (at < 0) continue;
      const { id, element } = open.splice(at)[0]!;
      if (id && !elements.has(id)) elements.set(id, Object.assign(element!, { end: tags.end }));
      open.at(-1)!.last = id;
    }
    const around = open.at(-1)!;
    if (HOLDS_ELEMENTS.test(around.name)) {
      const next = text.indexOf('<', tags.end);
      const between = text.slice(tags.end, next < 0 ? text.length : next);
      const words = between.trim();
      if (!words) continue;
      const start = tags.end + between.indexOf(words);
      // The same may stand between several: each is behind what begins before it, or `firstOf` would go round for ever.
      if (!elements.has(LOOSE + words))
        elements.set(LOOSE + words, {
          start,
          end: start + words.length,
          depth: open.length - 1,
          after: around.last,
          within: around.id,
        });
      around.last = LOOSE + words;
    }
  }
  return new Map([...elements].sort(([, one], [, other]) => one.start - other.start));
}

/** A table has one body, and a page, too: they are known without an id. */
function nameOf(name: string, { id }: OpenElement): string | null {
  return /^(?:body|main|tbody)$/.test(name) ? `${LOOSE}<${name} ${id}` : null;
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
  const edit = smallestEdit(before + behind, words);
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
