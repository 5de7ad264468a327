// Selected words in a page's text: found by their place among the words of their element, shown to a model without the
// attributes of their marks, and replaced by its answer without touching anything around them.
import { decodeHTML } from 'entities/decode';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import type { WordsPlace } from '#shared/page/making/page-edit-job.ts';
import { TagReader } from '#shared/page/markup-tags.ts';
import type { Span } from '#shared/page/patch/apply-patch.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { type AnyNode, childrenOf, elementsIn, parsePage, placeOf } from '../source/page-tree.ts';

export interface WordsMarkup {
  /** End tags of marks that begin before the words. */
  lead: string;
  /** What a model is shown: `the <a>red</a> boat`. */
  shown: string;
  /** Start tags of marks that end behind the words. */
  trail: string;
  /** The start tags of the marks within, by their names, in order. */
  tags: ReadonlyMap<string, readonly string[]>;
}

/** Null when other words stand there now, or more than words. The spaces at their ends stay: an answer has none. */
export function wordsAt(page: string, id: string, { start, end, text }: WordsPlace): Span | null {
  const [host] = elementsIn(parsePage(page), `[${ELEMENT_ID_ATTR}="${id}"]`);
  if (!host) return null;
  const texts = textsIn(host);
  const all = evenSpaces(texts.map((node) => node.data).join(''));
  const at = placeIn(all, evenSpaces(text), start);
  if (at === -1 || end <= start) return null;
  const from = offsetIn(page, texts, at + text.length - text.trimStart().length, false);
  const to = offsetIn(page, texts, at + text.trimEnd().length, true);
  return from !== null && to !== null && to > from ? withWholeMarks(page, { start: from, end: to }) : null;
}

/** Null where more stands between the words than marks. */
export function readWords(markup: string): WordsMarkup | null {
  const pieces: { text: string; name?: string }[] = [];
  const open: (typeof pieces)[0][] = [];
  let lead = '';
  let from = 0;
  const reader = new TagReader(markup);
  while (reader.next()) {
    const { kind, name, start, end } = reader;
    const text = markup.slice(start, end);
    if (kind === 'other' || !MARKS_IN_TEXT.has(name) || OBJECT.test(text)) return null;
    pieces.push({ text: markup.slice(from, start) });
    from = end;
    const isEnd = kind === 'close';
    if (isEnd && !open.length) lead += text;
    else if (isEnd && open.pop()?.name !== name) return null;
    else pieces.push({ text, name });
    if (!isEnd && !BREAKS.has(name)) open.push(pieces.at(-1)!);
  }
  pieces.push({ text: markup.slice(from) });
  const tags = new Map<string, string[]>();
  let shown = '';
  for (const piece of pieces) {
    const { text, name } = piece;
    const isStart = name !== undefined && !text.startsWith('</');
    if (open.includes(piece)) continue;
    if (isStart) tags.get(name)?.push(text) ?? tags.set(name, [text]);
    shown += name === undefined ? text : `<${isStart ? '' : '/'}${name}>`;
  }
  return { lead, shown, trail: open.map(({ text }) => text).join(''), tags };
}

/** An answer as markup. The marks that the words had keep their attributes; any other text is text. */
export function writeWords(answer: string, { lead, trail, tags }: WordsMarkup): string {
  const pieces = answer.split(/(<\/?[a-z][\w-]*>)/i);
  const nameOf = (tag: string) => /[a-z][\w-]*/i.exec(tag)![0].toLowerCase();
  const isMark = (piece: string, at: number) => at % 2 === 1 && MARKS_IN_TEXT.has(nameOf(piece));
  const marks = pieces.filter((piece, at) => isMark(piece, at) && !BREAKS.has(nameOf(piece)));
  const isPaired = isBalanced(marks);
  const left = new Map([...tags].map(([name, own]) => [name, [...own]]));
  /** Whether each mark that is open is written at all. */
  const written: boolean[] = [];
  const markup = pieces.map((piece, at) => {
    if (!isPaired || !isMark(piece, at)) return escapeHtml(decoded(piece));
    const name = nameOf(piece);
    if (piece.startsWith('</')) return written.pop() ? `</${name}>` : '';
    const own = left.get(name)?.shift();
    if (BREAKS.has(name)) return own ?? ' ';
    const tag = own ?? (PLAIN_MARKS.has(name) ? `<${name}>` : '');
    written.push(Boolean(tag));
    return tag;
  });
  return lead + markup.join('') + trail;
}

const PLAIN_MARKS = new Set('b strong i em u s sub sup'.split(' '));
/** A formula, a linked value and the like are more than their words. */
const OBJECT = /\s(?:data-lx-|contenteditable)/i;
const BREAKS = new Set(['br', 'wbr']);
const MARKS_IN_TEXT = new Set(
  `${[...PLAIN_MARKS, ...BREAKS].join(' ')} a abbr bdi bdo cite code del dfn font ins kbd mark q samp small span strike time tt var`.split(
    ' ',
  ),
);

type TextNode = Extract<AnyNode, { type: 'text' }>;

function textsIn(node: AnyNode): TextNode[] {
  if (node.type === 'text') return [node as TextNode];
  return 'name' in node && node.name === 'template' ? [] : childrenOf(node).flatMap(textsIn);
}

/** Every character keeps its place. */
function evenSpaces(text: string): string {
  return text.replace(/\s/g, ' ');
}

/** Where they were, or the only other place where they stand. */
function placeIn(all: string, words: string, start: number): number {
  if (all.startsWith(words, start)) return start;
  const at = all.indexOf(words);
  return at === all.lastIndexOf(words) ? at : -1;
}

/** Where a character of the texts stands in the page; on the border of two, in the one before where `isEnd` says so. */
function offsetIn(page: string, texts: readonly TextNode[], offset: number, isEnd: boolean): number | null {
  let total = 0;
  for (const node of texts) {
    const { length } = node.data;
    if (isEnd ? offset <= total + length : offset < total + length) {
      const place = placeOf(node);
      return place
        ? offsetInText(
            page.slice(place.startOffset, place.endOffset),
            node.data,
            offset - total,
            place.startOffset,
          )
        : null;
    }
    total += length;
  }
  return null;
}

function offsetInText(source: string, data: string, offset: number, from: number): number | null {
  // A line feed right after some start tags is no text.
  let at = source.startsWith('\n') && !data.startsWith('\n') ? 1 : 0;
  let read = 0;
  for (const [token] of source.slice(at).matchAll(/&(?:#x[\da-f]+|#\d+|[a-z][a-z\d]*);?|[\s\S]/gi)) {
    if (read >= offset) break;
    read += decodeHTML(token).length;
    at += token.length;
  }
  return read === offset ? from + at : null;
}

/** Marks that hold nothing but selected words belong to them. */
function withWholeMarks(page: string, span: Span): Span {
  let { start, end } = span;
  for (;;) {
    const words = readWords(page.slice(start, end));
    const opened = /<([a-z][\w-]*)[^<>]*>$/i.exec(words?.trail ?? '')?.[1];
    const closed = /^<\/([a-z][\w-]*)/i.exec(words?.lead ?? '')?.[1];
    const after = opened && new RegExp(`^</${opened}\\s*>`, 'i').exec(page.slice(end, end + 40));
    const before =
      closed &&
      new RegExp(`<${closed}(?:\\s[^<>]*)?>$`, 'i').exec(page.slice(Math.max(0, start - 2000), start));
    if (after) end += after[0].length;
    else if (before) start -= before[0].length;
    else return { start, end };
  }
}

function decoded(text: string): string {
  return text.replace(/&(?:amp|lt|gt|quot|nbsp|#39);/g, (entity) => decodeHTML(entity));
}

function isBalanced(tags: readonly string[]): boolean {
  const open: string[] = [];
  for (const tag of tags) {
    if (!tag.startsWith('</')) open.push(tag.slice(1).toLowerCase());
    else if (open.pop() !== tag.slice(2).toLowerCase()) return false;
  }
  return open.length === 0;
}
