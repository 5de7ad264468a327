// The names that an ask holds as typed: of files, and codes.

import { allMatches } from '../text/all-matches.ts';
import { HANGUL_CH, NO_SPACE_CH } from '../words/compile.ts';
import { allKindWords } from './kind-tables.ts';

export const MAX_NAME_LEN = 120;
export const FILE_EXT_RE = /\.[a-z][a-z0-9]{1,4}$/i;
export const ORDINAL_RE = /^\d{1,4}(?:st|nd|rd|th)$/i;
/** A text between quotation marks. */
export const QUOTE_RE = /["“”„«「『]([^"“”„«»「」『』]{2,120})["“”»」』]/gu;
export const TOKEN_RE = /[^\s,;:!?()[\]{}"“”„«»「」『』]+/gu;

const NO_SPACES = new RegExp(`${NO_SPACE_CH}|${HANGUL_CH}`, 'u');

/** All words for kinds, in small letters. */
export const ALL_KIND_WORDS: ReadonlySet<string> = allKindWords();

/** Whether a word looks like a file's name or a code: "report.pdf", "Q3_report", "iPhone". */
export function isNameLike(token: string): boolean {
  if (token.length < 2 || token.length > MAX_NAME_LEN) return false;
  if (FILE_EXT_RE.test(token) && /[\p{L}\p{N}]/u.test(token.replace(FILE_EXT_RE, ''))) return true;
  if (ALL_KIND_WORDS.has(token.toLowerCase()) || ORDINAL_RE.test(token) || !/\p{L}/u.test(token)) return false;
  return /^fy ?\d\d$/i.test(token) || /_|\p{N}|\p{Ll}\p{Lu}/u.test(token);
}

/** The name-like words of an ask and what it has in quotation marks, each once. */
export function namesIn(text: string): string[] {
  const quoted = allMatches(QUOTE_RE, text).map(([, inside]) => inside!.trim());
  const tokens = allMatches(TOKEN_RE, text)
    .map(([token]) => token.replace(/^[.'’-]+|[.'’-]+$/g, ''))
    // "9月の請求書" is a sentence written without spaces, "3개월" a time.
    .filter((token) => isNameLike(token) && (/[._]/.test(token) || !NO_SPACES.test(token)));
  return [...new Set([...quoted, ...tokens])].filter(Boolean);
}
