// Whose paper or value an ask is about: "Acme's EIN", "số tài khoản của công ty An Phát", or the person's own.

import { fold, foldText } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { allMatches } from '../text/all-matches.ts';
import { EN_MONTHS } from '../time/english-times.ts';
import { BANK_RE } from './banks.ts';
import { type FieldDef, fieldDefs } from './field-table.ts';
import { nameTokens, tokenVariants } from './name-tokens.ts';
import { GENERIC, MAX_TEXT, ownLanguageWords, SHAPE_WORDS, TRIGGER_WORDS } from './search-words.ts';

/**
 * There is no third state for "not found": an ask that names nobody counts as the requester's,
 * whether or not it says "my".
 */
export type Party = { kind: 'named'; name: string } | { kind: 'requester' };

/**
 * Counted in characters after cleaning. A longer name is dropped and not cut.
 */
export const MAX_PARTY = 80;

/**
 * Splits at single spaces, so a list that is built from several strings needs a space at the end
 * of each but the last, or two words would fuse.
 */
const setOf = (words: string): ReadonlySet<string> => new Set(words.split(' '));

/** Folded words for the person who asks. */
export const SELF = setOf(
  'me my mine myself i us we our ours ourselves toi minh em tao tui to chung ta bon tui con chau yo mi mio nosotros',
);
/** Folded words that are no name by themselves. */
export const NOT_PARTY = setOf(
  'the a an this that these those it its he she they them him her his their you your yours all any every some new old ' +
    'last next latest newest recent past current first second year years month months week weeks day days quarter today ' +
    'yesterday tomorrow tax taxes work home school company companies office bank business firm client customer vendor ' +
    'supplier landlord employer file files folder computer laptop phone email payment payments review reference signing ' +
    'what which who where when how why there here everyone someone anyone sure now soon nam thang tuan ngay quy truoc ' +
    'nay sau qua ngoai roi cong ty ngan hang khach nha viec may file ban gi ai nao dau do day kia ay nguoi ' +
    'house flat apartment condo car truck motorbike bike boat dog cat pet trip flight hotel kitchen garage',
);

/**
 * Goes into two patterns as it stands, so each entry is regex source. The same words are stripped
 * from the end of a name and barred from starting one after an English preposition.
 */
const DOC_NOUNS =
  'invoice|bill|receipt|statement|contract|lease|agreement|letter|report|certificate|form|quote|estimate|payslip|paystub|document|doc|file|copy|pdf|scan|account|number|no|ein|tin|iban|address|hoa don|hop dong';
/** A folded word that is nothing but a paper. */
export const DOC_NOUN_EXACT_RE = new RegExp(`^(?:${DOC_NOUNS})s?$`, 'u');

/**
 * Used twice: a name that consists of one of these is refused, and none of them may directly
 * follow the preposition in EN_PARTY_RE.
 */
const FIELD_WORDS =
  'ein|fein|tin|itin|ssn|iban|swift|bic|routing|account|acct|number|address|total|amount|balance|invoice number|due date|passport number|tax id|vat|email|phone|birthday|date of birth';
/** Words of asking and of values, which no name has. */
export const TRIGGERS: readonly RegExp[] = [
  /(?<!\p{L})(?:what is|what['’]?s|how much|how many|can you|could you|send me|please|need|number of)(?!\p{L})/u,
  /(?<!\p{L})(?:so tai khoan|ma so thue|mst|stk|so dien thoai|sdt|so cccd|can cuoc|ho chieu|so hoa don|dia chi|gui|tim|la gi)(?!\p{L})/u,
  new RegExp(`^(?:${FIELD_WORDS})$`, 'u'),
];

/**
 * Needs a space before the word, so a name that is nothing but such a word is not emptied.
 */
const LAST_WORD = /\s(?:please|pls|thanks|thank you|asap|nhe|nha|voi|a|ha)$/i;
/**
 * Folded words that rule out a name when they come first, whatever follows them.
 */
const NO_NAME = /^(?:la|bao nhieu|khi nao|o dau|nhe|nha|vay|the|ha|khong|gium|giup)(?:\s|$)/u;

/** A party's name as it was written, or nothing where the words name nobody. */
export function cleanParty(raw: string): string | undefined {
  // The end is cleaned twice because a closing word hides the signs before it: '“Acme” please?'
  // becomes 'Acme” please', then 'Acme”', then 'Acme'.
  let name = bare(bare(raw.replace(/\s+/g, ' ')).replace(LAST_WORD, ''));
  // Takes paper words off the end one at a time, "Acme lease copy" to "Acme". It stops at the
  // first other word and leaves a single word alone.
  for (let space = name.lastIndexOf(' '); space > 0; space = name.lastIndexOf(' ')) {
    if (!DOC_NOUN_EXACT_RE.test(fold(name.slice(space + 1)))) break;
    name = name.slice(0, space).trimEnd();
  }
  if (name === '' || name.length > MAX_PARTY) return undefined;
  const folded = fold(name);
  const words = folded.split(' ');
  // One word outside the lists is enough to make a name: "last month" is nobody, "last Acme" is
  // kept. Numbers alone do not count as a name.
  const isNobody =
    SELF.has(folded) ||
    NO_NAME.test(folded) ||
    words.every((word) => SELF.has(word) || NOT_PARTY.has(word) || /^\p{N}+$/u.test(word)) ||
    TRIGGERS.some((trigger) => trigger.test(folded));
  return isNobody ? undefined : name;
}

/** A text without the quotation marks around it and the signs that end it. */
function bare(text: string): string {
  return withoutEnd(text.trim().replace(/^[“‘"']+/, ''), '”’"\'?.!,;: ');
}

/**
 * Steps back from the end instead of using a pattern, so the work is no more than the number of
 * signs removed. Each character of signs counts by itself.
 */
function withoutEnd(text: string, signs: string): string {
  let end = text.length;
  while (end > 0 && signs.includes(text[end - 1]!)) end--;
  return text.slice(0, end);
}

/**
 * Folded words that end a Vietnamese name. The lookahead at the end makes them match whole words
 * only, and pairs such as "hoa don" need both words, so that "Hoa Sen" is not cut.
 */
const VN_STOP =
  '(?:la|o|va|voi|cho|cua|trong|tren|tu|den|nam|thang|tuan|ngay|quy|hom|nay|truoc|ngoai|nhe|nha|a|di|giup|gium|duoc|khong|ko|hoa\\sdon|hop\\sdong|sao\\ske|bang\\s(?:luong|ke)|giay|file|tai\\slieu|bao\\snhieu|khi|so|ma|mst|stk|moi|gan|de|the|vay|roi|dang|da|se)(?![\\p{L}\\p{N}])';
const VN_WORD = "[\\p{L}\\p{N}&.'’-]{1,30}";

/** Whoever asks, and not a name that begins so: "cho mình hợp đồng". */
const VN_SELF =
  '(?:toi|minh|tui|tao|(?:chung|bon|tui)\\s(?:toi|minh|em|ta)|em(?=$|[^\\p{L}]{0,9}$|\\s(?:hoa|hop|file|ban|giay|so|ma|bang|bao|xin|voi|nhe|nha)))(?![\\p{L}\\p{N}])';

/** Before a name: "của", "cho", "bên". */
export const VN_PREP_RE =
  /(?<![\p{L}\p{N}])(?:cua|(?<!(?:gui|goi|dua|chuyen|share|send|tim|kiem|lay)\s)cho|ben|voi)\s{1,3}(?:(?:ben|cong ty|cty)\s{1,3})?/gu;
/**
 * Leads to a name without a preposition: in "mã số thuế cty Hoa Sen năm 2024" the name starts
 * after "cty" and ends before "năm".
 */
export const VN_CO_RE = /(?<![\p{L}\p{N}])(?:cong ty|cty|doanh nghiep|khach hang|nha cung cap)\s{1,3}/gu;
/**
 * Takes up to six words from exactly the given place. Only the words after the first are held
 * against the stop words, so "của Năm Sao" keeps its "Năm", although "nam" is a stop word.
 */
export const VN_NAME_AT = new RegExp(`((?!${VN_SELF})${VN_WORD}(?:\\s(?!${VN_STOP})${VN_WORD}){0,5})`, 'uy');
/** What goes on a name after a capital word that would else have ended it. */
export const VN_REST = new RegExp(`((?:\\s(?!${VN_STOP})${VN_WORD}){0,5})`, 'uy');

/**
 * Unlike in Vietnamese, these may not begin a name either.
 */
const EN_STOP =
  '(?:for|from|of|by|with|at|to|in|on|and|or|is|are|was|were|that|which|who|please|pls|thanks|asap|last|this|next|since|until|before|after|about|it|so|as|if|dated|signed)(?![\\p{L}\\p{N}])';
const EN_WORD = "[\\p{L}\\p{N}&.'’-]{1,30}";
/**
 * Takes up to four capitalised words before the possessive one, which itself may be in small
 * letters. The pattern must stay case-sensitive, or ordinary words before the name would be drawn
 * in.
 */
export const EN_POSSESSIVE_RE =
  /(?<![\p{L}\p{N}&.'’-])(?!(?:what|it|that|let|who|where|when|how|there|here|today|yesterday|tonight|year|month|week|quarter|he|she|one|everyone|someone)['’]s)((?:\p{Lu}[\p{L}\p{N}&.-]{0,30}\s){0,4}[\p{L}\p{N}&.-]{1,30})['’]s(?![\p{L}\p{N}])/u;
/**
 * The preposition in "looking for" is skipped, so "looking for the EIN of Acme Widgets please" is
 * read from "of" and ends before "please".
 */
export const EN_PARTY_RE = new RegExp(
  `(?<!\\p{L})(?<!(?:looking|look|searching|search|asking|ask|waiting)\\s)(?:for|from|of|by|with|at)\\s(?:the\\s|our\\s|my\\s)?(?!(?:${FIELD_WORDS}|${DOC_NOUNS})s?(?!\\p{L})|${EN_STOP})(${EN_WORD}(?:\\s(?!${EN_STOP})${EN_WORD}){0,5})`,
  'iu',
);

/**
 * Whose thing an ask is about. The folded text has the offsets of the text. Where banks are what one searches by, their
 * names are nobody's.
 */
export function partyOf(text: string, folded: string, banksAreFilter: boolean): Party {
  const banks = banksAreFilter ? allMatches(BANK_RE, folded) : [];
  // Every bank gives way to as many spaces as it had characters, which keeps the offsets of the
  // text and its folded copy equal.
  const blank = (source: string): string =>
    banks.reduce(
      (rest, { 0: bank, index }) =>
        rest.slice(0, index) + ' '.repeat(bank.length) + rest.slice(index + bank.length),
      source,
    );
  // Vietnamese is read first, with the unblanked text passed along for its capitals and spelling.
  // English is tried only when that finds nobody.
  const name = vietnameseParty(text, blank(folded)) ?? englishParty(blank(text));
  return name === undefined ? { kind: 'requester' } : { kind: 'named', name };
}

function vietnameseParty(text: string, folded: string): string | undefined {
  // All prepositions are tried before any company word, and the first lead with a usable name
  // wins.
  for (const leads of [VN_PREP_RE, VN_CO_RE]) {
    for (const lead of allMatches(leads, folded)) {
      const start = lead.index + lead[0].length;
      const first = captureAt(VN_NAME_AT, folded, start);
      // Happens where the asker follows, as in "của tôi". A later lead may still name somebody.
      if (first === undefined) continue;
      let end = start + first.length;
      // A capital letter overrules a stop word. In "của An Phát Đà Nẵng" the first match ends
      // before "da", but the capital in "Đà" carries it on, and VN_REST adds "Nẵng". The rounds
      // are limited to bound the work.
      for (let round = 0; round < 6; round++) {
        // Capitals are gone from the folded text, so this looks at the original at the same
        // offset.
        const next = /^\s+\p{Lu}\S*/u.exec(text.slice(end, end + 60))?.[0];
        if (!next) break;
        const rest = captureAt(VN_REST, folded, end + next.length);
        // An empty rest is fine and still adds the capital word.
        if (rest === undefined) break;
        end += next.length + rest.length;
      }
      const name = cleanParty(text.slice(start, end));
      if (name) return name;
    }
  }
  return undefined;
}

function englishParty(text: string): string | undefined {
  for (const re of [EN_POSSESSIVE_RE, EN_PARTY_RE]) {
    // Without a match the empty string goes in, which cleanParty turns into undefined, so the next
    // pattern gets its turn.
    const name = cleanParty(re.exec(text)?.[1] ?? '');
    if (name && !NOT_PARTY.has(fold(name))) return name;
  }
  return undefined;
}

/**
 * Expects a sticky pattern, which matches at this offset or not at all. The patterns are shared
 * constants, so lastIndex is put back to 0 for the next use.
 */
function captureAt(sticky: RegExp, text: string, at: number): string | undefined {
  sticky.lastIndex = at;
  const found = sticky.exec(text)?.[1];
  sticky.lastIndex = 0;
  return found;
}

/** Short names of values, which no party bears. */
export const SYN = setOf(
  'ein fein tin itin ssn iban swift bic aba rtn vat acct mst stk sdt cccd cmnd dob dni nif nie cif iva id tax impuesto thue',
);
/**
 * Month names of five letters or more. MONTH_SHORT takes the remaining keys, so the two sets never
 * overlap.
 */
export const MONTHS_EN: ReadonlySet<string> = new Set([...EN_MONTHS.keys()].filter((name) => name.length > 4));
export const MONTH_SHORT: ReadonlySet<string> = new Set(
  [...EN_MONTHS.keys()].filter((name) => !MONTHS_EN.has(name)),
);

const FIELD_PHRASES: ReadonlyMap<string, RegExp> = new Map(
  fieldDefs().map(({ id, ask }) => [id, phraseRe([...ask.en, ...ask.vi])]),
);

/** The name that is left of an ask for a field once everything else is taken out. */
export function leftoverParty(ask: string, field?: FieldDef): string | undefined {
  // Spaces are collapsed before the cut, so that long gaps do not use up the length that is read.
  const text = ask.normalize('NFC').replace(/\s+/g, ' ').trim().slice(0, MAX_TEXT);
  const phrases = field && FIELD_PHRASES.get(field.id);
  // The field's own phrases become spaces, so that the words on both sides stay apart.
  const folded = phrases ? fold(text).replace(phrases, (match) => ' '.repeat(match.length)) : fold(text);
  const own = ownLanguageWords(text);
  // A possessive ending is matched with its word and then removed, or its "s" would become a word
  // of its own.
  const words = (folded.match(/[\p{L}\p{N}\p{M}&]+(?:['’]s(?![\p{L}\p{N}]))?/gu) ?? [])
    .map((word) => word.replace(/['’]s$/, ''))
    .filter(
      (word) =>
        word.length > 1 &&
        !GENERIC.has(word) &&
        !SHAPE_WORDS.has(word) &&
        !TRIGGER_WORDS.has(word) &&
        !SYN.has(word) &&
        !/^\p{N}+$/u.test(word) &&
        !own.has(foldText(word)),
    );
  // Months still count towards the five words here and are dropped only afterwards. "EIN for March
  // 2024" thus leaves "march", then nothing, and gives undefined.
  if (words.length === 0 || words.length > 5) return undefined;
  const name = words.filter(
    (word) => !MONTHS_EN.has(word) && !MONTH_SHORT.has(word) && !/^(?:19|20)\d\d$/.test(word),
  );
  return name.join(' ') || undefined;
}

/** Whether a document mentions a party, also where it writes the name in one word or in two. */
export function partyInText(party: string, text: string): boolean {
  const tokens = fold(text.normalize('NFC')).match(/[\p{L}\p{N}]+/gu) ?? [];
  const wanted = nameTokens(party);
  // Looks for a run of neighbouring tokens, from any start, in which each fits its place. A run
  // that goes past the last token fails.
  const isRun = (length: number, fits: (token: string, at: number) => boolean): boolean =>
    tokens.some((_, start) => {
      for (let at = 0; at < length; at++) {
        const token = tokens[start + at];
        if (token === undefined || !fits(token, at)) return false;
      }
      return true;
    });
  if (wanted.length === 0) {
    const words = fold(party.normalize('NFC')).match(/[\p{L}\p{N}]+/gu) ?? [];
    // The check for length matters: a run of no words would fit any text that has a token.
    return words.length > 0 && isRun(words.length, (token, at) => token === words[at]);
  }
  // Finds "Wells Fargo" in "WellsFargo".
  if (wanted.length > 1 && hasJoinedRun(tokens, wanted.join(''))) return true;
  const variants = wanted.map((token) => new Set(tokenVariants(token)));
  if (isRun(wanted.length, (token, at) => variants[at]!.has(token))) return true;
  // The reverse case, a name of one word that the document splits: "tech" and "bank" together make
  // "techbank". The last token is joined with nothing.
  return wanted.length === 1 && tokens.some((token, at) => variants[0]!.has(token + (tokens[at + 1] ?? '')));
}

/** Whether some tokens in a row are a word, once they are joined. */
function hasJoinedRun(tokens: readonly string[], word: string): boolean {
  return tokens.some((first, start) => {
    let length = 0;
    for (let at = start; length < word.length; at++) {
      const token = at === start ? first : tokens[at];
      // A token that reaches beyond the word fails as well, so length cannot overshoot.
      if (token === undefined || !word.startsWith(token, length)) return false;
      length += token.length;
    }
    return length === word.length;
  });
}

/** An ask for an identity number, in folded text. */
export const ID_ASK =
  /(?<![\p{L}\p{N}])(?:ssn|ein|fein|tin|itin|mst|cccd|cmnd|dni|nif|nie|cif|rfc|curp|cuit|siret|siren|(?:id|identity|identification|passport|licen[sc]e|tax|social security|vat|registration)\s{1,3}(?:number|no|num|code|id)|tax id|numero\s{1,3}(?:de\s{1,3}|d['’]\s?)(?:identidad|identificacion|pasaporte|dni|nif|cif|identite|identification|passeport|securite sociale|tva|siret|siren)|(?:ma\s{1,3})?so\s{1,3}(?:thue|cccd|cmnd|can cuoc|ho chieu|dinh danh))(?![\p{L}\p{N}])/u;

/**
 * Kept in capitals, as it is matched against unfolded text. In "numéro de SIRET du Groupe Martin"
 * it bars "SIRET" after "de", and the owner is read after "du".
 */
const ID_NAME =
  '(?:SSN|EIN|FEIN|TIN|ITIN|MST|CCCD|CMND|DNI|NIF|NIE|CIF|RFC|CURP|CUIT|SIRET|SIREN|ID|IVA|TVA)(?![\\p{L}\\p{N}])';
const OWNER_RE = new RegExp(
  `(?:^|\\s)(?:del|de|du|of|for|cua|của|d['’])\\s{0,3}(?!${ID_NAME})(\\p{Lu}[\\p{L}\\p{N}&.'’-]{0,40}(?:\\s{1,3}(?:\\p{Lu}[\\p{L}\\p{N}&.'’-]{0,40}|(?:y|et|and|&|des|de|du)(?![\\p{L}\\p{N}]))){0,12})`,
  'u',
);

/** The person or company whose identity number is asked for, where the ask names one. */
export function idOwner(ask: string): string | undefined {
  const text = ask.normalize('NFC');
  // "Passport of Ann" ends here: it asks for the paper and not for its number.
  if (!ID_ASK.test(fold(text))) return undefined;
  // The owner pattern allows small joining words inside a name and so may end on one: "García y
  // Hijos y" loses its last "y".
  const name = withoutEnd(OWNER_RE.exec(text)?.[1] ?? '', ' ,.?!').replace(/\s(?:y|et|and|&|de|du|des)$/i, '');
  return name.length > 1 ? name : undefined;
}
