/**
 * What a typed letter becomes by the person's writing preferences. It looks at the letter, the text before it in its
 * paragraph, and the language:
 *
 *   said "       a quotation mark   said “
 *   (c )         a sign             ©
 *   wait.. .     three full stops   wait…
 */
import type { DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import { usableLocale } from '#shared/text/usable-locale.ts';

export interface TypedChange {
  /** So many letters before the typed one are replaced with it. */
  takes: number;
  puts: string;
  /** The letter itself is a step of its own first, so that undoing gives it back. */
  keepsTyped: boolean;
}

export function typedChange(
  key: string,
  before: string,
  prefs: DocTypingPrefs,
  lang: string,
): TypedChange | null {
  if (prefs.smartQuotes && (key === '"' || key === "'")) return quote(key, before, lang);
  if (prefs.smartSymbols) {
    const symbol = SYMBOLS.find(([typed, behind]) => typed.test(key) && behind.test(before));
    if (symbol) return { takes: symbol[2], puts: symbol[3](key, before), keepsTyped: true };
  }
  if (prefs.capitaliseSentences && /^\p{Ll}$/u.test(key) && beginsSentence(before)) {
    const puts = key.toLocaleUpperCase(usableLocale(lang));
    return puts.length === 1 ? { takes: 0, puts, keepsTyped: true } : null;
  }
  return null;
}

/** The web or mail address that ends a text, with the address that it leads to, and how many letters follow it. */
export function addressAtEnd(before: string): { text: string; href: string; behind: number } | null {
  const written = ADDRESS.exec(before)?.[1] ?? '';
  let text = written;
  while (/[.,;:!?'"”’\]}]$/.test(text) || (text.endsWith(')') && count(text, ')') > count(text, '(')))
    text = text.slice(0, -1);
  const isMail = !/^(?:https?:|www\.)/i.test(text);
  if (!(isMail ? MAIL : /^(?:https?:\/\/|www\.)[^\s./]+/i).test(text)) return null;
  const href = isMail ? `mailto:${text}` : /^www\./i.test(text) ? `https://${text}` : text;
  return { text, href, behind: written.length - text.length };
}

const ADDRESS = /(?:^|[\s([{"'“‘„«])((?:https?:\/\/|www\.)[^\s<>"]+|[\w.+-]+@[^\s<>"]+)$/i;
const MAIL = /^[\w.+-]+@[\w-]+(?:\.[\w-]+)+$/;

function count(text: string, letter: string): number {
  return text.split(letter).length - 1;
}

const QUOTES: Record<string, string> = {
  en: '“”‘’',
  bg: '„“‚‘',
  cs: '„“‚‘',
  da: '”””’',
  de: '„“‚‘',
  el: '«»“”',
  et: '„“‚‘',
  fi: '””’’',
  fr: '«»‹›',
  hr: '„”‘’',
  hu: '„”»«',
  is: '„“‚‘',
  ja: '「」『』',
  lt: '„“‚‘',
  lv: '«»‘’',
  nb: '«»‘’',
  pl: '„”‚’',
  ro: '„”«»',
  ru: '«»„“',
  sk: '„“‚‘',
  sl: '„“‚‘',
  sv: '””’’',
  uk: '«»„“',
  zh: '「」『』',
};

/** The marks of a quotation in a language: opening and closing, and the same for one inside another. */
export function quotesFor(lang: string): [string, string, string, string] {
  const code = lang.toLowerCase().slice(0, 2);
  const [open, close, innerOpen, innerClose] = [...(QUOTES[code] ?? QUOTES.en!)] as [
    string,
    string,
    string,
    string,
  ];
  const room = code === 'fr' ? '\u202F' : '';
  return [open + room, room + close, innerOpen + room, room + innerClose];
}

function quote(key: string, before: string, lang: string): TypedChange | null {
  const marks = quotesFor(lang);
  const [open, close] = (key === '"' ? marks.slice(0, 2) : marks.slice(2)) as [string, string];
  const last = before.at(-1) ?? ' ';
  if (key === "'" && /[\p{L}\p{N}]/u.test(last)) return { takes: 0, puts: '’', keepsTyped: false };
  // Without a quotation to close, a mark behind a number means inches.
  if (key === '"' && /\d/.test(last) && !before.slice(before.lastIndexOf(close) + 1).includes(open))
    return null;
  const opens = /[\s([{\u2013\u2014/«„‚“‘-]/.test(last);
  return { takes: 0, puts: opens ? open : close, keepsTyped: true };
}

type Symbol = [typed: RegExp, behind: RegExp, takes: number, puts: (key: string, before: string) => string];

const SIGNS: Record<string, string> = { c: '©', r: '®', tm: '™' };
const signAt = (before: string) => /\((c|r|tm)$/i.exec(before)![1]!.toLowerCase();

const SYMBOLS: Symbol[] = [
  [/^\.$/, /(?:^|[^.])\.\.$/, 2, () => '…'],
  [/^\)$/, /\((?:c|r)$/i, 2, (_, before) => SIGNS[signAt(before)]!],
  [/^\)$/, /\(tm$/i, 3, (_, before) => SIGNS[signAt(before)]!],
  [/^[\p{L}\p{N}]$/u, /[\p{L}\p{N}]--$/u, 2, (key) => `—${key}`],
  [/^ $/, /\S --$/, 2, () => '– '],
];

/** Behind an abbreviation of single letters, as in "e.g.", the sentence goes on. */
function beginsSentence(before: string): boolean {
  if (!before.trim()) return true;
  return /[.!?…]["”’)\]]?\s+$/.test(before) && !/(?:^|[\s(])(?:\p{L}\.)+\s+$/u.test(before);
}
