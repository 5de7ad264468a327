// Whom an ask is written to, or where its answer is to go: "Hi Anna, send the lease to Ben" is about neither.

import { foldText } from '#shared/text/fold.ts';
import { matchFamilies } from '../../families/match-families.ts';
import { namesFileKind } from '../../request/kinds-of-ask.ts';
import { englishWord } from '../../words/vocabulary.ts';
import { MAX_ASK } from '../ask-words.ts';
import { isGivenName } from './given-names.ts';
import { NOT_RECIPIENT } from './not-names.ts';
import { writerAndSubject } from './writer-subject.ts';

const START = '(?<![\\p{L}\\p{N}])';
const END = '(?![\\p{L}\\p{N}])';
const TITLE = '(?:(?:Mr|Mrs|Ms|Dr|anh|chị|chi|em|cô|chú|bác|ông|bà|thầy)\\.? )?';
const SEND = '(?:[Ss]end|[Ff]orward|[Ee]mail|[Ss]hare|[Gg]ive|[Tt]ext|[Mm]ail|[Ss]how)';

/** A greeting, and the name after it. */
export const GREETING_RE = new RegExp(
  `(?:^|[.!?\\n])\\s*(?:hi|hey|hello|dear|yo|good morning|good evening|chào|chao|hola|bonjour|hallo|ciao)\\s+${TITLE}(?!(?:there|all|guys|everyone|everybody|team|again|can|could|would|do|does|did|is|are|i|we|please|just|send|find|the|my)${END})(\\p{L}[\\p{L}\\p{M}]{1,39})${END}`,
  'giu',
);

/** In other languages. What follows is a paper more often, unless it is written as a name: "Moin, Mietvertrag bitte". */
const GREETINGS = [
  'salut|coucou|bonsoir|cher|chère|moin|servus|guten (?:Morgen|Tag|Abend)|liebe|lieber|hoi|beste|goedemorgen|goedemiddag',
  'hej|hejsa|hei|kära|käre|kære|kjære|god morgon|god morgen|goddag|halló|moi|terve|tere|labas|sveiki|čau|ahoj|dobrý den',
  'dobrý deň|cześć|czesc|dzień dobry|bok|živjo|zdravo|szia|kedves|bună|dragă|buongiorno|buonasera|caro|cara|buenos días',
  'buenas|querido|querida|olá|oi|bom dia|boa tarde|bon dia|merhaba|selam|привет|здравствуйте|добрый день|здравей|γεια σου',
  'καλημέρα|halo|hai|selamat pagi|habari',
]
  .join('|')
  .replace(/(?<=^|\|)\p{L}/gu, (first) => `[${first}${first.toUpperCase()}]`);
const GREETED = `(?:^|[.!?\\n])\\s*(?:${GREETINGS})\\s+(\\p{Lu}[\\p{L}\\p{M}]{1,39})`;
const GREETED_RE = new RegExp(`${GREETED}(?=\\s*[,!.\\n])`, 'gu');
const GREETED_GIVEN_RE = new RegExp(`${GREETED}${END}`, 'gu');

/** "Daniel, can you send me the price list?" */
const ASKED_RE = new RegExp(
  `^\\s*(\\p{Lu}[\\p{L}\\p{M}]{1,39}),\\s+(?:can|could|would|will|do|have|please|pls|kannst|könntest|hast|bitte|schick|peux|pourrais|tu|as|puedes|podrías|tienes|puoi|potresti|hai|você|pode|podes|tens|kun|kan|zou|heb|możesz|masz|можешь|скинь)${END}`,
  'gu',
);
const ENGLISH_ASKED_RE = new RegExp(
  `^\\s*(\\p{Lu}[\\p{L}\\p{M}]{1,39}),\\s+(?:(?:can|could|would|will|do|have) you|please)${END}`,
  'gu',
);
const CLOSINGS = [
  '(?:all the |with )?best(?: wishes| regards)?|(?:kind |warm |many )?(?:regards|thanks)|thank you|thx|cheers|love|yours',
  '(?:vielen )?dank[eu]?|(?:liebe |viele |beste |schöne )?(?:grüße|grüsse|gruß)|lg|vg|merci|bises|cordialement|gracias',
  '(?:un )?saludos?|grazie|saluti|obrigad[oa]|abraço|bedankt|groet(?:en|jes)?|dzięki|pozdrawiam|tack|takk?|спасибо',
].join('|');
/** "Could I have the timesheet? Best, Nora" */
const SIGNED_RE = new RegExp(
  `(?:^|[.!?,;\\n])\\s*(?:${CLOSINGS})[,.!]*\\s+(\\p{L}[\\p{L}\\p{M}]{1,39})[\\s.!]*$`,
  'giu',
);

/** "Hej" in "Hej Ben, the lease please", folded: no file is called so. Nor is one called "Liebe Grüße". */
export function greetingsIn(text: string): string[] {
  const words = [GREETED_RE, SIGNED_RE]
    .flatMap((pattern) => [...text.matchAll(pattern)])
    .flatMap(([greeted, name]) => foldText(greeted.replace(name!, '')).split(/\P{L}+/u));
  return [...new Set(words)].filter(Boolean);
}

/** Names with a capital: "send it to Anna", "email Anna the lease". */
export const RECIPIENT_RES: readonly RegExp[] = [
  new RegExp(
    `${START}${SEND} (?:[\\p{L}\\p{N}'’]+ ){0,6}?(?:to|with) ${TITLE}(\\p{Lu}\\p{L}{1,39})(?!['’\\p{L}\\p{N}])`,
    'gu',
  ),
  new RegExp(`${START}${SEND} ${TITLE}(\\p{Lu}\\p{L}{1,39}) (?:the|my|our|a|an|this|that|his|her)${END}`, 'gu'),
];
/** Names in small letters, which count only where the ask or its sentence ends. */
export const RECIPIENT_LOWER_RES: readonly RegExp[] = [
  new RegExp(
    `${START}${SEND} (?:[\\p{L}\\p{N}'’]+ ){0,6}?(?:to|with) (\\p{Ll}{2,40})(?=\\s*(?:$|[,.;!?]|please|pls|asap|now|today|tonight))`,
    'gu',
  ),
];

const VI_RECIPIENT = new RegExp(
  `${START}(?:gửi|gui|gởi|chuyển|chuyen)\\s+(?:cho|tới|toi|đến|den)\\s+([\\p{L}\\p{M}]{2,})${END}`,
  'giu',
);

function isUnknownWord(word: string): boolean {
  return !englishWord(word) && matchFamilies(word).length === 0 && !namesFileKind(word);
}

/** The folded names of the people to whom an ask, or its answer, goes, and of whoever signs it. */
export function addresseesOf(typed: string): Set<string> {
  const text = typed.slice(0, MAX_ASK).normalize('NFC');
  const found = new Set<string>();
  const names = (patterns: readonly RegExp[]): string[] =>
    patterns.flatMap((re) => {
      const matches = re.global ? [...text.matchAll(re)] : [re.exec(text)];
      return matches.flatMap((match) => (match?.[1] ? [foldText(match[1])] : []));
    });
  for (const name of names([GREETING_RE, GREETED_RE, ...RECIPIENT_RES])) found.add(name);
  for (const name of names([VI_RECIPIENT, GREETED_GIVEN_RE, ASKED_RE]))
    if (isGivenName(name) && !NOT_RECIPIENT.has(name)) found.add(name);
  // No list has all names. Behind "Best," and before ", can you", a word that is no other is one.
  for (const name of names([SIGNED_RE, ENGLISH_ASKED_RE]))
    if (!NOT_RECIPIENT.has(name) && (isGivenName(name) || isUnknownWord(name))) found.add(name);
  for (const name of names(RECIPIENT_LOWER_RES)) if (!NOT_RECIPIENT.has(name)) found.add(name);
  if (found.size > 0) for (const subject of writerAndSubject(typed).subjects) found.delete(subject);
  return found;
}
