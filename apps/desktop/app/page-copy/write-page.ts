// Writes a page copy as the text of its file. A copy that nobody changed gives its own text back, byte for byte. Of a
// changed one, the parts that nobody touched keep the author's spelling, and the rest is written as browsers write it.
//
// Parsing the text gives the copy again.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import { DROPS_LINE_FEED, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { TYPED_BACKSLASH } from '#shared/text/escape-html.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { editionOf } from './copy-watch.ts';
import { sharedAmong } from './joined-text.ts';
import { respelled, respelledTag, spellingIn, typedMarkup, withoutSigns } from './respelled-text.ts';
import { readsAs } from './same-page.ts';
import type { SourceDocument } from './source-document.ts';
import type { SourceSpelling, Span, Tail } from './source-spelling.ts';
import { beforeChange, type Edit, type SourceText, sourceTextOf } from './source-text.ts';

export function pageText(page: SourceDocument): string {
  const source = sourceTextOf(page.doc);
  if (!source) return writtenAnew(page);
  return source.current(() => {
    const { spelling } = source;
    return spelling ? spelledOrAnew(source, spelling, page) : writtenAnew(page);
  });
}

function spelledOrAnew(source: SourceText, spelling: SourceSpelling, page: SourceDocument): string {
  return spelledText(source, spelling, page.doc) || anewBeside(source, spelling, page);
}

/** Written anew, but for what tells typed words from TeX. */
function anewBeside(source: SourceText, spelling: SourceSpelling, page: SourceDocument): string {
  return writtenAnew(page, (el) => typedMarkup(el, (text) => isTyped(source, spelling, text)));
}

function isTyped(source: SourceText, spelling: SourceSpelling, text: Text): boolean {
  const span = spelling.spans.get(text);
  const stands = span !== undefined && source.stands(text);
  return !stands || spelling.text.slice(span.start, span.end).includes(TYPED_BACKSLASH);
}

/** Null when the change has no certain place in the author's text. */
function spelledText(source: SourceText, spelling: SourceSpelling, doc: Document): string | null {
  const text = new SpelledWriter(source, spelling).write(doc);
  if (text && (!spelling.isRepaired || readsAs(text, doc))) return text;
  if (!spelling.crossing.size) return null;
  source.respell(spelling.crossing);
  return spelledText(source, spelling, doc);
}

/** The page with the id of every element, which the text of a copy that nobody has changed may lack. */
export function textWithIds(page: SourceDocument): string {
  const text = pageText(page);
  if (holdsAllIds(page, text)) return text;
  const edition = editionOf(page.doc);
  const known = withIds.get(page.doc);
  if (known && known.edition === edition) return known.text;
  const named = text.includes(TYPED_BACKSLASH) ? namedBesideTyped(page) : writtenAnew(page);
  withIds.set(page.doc, { edition, text: named });
  return named;
}

/** An opening page asks for it several times, and a long one takes a while. */
const withIds = new WeakMap<Document, { edition: number; text: string }>();

function namedBesideTyped(page: SourceDocument): string {
  beforeChange(page.doc);
  const source = sourceTextOf(page.doc);
  return source?.spelling ? anewBeside(source, source.spelling, page) : writtenAnew(page);
}

/**
 * The page with the ids that its own tags can hold, and otherwise letter for letter as it is: of an element without tags,
 * such as a table's body, the file has none.
 */
export function textWithTagIds(page: SourceDocument): string {
  beforeChange(page.doc);
  const source = sourceTextOf(page.doc);
  const text = pageText(page);
  if (page.healedCount === 0 || text !== source?.text) return text;
  return source.spelling ? spelledOrAnew(source, source.spelling, page) : writtenAnew(page);
}

/** Whether `text`, which the copy writes now, holds the id of every element. */
export function holdsAllIds(page: SourceDocument, text: string): boolean {
  const source = sourceTextOf(page.doc);
  return page.healedCount === 0 || (text !== source?.text && !source?.spelling?.hidesIds);
}

/** The whole copy as browsers write it, whatever its text was. A fragment gives the body's content. */
export function writtenAnew({ doc, isFullDocument }: SourceDocument, markup = markupOf): string {
  const { documentElement: root, body } = doc;
  if (!root) return '';
  const content = isFullDocument ? markup(root) : body ? bodyContent(body, markup) : '';
  return `${beforeRoot(root)}${content}${afterRoot(root)}`;
}

/** With the body's own tag where the content can't do without. */
function bodyContent(body: HTMLElement, markup: typeof markupOf): string {
  const hasOwnAttributes = [...body.attributes].some((attribute) => attribute.value !== elementIdOf(body));
  if (hasOwnAttributes || needsStartTag(body)) return markup(body);
  const whole = markup(body);
  return whole.slice(whole.indexOf('>') + 1, -'</body>'.length);
}

/** Where as many rows have changed, what was written of them is kept: a letter writes only its own anew. */
const MANY = 100;

/** Changes the source text only where the copy has changed. */
class SpelledWriter {
  private edits: Edit[] = [];
  private readonly source: SourceText;
  private readonly spelling: SourceSpelling;
  private readonly usesCarriageReturns: boolean;

  constructor(source: SourceText, spelling: SourceSpelling) {
    this.source = source;
    this.spelling = spelling;
    this.usesCarriageReturns = source.text.includes('\r\n');
  }

  /** Null when the change has no certain place in the text. */
  write(doc: Document): string | null {
    return this.follow(doc.documentElement) ? this.edited(0, this.spelling.text.length, this.edits) : null;
  }

  /** Notes the edits that make the element's text say what the element is now; false when there are none such. */
  private follow(el: Element): boolean {
    const span = this.spelling.spans.get(el);
    if (!span) return false;
    const noted = this.edits.length;
    if (this.followInside(el, span)) return true;
    this.edits.length = noted;
    if (span.end === -1 || IN_EVERY_PAGE.has(el.localName)) return false;
    this.note(span.start, span.end, this.markupOf(el));
    return true;
  }

  private followInside(el: Element, span: Span): boolean {
    if (WRITTEN_WHOLE.has(el.localName)) return false;
    const before = this.edits.length;
    const hasTag = span.inner > span.start;
    // What a part of a drawing holds now would stand behind a tag that ends itself.
    if (el.firstChild && !(el instanceof HTMLElement) && this.spelling.text.endsWith('/>', span.inner))
      return false;
    if (!this.source.ownTextStands(el) || (!hasTag && needsStartTag(el, (text) => this.saidNow(text)[0]!))) {
      if (!hasTag && !TAG_IS_OPTIONAL.has(el.localName)) return false;
      const tag = hasTag ? respelledTag(this.spelling.text.slice(span.start, span.inner), el) : startTagOf(el);
      this.note(span.start, span.inner, tag);
    }
    const changes = this.source.changesIn(el);
    const noted = this.edits.length;
    if (changes && this.followChildren(changes)) return true;
    this.edits.length = noted;
    if (span.end === -1 || DROPS_LINE_FEED.has(el.localName)) return false;
    const children = this.childrenOf(el, span);
    // A row calls for a table's body by itself.
    const needsNone = before === noted && el.firstChild instanceof HTMLTableRowElement;
    if (hasTag || needsNone || IN_EVERY_PAGE.has(el.localName)) {
      this.note(span.inner, span.innerEnd, children, false);
      return true;
    }
    // What a table's body holds now might not call for one.
    if (!TAG_IS_OPTIONAL.has(el.localName)) return false;
    this.edits.length = before;
    this.note(span.start, span.end, `${startTagOf(el)}${children}</${el.localName}>`, false);
    return true;
  }

  /** The children stand as they did: only the changed ones are looked at, whatever their number. */
  private followChildren(changed: Iterable<Node>): boolean {
    const placed = Array.from(changed, (child) => ({ child, span: this.spelling.spans.get(child) }));
    placed.sort((a, b) => (a.span?.start ?? -1) - (b.span?.start ?? -1));
    for (const { child, span } of placed) {
      if (child instanceof Element) {
        if (placed.length < MANY) {
          if (!this.follow(child)) return false;
          continue;
        }
        const writing = this.source.writingOf(child);
        if (writing.edits === undefined) writing.edits = this.editsOf(child);
        const { edits } = writing;
        if (!edits) return false;
        for (const edit of edits) this.edits.push(edit);
      } else if (span && (!(child instanceof Text) || standsAlone(child))) {
        this.note(span.start, span.end, this.wordsOf(child, span), false);
        if (child instanceof Text) this.followTail(child);
      } else {
        return false;
      }
    }
    return true;
  }

  /** Notes what has changed in those words of a text that stand elsewhere. */
  private followTail(text: Text): void {
    const [, ...says] = this.saidNow(text);
    for (const [at, { start, end, says: said }] of (this.tailOf(text)?.pieces ?? []).entries())
      if (says[at] !== said) this.note(start, end, this.respelled(text, start, end, says[at]!), false);
  }

  /** What the text says by itself now, and then each of its pieces that stand elsewhere. */
  private saidNow(text: Text): string[] {
    const { own, pieces } = this.tailOf(text) ?? { own: '', pieces: [] };
    const said = pieces.map(({ says }) => says);
    const { length } = said.join('');
    if (text.data.endsWith(said.join(''))) return [text.data.slice(0, text.length - length), ...said];
    const now = sharedAmong([own, ...said], text.data);
    const isLost = pieces.some(({ start, says }, at) => start === -1 && now[at + 1] !== says);
    return isLost ? [text.data, ...said] : now;
  }

  private tailOf(text: Text): Tail | undefined {
    const { tails } = this.spelling;
    const tail = tails.get(text.nextSibling ?? text);
    if (tail || text.nextSibling) return tail;
    const last = tails.get(null);
    return last && !last.text.isConnected && isLastInBody(text) ? last : undefined;
  }

  /** Those that `follow` notes; null where it finds none. */
  private editsOf(el: Element): readonly Edit[] | null {
    const outer = this.edits;
    this.edits = [];
    const edits = this.follow(el) ? this.edits : null;
    this.edits = outer;
    return edits;
  }

  /** What stands side by side in the source and in the copy is taken over in one piece. */
  private childrenOf(el: Element, { inner, innerEnd }: Span): string {
    let text = '';
    let from = inner;
    let to = inner;
    /** Up to here, what a parser has moved away is where it was. */
    let passed = inner;
    let last: Node | null = null;
    const isLong = el.childElementCount >= MANY;
    const isBody = el.localName === 'body';
    const passTo = (place: number) => {
      text += this.movedFrom(passed, place);
      passed = Math.max(passed, place);
    };
    const copyRun = () => {
      if (to > from) text += this.spelling.text.slice(from, to);
      passed = Math.max(passed, to);
      const isFollowedAsBefore = to === innerEnd && last === el.lastChild;
      if (!isFollowedAsBefore && last instanceof Element && this.spelling.spans.get(last)!.endsSilently)
        text += `</${last.localName}>`;
      last = null;
    };
    for (let child = el.firstChild; child; child = child.nextSibling) {
      const span = this.spelling.spans.get(child);
      // It stands behind the end of the page, and stays there.
      if (isBody && span && span.end > innerEnd && this.source.stands(child)) continue;
      if (span?.lead !== to) {
        copyRun();
        from = to = span?.start ?? -1;
        passTo(from);
      }
      if (
        span &&
        span.end !== -1 &&
        this.source.stands(child) &&
        (!(child instanceof Text) || standsAlone(child))
      ) {
        to = span.end;
        last = child;
        continue;
      }
      if (span) to = span.start;
      copyRun();
      if (isLong && child instanceof Element)
        text += this.source.writingOf(child).text ??= this.markupNow(child, span);
      else text += this.markupNow(child, span);
      from = to = span?.end ?? -1;
      passed = Math.max(passed, to);
    }
    copyRun();
    passTo(innerEnd);
    return text;
  }

  /** What a parser has moved away from this stretch of the source. */
  private movedFrom(from: number, to: number): string {
    const { moved, text } = this.spelling;
    let words = '';
    if (from >= to || !moved.length) return words;
    for (let at = firstWhere(moved, ({ start }) => start >= from); moved[at] && moved[at]!.end <= to; at++) {
      const { start, end } = moved[at]!;
      if (start >= from) words += text.slice(start, (from = end));
    }
    return words;
  }

  /** A child whose place among its neighbours may be new: nothing after it can be counted on to end it. */
  private markupNow(node: Node, span: Span | undefined): string {
    if (!(node instanceof Element)) return this.wordsOf(node, span);
    if (!span || span.end === -1) return this.inLinesOfFile(this.markupOf(node));
    const outer = this.edits;
    this.edits = [];
    const isFollowed = this.followInside(node, span);
    const text = isFollowed
      ? this.edited(span.start, span.end, this.edits) + (span.endsSilently ? `</${node.localName}>` : '')
      : this.inLinesOfFile(this.markupOf(node));
    this.edits = outer;
    return text;
  }

  /** A text or a comment as markup. */
  private wordsOf(node: Node, span: Span | undefined): string {
    if (!(node instanceof Text)) return this.inLinesOfFile(`<!--${node.nodeValue}-->`);
    const words = this.saidNow(node)[0]!;
    if (!span || !standsAlone(node)) return this.inLinesOfFile(spellingIn(node.parentElement)(words));
    // A line feed right after some start tags is passed over: a new one needs another before it.
    const isSwallowed =
      words.startsWith('\n') &&
      !node.previousSibling &&
      DROPS_LINE_FEED.has(node.parentElement?.localName ?? '') &&
      this.spelling.text[span.start - 1] === '>';
    return (isSwallowed ? '\n' : '') + this.respelled(node, span.start, span.end, words);
  }

  /** The stretch of the source in which the text stands, with other words. */
  private respelled(text: Text, from: number, to: number, words: string): string {
    const lineEnd = this.usesCarriageReturns ? '\r\n' : '\n';
    return respelled(this.spelling.text.slice(from, to), words, lineEnd, spellingIn(text.parentElement));
  }

  private markupOf(el: Element): string {
    // A new column of a sheet can have thousands of them.
    if (el.localName === 'td' && !el.firstChild && !el.attributes.length) return '<td></td>';
    return typedMarkup(el, (text) => isTyped(this.source, this.spelling, text));
  }

  private note(from: number, to: number, markup: string, isNew = true): void {
    this.edits.push({ from, to, text: isNew ? this.inLinesOfFile(markup) : markup });
  }

  private inLinesOfFile(markup: string): string {
    return this.usesCarriageReturns ? markup.replace(/\r?\n/g, '\r\n') : markup;
  }

  private edited(from: number, to: number, edits: readonly Edit[]): string {
    const pieces: string[] = [];
    let at = from;
    // What a parser has moved is reached in another order than it stands in.
    const inOrder = this.spelling.moved.length ? edits.toSorted((one, other) => one.from - other.from) : edits;
    for (const edit of inOrder) {
      pieces.push(this.spelling.text.slice(at, edit.from), edit.text);
      at = edit.to;
    }
    pieces.push(this.spelling.text.slice(at, to));
    return pieces.join('');
  }
}

/** Two texts that came together could read as one character reference. */
function standsAlone(text: Text): boolean {
  return !(text.nextSibling instanceof Text || text.previousSibling instanceof Text);
}

function isLastInBody(node: Node): boolean {
  return node.parentNode === node.ownerDocument?.body && !node.nextSibling;
}

/** Their text follows rules of its own. */
const WRITTEN_WHOLE = new Set(
  'script style textarea title xmp iframe noembed noframes noscript plaintext template'.split(' '),
);

/** A parser gives these their start tag wherever they belong. */
const TAG_IS_OPTIONAL = new Set(['html', 'head', 'body', 'tbody', 'colgroup']);

/** A page has these, tags or not. */
const IN_EVERY_PAGE = new Set(['html', 'head', 'body']);

/** Without its start tag, what the body begins with would be read as a part of the head or be dropped. */
function needsStartTag(el: Element, wordsOf = (text: Text) => text.data): boolean {
  if (el.localName !== 'body') return false;
  let first = el.firstChild;
  while (first instanceof Text && !wordsOf(first)) first = first.nextSibling;
  if (!first) return false;
  if (first instanceof Text) return /^[ \t\n\r\f]/.test(first.data);
  return first instanceof Comment || BELONGS_INTO_HEAD.has((first as Element).localName);
}

const BELONGS_INTO_HEAD = new Set('base link meta noscript script style template title'.split(' '));

function startTagOf(el: Element): string {
  const alone = markupOf(el.cloneNode(false) as Element);
  const tag = VOID_ELEMENTS.has(el.localName) ? alone : alone.slice(0, alone.lastIndexOf('</'));
  return `${withoutSigns(tag.slice(0, -1))}>`;
}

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
