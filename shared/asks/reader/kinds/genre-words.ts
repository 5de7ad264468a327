// Everyday words for papers that have no name of their own in an ask: "my taxes", "the bills", "điện nước".

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../../records/ask-token.ts';
import { askTokens } from '../../time/tokens.ts';
import { genericStop, stopFold } from '../../words/stop-words.ts';
import { DOC_NOUNS, FILLER, FOLDER_WORDS, wordSet } from '../ask-words.ts';

/**
 * Finds papers in an ask that is already split into folded tokens, either by an everyday word or
 * by a utility that stands next to a word for a bill. The tables stay plain text until
 * readGenreWords is first called; it splits them into tokens once and keeps the result for both
 * finders. weakGenre takes the earliest phrase that the rest of the ask doesn't speak against,
 * while utilityCompound looks at direct neighbours only. Tables and asks have to go through the
 * same askTokens, or nothing matches.
 */
export interface WeakPhrase {
  lang: string;
  family: string;
  /** The folded tokens of the phrase. */
  words: string[];
  /**
   * The whole phrase, folded and without full stops and apostrophes; a hit carries this and not
   * the tokens.
   */
  phrase: string;
  plural: boolean;
}

export interface GenreWords {
  /** The longest first. */
  weak: WeakPhrase[];
  /** What a utility is called, to all names of the same one. */
  subjects: ReadonlyMap<string, readonly string[]>;
  /**
   * Tokens joined by one space. lastReading looks up single tokens here, too, so a new one-word
   * noun also makes "last" a strong wish for the newest.
   */
  nouns: ReadonlySet<string>;
}

export type WeakGenreHit = Pick<WeakPhrase, 'lang' | 'family' | 'plural' | 'phrase'>;

/** Family, language, and phrases with "|". */
export const FAMILY_WEAK: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  'utility-bill': {
    en: 'bill|bills|household bills|monthly bills|house bills|utilities',
    vi: 'điện nước|tiền điện nước',
    es: 'recibo|recibos|facturas de casa',
    fr: 'charges|factures de la maison',
    de: 'Nebenkosten',
    it: 'bolletta|bollette',
    pt: 'conta|contas da casa',
    nl: 'vaste lasten',
    pl: 'rachunek|rachunki',
    ru: 'коммуналка|счет за квартиру',
    tr: 'faturalar',
  },
  'tax-return': {
    en: 'tax|taxes|tax stuff|tax papers|tax paperwork',
    vi: 'thuế má|giấy tờ thuế',
    es: 'impuestos',
    fr: 'impôts',
    de: 'Steuer|Steuern|Steuerunterlagen',
    it: 'tasse',
    pt: 'impostos',
    nl: 'belasting|belastingen',
    pl: 'podatki',
    ru: 'налог|налоги',
    tr: 'vergi|vergiler',
  },
  'medical-record': {
    en: 'medical stuff|medical papers|health stuff',
    vi: 'giấy tờ khám bệnh|giấy tờ bệnh viện',
  },
  'insurance-policy': { en: 'insurance stuff|insurance papers', vi: 'giấy tờ bảo hiểm' },
};

/** Each language's utilities; the names of one have "|" between them, and ";" parts one from another. */
export const UTILITY_SUBJECTS: Readonly<Record<string, string>> = {
  en: 'electric|electricity|power|energy|hydro|light;water|sewer|water company;gas|heating|heat;internet|wifi|broadband|cable;phone|cell phone|mobile|cell|telephone|wireless;trash|garbage|waste;utility|utilities',
  vi: 'điện|điện lực|tiền điện;nước|nước máy|tiền nước;gas|ga;internet|mạng|wifi;điện thoại|di động;rác',
  es: 'luz|electricidad|de luz|de electricidad;agua|de agua;gas|de gas;internet|de internet;teléfono|móvil|celular|de teléfono|de móvil',
  fr: "électricité|d'électricité|edf;eau|d'eau;gaz|de gaz;internet|d'internet;téléphone|de téléphone|mobile",
  it: 'luce|della luce;acqua|dell’acqua;gas|del gas;internet;telefono|del telefono',
  pt: 'luz|de luz|energia|de energia;água|de água;gás|de gás;internet|de internet;telefone|de telefone|celular',
};

/**
 * Entries have one or two tokens, since utilityCompound joins no more than two before a lookup.
 * "Hóa đơn" stands here twice, for both places of its accent.
 */
export const UTILITY_NOUNS: Readonly<Record<string, string>> = {
  en: 'bill|bills|invoice|invoices|statement|statements|payment|payments|charges',
  vi: 'hóa đơn|hoá đơn|phiếu thu|giấy báo|bill',
  es: 'factura|facturas|recibo|recibos',
  fr: 'facture|factures',
  it: 'bolletta|bollette|fattura|fatture',
  pt: 'conta|contas|fatura|faturas',
};

/** May follow such a word without making something else of it. */
export const GENRE_GLUE = wordSet(
  'from for of in on at by to and or with last this past next since before after during please pdf pdfs folder stuff due paid unpaid latest newest recent cua thang nam quy tu den',
);

/**
 * Tested on the folded phrase, hence "impots" without its accent.
 */
const MANY_WORDS = /taxes|impuestos|impots|steuern|impostos|(?:bills|utilities)$/;
/**
 * Tested on the last word as it is spelled in the table, whatever the language: "tax papers" ends
 * like many, "tax stuff" doesn't.
 */
const MANY_ENDING = /(?:s|es|n|г?и|ler|lar)$/u;
/**
 * With a capital these may be somebody's name.
 */
const BILL = wordSet('bill bills');

let genreWords: GenreWords | undefined;

/**
 * Every call returns the same object, so callers must not change it, and a table changed after the
 * first call has no effect. Phrases with equally many tokens keep the order of the tables, as the
 * sort is stable.
 */
export function readGenreWords(): GenreWords {
  genreWords ??= {
    weak: Object.entries(FAMILY_WEAK)
      .flatMap(([family, lists]) =>
        Object.entries(lists).flatMap(([lang, list]) => weakPhrases(family, lang, list)),
      )
      .sort((a, b) => b.words.length - a.words.length),
    subjects: new Map(
      Object.values(UTILITY_SUBJECTS)
        .flatMap((groups) => groups.split(';'))
        .flatMap((group) => {
          const words = group.split('|').map(joinedTokens);
          // All names of a utility share one array. A name that several languages have keeps the
          // group of the last one: "internet" ends up with the Portuguese names.
          return words.map((word): [string, string[]] => [word, words]);
        }),
    ),
    nouns: new Set(Object.values(UTILITY_NOUNS).flatMap((list) => list.split('|').map(joinedTokens))),
  };
  return genreWords;
}

/** A paper that an everyday word stands for, where the ask names nothing better. */
export function weakGenre(tokens: readonly AskToken[]): WeakGenreHit | null {
  const { weak } = readGenreWords();
  // Place goes before length: a short phrase early in the ask beats a longer one further on. At
  // one place the longest is tried first, so "tax papers" is not cut to "tax".
  for (let at = 0; at < tokens.length; at++) {
    for (const { words, ...genre } of weak) {
      if (!words.every((word, step) => tokens[at + step]?.f === word)) continue;
      // "Bills from march" may be about a person, so it gives nothing, though "the bills from
      // march" does.
      if (BILL.has(words[0]!) && /^\p{Lu}/u.test(tokens[at]!.raw)) continue;
      const end = at + words.length;
      // Only the very next token counts. "From" may follow "taxes", but in "bills contract" the
      // second word makes another paper of it.
      if (tokens[end] && !mayFollow(tokens[end], genre.lang)) continue;
      const others = [...tokens.slice(0, at), ...tokens.slice(end)];
      // A better name anywhere else in the ask wins, before or after the phrase: "the folder with
      // bills" is after the folder.
      if (others.some(({ f }) => DOC_NOUNS.has(f) || FOLDER_WORDS.has(f))) continue;
      return genre;
    }
  }
  return null;
}

/** Whether a bill is named with what it is for: "electric bill", "bill for water" is none. */
export function utilityCompound(tokens: readonly AskToken[]): boolean {
  const { nouns, subjects } = readGenreWords();
  // The tokens of a span as one lookup key. A span that reaches past either end gives no words at
  // all, and not the shorter run that slice would return.
  const said = (from: number, to: number): string =>
    from < 0 || to > tokens.length
      ? ''
      : tokens
          .slice(from, to)
          .map(({ f }) => f)
          .join(' ');
  for (let at = 0; at < tokens.length; at++) {
    const length = [2, 1].find((count) => nouns.has(said(at, at + count)));
    if (length === undefined) continue;
    const end = at + length;
    // In "factura de luz" the noun ends at 1, and tokens 1 and 2 give "de luz", a subject. In
    // "bill for the water" neither "for the" nor "for" is one.
    const isAfter = [2, 1].some((count) => subjects.has(said(end, end + count)));
    if (isAfter || [2, 1].some((count) => subjects.has(said(at - count, at)))) return true;
  }
  return false;
}

function weakPhrases(family: string, lang: string, list: string): WeakPhrase[] {
  return list.split('|').map((text) => {
    const words = askTokens(text).map(({ f }) => f);
    const phrase = foldText(text).replace(/[.'’]/g, '');
    const last = text.split(' ').at(-1)!.toLowerCase();
    const singular = last.replace(/(?:es|s)$/, '');
    const isSpelledSo = MANY_ENDING.test(last) && list.toLowerCase().includes(singular);
    return { lang, family, words, phrase, plural: isSpelledSo || MANY_WORDS.test(phrase) };
  });
}

/**
 * The language is that of the phrase, not of the ask. English and Vietnamese phrases have to do
 * with the glue and filler words; the others may also be followed by stop words of their own
 * language.
 */
function mayFollow({ f }: AskToken, lang: string): boolean {
  if (GENRE_GLUE.has(f) || FILLER.has(f)) return true;
  return lang !== 'en' && lang !== 'vi' && genericStop([lang]).has(stopFold(f));
}

/**
 * Must join tokens just as utilityCompound does, with one space, or the keys are never found.
 */
function joinedTokens(text: string): string {
  return askTokens(text)
    .map(({ f }) => f)
    .join(' ');
}
