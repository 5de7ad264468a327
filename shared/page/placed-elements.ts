// The elements of a page's text that can be told apart, each with what it stands behind: what it takes to find out whether one has moved, and
// where it belongs in another version of the page.
import { TagReader, VOID_ELEMENTS } from './markup-tags.ts';
import { ID_IN_TAG } from './mend-blocks.ts';

/** By their ids, in the order of the page. */
export type Elements = ReadonlyMap<string, PageElement>;

export type ReadElements = (text: string) => Elements;

/** Reads each text once: in a long sheet, this takes longer than all else. */
export function readingOnce(): ReadElements {
  const known = new Map<string, Elements>();
  return (text) => known.get(text) ?? known.set(text, elementsOf(text)).get(text)!;
}

export interface PageElement {
  start: number;
  end: number;
  depth: number;
  /** The element that it stands behind, or else the one that it begins. */
  after: string | null;
  within: string | null;
}

/** Marks words between two elements. Somebody may just be taking them elsewhere, so the elements move around them. */
export const LOOSE = '>';

/** Those with an id and both tags, in the order of the page. */
export function elementsOf(text: string): Elements {
  const begun: [id: string, element: PageElement][] = [];
  /** Of several with one id, the first that ends. */
  const whole = new Map<string, PageElement>();
  /** The first stands for whatever the text was taken from. */
  const open: OpenElement[] = [{ name: '', id: null, element: null, last: null }];
  const tags = new TagReader(text);
  const begin = (id: string | null, start: number, end: number): PageElement => {
    const around = open.at(-1)!;
    const element = { start, end, depth: open.length - 1, after: around.last, within: around.id };
    if (id) begun.push([id, element]);
    return element;
  };
  const finish = (id: string | null, element: PageElement, end: number) => {
    element.end = end;
    if (id && !whole.has(id)) whole.set(id, element);
    open.at(-1)!.last = id;
  };
  while (tags.next()) {
    const around = open.at(-1)!;
    const isOver = around.name === 'p' && ENDS_PARAGRAPH.test(tags.name);
    // A paragraph needs no end tag.
    if (isOver && (tags.kind === 'open' || tags.name !== 'p')) {
      open.pop();
      finish(around.id, around.element!, text.slice(0, tags.start).trimEnd().length);
    }
    if (tags.kind === 'open') {
      const id = ID.exec(text.slice(tags.nameEnd, tags.end))?.[1] ?? nameOf(tags.name, open.at(-1)!);
      const element = begin(id, tags.start, tags.end);
      if (VOID_ELEMENTS.has(tags.name)) finish(id, element, tags.end);
      else open.push({ name: tags.name, id, element, last: null });
    } else if (tags.kind === 'close') {
      const at = open.findLastIndex(({ name }) => name === tags.name);
      if (at < 0) continue;
      const { id, element } = open[at]!;
      open.length = at;
      finish(id, element!, tags.end);
    }
    if (!HOLDS_ELEMENTS.test(open.at(-1)!.name)) continue;
    const next = text.indexOf('<', tags.end);
    const between = text.slice(tags.end, next < 0 ? text.length : next);
    if (!between.trim()) continue;
    // The same may stand between several: each is behind what begins before it, or whoever goes back from one to the other would go round for ever.
    for (const { 0: line, index } of between.matchAll(/\S(?:.*\S)?/g)) {
      const start = tags.end + index;
      finish(LOOSE + line, begin(LOOSE + line, start, start), start + line.length);
    }
  }
  return new Map(begun.filter(([id, element]) => whole.get(id) === element));
}

const HOLDS_ELEMENTS = /^(?:article|body|div|main|ol|section|table|tbody|tr|ul|)$/;

/** Whether it begins or ends. */
const ENDS_PARAGRAPH =
  /^(?:address|article|aside|blockquote|body|details|div|dl|fieldset|figcaption|figure|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|table|td|th|ul)$/;

const ID = new RegExp(ID_IN_TAG.source);

interface OpenElement {
  name: string;
  id: string | null;
  element: PageElement | null;
  /** The last that ended in it. */
  last: string | null;
}

/** A table has one body, and a page, too: they are known without an id. */
function nameOf(name: string, { id }: OpenElement): string | null {
  return /^(?:body|main|tbody)$/.test(name) ? `${LOOSE}<${name} ${id}` : null;
}

/** The element with the line break in front of it, or else the one behind it. */
export function lineAt(
  text: string,
  { start, end }: PageElement,
): { start: number; markup: string; gap: string } {
  const markup = text.slice(start, end);
  const [before] = /(?<=>)\s*\n\s*$|$/.exec(text.slice(Math.max(0, start - LONGEST_GAP), start))!;
  const [behind] = before ? [''] : /^\s*\n\s*(?=<)|/.exec(text.slice(end, end + LONGEST_GAP))!;
  return { start: start - before.length, markup, gap: before + behind };
}

const LONGEST_GAP = 100;
