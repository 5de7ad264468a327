// Finds where each node of a page copy stands in its text. The tags of the text are read beside the parsed copy, which
// says how they belong together. A page that a parser had to repair doesn't agree with its tags: there the parser itself
// is asked, which takes longer.
import { referencesRead } from '#shared/page/dom/inert-markup.ts';
import { DROPS_LINE_FEED, TagReader, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { readRepairedSpelling } from './repaired-spelling.ts';
import {
  isBlank,
  losesTyping,
  missingId,
  noteTail,
  plainSpan,
  SourceSpelling,
  type Span,
} from './source-spelling.ts';

/**
 * Reads the spelling of a copy that has not changed since it was parsed from this text. A sheet with a million cells takes its time: whoever
 * asks may pause after each piece, as long as nothing changes.
 */
export function* readSpelling(source: string, doc: Document): Generator<void, SourceSpelling> {
  try {
    return yield* new SpellingReader(source).read(doc);
  } catch (stop) {
    if (stop instanceof Disagreement) return readRepairedSpelling(source, doc);
    throw stop;
  }
}

/** Thrown where text and copy disagree. */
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
  /** How many nodes of the upper levels have been read. */
  private nodesRead = 0;

  /** Some start tag opened its element for typing, which the copy does not take over. */
  private readonly opensForTyping: boolean;

  constructor(source: string) {
    this.source = source;
    this.opensForTyping = /contenteditable/i.test(source);
    this.tags = new TagReader(source);
    this.more = this.tags.next();
  }

  *read(doc: Document): Generator<void, SourceSpelling> {
    this.skipProlog(doc);
    yield* this.readInPieces(doc.documentElement, 0);
    this.pieces.push(this.source.slice(this.copied));
    this.spelling.text = this.pieces.join('');
    return this.spelling;
  }

  /** Comments and the doctype before the root element stay in the text without a span. */
  private skipProlog(doc: Document): void {
    let nodes = [...doc.childNodes].indexOf(doc.documentElement);
    while (this.more && this.tags.kind === 'other' && isBlank(this.pending())) {
      nodes--;
      this.take();
    }
    if (nodes) throw new Disagreement();
  }

  private *readInPieces(el: Element, depth: number): Generator<void, void> {
    const span = this.readStart(el);
    if (!span) return;
    for (let child = firstChildOf(el); child; child = child.nextSibling) {
      // Deeper ones are small, or there are few pages like that.
      if (child instanceof Element && depth < DEEPEST_PIECE) yield* this.readInPieces(child, depth + 1);
      else this.readNode(child, el);
      if (++this.nodesRead % PIECE === 0) yield;
    }
    this.readEnd(el, span);
  }

  private readElement(el: Element): void {
    const span = this.readStart(el);
    if (!span) return;
    for (let child = firstChildOf(el); child; child = child.nextSibling) this.readNode(child, el);
    this.readEnd(el, span);
  }

  /** Null when the element holds nothing, and is done with. */
  private readStart(el: Element): Span | null {
    const lead = this.place(this.at);
    const hasTag = this.isAt('open', el.localName);
    const start = hasTag ? this.place(this.tags.start) : lead;
    if (hasTag) this.takeStartTag(el);
    else this.imply(el);
    const inner = this.place(this.at);
    const span: Span = { start, lead, inner, innerEnd: inner, end: inner, endsSilently: false };
    this.spelling.spans.set(el, span);
    return hasTag && endsAtOnce(el, this.source, this.at) ? null : span;
  }

  private readEnd(el: Element, span: Span): void {
    span.innerEnd = this.place(this.at);
    span.endsSilently = !this.takeEndTag(el);
    span.end = this.place(this.at);
  }

  private readNode(node: Node, parent: Element): void {
    if (node.nodeType === Node.TEXT_NODE) this.readText(node as Text, parent);
    else if (node.nodeType === Node.ELEMENT_NODE) this.readElement(node as Element);
    else if (node.nodeType === Node.COMMENT_NODE) this.readComment(node as Comment);
    else throw new Disagreement();
  }

  private readText(node: Text, parent: Element): void {
    const raw = this.pending();
    const lead = this.place(this.at);
    const start = lead + (droppedLineFeed(raw, parent, node)?.length ?? 0);
    const text = textOf(raw, parent, node);
    if (text !== node.data) {
      const tail = node.data.slice(text.length);
      const isAcrossEnd = parent.localName === 'body' && !node.nextSibling && node.data.startsWith(text);
      if (!isAcrossEnd || !isBlank(tail) || !isBlank(this.afterEnd(raw))) throw new Disagreement();
      noteTail(this.spelling, { text: node, own: text, pieces: [{ says: tail, start: -1, end: -1 }] });
    }
    this.at += raw.length;
    this.spelling.spans.set(node, plainSpan(start, this.place(this.at), lead));
  }

  private afterEnd(raw: string): string {
    return this.source.slice(this.at + raw.length).replace(/<\/(?:body|html)\s*>/gi, '');
  }

  private readComment(node: Comment): void {
    if (!isBlank(this.pending()) || !this.more || this.tags.kind !== 'other') throw new Disagreement();
    const lead = this.place(this.at);
    const start = this.place(this.tags.start);
    if (commentIn(this.source.slice(this.tags.start, this.tags.end)) !== node.data) throw new Disagreement();
    this.take();
    this.spelling.spans.set(node, plainSpan(start, this.place(this.at), lead));
  }

  private takeStartTag(el: Element): void {
    if (!this.onlyBlankBefore()) throw new Disagreement();
    const { start, end } = this.tags;
    const missing = missingId(el, this.source, this.tags);
    if (missing === 'other') this.spelling.retagged.add(el);
    else if (missing) this.insert(missing.at, missing.text);
    if (this.opensForTyping && losesTyping(el, this.source.slice(start, end))) this.spelling.retagged.add(el);
    this.take();
  }

  private onlyBlankBefore(): boolean {
    return this.at === this.tags.start || isBlank(this.pending());
  }

  /** An element that the parser added. */
  private imply(el: Element): void {
    const isEverywhere = IMPLIED_IN_EVERY_PAGE.has(el.localName);
    if (!isEverywhere && !(IMPLIED.has(el.localName) && isBlank(this.pending()))) throw new Disagreement();
    if (!isEverywhere) this.spelling.hidesIds = true;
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

/** Nodes that are read in a fraction of a millisecond. */
const PIECE = 50;

/** Rows of a sheet lie no deeper. */
const DEEPEST_PIECE = 5;

function firstChildOf(el: Element): Node | null {
  return (el instanceof HTMLTemplateElement ? el.content : el).firstChild;
}

/** Elements that a parser adds by itself. */
const IMPLIED = new Set(['tbody', 'colgroup']);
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
  const kept = raw.slice(droppedLineFeed(raw, parent, node)?.length ?? 0);
  const text = kept.includes('\r') ? kept.replace(/\r\n?/g, '\n') : kept;
  return text.includes('&') && !PLAIN_TEXT.has(parent.localName) ? referencesRead(text) : text;
}

/** The line feed right after a start tag that a parser passes over. */
function droppedLineFeed(raw: string, parent: Element, node: Text): string | undefined {
  if (!DROPS_LINE_FEED.has(parent.localName) || node.previousSibling) return undefined;
  return /^(?:\r\n?|\n)/.exec(raw)?.[0];
}

/** What the parser takes for a comment also holds instructions to other programs, such as `<?xml … ?>`. */
function commentIn(markup: string): string {
  if (markup.startsWith('<!--')) return markup.slice(4, -3);
  return markup.slice(markup.startsWith('<?') ? 1 : 2, -1);
}

const PLAIN_TEXT = new Set(['script', 'style', 'xmp', 'iframe', 'noembed', 'noframes']);
