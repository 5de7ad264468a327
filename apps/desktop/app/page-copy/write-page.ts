// Writes a page copy as the text of its file. A copy that nobody changed gives its own text back, byte for byte. Of a
// changed one, the parts that nobody touched keep the author's spelling, and the rest is written as browsers write it.
//
// Parsing the text gives the copy again.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import { DROPS_LINE_FEED, keepLeadingLineFeeds, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import type { SourceDocument } from './source-document.ts';
import type { SourceSpelling, Span } from './source-spelling.ts';
import { type SourceText, sourceTextOf } from './source-text.ts';

export function pageText(page: SourceDocument): string {
  const source = sourceTextOf(page.doc);
  if (!source) return writtenAnew(page);
  return source.current(() => {
    const { spelling } = source;
    return spelling?.spans.size ? new SpelledWriter(source, spelling).write(page.doc) : writtenAnew(page);
  });
}

/** The page with the id of every element, which the text of a copy that nobody has changed may lack. */
export function textWithIds(page: SourceDocument): string {
  const source = sourceTextOf(page.doc);
  const text = pageText(page);
  if (page.healedCount === 0 || text !== source?.text) return text;
  return writtenAnew(page);
}

/** The whole copy as browsers write it, whatever its text was. A fragment gives the body's content. */
export function writtenAnew({ doc, isFullDocument }: SourceDocument): string {
  const { documentElement: root, body } = doc;
  if (!root) return '';
  const content = isFullDocument ? markupOf(root) : body ? bodyContent(body) : '';
  return `${beforeRoot(root)}${content}${afterRoot(root)}`;
}

/** With the body's own tag where the content can't do without. */
function bodyContent(body: HTMLElement): string {
  const hasOwnAttributes = [...body.attributes].some((attribute) => attribute.value !== elementIdOf(body));
  return hasOwnAttributes || needsStartTag(body) ? markupOf(body) : keepLeadingLineFeeds(body.innerHTML);
}

class SpelledWriter {
  private readonly pieces: string[] = [];
  private readonly source: SourceText;
  private readonly spelling: SourceSpelling;
  private readonly usesCarriageReturns: boolean;
  /** The white space after the body still belongs to the body's last text. */
  private readonly endStands: boolean;

  constructor(source: SourceText, spelling: SourceSpelling) {
    this.source = source;
    this.spelling = spelling;
    this.usesCarriageReturns = source.text.includes('\r\n');
    const last = spelling.textAcrossEnd;
    this.endStands = !last || (last === last.ownerDocument.body?.lastChild && this.standsAlone(last));
  }

  write(doc: Document): string {
    const { text, spans } = this.spelling;
    const root = doc.documentElement;
    const { start, end } = spans.get(root)!;
    this.copy(0, start);
    this.writeElement(root);
    if (end !== -1 && this.endStands) this.copy(end, text.length);
    else this.add(afterRoot(root));
    return this.pieces.join('');
  }

  private writeElement(el: Element): void {
    const span = this.spelling.spans.get(el);
    if (!span || WRITTEN_WHOLE.has(el.localName)) {
      this.add(markupOf(el));
      return;
    }
    const tagStands = this.source.ownTextStands(el) && (span.inner > span.start || !needsStartTag(el));
    if (tagStands) this.copy(span.start, span.inner);
    else this.add(startTagOf(el));
    const changes = span.end === -1 ? null : this.source.changesIn(el);
    if (changes) this.writeChanges(changes, span);
    else this.writeChildren(el instanceof HTMLTemplateElement ? el.content : el, span.inner);
    this.writeEndTag(el, span);
  }

  /** The children stand as they did: only the changed ones are written, whatever their number. */
  private writeChanges(changes: Iterable<Node>, { inner, innerEnd }: Span): void {
    const spanOf = (child: Node) => this.spelling.spans.get(child)!;
    let at = inner;
    for (const child of [...changes].sort((a, b) => spanOf(a).start - spanOf(b).start)) {
      this.copy(at, spanOf(child).start);
      this.writeNode(child);
      at = spanOf(child).end;
    }
    this.copy(at, innerEnd);
  }

  private writeNode(node: Node): void {
    if (node instanceof Element) this.writeElement(node);
    else this.add(node instanceof Text ? escapedText(node.data) : `<!--${node.nodeValue}-->`);
  }

  /** What stands side by side in the source and in the copy is taken over in one piece. */
  private writeChildren(parent: Node, inner: number): void {
    let from = inner;
    let to = inner;
    let last: Node | null = null;
    const copyRun = () => {
      this.copy(from, to);
      if (last instanceof Element && this.spelling.spans.get(last)!.endsSilently) this.closeSilent(last);
      last = null;
    };
    for (let child = parent.firstChild; child; child = child.nextSibling) {
      const span = this.spelling.spans.get(child);
      if (span?.lead !== to) {
        copyRun();
        from = to = span?.start ?? -1;
      }
      if (span && this.keepsSpelling(child, span)) {
        to = span.end;
        last = child;
        continue;
      }
      if (span) to = span.start;
      copyRun();
      this.writeNode(child);
      from = to = span?.end ?? -1;
    }
    copyRun();
  }

  private keepsSpelling(node: Node, span: Span): boolean {
    if (span.end === -1 || !this.source.stands(node)) return false;
    if (!(node instanceof Text)) return true;
    return this.standsAlone(node) && (node !== this.spelling.textAcrossEnd || this.endStands);
  }

  /** Two texts that came together could read as one character reference. */
  private standsAlone(text: Text): boolean {
    return (
      this.source.stands(text) && !(text.nextSibling instanceof Text || text.previousSibling instanceof Text)
    );
  }

  private writeEndTag(el: Element, span: Span): void {
    const hasNoTags = span.inner === span.start && IN_EVERY_PAGE.has(el.localName);
    if (span.endsSilently) this.closeSilent(el);
    else if (span.end !== -1 && (this.endStands || el.localName !== 'html')) this.copy(span.innerEnd, span.end);
    else if (!hasNoTags) this.add(`</${el.localName}>`);
  }

  /** What stood after the element ended it; something else may stand there now. */
  private closeSilent(el: Element): void {
    if (!IN_EVERY_PAGE.has(el.localName)) this.add(`</${el.localName}>`);
  }

  private copy(from: number, to: number): void {
    if (to > from) this.pieces.push(this.spelling.text.slice(from, to));
  }

  private add(markup: string): void {
    this.pieces.push(this.usesCarriageReturns ? markup.replaceAll('\n', '\r\n') : markup);
  }
}

/** Their text follows rules of its own. */
const WRITTEN_WHOLE = new Set([
  ...DROPS_LINE_FEED,
  ...['script', 'style', 'title', 'xmp', 'iframe', 'noembed', 'noframes', 'plaintext'],
]);

/** A page has these, tags or not. */
const IN_EVERY_PAGE = new Set(['html', 'head', 'body']);

/** Without its start tag, what the body begins with would be read as a part of the head or be dropped. */
function needsStartTag(el: Element): boolean {
  if (el.localName !== 'body') return false;
  let first = el.firstChild;
  while (first instanceof Text && !first.data) first = first.nextSibling;
  if (!first) return false;
  if (first instanceof Text) return /^[ \t\n\r\f]/.test(first.data);
  return first instanceof Comment || BELONGS_INTO_HEAD.has((first as Element).localName);
}

const BELONGS_INTO_HEAD = new Set('base link meta noscript script style template title'.split(' '));

function startTagOf(el: Element): string {
  const alone = markupOf(el.cloneNode(false) as Element);
  return VOID_ELEMENTS.has(el.localName) ? alone : alone.slice(0, alone.lastIndexOf('</'));
}

function escapedText(text: string): string {
  return text.replace(/[&<>\u00a0\r]/g, (c) => ESCAPED[c]!);
}

const ESCAPED: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '\u00a0': '&nbsp;',
  '\r': '&#13;',
};

function beforeRoot(root: Element): string {
  let text = '';
  for (let node = root.previousSibling; node; node = node.previousSibling)
    text = `${besideRoot(node)}\n${text}`;
  return text;
}

/** Nothing but comments: a parser would take anything else into the body. */
function afterRoot(root: Element): string {
  let text = '';
  for (let node = root.nextSibling; node; node = node.nextSibling) text += besideRoot(node);
  return text;
}

function besideRoot(node: Node): string {
  if (node instanceof Comment) return `<!--${node.data}-->`;
  if (!(node instanceof DocumentType)) return '';
  const { name, publicId, systemId } = node;
  const ids = publicId ? ` PUBLIC "${publicId}"` : systemId ? ' SYSTEM' : '';
  return `<!DOCTYPE ${name}${ids}${systemId ? ` "${systemId}"` : ''}>`;
}
