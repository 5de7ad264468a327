// Where each node of a page copy stands in the text that it was read from, so that whatever nobody changed is written
// back in the author's own spelling: quotes, entities, line breaks, indentation.
//
// The tags of the text are read beside the parsed copy, which says how they belong together. As long as both agree,
// nodes get their span. Where a parser had to repair the page they stop agreeing: that part, and what follows it, has
// no spans and is written as the browser spells it.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { DROPS_LINE_FEED, TagReader, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';

export interface Span {
  /** From here to `end` stands the whole node. */
  start: number;
  /** Where white space before it begins that a parser drops. */
  lead: number;
  /** For an element: where its start tag ends and where its end tag begins. */
  inner: number;
  innerEnd: number;
  /** -1 when the readings stopped agreeing inside the element: what stands in it before that place has spans. */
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
   * White space after the end of the body belongs, for a parser, to the body's last text. This is that text: its span
   * holds only what stands before the end tag.
   */
  textAcrossEnd: Text | null = null;
}

/** Reads the spelling of a copy that has not changed since it was parsed from this text. */
export function readSpelling(source: string, doc: Document): SourceSpelling {
  return new SpellingReader(source).read(doc);
}

/** Thrown where text and copy disagree; nothing after that place gets a span. */
class Disagreement extends Error {}

class SpellingReader {
  private readonly spelling = new SourceSpelling();
  private readonly source: string;
  private readonly tags: TagReader;
  /** There is a tag that has not been taken yet. */
  private more: boolean;
  /** Up to here the source has been given to nodes. */
  private at = 0;
  /** Up to here it has been copied into the marked text, in these pieces. */
  private copied = 0;
  private readonly pieces: string[] = [];
  /** By how much the ids have moved the marked text against the source. */
  private shift = 0;

  /** Some start tag opened its element for typing, which the copy does not take over. */
  private readonly opensForTyping: boolean;

  constructor(source: string) {
    this.source = source;
    this.opensForTyping = /contenteditable/i.test(source);
    this.tags = new TagReader(source);
    this.more = this.tags.next();
  }

  read(doc: Document): SourceSpelling {
    try {
      this.skipProlog(doc);
      this.readElement(doc.documentElement);
    } catch (stop) {
      if (!(stop instanceof Disagreement)) throw stop;
    }
    this.pieces.push(this.source.slice(this.copied));
    this.spelling.text = this.pieces.join('');
    return this.spelling;
  }

  /** Comments and the doctype before the root element stay in the text without a span. */
  private skipProlog(doc: Document): void {
    let comments = [...doc.childNodes].indexOf(doc.documentElement) - (doc.doctype ? 1 : 0);
    while (this.more && this.tags.kind === 'other' && isBlank(this.pending())) {
      if (this.source.startsWith('<!--', this.tags.start)) comments--;
      this.take();
    }
    if (comments) throw new Disagreement();
  }

  private readElement(el: Element): void {
    const lead = this.place(this.at);
    const hasTag = this.isAt('open', el.localName);
    const start = hasTag ? this.place(this.tags.start) : lead;
    if (hasTag) this.takeStartTag(el);
    else this.imply(el);
    const inner = this.place(this.at);
    const span: Span = { start, lead, inner, innerEnd: inner, end: -1, endsSilently: false };
    this.spelling.spans.set(el, span);
    if (!hasTag || !endsAtOnce(el, this.source, this.at)) {
      this.readChildren(el);
      span.innerEnd = this.place(this.at);
      span.endsSilently = !this.takeEndTag(el);
    }
    span.end = this.place(this.at);
  }

  private readChildren(el: Element): void {
    const parent = el instanceof HTMLTemplateElement ? el.content : el;
    for (let child = parent.firstChild; child; child = child.nextSibling) {
      if (child.nodeType === Node.TEXT_NODE) this.readText(child as Text, el);
      else if (child.nodeType === Node.ELEMENT_NODE) this.readElement(child as Element);
      else if (child.nodeType === Node.COMMENT_NODE) this.readComment(child as Comment);
      else throw new Disagreement();
    }
  }

  private readText(node: Text, parent: Element): void {
    const raw = this.pending();
    const start = this.place(this.at);
    if (textOf(raw, parent, node) === node.data) {
      this.at += raw.length;
    } else if (parent.localName === 'body' && !node.nextSibling && this.reachesAcrossEnd(raw, node)) {
      this.at += raw.length;
      this.spelling.textAcrossEnd = node;
    } else {
      throw new Disagreement();
    }
    this.spelling.spans.set(node, plainSpan(start, this.place(this.at)));
  }

  private reachesAcrossEnd(raw: string, node: Text): boolean {
    const after = this.source.slice(this.at + raw.length).replace(/<\/(?:body|html)\s*>/gi, '');
    return isBlank(after) && textOf(raw + after, node.parentElement!, node) === node.data;
  }

  private readComment(node: Comment): void {
    if (!isBlank(this.pending()) || !this.more || this.tags.kind !== 'other') throw new Disagreement();
    const lead = this.place(this.at);
    const start = this.place(this.tags.start);
    if (this.source.slice(this.tags.start, this.tags.end) !== `<!--${node.data}-->`) throw new Disagreement();
    this.take();
    this.spelling.spans.set(node, { ...plainSpan(start, this.place(this.at)), lead });
  }

  private takeStartTag(el: Element): void {
    if (!this.onlyBlankBefore()) throw new Disagreement();
    const { start, nameEnd, end } = this.tags;
    const tag = this.source.slice(start, end);
    const id = el.getAttribute(ELEMENT_ID_ATTR);
    if (id === null || !tag.includes(id)) {
      if (tag.includes(ELEMENT_ID_ATTR)) this.spelling.retagged.add(el);
      // After the name where the tag's end would otherwise run into the new attribute.
      else if (id) this.insert(/[/=]\s*>$/.test(tag) ? nameEnd : end - 1, ` ${ELEMENT_ID_ATTR}="${id}"`);
    }
    if (this.opensForTyping && /contenteditable/i.test(tag) && !el.hasAttribute('contenteditable')) {
      this.spelling.retagged.add(el);
    }
    this.take();
  }

  private onlyBlankBefore(): boolean {
    return this.at === this.tags.start || isBlank(this.pending());
  }

  /** An element that the parser added. Its start tag is written only when it has something to say. */
  private imply(el: Element): void {
    const emptiedByEndTag = el.localName === 'p' && !el.hasChildNodes() && this.isAt('close', 'p');
    if (!IMPLIED.has(el.localName) && !emptiedByEndTag) throw new Disagreement();
    if (
      !isBlank(this.pending()) &&
      el.localName !== 'body' &&
      el.localName !== 'head' &&
      el.localName !== 'html'
    ) {
      throw new Disagreement();
    }
    if (el.attributes.length && !IMPLIED_IN_EVERY_PAGE.has(el.localName)) {
      this.insert(this.at, (el.cloneNode(false) as Element).outerHTML.replace(/<\/[^>]*>$/, ''));
    }
  }

  /** False when the element ends without one. */
  private takeEndTag(el: Element): boolean {
    if (this.isAt('close', el.localName) && this.onlyBlankBefore()) {
      this.take();
      return true;
    }
    if (!ENDS_SILENTLY.has(el.localName)) throw new Disagreement();
    return false;
  }

  private isAt(kind: TagReader['kind'], name: string): boolean {
    if (!this.more || this.tags.kind !== kind) return false;
    return this.tags.name === name || this.tags.name === name.toLowerCase();
  }

  /** The text before the next tag. */
  private pending(): string {
    return this.source.slice(this.at, this.more ? this.tags.start : this.source.length);
  }

  private take(): void {
    this.at = this.tags.end;
    this.more = this.tags.next();
  }

  /** Where a place of the source stands in the marked text, as far as that has been made. */
  private place(at: number): number {
    return at + this.shift;
  }

  private insert(at: number, text: string): void {
    this.pieces.push(this.source.slice(this.copied, at), text);
    this.copied = at;
    this.shift += text.length;
  }
}

function plainSpan(start: number, end: number): Span {
  return { start, lead: start, inner: start, innerEnd: end, end, endsSilently: false };
}

/** Elements that a parser adds by itself. */
const IMPLIED = new Set(['html', 'head', 'body', 'tbody', 'colgroup']);
const IMPLIED_IN_EVERY_PAGE = new Set(['html', 'head', 'body']);

const ENDS_SILENTLY = new Set(
  'html head body p li dt dd option optgroup rt rp tr td th thead tbody tfoot colgroup caption'.split(' '),
);

/** Whether the element has neither content nor an end tag. `at` is the end of its start tag. */
function endsAtOnce(el: Element, source: string, at: number): boolean {
  if (el.namespaceURI === 'http://www.w3.org/1999/xhtml') return VOID_ELEMENTS.has(el.localName);
  return source.charCodeAt(at - 2) === 47;
}

/** What a parser makes of a stretch of source text without tags. */
function textOf(raw: string, parent: Element, node: Text): string {
  let text = raw.includes('\r') ? raw.replace(/\r\n?/g, '\n') : raw;
  if (DROPS_LINE_FEED.has(parent.localName) && !node.previousSibling && text.startsWith('\n'))
    text = text.slice(1);
  return text.includes('&') && !PLAIN_TEXT.has(parent.localName) ? decoded(text, node.ownerDocument) : text;
}

const PLAIN_TEXT = new Set(['script', 'style', 'xmp', 'iframe', 'noembed', 'noframes']);

function decoded(text: string, doc: Document): string {
  const holder = doc.createElement('textarea');
  holder.innerHTML = text;
  return holder.textContent ?? '';
}

function isBlank(text: string): boolean {
  return !/[^ \t\n\r\f]/.test(text);
}
