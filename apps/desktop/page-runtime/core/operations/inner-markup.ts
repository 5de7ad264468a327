/**
 * What stands inside an element, as markup without editor chrome, node by node. A page can hold ten thousand
 * paragraphs in one element; whoever compares or replaces its inside does it by these pieces and touches only those
 * that differ.
 */
import { markupOf } from '#shared/page/dom/one-element.ts';
import { STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';
import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';
import { stripTransientEditorChrome } from './clean-markup.ts';

/** One child node and its clean markup; chrome has none. */
export interface Piece {
  readonly node: ChildNode;
  readonly markup: string;
}

export function innerPieces(el: Element): Piece[] {
  return Array.from(el.childNodes, pieceOf);
}

export function pieceOf(node: ChildNode): Piece {
  // A paged document has hundreds of them among its blocks, and they change with every line that moves.
  if (node instanceof Element && node.matches(STRIPPED_ON_SAVE)) return { node, markup: '' };
  return { node, markup: stripTransientEditorChrome(nodeMarkup(node)) };
}

export function joinPieces(pieces: readonly Piece[]): string {
  let markup = '';
  for (const piece of pieces) markup += piece.markup;
  return markup;
}

/** The inside of an element in the form that operations carry: parsing it there gives the same again. */
export function opInnerHTML(el: Element): string {
  return keepLeadingLineFeeds(el.innerHTML);
}

/**
 * Marks the caret in markup. It is a control character that no writing system and no old character set uses; a
 * character from further up would double the memory of a whole page's text.
 */
export const CARET_MARK = '\u0090';

/** Marks where a selection has begun that ends at the caret. Of those above, many an old page has "\u0092" as its apostrophe. */
export const ANCHOR_MARK = '\u0001';

/** Without both. */
export function withoutMarks(markup: string): string {
  return markup.replaceAll(CARET_MARK, '').replaceAll(ANCHOR_MARK, '');
}

/** One node as markup, exactly as it stands there. */
export function nodeMarkup(node: ChildNode): string {
  if (node instanceof Element) return markupOf(node);
  if (node instanceof Text) return node.data.replace(/[&<>\u00a0]/g, (char) => ESCAPES[char]!);
  return node instanceof Comment ? `<!--${node.data}-->` : '';
}

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '\u00a0': '&nbsp;' };

/** The pieces from `start` to `end` are to become the markup from `from` to `to`; all around them is the same. */
export function differingStretch(pieces: readonly Piece[], html: string) {
  let start = 0;
  let from = 0;
  while (start < pieces.length && html.startsWith(pieces[start]!.markup, from)) {
    from += pieces[start++]!.markup.length;
  }
  // A text that goes on where the old one ended is one text, not two.
  if (start > 0 && isText(pieces[start - 1]!) && from < html.length && html[from] !== '<') {
    from -= pieces[--start]!.markup.length;
  }
  let end = pieces.length;
  let to = html.length;
  while (end > start && to - pieces[end - 1]!.markup.length >= from) {
    if (!html.endsWith(pieces[end - 1]!.markup, to)) break;
    to -= pieces[--end]!.markup.length;
  }
  if (end < pieces.length && isText(pieces[end]!) && to > from && html[to - 1] !== '>') {
    to += pieces[end++]!.markup.length;
  }
  return { start, end, from, to };
}

function isText({ node }: Piece): boolean {
  return node instanceof Text;
}
