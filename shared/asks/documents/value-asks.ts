// Questions for a value: what is asked for ("when does it expire"), of which kind of paper ("my passport"), and what
// else the paper must be about ("Chase").

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { matchFamilies } from '../families/match-families.ts';
import { fieldDef } from '../fields/field-table.ts';
import { NOT_PARTY } from '../fields/party.ts';
import { contentWords } from '../fields/search-words.ts';
import { allMatches, squash } from '../fields/value-forms.ts';
import type { DateRange } from '../records/date-range.ts';
import { detectDateRange } from '../request/date-range.ts';
import { askLocales } from '../words/ask-locales.ts';
import { lexFind } from '../words/lex-readers.ts';
import type { Lexicon } from '../words/lexicon.ts';
import { EN, lexes } from '../words/lexicons.ts';
import { genericStop, stopFold } from '../words/stop-words.ts';
import { SAID_ALIKE } from './concept-labels.ts';
import { BILL_GENRES, FAMILY_GENRES, UTILITY_GENRES } from './genres.ts';
import { roleOf } from './money.ts';
import type { LabelledConcept } from './value-shapes.ts';

/** Asked of bills, which have one for each month. */
export type BillConcept = 'amount' | 'due' | 'minimum';
export type Concept = LabelledConcept | BillConcept | 'vin';

export interface ValueAsk {
  concept: Concept;
  /** The kinds of paper that the question names. */
  genres: string[];
  /** Families of documents that it names and that are of no genre: a warranty, a diploma. */
  families: string[];
  /** When the bill is from. */
  range?: DateRange;
}

const BILL_CONCEPTS: readonly Concept[] = ['amount', 'due', 'minimum'];

export function isBillConcept(concept: Concept): concept is BillConcept {
  return BILL_CONCEPTS.includes(concept);
}

const MAX_TEXT = 300;

const asked = (id: string): string[] => {
  const { en, vi } = fieldDef(id)!.ask;
  return [...en, ...vi];
};
const of = (concept: Concept, ...phrases: (string | string[])[]): { concept: Concept; re: RegExp } => ({
  concept,
  re: phraseRe(phrases.flatMap((list) => (typeof list === 'string' ? list.split('|') : list)).map(straight)),
});

/** They are asked for as they are labelled. */
const PAY = of('amount', 'gross pay|net pay|take home pay|bruttolohn|nettolohn|brutoloon|nettoloon');

/** How values are asked for; the first that a question has holds, so the plainest stand last. */
const CONCEPT_ASKS: readonly { concept: Concept; re: RegExp }[] = [
  of('mst', asked('vn.mst')),
  of('ein', asked('us.ein')),
  of('routing', asked('us.routing')),
  of('iban', asked('bank.iban')),
  of(
    'vin',
    'vin|vin number|vehicle identification number|chassis number|số khung|số vin|número de bastidor|numéro de châssis|fahrgestellnummer',
  ),
  of(
    'plate',
    'license plate|licence plate|license plate number|plate number|number plate|biển số|biển số xe',
    SAID_ALIKE.plate,
  ),
  of('policy', asked('policy.number'), SAID_ALIKE.policy),
  of(
    'member',
    'member id|member number|membership number|subscriber id|số thẻ bảo hiểm|mã thẻ bảo hiểm|mã thành viên',
    SAID_ALIKE.member,
  ),
  of('customer', asked('customer.number'), SAID_ALIKE.customer),
  of(
    'confirmation',
    'confirmation number|confirmation code|booking reference|booking number|booking code|reservation number|record locator|pnr|mã đặt chỗ|mã đặt phòng|mã xác nhận|mã vé',
    SAID_ALIKE.confirmation,
  ),
  of('invoice', asked('invoice.number'), SAID_ALIKE.invoice),
  of('account', asked('bank.account'), SAID_ALIKE.account),
  of(
    'phone',
    'phone number|telephone number|mobile number|cell number|số điện thoại|sđt|sdt',
    SAID_ALIKE.phone,
  ),
  of('birth', asked('birth.date'), 'born|birthday', SAID_ALIKE.birth),
  of(
    'minimum',
    'minimum payment|minimum due|minimum amount|least i can pay|least we can pay|thanh toán tối thiểu|trả tối thiểu|tối thiểu|pago mínimo|paiement minimum|mindestbetrag',
  ),
  of(
    'expiry',
    'expire|expires|expired|expiring|expiry|expiry date|expiration|expiration date|valid until|still valid|run out|runs out|hết hạn|còn hạn|ngày hết hạn|có giá trị đến|caduca|caducidad|vence|expira|expire le|date d’expiration|valable jusqu’à|läuft ab|ablaufdatum|gültig bis|abgelaufen',
  ),
  // "Renew my passport" asks for a form.
  {
    concept: 'expiry',
    re: /(?<!\p{L})(?:how long [^.?!]{1,60} valid|until when(?: [^.?!]{1,60} valid)?|when [^.?!]{1,40} renew|wie lange [^.?!]{1,60} gultig|bis wann(?: [^.?!]{1,60} gultig)?|wann [^.?!]{1,60} (?:verlangern|erneuern))(?!\p{L})/gu,
  },
  of(
    'issued',
    'issued|issue date|date of issue|date issued|ngày cấp|cấp ngày nào|cấp khi nào|fecha de expedición|date de délivrance|ausgestellt|ausstellungsdatum',
  ),
  of(
    'amount',
    'how much|amount|amount due|total|balance|what do i owe|what do we owe|what did i pay|what did we pay|cost|bao nhiêu tiền|hết bao nhiêu|bao nhiêu|số tiền|tổng tiền|cuánto|importe|combien|montant|wie viel|wieviel|wie hoch|betrag',
  ),
  of('expiry', 'end|ends|ending|end date|kết thúc|termina|se termine|endet'),
  of(
    'due',
    asked('due.date'),
    'due|pay by|deadline|date limite|data limite|uiterste betaaldatum|hạn đóng|đến hạn|vencimiento|échéance|fällig|fälligkeit',
  ),
  PAY,
  of('number', 'number|num|id number|số|số mấy|mã số|número|numéro|nummer'),
];

const genreWords = (genre: string, phrases: string): { genre: string; re: RegExp } => ({
  genre,
  // A car's plate isn't its driver's licence.
  re: new RegExp(`${phraseRe(phrases.split('|').map(straight)).source}(?! plate)`, 'gu'),
});

/** Words that name a paper only in a question: "how much was electricity". */
const GENRE_ASKS: readonly { genre: string; re: RegExp }[] = [
  genreWords('passport', 'passnummer|reisepassnummer|paspoortnummer'),
  genreWords(
    'licence',
    "license|licence|driver's|driving|bằng lái|gplx|carnet de conducir|permis de conduire|führerschein|führerscheinnummer",
  ),
  genreWords(
    'idcard',
    'id card|cccd|cmnd|căn cước|dni|carte d’identité|personalausweis|ausweis|ausweisnummer|personalausweisnummer',
  ),
  genreWords('electric', 'electric|electricity|tiền điện|luz|électricité|strom'),
  genreWords('gas', 'gas bill|natural gas|heating|tiền gas|erdgas'),
  genreWords('water', 'water|tiền nước|agua|eau|wasser'),
  genreWords('internet', 'internet|wifi|broadband|tiền mạng|cước mạng'),
  genreWords('phone', 'cell phone bill|phone plan|wireless|cước điện thoại|tiền điện thoại'),
  genreWords(
    'rent',
    'rent|tiền nhà|tiền thuê nhà|tiền thuê|alquiler|loyer|miete|affitto|huur|renda da casa|renda|aluguel',
  ),
  genreWords('credit', 'credit card|thẻ tín dụng|tarjeta de crédito|carte de crédit|kreditkarte'),
  genreWords(
    'paystub',
    'paycheck|paycheque|payslip|pay stub|salary|wages|take home|earn|earned|lương|nómina|salario|sueldo|gano|gané|salaire|gagne|gehalt|lohn|verdient|verdiene|verdienst|stipendio|guadagno|guadagnato|salaris|loon|verdien|verdiend|salário|ganho|ganhei',
  ),
  genreWords('vehicle', 'car|vehicle|truck|motorbike|xe|xe máy|ô tô|coche|voiture|auto|macchina|carro'),
  genreWords('insurance', 'insurance|bảo hiểm|seguro|assurance|versicherung'),
];

/** What a question for a value asks; nothing for one that asks for none. */
export function parseValueAsk(question: string, nowMs: number): ValueAsk | undefined {
  const text = askText(question);
  if (!text) return undefined;
  const folded = foldedAsk(text);
  const { genres, families } = askedPapers(text, folded);
  const concepts = CONCEPT_ASKS.filter(({ re }) => allMatches(folded, re).length > 0).map(
    ({ concept }) => concept,
  );
  // "How much was the phone"
  const [named = localConcept(text, folded)] = concepts;
  const said = named === 'phone' && concepts.includes('amount') ? 'amount' : named;
  if (!said) return undefined;
  // A car's plate stands on its insurance, too, and only there the number of its policy.
  if ((said === 'plate' || said === 'policy') && genres.includes('vehicle')) genres.push('insurance');
  // A bill doesn't expire, it falls due.
  const isBill =
    genres.length > 0 && genres.every((genre) => genre === 'invoice' || BILL_GENRES.includes(genre));
  // Nor is a utility's account a bank's.
  const isUtility = genres.some((genre) => UTILITY_GENRES.includes(genre));
  const concept = said === 'expiry' && isBill ? 'due' : said === 'account' && isUtility ? 'number' : said;
  const range = isBillConcept(concept) ? detectDateRange(text, new Date(nowMs)) : undefined;
  return { concept, genres, families, ...(range && { range }) };
}

/** Said of things as well: "the number of guests", "the total eclipse". */
const EVERYDAY: readonly Concept[] = [
  'amount',
  'due',
  'minimum',
  'expiry',
  'issued',
  'number',
  'birth',
  'phone',
];
const UNSURE: readonly Concept[] = EVERYDAY.filter((concept) => concept !== 'phone' && concept !== 'birth');
/** What follows the name of a value where nothing is made of it: "license plate of", but not "license plate photo". */
const VALUE_END =
  /^\s*(?:$|[.,;:!?](?!\s*\d)|(?:of|for|from|on|in|at|by|de|del|della|dell'|dello|da|do|du|des|der|vom|von|van|di|cua|d')(?!\p{L}))/u;

/**
 * Where a question names a value that only papers have; nothing where it names a paper by it. Outside of English, what a
 * question begins with is what it wants: "Kundennummer Stadtwerke".
 */
export function valueNamedIn(question: string): { start: number; end: number } | undefined {
  const text = askText(question);
  const folded = foldedAsk(text);
  const [locale = 'en'] = askLocales(text);
  const placesOf = (isMeant: (concept: Concept) => boolean) =>
    CONCEPT_ASKS.filter(({ concept }) => isMeant(concept)).flatMap(({ re }) => allMatches(folded, re));
  const first =
    locale !== 'en' &&
    placesOf((concept) => !UNSURE.includes(concept)).find(
      ({ start, end }) =>
        /^(?:(?:el|la|il|lo|le|o|a|de|het|der|die|das|mein\p{L}*|mi|mon|ma|mijn|\p{L}+s)\s|l')?$/u.test(
          folded.slice(0, start),
        ) && !/^\s*\d/.test(folded.slice(end)),
    );
  return (
    first ||
    placesOf((concept) => !EVERYDAY.includes(concept)).find(({ end }) => VALUE_END.test(folded.slice(end)))
  );
}

/** Words of questions that no paper need hold, folded. */
const ASK_WORDS: ReadonlySet<string> = new Set(
  (
    'bill bills invoice statement paper papers document documents letter card copy pay pays paid paying owe owed owing ' +
    'spend spent cost costs charged charge get got say says said need last latest thang nam quy ngay hoa don giay to tra ' +
    'dong nop cua lauft ab aus rechnung factura facture'
  ).split(' '),
);
/** Their words can't be told apart, and so not be looked for as wholes. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;

/** The words of a question beside what paper it is and what is asked of it. Its labels may say them: "Kaltmiete", "late fee". */
export function saidWords(question: string): string[] {
  const text = askText(question);
  const locales = askLocales(text);
  const stops = genericStop(['en', ...locales]);
  const folded = [...CONCEPT_ASKS.filter((one) => one !== PAY), ...GENRE_ASKS].reduce(
    (rest, { re }) => rest.replace(re, (phrase) => ' '.repeat(phrase.length)),
    foldedAsk(text),
  );
  const bare = matchFamilies(text).reduce(
    (rest, { start, end }) => rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end),
    folded,
  );
  const request = requestSpans(bare, lexes(['en', ...locales]));
  return contentWords(request, { dropTriggers: true }).filter(
    (word) => !/^\d+$/.test(word) && !UNSPACED.test(word) && !ASK_WORDS.has(word) && !stops.has(stopFold(word)),
  );
}

/** The same with those for the paper. */
export function allWords(question: string): string[] {
  const text = askText(question);
  const stops = genericStop(['en', ...askLocales(text)]);
  return contentWords(requestSpans(foldedAsk(text), lexes(['en', ...askLocales(text)])), {
    dropTriggers: true,
  }).filter((word) => !stops.has(stopFold(word)) && !ASK_WORDS.has(word));
}

/** Those of them that its paper must hold. */
export function topicWords(question: string): string[] {
  const text = askText(question);
  const names = saidWords(question).filter(namesIn(text, askLocales(text)[0]));
  // "The deposit for the apartment"
  const telling = names.filter((name) => !NOT_PARTY.has(name));
  return telling.length > 0 ? telling : names;
}

/** "Invoice 0815", "BH-1042": years are none. */
export function numbersIn(question: string): string[] {
  const codes = askText(question).match(/(?<![\p{L}\p{N}])[\p{L}\p{N}/-]*\d{3}[\p{L}\p{N}/-]*/gu) ?? [];
  return codes.filter((code) => !/^(?:19|20)\d\d(?!\d|-\d{3})/.test(code));
}

/** Languages whose verbs aren't all known: there a word is a topic only where it is written as a name. */
function namesIn(text: string, locale = 'en'): (word: string) => boolean {
  if (locale === 'en' || locale === 'vi') return () => true;
  const capitalised = new Set((text.match(/(?<![\p{L}\p{M}])\p{Lu}[\p{L}\p{M}]*/gu) ?? []).map(fold));
  return (word) => capitalised.has(word);
}

/** Without the phrases of the ask itself and those for times. */
function requestSpans(folded: string, lexicons: readonly Lexicon[]): string {
  let rest = folded;
  for (const lexicon of lexicons) {
    const fields: [string, readonly string[]][] = [
      ['frame', lexicon.frame],
      ['filler', lexicon.filler],
      ['latest', lexicon.latest],
      ['value.ask', lexicon.value.ask],
      ['value.askAmount', lexicon.value.askAmount],
      ['value.askDate', lexicon.value.askDate],
      ...lexicon.months.map((names, at): [string, readonly string[]] => [`month.${at + 1}`, names]),
      ...Object.entries(lexicon.rel).map(([slot, names]): [string, readonly string[]] => [
        `rel.${slot}`,
        names,
      ]),
    ];
    for (const [field, phrases] of fields) {
      for (const { start, end } of lexFind(lexicon, field, phrases, folded)) {
        rest = rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end);
      }
    }
  }
  return rest;
}

function askedPapers(text: string, folded: string): Pick<ValueAsk, 'genres' | 'families'> {
  // A "dépôt de garantie" is no warranty.
  const hits = matchFamilies(text).filter(({ end }) => roleOf(text.slice(0, end)) !== 'deposit');
  const found = hits.map(({ family }) => family);
  const named = found.flatMap((family) => FAMILY_GENRES[family] ?? []);
  // In "car insurance", "car" means no vehicle's paper.
  const isPartOfName = (word: { start: number; end: number }): boolean =>
    hits.some(({ family, start, end }) => FAMILY_GENRES[family] && start <= word.start && word.end <= end);
  const said = GENRE_ASKS.filter(({ re }) => allMatches(folded, re).some((word) => !isPartOfName(word))).map(
    ({ genre }) => genre,
  );
  return {
    genres: [...new Set([...named, ...said])],
    families: [...new Set(found.filter((family) => !FAMILY_GENRES[family]))],
  };
}

/** What the words for values of the ask's own language say, where it has no phrases above. */
function localConcept(text: string, folded: string): Concept | undefined {
  for (const lexicon of lexes(askLocales(text)).filter(({ id }) => id !== EN.id)) {
    const says = (field: 'askAmount' | 'amount' | 'askDate' | 'number'): boolean =>
      lexFind(lexicon, `value.${field}`, lexicon.value[field], folded).length > 0;
    if (says('askAmount')) return 'amount';
    if (says('askDate')) return 'expiry';
    if (says('amount')) return 'amount';
    if (says('number')) return 'number';
  }
  return undefined;
}

function askText(question: string): string {
  return squash(squash(question).normalize('NFC').slice(0, MAX_TEXT));
}

function foldedAsk(text: string): string {
  return straight(fold(text));
}

function straight(text: string): string {
  return text.replaceAll('’', "'");
}
