// Finds the spelling of a page that a parser had to repair: with end tags that close nothing, a form across a table's
// rows, formats that overlap. The text is parsed once more with a mark at both ends of each tag, and where the marks come
// to stand tells which stretch of the text each node was made of.
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { DROPS_LINE_FEED, skipElement, TagReader } from '#shared/page/markup-tags.ts';
import {
  isBlank,
  losesTyping,
  missingId,
  plainSpan,
  SourceSpelling,
  type Span,
  type TagPlace,
} from './source-spelling.ts';

export function readRepairedSpelling(source: string, doc: Document): SourceSpelling {
  const cuts = cutsOf(source);
  const marked = parsePage(
    cuts.map(({ at }, i) => source.slice(cuts[i - 1]?.at ?? 0, at) + markFor(i)).join(''),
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

function cutIn(node: Node): number | null {
  return node instanceof Comment && node.data.startsWith(MARK) ? Number(node.data.slice(1)) : null;
}

class RepairedReader {
  private readonly spelling = new SourceSpelling();
  /** The cuts in the order in which their marks stand in the parsed page. */
  private readonly order: number[] = [];
  /** For each node of the parsed page: the stretch of `order` that stands in it. */
  private readonly held = new Map<Node, { from: number; to: number }>();
  private readonly inserts: { at: number; text: string }[] = [];
  private readonly source: string;
  private readonly cuts: readonly Cut[];

  constructor(source: string, cuts: readonly Cut[], marked: Document) {
    this.source = source;
    this.cuts = cuts;
    this.spelling.isRepaired = true;
    this.measure(marked);
  }

  private measure(node: Node): void {
    const from = this.order.length;
    for (let child = node.firstChild; child; child = child.nextSibling) {
      const cut = cutIn(child);
      if (cut === null) this.measure(child);
      else this.order.push(cut);
    }
    this.held.set(node, { from, to: this.order.length });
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
        text += next.nodeValue ?? '';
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
  private plainSpan(node: ChildNode, twins: ChildNode[]): Span | null {
    const span = this.stretch(twins[0]!, twins.at(-1)!);
    if (span || twins.length === 1 || !isLastInPage(node)) return span;
    const tail = twins
      .slice(1)
      .map((twin) => twin.nodeValue)
      .join('');
    if (!isBlank(tail)) return null;
    this.spelling.acrossEnd = { text: node as Text, tail };
    return this.stretch(twins[0]!, twins[0]!);
  }

  private stretch(first: Node, last: Node): Span | null {
    const from = this.held.get(first)!.from - 1;
    const { to } = this.held.get(last)!;
    const [start, end] = [this.order[from], this.order[to]];
    if (start === undefined || end === undefined || end - start !== to - from) return null;
    const isOfItsKind = (cut: number) => (this.cuts[cut]!.tag === null) === first instanceof Text;
    if (!isOfItsKind(start) || !isOfItsKind(end - 1)) return null;
    return plainSpan(this.cuts[start]!.at, this.cuts[end]!.at);
  }

  private elementSpan(el: Element, twin: Node): Span | null {
    const { from, to } = this.held.get(twin)!;
    const before = this.order[from - 1];
    if (before === undefined) return null;
    const tag = this.cuts[before]!.tag;
    const isOwn = tag?.kind === 'open' && isNameOf(tag.name, el);
    const follows = this.order[from] === before + 1;
    if (follows && isOwn) this.noteTag(el, tag);
    else if (!IN_EVERY_PAGE.has(el.localName)) this.spelling.hidesIds = true;
    const start = this.cuts[before]!.at;
    if (from === to) {
      if (!follows) return null;
      const end = this.cuts[before + 1]!.at;
      const inner = isOwn ? tag.end : start;
      return { start, lead: start, inner, innerEnd: isOwn ? end : start, end, endsSilently: false };
    }
    if (!follows) return null;
    const inner = isOwn ? this.cuts[before + 1]!.at : start;
    const last = this.order[to - 1]!;
    if (last - before !== to - from)
      return { start, lead: start, inner, innerEnd: -1, end: -1, endsSilently: false };
    const closing = this.cuts[last]!.tag;
    const isClosed = closing?.kind === 'close' && (isNameOf(closing.name, el) || isHeading(closing.name, el));
    const innerEnd = this.cuts[last]!.at;
    const end = isClosed ? this.cuts[last + 1]!.at : innerEnd;
    return { start, lead: start, inner, innerEnd, end, endsSilently: !isClosed };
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
    return spelling;
  }
}

const IN_EVERY_PAGE = new Set(['html', 'head', 'body']);

function isNameOf(tagName: string, el: Element): boolean {
  return tagName === el.localName || (tagName === 'image' && el.localName === 'img');
}

function isLastInPage(node: Node): boolean {
  let last: Node | null = node.ownerDocument!.body;
  while (last && last !== node) last = last.lastChild;
  return last === node;
}

/** Any heading's end tag closes a heading. */
function isHeading(tagName: string, el: Element): boolean {
  return /^h[1-6]$/.test(tagName) && /^h[1-6]$/.test(el.localName);
}
