// Reads the tags of a page's text one after the other, with the parser's own rules for where a tag, a comment and a
// script end. It builds no tree: what belongs into what is for a parser to say.

/** Elements that hold plain text up to their own end tag. */
const TEXT_ONLY = new Set(['script', 'style', 'textarea', 'title', 'xmp', 'iframe', 'noembed', 'noframes']);

/** Elements that have no content and no end tag. */
export const VOID_ELEMENTS = new Set(
  'area base basefont bgsound br col embed frame hr img input keygen link meta param source track wbr'.split(
    ' ',
  ),
);

/**
 * Each `next` moves to the next tag and answers false after the last. "other" is what is neither a start nor an end
 * tag: comments, the doctype, and stray marks that a parser passes over. An unfinished tag at the end is no tag.
 */
export class TagReader {
  kind: 'open' | 'close' | 'other' = 'other';
  /** In lower case; empty for "other". */
  name = '';
  start = 0;
  /** Where the name of a start or end tag ends. */
  nameEnd = 0;
  end = 0;

  readonly html: string;
  /** Set after the start tag of an element that holds plain text. */
  private closing = '';

  constructor(html: string, from = 0) {
    this.html = html;
    this.end = from;
  }

  next(): boolean {
    const { html } = this;
    let at = this.closing ? findEndTag(html, this.closing, this.end) : html.indexOf('<', this.end);
    this.closing = '';
    for (; at !== -1; at = html.indexOf('<', at + 1)) {
      const end = this.read(at);
      if (end === -1) return false;
      if (end === 0) continue;
      this.start = at;
      this.end = end;
      if (this.kind === 'open' && TEXT_ONLY.has(this.name)) this.closing = this.name;
      return true;
    }
    return false;
  }

  /** Takes in the tag that begins here. Answers where it ends, 0 when it is text after all, -1 when it never ends. */
  private read(at: number): number {
    const { html } = this;
    const first = html.charCodeAt(at + 1);
    if (isLetter(first)) return this.readTag('open', at + 1);
    if (first === SLASH && isLetter(html.charCodeAt(at + 2))) return this.readTag('close', at + 2);
    if (first !== BANG && first !== QUESTION && first !== SLASH) return 0;
    this.kind = 'other';
    this.name = '';
    return html.startsWith('<!--', at) ? commentEnd(html, at + 4) : html.indexOf('>', at) + 1 || -1;
  }

  private readTag(kind: 'open' | 'close', nameStart: number): number {
    const { html } = this;
    let at = nameStart;
    while (at < html.length && !endsName(html.charCodeAt(at))) at++;
    this.kind = kind;
    this.nameEnd = at;
    this.name = html.slice(nameStart, at).toLowerCase();
    return tagEnd(html, at);
  }
}

/** Where each attribute of a start tag stands, with the white space before it. */
export interface AttributeSpan {
  /** In lower case. */
  name: string;
  start: number;
  end: number;
}

/** The attributes of the start tag whose name ends at `from`. */
export function attributeSpans(html: string, from: number): AttributeSpan[] {
  const spans: AttributeSpan[] = [];
  tagEnd(html, from, (span) => spans.push(span));
  return spans;
}

/** The value that the attribute has in the text, without its quotes; empty when it has none. */
export function attributeText(html: string, { start, end }: AttributeSpan): string {
  return /=\s*(["']?)([\s\S]*?)\1$/.exec(html.slice(start, end))?.[2] ?? '';
}

/** Moves past the element whose start tag the reader stands on. Answers where it ends, or -1 when it never does. */
export function skipElement(tags: TagReader): number {
  const { name, end } = tags;
  if (VOID_ELEMENTS.has(name)) return end;
  for (let depth = 1; tags.next(); ) {
    if (tags.name !== name) continue;
    depth += tags.kind === 'open' ? 1 : -1;
    if (!depth) return tags.end;
  }
  return -1;
}

/** Moves to the next end tag of this name, whatever it ends. False when there is none. */
export function findEndOf(tags: TagReader, name: string): boolean {
  while (tags.next()) if (tags.kind === 'close' && tags.name === name) return true;
  return false;
}

/** Where the tag ends whose name ends at `from`, or -1. */
function tagEnd(html: string, from: number, found?: (span: AttributeSpan) => void): number {
  const { length } = html;
  let at = from;
  while (at < length) {
    const start = at;
    while (isSpace(html.charCodeAt(at)) || html.charCodeAt(at) === SLASH) at++;
    if (html.charCodeAt(at) === MORE) return at + 1;
    const nameStart = at++;
    while (at < length && !endsName(html.charCodeAt(at)) && html.charCodeAt(at) !== EQUALS) at++;
    const nameEnd = at;
    while (isSpace(html.charCodeAt(at))) at++;
    if (html.charCodeAt(at) === EQUALS) {
      at = valueEnd(html, at + 1);
      if (at === -1) return -1;
    } else {
      at = nameEnd;
    }
    found?.({ name: html.slice(nameStart, nameEnd).toLowerCase(), start, end: at });
  }
  return -1;
}

function valueEnd(html: string, from: number): number {
  let at = from;
  while (isSpace(html.charCodeAt(at))) at++;
  const first = html.charCodeAt(at);
  if (first === DOUBLE_QUOTE || first === SINGLE_QUOTE) {
    return html.indexOf(first === DOUBLE_QUOTE ? '"' : "'", at + 1) + 1 || -1;
  }
  while (at < html.length && !isSpace(html.charCodeAt(at)) && html.charCodeAt(at) !== MORE) at++;
  return at;
}

function commentEnd(html: string, from: number): number {
  if (html.startsWith('>', from)) return from + 1;
  if (html.startsWith('->', from)) return from + 2;
  const plain = html.indexOf('-->', from);
  const odd = (plain === -1 ? html.slice(from) : html.slice(from, plain)).indexOf('--!>');
  if (odd !== -1) return from + odd + 4;
  return plain === -1 ? -1 : plain + 3;
}

function findEndTag(html: string, name: string, from: number): number {
  for (let at = html.indexOf('</', from); at !== -1; at = html.indexOf('</', at + 2)) {
    const end = at + 2 + name.length;
    if (html.slice(at + 2, end).toLowerCase() === name && endsName(html.charCodeAt(end))) return at;
  }
  return -1;
}

const [MORE, SLASH, BANG, QUESTION, EQUALS] = [62, 47, 33, 63, 61];
const [DOUBLE_QUOTE, SINGLE_QUOTE] = [34, 39];

function isLetter(code: number): boolean {
  return (code >= 97 && code <= 122) || (code >= 65 && code <= 90);
}

function isSpace(code: number): boolean {
  return code === 32 || code === 10 || code === 9 || code === 13 || code === 12;
}

function endsName(code: number): boolean {
  return isSpace(code) || code === MORE || code === SLASH;
}

/**
 * Markup as the browser writes it, changed so that parsing gives the same text again. A parser drops one line feed
 * right after the start tag of some elements; carriage returns, which it takes for line feeds, are written by number.
 */
export function keepLeadingLineFeeds(html: string): string {
  if (!html.includes('\r') && !MAY_LOSE_LINE_FEED.test(html)) return html;
  const tags = new TagReader(html);
  let kept = '';
  let from = 0;
  while (tags.next()) {
    if (tags.kind !== 'open') continue;
    if (html.charCodeAt(tags.end) === 10 && DROPS_LINE_FEED.has(tags.name)) {
      kept += `${written(html.slice(from, tags.end))}\n`;
      from = tags.end;
    } else if (tags.name === 'script' || tags.name === 'style') {
      kept += written(html.slice(from, tags.end));
      from = tags.end;
      if (tags.next()) kept += html.slice(from, (from = tags.start));
    }
  }
  return kept + written(html.slice(from));
}

/** Elements whose text loses a line feed at its very beginning. */
export const DROPS_LINE_FEED = new Set(['pre', 'textarea', 'listing']);
const MAY_LOSE_LINE_FEED = /<(?:pre|textarea|listing)[\s>]/i;

function written(markup: string): string {
  return markup.includes('\r') ? markup.replaceAll('\r', '&#13;') : markup;
}
