// A line, a list, a table or a box that somebody cuts and pastes elsewhere, while others may be writing in it: of these, it may have come
// back meanwhile, whole or with nothing but what they have just written. All this is told by its markup, in the page and in the shell alike.
import { isPartOf } from '../text/is-part-of.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { elementAt, ID_IN_TAG } from './mend-blocks.ts';

export interface PlacedElement {
  at: number;
  markup: string;
}

/** All that have the id, in the order of the text. What is just being moved may stand there twice. */
export function elementsWithId(text: string, id: string): PlacedElement[] {
  const found: PlacedElement[] = [];
  const mark = ` ${ELEMENT_ID_ATTR}="${id}"`;
  for (let place = text.indexOf(mark); place >= 0; place = text.indexOf(mark, place + 1)) {
    const at = text.lastIndexOf('<', place);
    const markup = elementAt(text, at);
    if (markup) found.push({ at, markup });
  }
  return found;
}

/** The same for many: whoever cuts a whole chapter asks for a thousand, and the text is looked through once. */
export function elementsById(text: string, ids: Iterable<string>): Map<string, PlacedElement[]> {
  const found = new Map(Array.from(ids, (id): [string, PlacedElement[]] => [id, []]));
  for (const { 1: id, index } of text.matchAll(ID_IN_TAG)) {
    const all = found.get(id!);
    const at = all ? text.lastIndexOf('<', index) : -1;
    const markup = at < 0 ? null : elementAt(text, at);
    if (markup) all!.push({ at, markup });
  }
  return found;
}

export function innerOf(markup: string): string {
  return markup.slice(markup.indexOf('>') + 1, markup.lastIndexOf('<'));
}

/** The letters alone, without space and what marks a place. */
export function lettersOf(markup: string): string {
  return markup.replace(/<[^<>]*>|&nbsp;|[\s\p{Cf}\p{Cc}\p{Co}]/gu, '');
}

/**
 * The inside of what was cut, with what others have written there since. `back` is the inside of what has come back of it: each line in it
 * goes to its own. A cell that isn't there any more has no place, and its words are left out.
 */
export function withWordsBack(known: string, back: string): string {
  const [said, more] = [known, back].map((inner) => inner.slice(0, endOfOwn(inner, 0))) as [string, string];
  // Words that stood in a paragraph of their own may be all that a cell says.
  if (more === back && !lettersOf(said) && lettersOf(known))
    return lettersOf(back) ? `${known} ${back}` : known;
  let all = joined(said, more) + known.slice(said.length);
  let last: string | null = null;
  for (const { 0: tag, 1: name, 2: id, index } of back.matchAll(LINE)) {
    const start = index + tag.length;
    const words = back.slice(start, endOfOwn(back, start));
    const [line] = elementsWithId(all, id!);
    const [home] = line ? [line] : elementsWithId(all, cellAround(back, index) ?? '');
    if (home) {
      const from = home.at + home.markup.indexOf('>') + 1;
      const end = endOfOwn(all, from);
      all = all.slice(0, from) + joined(all.slice(from, end), words) + all.slice(end);
      last = id!;
    } else if (lettersOf(words) && !/^t/i.test(name!)) {
      const [before] = last === null ? [] : elementsWithId(all, last);
      const place = before ? before.at + before.markup.length : 0;
      all = `${all.slice(0, place)}${tag}${words}</${name}>${all.slice(place)}`;
      last = id!;
    }
  }
  return all;
}

/** The same, or null where words would be left out. */
export function withAllBack(known: string, back: string): string | null {
  const all = withWordsBack(known, back);
  return isPartOf(lettersOf(back), lettersOf(all)) ? all : null;
}

/** Of words without a line in them. */
function joined(known: string, back: string): string {
  const [said, more] = [known, back].map(lettersOf) as [string, string];
  if (!more || said === more) return known;
  return isBackIn(known, back) ? back : `${known} ${back}`;
}

/**
 * Whether all that a line said is there again. The letters of a short one may stand by chance in what a colleague has just written: each of its
 * words is to begin or end a word there.
 */
export function isBackIn(known: string, there: string): boolean {
  const said = lettersOf(known);
  if (!isPartOf(said, lettersOf(there))) return false;
  if (said.length >= LONG) return true;
  const [words, all] = [known, there].map(
    (markup) => markup.replace(/<[^<>]*>|&nbsp;/g, ' ').match(/\S+/g) ?? [],
  );
  return words!.every((word) => all!.some((one) => one.startsWith(word) || one.endsWith(word)));
}

const LONG = 8;

/** What each line in it says itself, without the points below it: where that begins and ends, by the ids of the lines. */
export function ownWordsIn(markup: string): Map<string, [from: number, end: number]> {
  return new Map(
    Array.from(markup.matchAll(LINE), ({ 0: tag, 2: id, index }) => {
      const from = index + tag.length;
      return [id!, [from, endOfOwn(markup, from)]];
    }),
  );
}

/** Where what an element says itself ends: the points below a point say something else. */
function endOfOwn(text: string, start: number): number {
  BORDER.lastIndex = start;
  return BORDER.exec(text)?.index ?? text.length;
}

function cellAround(text: string, at: number): string | undefined {
  const [cell] = [...text.slice(0, at).matchAll(LINE)].slice(-1);
  return cell && /^t/i.test(cell[1]!) ? cell[2] : undefined;
}

const LINE = new RegExp(
  `<(t[dh]|p|h[1-6]|li|blockquote|pre)(?=\\s)[^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"[^<>]*>`,
  'gi',
);
const BORDER =
  /<\/?(?:p|h[1-6]|li|ul|ol|td|th|tr|table|thead|tbody|tfoot|caption|blockquote|pre|div|section|figure|figcaption)(?=[\s>])/gi;
