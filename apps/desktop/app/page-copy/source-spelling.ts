// How the parts of a page copy are spelled in the text that it was read from: quotes, entities, line breaks, indentation.
// Whatever nobody changed is written back so.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';

export interface Span {
  /** From here to `end` stands the whole node. */
  start: number;
  /** Where white space before it begins that a parser drops. */
  lead: number;
  /** For an element: where its start tag ends and where its end tag begins. The same as `start` without a start tag. */
  inner: number;
  innerEnd: number;
  /** -1 when what is written between the element's tags stands elsewhere too, as the words of a broken table do. */
  end: number;
  /** The element ends without an end tag, by what follows it. */
  endsSilently: boolean;
}

/**
 * Words that stand elsewhere in the source than the text to which a parser adds them: it moves what stands between a table's rows in front of
 * that, and what follows the end of the page into the page. The span of the text holds only the rest.
 */
export interface Tail {
  text: Text;
  /** What the text says before them. */
  own: string;
  pieces: readonly Piece[];
}

export interface Piece {
  says: string;
  /** -1 for white space that wasn't looked for. */
  start: number;
  end: number;
}

export class SourceSpelling {
  /** The source text, with the ids that the copy's elements got when it was read. */
  text = '';
  readonly spans = new Map<Node, Span>();
  /** Elements whose start tag in the text no longer says what the copy says. */
  readonly retagged = new Set<Element>();
  /** Formats that begin in one block and end in another: each block has a part, and its neighbours give that what it lacks of its tags. */
  readonly crossing = new Set<Element>();
  /** By the node behind the text that ends with it, or by the text where nothing is behind it; null for that of the page's last text. */
  readonly tails = new Map<Node | null, Tail>();
  /** All that a parser takes out of its place in the source, in its order. */
  readonly moved: { start: number; end: number }[] = [];
  /** A parser has repaired the page: whether a changed text still gives the changed copy is only known by parsing it. */
  isRepaired = false;
  /** Some elements have no tag that could hold their id; their place gives it again. */
  hidesIds = false;
}

/** Where the tag of an element stands. */
export interface TagPlace {
  start: number;
  nameEnd: number;
  end: number;
}

/** What has to be put into the tag so that it holds the element's id; "other" when it holds another one. */
export function missingId(
  el: Element,
  source: string,
  { start, nameEnd, end }: TagPlace,
): { at: number; text: string } | 'other' | null {
  const tag = source.slice(start, end);
  const id = el.getAttribute(ELEMENT_ID_ATTR);
  if (id !== null && tag.includes(id)) return null;
  if (tag.includes(ELEMENT_ID_ATTR)) return 'other';
  // Behind the others, as it stands on the screen: beside a colleague's change, another order would pass for one of the person's own.
  const quote = /["'](?=\s*\/\s*>$)/.exec(tag);
  // After the name where the tag's end would otherwise run into the new attribute.
  const behind = /[/=]\s*>$/.test(tag) ? nameEnd : end - 1;
  const at = quote ? start + quote.index + 1 : behind;
  return id ? { at, text: ` ${ELEMENT_ID_ATTR}="${id}"` } : null;
}

/** The copy is never open for typing, whatever its text says. */
export function losesTyping(el: Element, tag: string): boolean {
  return /contenteditable/i.test(tag) && !el.hasAttribute('contenteditable');
}

export function noteTail({ tails }: SourceSpelling, tail: Tail): void {
  const { text } = tail;
  tails.set(text.nextSibling ?? text, tail);
  let last: Node | null = text.ownerDocument.body;
  while (last && last !== text) last = last.lastChild;
  if (last) tails.set(null, tail);
}

export function plainSpan(start: number, end: number, lead = start): Span {
  return { start, lead, inner: start, innerEnd: end, end, endsSilently: false };
}

export function isBlank(text: string): boolean {
  return !/[^ \t\n\r\f]/.test(text);
}
