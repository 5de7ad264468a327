// Finds the page in what a model replied: models like to wrap it in a code fence and to talk before and after it. The
// reply may still be arriving; then the page reaches as far as the reply does.
import { TagReader, VOID_ELEMENTS } from './markup-tags.ts';

export interface GeneratedHtml {
  /** Empty when the reply holds no page. */
  html: string;
  /** A whole document, not a piece of a page. */
  isDocument: boolean;
  /** How much talk stood before and after the page. */
  strippedLeadingChars: number;
  strippedTrailingChars: number;
  strippedFence: boolean;
}

export function extractGeneratedHtml(reply: string | null | undefined): GeneratedHtml {
  const text = reply ?? '';
  const documentStart = text.search(/<!doctype\s+html|<html[\s>]/i);
  const isDocument = documentStart !== -1;
  const start = isDocument ? documentStart : text.search(FIRST_ELEMENT);
  if (start === -1) {
    return {
      html: '',
      isDocument,
      strippedLeadingChars: 0,
      strippedTrailingChars: 0,
      strippedFence: false,
    };
  }
  const opening = /```[\w-]*[ \t]*\r?\n\s*$/.exec(text.slice(0, start));
  const closing = opening ? /^[ \t]*```[ \t]*\r?$/m.exec(text.slice(start)) : null;
  const fenced = text.slice(start, closing ? start + closing.index : text.length);
  const html = (isDocument ? upToDocumentEnd(text.slice(start)) : null) ?? upToLastElement(fenced);
  const after = text.slice(start + html.length).replace(/^\s*```/, '');
  return {
    html: html.trimEnd(),
    isDocument,
    strippedLeadingChars: text.slice(0, opening?.index ?? start).trim().length,
    strippedTrailingChars: after.trim().length,
    strippedFence: opening !== null,
  };
}

/** Talk may name a tag such as `<b>`; a page begins with one of these. */
const FIRST_ELEMENT =
  /<(?:head|body|style|link|meta|title|section|main|article|header|footer|nav|aside|div|h[1-6]|p|ul|ol|dl|table|form|svg|canvas|figure|picture|img|video|audio|blockquote|pre|details|button|script|template)(?=[\s>/])/i;

function upToDocumentEnd(text: string): string | null {
  const end = [...text.matchAll(/<\/html\s*>/gi)].at(-1);
  return end ? text.slice(0, end.index + end[0].length) : null;
}

/** Leaves out the text behind the last element, unless an element is still open there. */
function upToLastElement(text: string): string {
  const tags = new TagReader(text);
  const open: string[] = [];
  while (tags.next()) {
    if (tags.kind === 'open' && !VOID_ELEMENTS.has(tags.name) && text[tags.end - 2] !== '/') {
      open.push(tags.name);
    } else if (tags.kind === 'close') {
      const at = open.lastIndexOf(tags.name);
      if (at !== -1) open.length = at;
    }
  }
  const rest = text.slice(tags.end);
  return open.length || rest.includes('<') ? text : text.slice(0, tags.end);
}
