// What a page says, without its markup, and the same cut into passages to search in.

import { decodeHTML } from 'entities';

/** Characters of a page that are read. */
export const TEXT_CHARS = 200_000;
/** More than the longest books have. */
export const BOOK_CHARS = 5_000_000;
export const PASSAGE_CHARS = 600;

/**
 * A comment, script or tag that is never closed reaches to the end, as in browsers. That also keeps the time that a
 * crafted page can take within bounds.
 */
export function pageText(html: string, length = TEXT_CHARS): string {
  return html
    .replace(/<!--[\s\S]*?(?:-->|$)/g, ' ')
    .replace(/<(script|style|noscript|template)\b[^>]*(?:>[\s\S]*?(?:<\/\1\s*>|$)|$)/gi, ' ')
    .replace(/<\/(?:p|div|li|h[1-6]|tr|section|article|blockquote)\s*>|<br\b[^>]*(?:>|$)/gi, '\n')
    .replace(/<[a-z/!?][^>]*(?:>|$)/gi, ' ')
    .replace(/&nbsp;?/g, ' ')
    .replace(/&amp;/g, '&')
    .replace(/&lt;/g, '<')
    .replace(/&gt;/g, '>')
    .replace(/&quot;/g, '"')
    .replace(/&#39;/g, "'")
    .replace(/&#92;/g, '\\')
    .replace(/&(?:[a-z][a-z\d]*|#\d+);/gi, ' ')
    .replace(/[ \t\f\v\r]+/g, ' ')
    .replace(/\n\s+/g, '\n')
    .trim()
    .slice(0, length);
}

/** The page with its letters as themselves: "caf&eacute;" would be read as "caf" otherwise. */
export function withLetters(html: string): string {
  return html.replace(/&#?\w+;/g, letterOf);
}

/**
 * Formats may part a word: "H₂O" has a lowered figure, another a letter in red. Whole labels stand side by side in links and other spans.
 * A raised figure behind another one is no part of it: "10⁶", and "500" with a note.
 */
export function withWholeWords(html: string): string {
  return html.replace(COLOURED, '$1').replace(RAISED_FIGURE, ' ').replace(FORMATS, '');
}

const COLOURED =
  /<span style="(?:color|background-color|font-[a-z]+|text-decoration)\b[^"<>]*">([^<]*)<\/span>/gi;
const RAISED_FIGURE = /(?<=\d)<su[bp](?:\s[^<>]*)?>(?=\d)/gi;
const FORMATS = /<\/?(?:b|strong|i|em|u|s|sub|sup|mark|small|font|wbr)(?:\s[^<>]*)?>|&shy;|\u00ad/gi;

/** The page's own title, or the empty text. */
export function pageTitle(html: string): string {
  const title = /<title\b[^>]*>([^<]*)/i.exec(html.slice(0, 20_000))?.[1] ?? '';
  return pageText(title, 200).replaceAll('\n', ' ');
}

export function passages(text: string): string[] {
  const found: string[] = [];
  let current = '';
  for (const line of text.split('\n').map((raw) => raw.trim())) {
    if (!line) continue;
    if (current && current.length + 1 + line.length > PASSAGE_CHARS) {
      found.push(current);
      current = '';
    }
    current = current ? `${current} ${line}` : line;
    while (current.length > PASSAGE_CHARS * 1.6) {
      found.push(current.slice(0, PASSAGE_CHARS));
      current = current.slice(PASSAGE_CHARS);
    }
  }
  return current ? [...found, current] : found;
}

/** A letter that is written as a reference. One for a sign of the markup stays. */
function letterOf(reference: string): string {
  const letter = decodeHTML(reference);
  return /\p{L}/u.test(letter) ? letter : reference;
}
