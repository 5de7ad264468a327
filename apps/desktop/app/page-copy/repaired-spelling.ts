// Finds the spelling of a page that a parser had to repair: with end tags that close nothing, a form across a table's
// rows, formats that overlap. The text is parsed once more with a mark at both ends of each tag, and where the marks come
// to stand tells which stretch of the text each node was made of.
import { referencesRead } from '#shared/page/dom/inert-markup.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { DROPS_LINE_FEED, skipElement, TagReader } from '#shared/page/markup-tags.ts';
import {
  losesTyping,
  missingId,
  noteTail,
  type Piece,
  plainSpan,
  SourceSpelling,
  type Span,
  type TagPlace,
} from './source-spelling.ts';

export function readRepairedSpelling(source: string, doc: Document): SourceSpelling {
  const cuts = cutsOf(source);
  const marked = parsePage(
    cuts.map(({ at }, i) => markedStretch(source, cuts, i - 1, at) + markFor(i)).join(''),
  );
  const reader = new RepairedReader(source, cuts, marked);
  reader.readChildren(doc, marked, 0);
  releaseParsedDocument(marked);
  return reader.finish();
}

/** A place in the text where a tag begins or ends. */
interface Cut {
  at: number;
  /** The tag that begins here; without one, text does. */
  tag: Tag | null;
}

interface Tag extends TagPlace {
  kind: TagReader['kind'];
  name: string;
}

/** Elements that are taken as one tag: what is in them is text, or follows rules of its own. */
const WHOLE = new Set(
  'script style textarea title xmp iframe noembed noframes noscript template svg math'.split(' '),
);

function cutsOf(source: string): Cut[] {
  const cuts: Cut[] = [{ at: 0, tag: null }];
  const cutAt = (at: number): Cut => {
    if (cuts.at(-1)!.at !== at) cuts.push({ at, tag: null });
    return cuts.at(-1)!;
  };
  const tags = new TagReader(source);
  while (tags.next()) {
    const { kind, name, start, nameEnd, end } = tags;
    let to = end;
    if (kind === 'open' && WHOLE.has(name) && !/^<(?:svg|math)\b.*\/>$/is.test(source.slice(start, end))) {
      to = skipElement(tags);
    } else if (kind === 'open' && DROPS_LINE_FEED.has(name)) {
      to += /^(?:\r\n?|\n)?/.exec(source.slice(end, end + 2))![0].length;
    }
    cutAt(start).tag = { kind, name, start, nameEnd, end };
    if (to === -1) break;
    cutAt(to);
  }
  cutAt(source.length);
  return cuts;
}

/** No page has comments that begin so. */
const MARK = '\u0002';

function markFor(cut: number): string {
  return `<!--${MARK}${cut}-->`;
}

/** Words have a mark of their own: a parser may move them away from those around them. White space would be taken for words then. */
function markedStretch(source: string, cuts: readonly Cut[], cut: number, end: number): string {
  const stretch = source.slice(cuts[cut]?.at ?? 0, end);
  if (cuts[cut]?.tag !== null) return stretch;
  return stretch.replace(/[^ \t\n\r\f]/, (first) => MARK + cut + MARK + first);
}

const BLANK = /^[ \t\n\r\f]*/;

const MARK_IN_WORDS = new RegExp(`${MARK}(\\d+)${MARK}`, 'g');

function wordsIn(node: Node): string {
  const words = node.nodeValue ?? '';
  return words.includes(MARK) ? words.replace(MARK_IN_WORDS, '') : words;
}

function cutIn(node: Node): number | null {
  return node instanceof Comment && node.data.startsWith(MARK) ? Number(node.data.slice(1)) : null;
}

/** The marks that stand in a node of the parsed page: a stretch of `order`, and the first and the last cut among them. */
interface Held {
  from: number;
  to: number;
  first: number;
  last: number;
}

class RepairedReader {
  private readonly spelling = new SourceSpelling();
  /** The cuts in the order in which their marks stand in the parsed page. */
  private readonly order: number[] = [];
  private readonly held = new Map<Node, Held>();
  private readonly inserts: { at: number; text: string }[] = [];
  private readonly source: string;
  private readonly cuts: readonly Cut[];

  constructor(source: string, cuts: readonly Cut[], marked: Document) {
    this.source = source;
    this.cuts = cuts;
    this.spelling.isRepaired = true;
    this.measure(marked);
  }

  private measure(node: Node): Held {
    const held = { from: this.order.length, to: 0, first: this.cuts.length, last: -1 };
    for (let child = node.firstChild; child; child = child.nextSibling) {
      const cut = cutIn(child);
      const inside = cut === null ? this.measure(child) : null;
      if (cut !== null) this.order.push(cut);
      held.first = Math.min(held.first, cut ?? inside!.first);
      held.last = Math.max(held.last, cut ?? inside!.last);
    }
    held.to = this.order.length;
    this.held.set(node, held);
    return held;
  }

  /** `node` is of the copy, `twin` the same one of the marked page. */
  readChildren(node: Node, twin: Node, inner: number): void {
    let lead: number | null = inner;
    let next = twin.firstChild;
    const skipMarks = () => {
      while (next && cutIn(next) !== null) next = next.nextSibling;
    };
    for (let child = node.firstChild; child; child = child.nextSibling) {
      skipMarks();
      const twins: ChildNode[] = [];
      let text = '';
      do {
        if (next?.nodeName !== child.nodeName) return;
        twins.push(next);
        text += wordsIn(next);
        next = next.nextSibling;
        skipMarks();
      } while (child instanceof Text && text.length < child.length);
      if (child instanceof CharacterData && text !== child.data) return;
      const span = child instanceof Element ? this.elementSpan(child, twins[0]!) : this.plainSpan(child, twins);
      if (span) this.spelling.spans.set(child, span);
      if (span && lead !== null) span.lead = lead;
      lead = span && span.end !== -1 ? span.end : null;
      if (child instanceof Element && !WHOLE.has(child.localName)) {
        this.readChildren(child, twins[0]!, span?.inner ?? -1);
      }
    }
  }

  /** A text can be in several pieces, with end tags between them that closed nothing. */
  private plainSpan(node: ChildNode, twins: readonly ChildNode[]): Span | null {
    const span = this.stretch(twins[0]!, twins.at(-1)!);
    if (span || !(node instanceof Text)) return span;
    // Or have come from elsewhere.
    let own = twins.length;
    let stretch: Span | null = null;
    while (!stretch && --own) stretch = this.stretch(twins[0]!, twins[own - 1]!);
    const pieces = this.piecesOf(twins.slice(own));
    const [only, ...others] = pieces;
    if (!stretch && !node.nextSibling && only?.end && only.start !== -1 && !others.length)
      return plainSpan(only.start, only.end);
    noteTail(this.spelling, { text: node, own: twins.slice(0, own).map(wordsIn).join(''), pieces });
    if (stretch) return stretch;
    const before = this.cuts[this.order[this.held.get(twins[0]!)!.from - 1] ?? -1];
    return before ? plainSpan(before.at, before.at) : null;
  }

  private piecesOf(twins: readonly Node[]): Piece[] {
    const pieces: Piece[] = [];
    const add = (says: string, cut?: number) => {
      const [start, end] = cut === undefined ? [-1, -1] : [this.cuts[cut]!.at, this.cuts[cut + 1]!.at];
      if (says) pieces.push({ says, start, end });
    };
    const marked = twins.map(({ nodeValue }) => nodeValue).join('');
    // Numbers and words by turns.
    const parts = marked.split(MARK_IN_WORDS);
    const known = new Map<string, string>();
    let left = parts[0]!;
    for (let i = 1; i < parts.length; i += 2) {
      const cut = Number(parts[i]);
      const raw = this.source.slice(this.cuts[cut]!.at, this.cuts[cut + 1]!.at);
      // An old page may have thousands of the same.
      const said = known.get(raw) ?? wordsOf(raw);
      known.set(raw, said);
      // Its mark stands before its first letter.
      const at = left.length - said.search(/[^ \t\n\f]/);
      left += parts[i + 1];
      if (!left.startsWith(said, at)) continue;
      add(left.slice(0, at));
      add(said, cut);
      left = left.slice(at + said.length);
    }
    add(left);
    return pieces;
  }

  private stretch(first: Node, last: Node): Span | null {
    const from = this.held.get(first)!.from - 1;
    const { to } = this.held.get(last)!;
    const [start, end] = [this.order[from], this.order[to]];
    if (start === undefined || end === undefined || end - start !== to - from) return null;
    const isOfItsKind = (cut: number) => (this.cuts[cut]!.tag === null) === first instanceof Text;
    if (!isOfItsKind(start) || !isOfItsKind(end - 1)) return null;
    const at = this.cuts[start]!.at;
    // At the beginning of a page, white space is passed over.
    const isPassed = first instanceof Text && !/^[ \t\n\f]/.test(wordsIn(first));
    const blank = isPassed ? BLANK.exec(this.source.slice(at, this.cuts[start + 1]!.at))![0].length : 0;
    return plainSpan(at + blank, this.cuts[end]!.at);
  }

  private elementSpan(el: Element, twin: Node): Span | null {
    const { from, to, first, last: lastInside } = this.held.get(twin)!;
    const outside = this.order[from - 1];
    if (outside === undefined) return null;
    const isEmpty = from === to;
    const ownTag = (cut: number) => {
      const tag = this.cuts[cut]?.tag;
      return tag?.kind === 'open' && isNameOf(tag.name, el) ? tag : null;
    };
    // One that was moved is known by the mark behind its own tag: out of a table, or from behind the end of the page.
    const behind = this.order[from]! - 1;
    const before = isEmpty ? (ownTag(behind) ? behind : outside) : first - 1;
    const follows = !isEmpty || this.order[from] === before + 1;
    const tag = follows ? ownTag(before) : null;
    if (tag) this.noteTag(el, tag);
    else if (!IN_EVERY_PAGE.has(el.localName)) this.spelling.hidesIds = true;
    if (!tag && FORMATS.has(el.localName)) this.spelling.crossing.add(el);
    if (!follows) return null;
    const start = this.cuts[before]!.at;
    if (isEmpty) {
      const end = this.cuts[before + 1]!.at;
      const inner = tag?.end ?? start;
      return { start, lead: start, inner, innerEnd: tag ? end : start, end, endsSilently: false };
    }
    const inner = tag ? this.cuts[first]!.at : start;
    const last = el.localName === 'body' ? this.bodyEnd(lastInside) : lastInside;
    const closing = this.cuts[last]!.tag;
    const isClosed = closing?.kind === 'close' && (isNameOf(closing.name, el) || isHeading(closing.name, el));
    if (!isClosed && last - before !== to - from)
      return { start, lead: start, inner, innerEnd: -1, end: -1, endsSilently: false };
    if (!isClosed && FORMATS.has(el.localName)) this.spelling.crossing.add(el);
    const innerEnd = this.cuts[last]!.at;
    const end = isClosed ? this.cuts[last + 1]!.at : innerEnd;
    const span = { start, lead: start, inner, innerEnd, end, endsSilently: !isClosed };
    if (before > outside) this.spelling.moved.push(span);
    return span;
  }

  /** Words behind it belong to the page, too, and begin the body anew. */
  private bodyEnd(last: number): number {
    const end = this.cuts.findIndex(({ tag }) => tag?.kind === 'close' && tag.name === 'body');
    return end === -1 ? last : Math.min(last, end);
  }

  private noteTag(el: Element, tag: Tag): void {
    const missing = missingId(el, this.source, tag);
    if (missing === 'other' || losesTyping(el, this.source.slice(tag.start, tag.end)))
      this.spelling.retagged.add(el);
    if (missing && missing !== 'other') this.inserts.push(missing);
  }

  /** Puts the missing ids into the text and moves all spans along. */
  finish(): SourceSpelling {
    const { spelling, inserts, source } = this;
    inserts.sort((a, b) => a.at - b.at);
    const shifts = new Int32Array(source.length + 2);
    let at = 0;
    for (const { at: place, text } of inserts) {
      spelling.text += source.slice(at, place) + text;
      at = place;
      shifts[place + 1]! += text.length;
    }
    spelling.text += source.slice(at);
    for (let i = 1; i < shifts.length; i++) shifts[i]! += shifts[i - 1]!;
    const moved = (place: number) => (place === -1 ? -1 : place + shifts[place]!);
    for (const span of spelling.spans.values()) {
      span.start = moved(span.start);
      span.lead = moved(span.lead);
      span.inner = moved(span.inner);
      span.innerEnd = moved(span.innerEnd);
      span.end = moved(span.end);
    }
    for (const { pieces } of new Set(spelling.tails.values())) {
      for (const piece of pieces) {
        piece.start = moved(piece.start);
        piece.end = moved(piece.end);
        if (piece.start !== -1) spelling.moved.push(piece);
      }
    }
    spelling.moved.sort((a, b) => a.start - b.start);
    return spelling;
  }
}

/** What a parser makes of a stretch without tags. */
function wordsOf(raw: string): string {
  const text = raw.replace(/\r\n?/g, '\n');
  return text.includes('&') ? referencesRead(text) : text;
}

/** What a parser opens again in the next block when it wasn't closed. */
const FORMATS = new Set('a b big code em font i nobr s small strike strong tt u'.split(' '));

const IN_EVERY_PAGE = new Set(['html', 'head', 'body']);

function isNameOf(tagName: string, el: Element): boolean {
  return tagName === el.localName || (tagName === 'image' && el.localName === 'img');
}

/** Any heading's end tag closes a heading. */
function isHeading(tagName: string, el: Element): boolean {
  return /^h[1-6]$/.test(tagName) && /^h[1-6]$/.test(el.localName);
}
