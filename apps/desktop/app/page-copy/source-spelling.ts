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

export class SourceSpelling {
  /** The source text, with the ids that the copy's elements got when it was read. */
  text = '';
  readonly spans = new Map<Node, Span>();
  /** Elements whose start tag in the text no longer says what the copy says. */
  readonly retagged = new Set<Element>();
  /**
   * White space after the end of the body belongs, for a parser, to the page's last text. This is that text, with the
   * part of it that stands after the end tag: its span holds only the rest.
   */
  acrossEnd: { text: Text; tail: string } | null = null;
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

export function plainSpan(start: number, end: number, lead = start): Span {
  return { start, lead, inner: start, innerEnd: end, end, endsSilently: false };
}

export function isBlank(text: string): boolean {
  return !/[^ \t\n\r\f]/.test(text);
}
