/**
 * What somebody signs when they sign a document: its words and media, as text. Signing itself does not change it, and neither does how the
 * page is laid out. Whatever else people see does, also where the markup gives it out as something that the program writes.
 *
 * Documents are read through a small adapter, so that the same code serves a page that is open and parsed markup.
 */
import { OVERLAY_ATTR } from '../page/editor-marks.ts';
import { NAME_MAX } from '../page/signature-request.ts';
import { oneLine } from '../text/one-line.ts';
import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR, FIELD_ATTR, FIELD_REF_ATTR, TOC_ATTR } from './document-markup.ts';
import { EMPTY_CONTENTS } from './empty-contents.ts';
import { SIGNATURE_ATTR, SIGNATURE_MARK_ATTR } from './signature-line.ts';
import { SUGGESTION_ATTRS } from './suggestion-marks.ts';

/** What reading a document needs of its nodes. */
export interface TabReader<N> {
  isText(node: N): boolean;
  textOf(node: N): string;
  isElement(node: N): boolean;
  attribute(el: N, name: string): string | null;
  /** In any case. */
  tagName(el: N): string;
  children(el: N): Iterable<N>;
}

/** The text whose SHA-256 stands for a whole document: the line of each tab, in their order, and what else stands on the page. */
export function documentLines<N>(tabs: readonly N[], page: N, read: TabReader<N>): string {
  const isElsewhere = (node: N) =>
    tabs.includes(node) || (read.isElement(node) && UNSEEN_TAGS.has(read.tagName(node).toLowerCase()));
  const around = tabs.includes(page) ? '' : tabLine(page, without(isElsewhere, read));
  return [...tabs.map((tab) => tabLine(tab, read)), ...(around ? [around] : [])].join('\n');
}

/** The words and media of an element as one line of text. */
export function tabLine<N>(root: N, read: TabReader<N>): string {
  const has = (el: N, name: string) => read.attribute(el, name) !== null;
  let words = '';
  const media: string[] = [];
  const numbers: FieldNumber[] = [];
  const entries: string[] = [];
  /** Something of the program's may hold more than its own parts. */
  const addRest = (el: N, isOwn: (part: N) => boolean) => {
    const rest = tabLine(el, without(isOwn, read));
    if (rest) words += ` ${rest} `;
  };
  const visit = (el: N, isChrome: boolean, isHead: boolean): void => {
    for (const node of read.children(el)) {
      if (read.isText(node)) {
        if (!isChrome) words += read.textOf(node);
        continue;
      }
      if (!read.isElement(node)) continue;
      const tag = read.tagName(node).toLowerCase();
      const inChrome = isChrome || has(node, OVERLAY_ATTR);
      const inHead = isHead || has(node, DOC_HEADER_ATTR) || has(node, DOC_FOOTER_ATTR);
      const number = inChrome ? null : numberIn(node, inHead, read);
      const source = MEDIA_TAGS.has(tag) && !inChrome ? read.attribute(node, 'src') : null;
      if (source) media.push(`[media:${source}]`);
      const page = inChrome ? null : pageWithin(node, tag, read);
      if (page) media.push(`[page:${page}]`);
      if (!inChrome && tag === 'figure' && has(node, SIGNATURE_ATTR)) {
        const parts = signatureParts(node, read);
        addRest(node, (part) => parts.has(part));
      } else if (!inChrome && tag === 'nav' && has(node, TOC_ATTR)) {
        const links = new Set(linksIn(node, read));
        const isPage = (part: N) => numberIn(part, false, read) !== null;
        for (const link of links) {
          const entry = tabLine(link, without(isPage, read));
          if (!EMPTY_CONTENTS.includes(entry)) entries.push(entry);
        }
        addRest(node, (part) => links.has(part));
      } else {
        if (number === null) visit(node, inChrome, inHead);
        else numbers.push({ at: words.length, text: number, isHead: inHead });
        if (BLOCK_ENDS.has(tag)) words += BLOCK_END;
      }
    }
  };
  visit(root, has(root, OVERLAY_ATTR), false);
  const unsaid = entries.length
    ? unsaidIn(
        root,
        withNumbers(words, numbers, () => true),
        entries,
        read,
      )
    : [];
  const line = oneLine([withNumbers(words, numbers, changesAmount), ...unsaid].join(' '));
  return (media.length ? `${line} ${media.join(' ')}` : line).normalize('NFC');
}

/** Contents repeat the headings, without what somebody suggests to add to one. Answers the entries that say anything else. */
function unsaidIn<N>(root: N, words: string, entries: readonly string[], read: TabReader<N>): string[] {
  const said = oneLine(words).normalize('NFC');
  const unsaid = entries.filter((entry) => !said.includes(entry));
  if (!unsaid.length) return [];
  const isLeftOut = (part: N) =>
    read.isElement(part) &&
    (read.attribute(part, TOC_ATTR) !== null ||
      (read.tagName(part).toLowerCase() === 'ins' && read.attribute(part, SUGGESTION_ATTRS.id) !== null));
  const held = tabLine(root, without(isLeftOut, read));
  return unsaid.filter((entry) => !held.includes(entry));
}

/** A number that the program works out, and where it would stand among the words. */
interface FieldNumber {
  at: number;
  text: string;
  /** In a header or footer, which can have other words on its other side. */
  isHead: boolean;
}

/** Null for a field that holds anything else, or stands where the program puts none. */
function numberIn<N>(el: N, isHead: boolean, read: TabReader<N>): string | null {
  const kind = read.isElement(el) ? read.attribute(el, FIELD_ATTR) : null;
  if (kind === null) return null;
  const isKnown =
    kind === 'page-of' || kind === 'number-of'
      ? read.attribute(el, FIELD_REF_ATTR) !== null
      : isHead && (kind === 'page' || kind === 'pages');
  const text = isKnown ? plainText(el, read) : null;
  return text !== null && PAGE_LABEL.test(text) ? text : null;
}

const PAGE_LABEL = /^(?:\p{Nd}*|[ivxlcdm]+)$/u;

/** Null for an element that holds more than text. */
function plainText<N>(el: N, read: TabReader<N>): string | null {
  const parts = [...read.children(el)];
  return parts.every((part) => read.isText(part))
    ? oneLine(parts.map((part) => read.textOf(part)).join(''))
    : null;
}

function withNumbers(
  words: string,
  numbers: readonly FieldNumber[],
  counts: (number: FieldNumber, before: string, after: string) => boolean,
): string {
  let all = words;
  for (const number of numbers.toReversed()) {
    const [before, after] = [all.slice(0, number.at), all.slice(number.at)];
    if (counts(number, before.slice(-2), after.slice(0, 5))) all = before + number.text + after;
  }
  return all;
}

/** A page or a figure is told by itself. Beside other digits, as in "5" and "000", people read one amount. */
function changesAmount({ text, isHead }: FieldNumber, before: string, after: string): boolean {
  if (isHead || !text) return false;
  const isThousands = /^\p{Nd}{3}$/u.test(text) && /\p{Nd}(?:[.,'’]|[^\S\u2029])$/u.test(before);
  return (
    isThousands ||
    /\p{Nd}$/u.test(before) ||
    /^(?:\p{Nd}|(?:[.,'’]|[^\S\u2029])\p{Nd}{3}(?!\p{Nd}))/u.test(after)
  );
}

/** Another page that is written into this one, which a frame shows as a part of it. */
function pageWithin<N>(el: N, tag: string, read: TabReader<N>): string | null {
  if (tag === 'iframe') return read.attribute(el, 'srcdoc');
  const address = tag === 'object' ? read.attribute(el, 'data') : null;
  return address && /^\s*data:/i.test(address) ? address : null;
}

/** What signing writes: the picture of the mark, and the two lines below it. A drawn mark has no words. */
function signatureParts<N>(figure: N, read: TabReader<N>): ReadonlySet<N> {
  const elementsOf = (el: N) => [...read.children(el)].filter((node) => read.isElement(node));
  const isPicture = (el: N) => (read.attribute(el, 'src') ?? '').startsWith('data:image/png;');
  const isLine = (el: N) => (plainText(el, read)?.length ?? Number.POSITIVE_INFINITY) <= NAME_MAX;
  const parts = elementsOf(figure);
  // A line has one of each.
  const mark = parts.find((part) => read.attribute(part, SIGNATURE_MARK_ATTR) !== null);
  const caption = parts.find((part) => read.tagName(part).toLowerCase() === 'figcaption');
  return new Set([
    ...(mark ? elementsOf(mark).slice(0, 1).filter(isPicture) : []),
    ...(caption ? elementsOf(caption).slice(0, 2).filter(isLine) : []),
  ]);
}

function linksIn<N>(el: N, read: TabReader<N>): N[] {
  return [...read.children(el)].flatMap((node) => {
    if (!read.isElement(node) || read.attribute(node, OVERLAY_ATTR) !== null) return [];
    return read.tagName(node).toLowerCase() === 'a' ? [node] : linksIn(node, read);
  });
}

/** Reads the same document as if these parts weren't there. */
function without<N>(isLeftOut: (node: N) => boolean, read: TabReader<N>): TabReader<N> {
  return { ...read, children: (el) => [...read.children(el)].filter((node) => !isLeftOut(node)) };
}

const UNSEEN_TAGS = new Set('script style template noscript'.split(' '));
const MEDIA_TAGS = new Set('img video audio source iframe'.split(' '));
const BLOCK_ENDS = new Set(
  (
    'address article aside blockquote br caption dd details div dl dt figcaption figure footer h1 h2 h3 h4 h5 h6 ' +
    'header hr li nav ol p pre section summary table td th tr ul'
  ).split(' '),
);
/** Counts as a space. */
const BLOCK_END = '\u2029';
