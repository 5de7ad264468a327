// Questions for a value: what it is ("the deposit", "when does it expire"), and what else it must be about ("the flat in Mill
// Road", "Anna"). Every word that is left must be found again beside the value, or no value answers.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { type AmountRole, ROLE_RES } from '../documents/money.ts';
import { matchFamilies } from '../families/match-families.ts';
import { fieldDefs } from '../fields/field-table.ts';
import { askedFieldWords } from '../fields/field-words.ts';
import { allMatches, squash } from '../fields/value-forms.ts';
import { kindsNamed } from '../reader/named-things.ts';
import { askLocales } from '../words/ask-locales.ts';
import { lexFind } from '../words/lex-readers.ts';
import type { Lexicon } from '../words/lexicon.ts';
import { lexes } from '../words/lexicons.ts';
import { genericStop, stopFold } from '../words/stop-words.ts';
import { LONG_THINGS, NUMBER_NAMES, partsOf, sameNumbers, sameThings } from './same-things.ts';

/**
 * "any" is the fallback for a question that asks for a day without a word that tells which.
 */
export type DateWanted = 'expiry' | 'due' | 'birth' | 'issued' | 'start' | 'any';

/**
 * What kind of value is looked for, told apart by `form`. "field" can carry several ids, because
 * one phrase may name more than one field.
 */
export type Wanted =
  | { form: 'field'; fields: readonly string[] }
  /** `said` names it. Without that, it is what the paper comes to. */
  | { form: 'money'; role?: AmountRole; said?: string }
  | { form: 'date'; role: DateWanted }
  /** "The meter number": whatever a paper labels so. Without names, its label says one of the words that it is about. */
  | { form: 'labelled'; names: readonly string[] };

/**
 * The words left over from the question are split among three lists. No word stands in both
 * `about` and `loose`, and a word with a digit can only be in `numbers`.
 */
export interface ValueQuestion {
  text: string;
  wanted: Wanted;
  /** Folded words that the value must be about. */
  about: string[];
  /** Codes that its paper must have: "invoice 0815". */
  numbers: string[];
  /** Names of papers and the like, which needn't stand in one: "bill". */
  loose: string[];
  /** "My", "our" */
  isOwn: boolean;
  /** It can't be after a file: it begins with what is asked, "how much" or "Kundennummer". */
  isSure: boolean;
}

/**
 * Longer text is cut, not refused, which bounds the work of the many pattern searches that follow.
 */
const MAX_TEXT = 300;

/**
 * Folding the list lets it be written with accents, while the words looked up in it are folded
 * already.
 */
function wordsOf(text: string): ReadonlySet<string> {
  return new Set(fold(text).split(' '));
}

/** By folded phrase. */
const FIELDS_OF = new Map<string, string[]>();
// This runs while the module loads and calls formOf, and through it straight, both of which stand
// further down. That works only because they are function declarations; as const arrows they would
// throw here.
for (const { id, ask } of fieldDefs()) {
  const phrases = [...ask.en, ...ask.vi, ...askedFieldWords(id)];
  for (const phrase of phrases.map(formOf)) {
    const known = FIELDS_OF.get(phrase) ?? [];
    // The same phrase may come from `ask` and from askedFieldWords, so an id is added once. Ids
    // keep the order of the field table, which matters where the first date role is taken.
    if (!known.includes(id)) FIELDS_OF.set(phrase, [...known, id]);
  }
}
/**
 * Needs the finished map, so it must stay below the loop.
 */
const FIELD_RE = phraseRe([...FIELDS_OF.keys()]);

/**
 * The key form of a phrase: runs of blanks, hyphens, underscores and dots become one space.
 * "id-no." turns into "id no", and so does "id no". Keys and look-ups must both go through it, or
 * they miss each other.
 */
function formOf(phrase: string): string {
  return straight(fold(phrase))
    .replace(/[\s\-_.]+/g, ' ')
    .trim();
}

/** "Was hat das Heizöl gekostet?" */
const HOW_MUCH = phraseRe(
  'what do we pay|what do i pay|was zahlen wir|was zahle ich|hur hög|hur högt|hur mycket|hvor høj|hvor høy|wysokość|what did it cost|what does it cost|gekostet|coûté|costó|costato|costata|gekost|custou|kosztował|kosztowała|kosztowało|kostade|kostede|stojí|paljonko|ne kadar|kaç para|kaç lira|сколько|berapa|mennyibe|cât costă|πόσο|kolik|koliko'
    .split('|')
    .map(straight),
);
/** Beside those of the lexicons. */
const WHEN = phraseRe(
  'until when|since when|what date|pour quand|avant quand|jusqu’à quand|à partir de quand|para cuándo|hasta cuándo|entro quando|per quando|fino a quando|tegen wanneer|tot wanneer|vanaf wanneer|até quando|do kiedy|od kiedy|till när|hvornår'
    .split('|')
    .map(straight),
);

/**
 * The lists are typed with curly apostrophes in places ("jusqu’à quand"), while the question has
 * straight ones by the time it is searched, so both sides are straightened.
 */
const verbs = (words: string): RegExp => phraseRe(words.split('|').map(straight));

/** How people ask for a day without its name. */
const DATE_VERBS: readonly { role: DateWanted; re: RegExp }[] = [
  {
    role: 'birth',
    re: verbs(
      'born|birthday|geboren|geburtstag|est né|est née|né le|née le|nació|nacio|nato|nata|nasceu|urodził|urodziła|urodziny|jarig|cumpleaños|compleanno|anniversaire|aniversário|verjaardag|sinh nhật|sinh ngày|narozen|narozeniny|född|født|fødselsdag',
    ),
  },
  {
    role: 'due',
    re: verbs(
      'due|pay by|to be paid|have to pay|need to pay|deadline|fällig|bezahlt werden|bezahlen|zahlen|abgebucht|eingezogen|prélevé|prélevée|prélèvement|payer|régler|pagar|pago|cobran|cargan|cargo|pagare|addebito|betalen|betaald|afgeschreven|zapłacić|płatność|hạn đóng|đến hạn|hạn thanh toán|hạn nộp',
    ),
  },
  {
    role: 'issued',
    re: verbs(
      'issued|issue date|date of issue|ausgestellt|délivré|délivrée|expedido|expedida|emitido|emitida|rilasciato|rilasciata|afgegeven|wydany|wydana|wystawiona|ngày cấp|cấp ngày|cấp khi',
    ),
  },
  {
    role: 'start',
    re: verbs(
      'start|starts|started|begin|begins|began|beginnt|begann|anfängt|commence|débute|empieza|comienza|inizia|comincia|começa|begint|start|zaczyna|bắt đầu|move in|einzug',
    ),
  },
  {
    role: 'expiry',
    re: verbs(
      'until when|hasta cuándo|jusqu’à quand|bis wann|tot wanneer|fino a quando|até quando|do kiedy|expire|expires|expired|expiring|expiry|expiration|end|ends|ended|ending|run out|runs out|running out|valid|up|over|renew|renews|renewed|renewal|until|ablauf|abläuft|läuft|abgelaufen|endet|ende|gültig|verlängern|erneuern|kündigen|expire|expirent|termine|finit|fin|valable|valide|caduca|caducan|vence|vencen|termina|acaba|válido|válida|scade|scadono|finisce|termina|valido|valida|ut|udløber|utløper|verloopt|verlopen|eindigt|afloopt|geldig|loopt|expira|acaba|wygasa|kończy|ważny|ważna|ważne|obowiązuje|hết hạn|còn hạn|kết thúc|có giá trị',
    ),
  },
];
/**
 * A field listed here is answered as a date with a role, and no longer as a field.
 */
const DATE_FIELDS: Readonly<Record<string, DateWanted>> = {
  'birth.date': 'birth',
  'due.date': 'due',
  'invoice.date': 'issued',
  'expiry.date': 'expiry',
};
/**
 * The order decides, since dateWanted stops at the first role that matches. The verbs come before
 * the field names, and expiry is last among the verbs because its words, such as "up", "over" and
 * "until", are the broadest.
 */
const DATE_SAID: readonly { role: DateWanted; re: RegExp }[] = [
  ...DATE_VERBS,
  ...(['birth.date', 'due.date', 'expiry.date'] as const).map((id) => ({
    role: DATE_FIELDS[id]!,
    re: phraseRe(askedFieldWords(id).map(straight)),
  })),
];

/** They say which of its amounts is meant; "paid" and "due" are said of all. */
const NAMED_ROLES: ReadonlySet<AmountRole> = new Set<AmountRole>([
  'minimum',
  'deposit',
  'refund',
  'subtotal',
  'net',
  'gross',
  'tax',
  'fee',
  'rent',
  'premium',
  'excess',
]);

/** What questions are made of, in the languages in which people ask most; the lexicons have the rest. */
const OF_QUESTIONS: Readonly<Record<string, ReadonlySet<string>>> = {
  en: wordsOf(
    'company business pay pays paid paying payment owe owed owes cost costs charged get gets got getting back receive received run runs spend spent spending  make makes leave leaves left depart departs arrive arrives arriving happen need needs still per each month monthly year yearly annual week weekly current next last latest recent much many total amount sum price value number numbers no nr id code reference ref name have has had does did was were will would be been do is are am when what which how where who whose long till until my our your his her their mine ours for from with and on at in of the a an to by this that it we i you they he she us me again please say says said stand stands listed called used use pick up go goes come comes being take takes booked book new old',
  ),
  de: wordsOf(
    'zahlen zahle zahlt zahlst bezahlen bezahlt bezahle bezahlten kostet kosten gekostet bekommen bekomme bekommt kriegen zuruck hoch hohe teuer viel betragt betrug  schulden nachzahlen nachbezahlen neuer neue neues muss mussen wurde wurden gibt ist war sind hat haben wird werden unser unsere unserem unseren unserer mein meine meinem meinen meiner dein deine fur beim vom von zum zur der die das dem den des von mit aus nach uber beim bei und im am an auf bis ab noch pro monat monatlich jahr jahrlich nummer betrag summe steht lautet',
  ),
  fr: wordsOf(
    'paye payer payons payé payée coute coûte coûter couté coûté coutent recoit recois touche doit dois devons faut il régler réglée est était sont mon ma mes notre nos votre son sa ses leur le la les de du des d l un une pour par sur au aux a à quel quelle quels quelles quand combien jusqu jusque y on nous je il elle mois mensuel mensuelle an numero numéro n° montant part date quelle',
  ),
  es: wordsOf(
    'dimos dio pago paga pagamos pagan pagar pagué cuesta cuestan costó costo cobro cobra cobran debo debemos es son era fue mi mis nuestro nuestra nuestros su sus el la los las un una de del en al a para por con cuota sobre desde que qué cual cuál cuando cuándo cuanto cuánto cuanta cuánta hasta me nos se importe cantidad mes mensual año último última valor pagué pagamos',
  ),
  it: wordsOf(
    'pago paga paghiamo pagare pagato costa costano costato devo dobbiamo va vanno vado pagata pagate entro bisogna è e era sono mio mia miei nostro nostra suo sua il lo la i gli le un una di del della dello dei delle al alla a da dal in per con che quanto quanta quando quale qual fino mese mensile importo valore si ci pagherò',
  ),
  nl: wordsOf(
    'betaal betalen betaalt betaald kost kosten gekost krijgen krijg krijgt terug moet moeten is was zijn ons onze mijn jouw zijn haar de het een af aan uit van voor met op in aan tot per maand hoeveel hoe hoog wanneer wat welke we wij ik komen komt bij om en bedrag nummer',
  ),
  pt: wordsOf(
    'pago paga pagamos pagar custa custou devo é e era são meu minha nosso nossa seu sua o a os as um uma de do da dos das em no na para por com veio deu ficou saiu que qual quanto quanta quando até mês mensal valor número paguei pagou pagaram',
  ),
  pl: wordsOf(
    'trzeba płacę place płaci płacić płacimy zapłacić kosztuje kosztował kosztowało wynosi wynosił jest był była mój moja moje mojego nasz nasza jego jej do na w we z ze za od o i ile kiedy jaki jaka jakie który która miesięcznie miesiąc numer kwota wysokość mam mamy ma',
  ),
  vi: wordsOf(
    'là thợ bao nhiêu khi nào ngày nào của tôi mình em anh chị tiền số mã phải trả hết một tháng mỗi cho và ở cái gì mấy đồng nhà mất',
  ),
  sv: wordsOf(
    'går ut gäller till för på av från med är var blir ska skall betalas betala hur mycket kostar när min mitt våran vår vårt den det en ett i och per månad',
  ),
  da: wordsOf(
    'til for på af fra med er var blir skal betales betale hvor meget koster hvornår min mit vores den det en et i og om måneden',
  ),
  nb: wordsOf(
    'til for på av fra med er var blir skal betales betale hvor mye koster når min mitt vår vårt den det en et i og per måned',
  ),
  fi: wordsOf('on oli minun meidän paljonko milloin mikä kuukaudessa maksaa pitää maksettava'),
  cs: wordsOf(
    'je byl byla bude za na do pro od kdy kolik jak můj moje náš naše musím zaplatit platit stojí měsíčně',
  ),
  tr: wordsOf('ne kadar zaman kaç benim bizim için mı mi ödenecek ödemem gerekiyor aylık lira'),
  ru: wordsOf(
    'сколько когда мой моя наш наша за на до для нужно надо платить заплатить стоит в месяц какой какая',
  ),
  id: wordsOf('berapa kapan apa saya kami untuk di ke dari harus bayar dibayar per bulan'),
  ro: wordsOf('cât când este e la de pentru meu mea nostru noastră trebuie plătit plătesc pe lună'),
  hu: wordsOf('mennyi mikor a az és van kell fizetni havonta hol'),
};

/** Names of papers, which a paper needn't say of itself. */
const LOOSE: ReadonlySet<string> = new Set(
  fold(
    'lasku laskun hesap tagihan счёт счет квитанция számla notă smlouva sopimus sopimuksen sözleşme sözleşmesi kontrakt kontrakten avtal avtalet ' +
      'bill bills invoice invoices receipt receipts statement contract agreement letter mail email document documents paper papers policy plan ticket card account order subscription details data copy booking reservation appointment' +
      ' rechnung rechnungen vertrag vertrage schein beleg karte brief abrechnung konto termin buchung abo' +
      ' facture factures contrat reçu carte lettre relevé compte billet ticket abonnement réservation rendez-vous rdv' +
      ' factura facturas contrato recibo tarjeta carta cuenta billete entrada reserva cita suscripción' +
      ' fattura fatture bolletta contratto ricevuta tessera carta lettera conto biglietto prenotazione appuntamento abbonamento' +
      ' factuur rekening contract bon kaart brief afspraak boeking abonnement ticket' +
      ' fatura conta contrato recibo cartão carta bilhete consulta marcação assinatura' +
      ' rachunek rachunku faktura faktury umowa umowy karta list bilet wizyta wizytę rezerwacja abonament' +
      ' hóa đơn hợp đồng vé thẻ giấy lịch hẹn',
  )
    .split(' ')
    .filter(Boolean),
);

/**
 * Compared with single folded words, so the entries are written without accents and "hoa don"
 * counts as two. An entry works only if LOOSE has it too, because only the loose words are looked
 * at.
 */
const BILLS: ReadonlySet<string> = new Set(
  'bill bills invoice invoices rechnung facture factura fattura bolletta factuur fatura faktura faktury rachunek rachunku hoa don'.split(
    ' ',
  ),
);

/**
 * Runs on folded text, hence "cua toi" without its accents. The look-arounds stand in for \b,
 * which knows only ASCII letters. It has no g flag, so repeated test() calls keep no position.
 */
const OWN =
  /(?<!\p{L})(?:my|our|i|we|mein\p{L}{0,2}|unser\p{L}{0,2}|ich|wir|mon|ma|mes|notre|nos|je|nous|mi|mis|nuestr[oa]s?|mi[oa]|miei|mie|nostr[oa]|mijn|onze?|meu|minha|nossa|nosso|moj\p{L}{0,4}|nasz\p{L}{0,3}|cua toi|cua minh|cua em)(?!\p{L})/u;

/** What a question for a value asks; nothing for an ask for a file. */
export function valueQuestion(typed: string): ValueQuestion | undefined {
  // Composing comes before the cut, so that an accent typed as a separate mark is not counted
  // apart from its letter where the two have a composed form.
  const text = squash(squash(typed).normalize('NFC').slice(0, MAX_TEXT));
  if (!text) return undefined;
  // Hits are found in `folded`, but isSure also cuts `text` at their offsets, so the two have to
  // line up letter for letter.
  const folded = straight(fold(text));
  const locales = askLocales(text);
  // English is asked for whatever the language, since people mix its words in. The set keeps it
  // from being loaded twice, so a single lexicon means that no other language came up.
  const lexicons = lexes([...new Set(['en', ...locales])]);
  // Shared by the steps below: whoever recognises a phrase pushes its place here, and aboutOf
  // later blanks these places. The first entry must be the thing asked for, since isSure judges
  // the question by it.
  const spans: { start: number; end: number }[] = [];
  const asks = (slot: 'askAmount' | 'askDate') =>
    lexicons.flatMap((lexicon) => lexFind(lexicon, `value.${slot}`, lexicon.value[slot], folded));
  const amounts = [...asks('askAmount'), ...allMatches(folded, HOW_MUCH)];
  const dates = [...asks('askDate'), ...allMatches(folded, WHEN)];
  // The order is a ranking: an ask for an amount beats one for a date, and both beat a value that
  // is merely named. "How much" together with "when" is therefore answered with money.
  const wanted = ((): Wanted | undefined => {
    if (amounts.length > 0) {
      spans.push(...amounts);
      return moneyWanted(folded, spans);
    }
    // Reached only without any amount words.
    if (dates.length > 0) {
      spans.push(...dates);
      return { form: 'date', role: dateWanted(folded, spans) };
    }
    return namedWanted(folded, lexicons, spans);
  })();
  // Neither an amount, a date nor a named value was found, so this is left to the search for
  // files.
  if (!wanted) return undefined;
  // Must come after `wanted`, which fills `spans` as it is worked out. Run earlier, the asking
  // words themselves would count as words that the value must be about.
  const said = aboutOf(text, folded, { spans, lexicons, locales });
  // A bill doesn't expire, it falls due.
  const isBill =
    wanted.form === 'date' && wanted.role === 'expiry' && said.loose.some((word) => BILLS.has(word));
  // "Until when is the invoice valid" first gives expiry through "until when"; "invoice" is among
  // the loose words and in BILLS, so the role becomes due.
  return {
    wanted: isBill ? { form: 'date', role: 'due' } : wanted,
    text,
    ...said,
    isOwn: OWN.test(folded),
    isSure: isSure(text, folded, { named: spans[0], isQuestion: amounts.length + dates.length > 0, lexicons }),
  };
}

/** What follows the name of a value that is no part of another one: "license plate of", but not "license plate photo". */
const VALUE_END =
  /^\s*(?:$|[.,;:!?](?!\s*\d)|(?:and|or|of|for|from|on|in|at|by|de|del|della|dell'|dello|da|do|du|des|der|dem|vom|von|van|bij|voor|pour|para|per|do|dla|za|cua|chez|bei|beim|fur|na|pa|sur|su|sobre|op|till)(?!\p{L})|(?:d'|dell'|l'))/u;

/** They name a paper as often as what stands on it. */
const LOOSE_VALUES =
  /^(?:rent|deposit|salary|budget|fee|code|id|key|reference|miete|kaution|gehalt|rate|beitrag|steuer|kosten|preis|loyer|caution|salaire|prix|frais|alquiler|fianza|sueldo|salario|precio|affitto|stipendio|prezzo|costo|huur|borg|salaris|loon|prijs|renda|caucao|preco|czynsz|kaucja|cena|koszt)$/u;

/**
 * Clears away the polite framing, then judges what stands before and after the named value. The
 * first return that applies wins, so the tests that speak for a file come ahead of the general
 * rule at the end. A false answer only lowers the flag; the question keeps all it has parsed.
 */
function isSure(
  text: string,
  folded: string,
  {
    named,
    isQuestion,
    lexicons,
  }: { named: { start: number; end: number } | undefined; isQuestion: boolean; lexicons: readonly Lexicon[] },
): boolean {
  // "Email" is a kind of file, too.
  if (!named) return false;
  // Looks for a kind of file in the words around the value, with the value itself taken out.
  // Questions with "how much" or "when" skip this test.
  if (!isQuestion && kindsNamed(`${text.slice(0, named.start)} ${text.slice(named.end)}`).size > 0)
    return false;
  const frames = lexicons.flatMap((lexicon) =>
    [
      ['frame', lexicon.frame] as const,
      ['filler', lexicon.filler] as const,
      ['value.ask', lexicon.value.ask] as const,
    ].flatMap(([field, phrases]) => lexFind(lexicon, field, phrases, folded)),
  );
  // Frames are overwritten with as many spaces, so that `named.start` still fits when the text is
  // cut there. Only after the cut may replacements change the length. Of "the amount of my "
  // before a value, nothing but blanks remains.
  const before = frames
    .reduce((rest, { start, end }) => rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end), folded)
    .slice(0, named.start)
    .replace(OWN, ' ')
    .replace(
      /(?<!\p{L})(?:the|(?:amount|montant|importe|importo|valor|bedrag|betrag|kwota)(?: (?:of|du|de|del|van|do|da|der|des))?|el|la|il|lo|le|l'|o|a|os|as|de|het|een|der|die|das|den|un|una|une|and|what's|whats)(?!\p{L})/gu,
      ' ',
    );
  // First means that no letter or digit is left before the value, not that it opens the typed
  // text.
  const isFirst = !/[\p{L}\p{N}]/u.test(before);
  // An asking phrase may stand at either end. If "gekostet" is the hit in "Was hat das Heizöl
  // gekostet?", only the question mark follows it, which is enough.
  if (isQuestion) return isFirst || !/[\p{L}\p{N}]/u.test(folded.slice(named.end));
  // "The phone bill", "hóa đơn tiền điện"
  const isNamedBy = ({ start, end }: { start: number; end: number }): boolean =>
    start <= named.start && end >= named.end && end - start > named.end - named.start;
  const after = folded.slice(named.end);
  const said = folded.slice(named.start, named.end);
  // namedWanted shortens "tien nuoc" to its first word, and the longer family name around it would
  // otherwise turn a question for a cost into an ask for a paper. Other values are rejected when a
  // strictly longer family name covers them.
  if (said !== 'tien' && matchFamilies(text).some(isNamedBy)) return false;
  // "Hannah's net pay in September"
  if (/'s\s*$/.test(folded.slice(0, named.start)) && VALUE_END.test(after) && !LOOSE_VALUES.test(said))
    return true;
  // "The email from Anna", "Miete August" and "code of conduct" are papers.
  if (
    isFirst &&
    (said === 'email' || LOOSE_VALUES.test(said)) &&
    !/^\s*(?:(?:for the|of the|de|del|di|della|du|des|von|vom|van|cua|do|da|za)(?!\p{L})|d'|dell')/u.test(after)
  )
    return /^[\s?!.]*$/.test(after) && OWN.test(folded);
  // "Kundennummer Stadtwerke", "Ben's phone number"; "account number change form" is a paper.
  const isEnglish = lexicons.length === 1;
  // With another word in front, as in "flat deposit", such a value is more likely part of a
  // paper's name.
  if (!isFirst && LOOSE_VALUES.test(said)) return false;
  // In English a value that comes first must be closed by an end or a preposition, which "account
  // number change form" fails. With another language in play the owner may follow directly, as in
  // "Kundennummer Stadtwerke". A value that isn't first must be the last thing said: "Stadtwerke
  // Kundennummer".
  return isFirst
    ? !isEnglish || VALUE_END.test(after)
    : /^[\s?!.]*$/.test(after) && /'s\s|\S+\s*$/.test(before);
}

/**
 * The text of a hit may be spaced or hyphenated differently from the key, so it is brought to key
 * form again. An unknown phrase gives an empty list.
 */
function fieldsOf(phrase: string): readonly string[] {
  return FIELDS_OF.get(formOf(phrase)) ?? [];
}

const OWED = phraseRe(
  'bijbetalen|owe|owed|owing|left on|is left|remaining|left to pay|still to pay|schulden|schulde|noch zahlen|dois encore|devo ainda|debo|devo|ainda devo|moet ik nog|moeten we nog|jestem winien|jestem winna|còn nợ'.split(
    '|',
  ),
  'u',
);

/**
 * Finds which amount is meant, and adds the words that say so to the caller's `spans`. At most one
 * role is taken, the first in the order of ROLE_RES.
 */
function moneyWanted(folded: string, spans: { start: number; end: number }[]): Wanted {
  // Words of owing settle the role before any other is tried. They are not added to `spans`, so
  // they are left for aboutOf to sort out.
  if (OWED.test(folded)) return { form: 'money', role: 'due' };
  // One space for one apostrophe keeps the offsets valid for `folded`, from which the hits are
  // blanked later.
  const said = folded.replace(/['’]/g, ' ');
  for (const { role, re } of ROLE_RES) {
    // Without this a general word such as "due" would fix the role, and a more telling one further
    // down the list would not be reached.
    if (!NAMED_ROLES.has(role)) continue;
    // A new pattern is built from the source to have the g flag, whatever flags the table's own
    // one carries.
    const [found] = allMatches(said, new RegExp(re.source, 'gu'));
    if (!found) continue;
    spans.push(found);
    return { form: 'money', role, said: found.text };
  }
  // No role was named, so the paper's main amount is meant.
  return { form: 'money' };
}

/**
 * Takes the first role with a hit, not the first word in the question. "Until when is this to be
 * paid" has "until when" for expiry and "to be paid" for due; due stands earlier in DATE_SAID and
 * wins.
 */
function dateWanted(folded: string, spans: { start: number; end: number }[]): DateWanted {
  for (const { role, re } of DATE_SAID) {
    const found = allMatches(folded, re);
    if (found.length === 0) continue;
    // All hits of the winning role are taken out of the question. Words of the other roles stay
    // in.
    spans.push(...found);
    return role;
  }
  return 'any';
}

/**
 * Tested on the text before a name. The closing $ lets only a conjunction or comma directly in
 * front of it count.
 */
const ALSO =
  /(?<!\p{L})(?:and|or|und|oder|y|et|e|en|i|va)\s+(?:the |die |der |das |el |la |le |il )?$|[,&]\s*$/u;
/**
 * Things named by several words, which must be found whole before the question is split into
 * words.
 */
const LONG_RE = phraseRe(LONG_THINGS);
const NUMBER_RE = phraseRe(NUMBER_NAMES);
const ANY_AMOUNT = phraseRe(
  'amount|total|sum|price|cost|bill|betrag|gesamtbetrag|rechnungsbetrag|summe|gesamtsumme|preis|kosten|montant|total ttc|somme|prix|importe|cantidad|precio|coste|importo|somma|prezzo|costo|bedrag|totaal|prijs|valor|preço|montante|kwota|suma|cena|koszt|wysokość|số tiền|tổng tiền|giá'.split(
    '|',
  ),
  'u',
);
/** Asked for as they are labelled. */
const PAY_RE = new RegExp(
  ROLE_RES.filter(({ role }) =>
    ['net', 'gross', 'minimum', 'excess', 'tax', 'premium', 'deposit'].includes(role),
  )
    .map(({ re }) => re.source)
    .join('|'),
  'gu',
);
/** Words for any number, which say nothing of it. */
const NUMBER_HEAD = phraseRe(
  'number|no|id|code|key|reference|ref|numéro|n°|nummer|numero|número|nº|n.º|codice|código|numer|nr|kod|mã số|số|password|passcode|pin|passwort|mot de passe|contraseña|wachtwoord|senha|hasło|mật khẩu'.split(
    '|',
  ),
);

/**
 * Matches folded text, so "gebuhr" has no umlaut. At least three letters must precede the ending:
 * "stundenlohn" is found, while "lohn" by itself is not.
 */
const MONEY_COMPOUND =
  /(?<!\p{L})(?:(?:leasing|kredit|monats|darlehens)rate|\p{L}{3,}(?:kosten|lohn|gehalt|gebuhr|gebuhren|preis|beitrag|betrag|zuschlag|pauschale|prijs|bedrag|loon|toeslag|avgift|avgiften|kostnad|kostnaden))(?!\p{L})/gu;

/** A value that is asked for by its name; of several, the first. */
function namedWanted(
  folded: string,
  lexicons: readonly Lexicon[],
  spans: { start: number; end: number }[],
): Wanted | undefined {
  // Gathers every kind of hit, each tagged with a slot that decides below how it is answered.
  const values = lexicons.flatMap((lexicon) =>
    (['amount', 'date'] as const).flatMap((slot) =>
      lexFind(lexicon, `value.${slot}`, lexicon.value[slot], folded).map((hit) => ({ ...hit, slot })),
    ),
  );
  const roles = allMatches(folded, PAY_RE).map((hit) => ({ ...hit, slot: 'amount' as const }));
  const numbers = allMatches(folded, NUMBER_RE).map((hit) => ({ ...hit, slot: 'number' as const }));
  const fields = allMatches(folded, FIELD_RE).map((hit) => ({ ...hit, slot: 'field' as const }));
  // Earlier hits come first, and of those with the same start the longer one. Sorting is stable,
  // so a full tie falls back to the order of this list: something known as both a number and a
  // field is taken as a number.
  const found = [...numbers, ...fields, ...roles, ...values].sort(
    (one, other) => one.start - other.start || other.end - other.start - (one.end - one.start),
  );
  // "The council tax account reference": what is asked for stands last in English.
  const isHead = ({ slot, end }: (typeof found)[number]): boolean =>
    (slot === 'number' || slot === 'field') && VALUE_END.test(folded.slice(end));
  // Without such a head, the earliest and longest hit is used.
  const first = (lexicons[0]?.id === 'en' && found.find(isHead)) || found[0];
  if (first) spans.push(first);
  if (first?.slot === 'amount') {
    // "Tiền nước" is what the water costs.
    const thing = /^tien (.+)$/.exec(folded.slice(first.start, first.end))?.[1];
    // Only if the rest of the phrase is a known thing is it a cost of that thing; otherwise the
    // phrase is handled as an amount below.
    if (thing && sameThings(thing).length > 0) {
      // Shrinks the span to the four letters of "tien", so that "nuoc" stays in the question and
      // the value must be about water. indexOf works because the very same object was pushed
      // above.
      spans[spans.indexOf(first)] = { start: first.start, end: first.start + 4 };
      return { form: 'money' };
    }
    // "My credit limit" is no sum that a bill comes to: its label says the same.
    const said = folded.slice(first.start, first.end);
    const wanted = moneyWanted(folded, spans);
    // A word for any sum, such as "total", says nothing by itself, and a named role such as the
    // deposit says enough. Anything else, like "credit limit", is passed on as the label to look
    // for.
    return ANY_AMOUNT.test(said) || (wanted.form === 'money' && wanted.role) ? wanted : { form: 'money', said };
  }
  if (first?.slot === 'date') return { form: 'date', role: dateWanted(folded, spans) };
  if (first?.slot === 'number') {
    return { form: 'labelled', names: sameNumbers(folded.slice(first.start, first.end)) };
  }
  if (first) {
    // A phrase may stand for several fields. If the total is among them it is treated as a
    // question for money; next, the first id with a date role makes it a date; only then does it
    // remain a field.
    const ids = fieldsOf(folded.slice(first.start, first.end));
    if (ids.includes('total')) return moneyWanted(folded, spans);
    const roles = ids.flatMap((id) => DATE_FIELDS[id] ?? []);
    return roles[0] ? { form: 'date', role: roles[0] } : { form: 'field', fields: ids };
  }
  // "Stundenlohn", "servicekosten"
  const [sum] = allMatches(folded, MONEY_COMPOUND);
  if (sum) {
    spans.push(sum);
    return { form: 'money', said: sum.text };
  }
  // "Chipnummer"
  const [joined] = allMatches(folded, /(?<!\p{L})\p{L}{3,}(?:nummer|numero|numeret|numret|numero)(?!\p{L})/gu);
  // "Chipnummer" is a label in itself and is kept as the name. A bare "number" names nothing, so
  // the list stays empty and the words of `about` have to pick the label.
  const head = joined ?? allMatches(folded, NUMBER_HEAD)[0];
  // Nothing here names a value, which makes valueQuestion return undefined.
  if (!head) return undefined;
  spans.push(head);
  return { form: 'labelled', names: joined ? [joined.text] : [] };
}

/** Whoever is named behind "của", or before "'s". */
const OWNER =
  /[\p{L}\p{M}]+(?=['’]s(?!\p{L}))|(?<=(?<!\p{L})của (?:(?:chị|anh|cô|bà|ông|em) )?(?:\p{Lu}[\p{L}\p{M}]* )*)\p{Lu}[\p{L}\p{M}]*/gu;

/**
 * If none of the question's languages is listed here, its words are not taken apart.
 */
const COMPOUNDING: ReadonlySet<string> = new Set(['de', 'nl', 'sv', 'da', 'nb', 'no', 'fi', 'hu', 'en']);

/**
 * Works by taking away: the asking words, things of several words, periods and framing are blanked
 * in turn, and the rest is split into words and rid of small ones. What is left becomes a demand
 * on the paper, so a filler word missed here can cost an answer, and a telling word dropped can
 * let in a wrong one.
 */
function aboutOf(
  text: string,
  folded: string,
  {
    spans,
    lexicons,
    locales,
  }: {
    spans: readonly { start: number; end: number }[];
    lexicons: readonly Lexicon[];
    locales: readonly string[];
  },
): Pick<ValueQuestion, 'about' | 'numbers' | 'loose'> {
  // Overwrites with the same number of spaces. All later steps rely on this, since they apply
  // offsets found in `folded` to `rest`.
  const blank = (rest: string, start: number, end: number): string =>
    rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end);
  let rest = spans.reduce((left, { start, end }) => blank(left, start, end), folded);
  // "The account number and routing number"
  for (const { start, end } of allMatches(rest, FIELD_RE)) {
    // After "account number" is blanked, "and " stands right before "routing number", so that goes
    // as well. Otherwise the value would have to be about a second number that is itself asked
    // for.
    if (ALSO.test(rest.slice(0, start))) rest = blank(rest, start, end);
  }
  const long = allMatches(rest, LONG_RE);
  // Blanked so that their parts aren't gathered as separate words; they are put back whole in
  // `left`.
  for (const { start, end } of long) rest = blank(rest, start, end);
  for (const lexicon of lexicons) {
    for (const [field, phrases] of timesAndFrames(lexicon)) {
      // Searched in `folded` and not in `rest`, so a phrase is still recognised when an earlier
      // step has blanked part of it.
      for (const { start, end } of lexFind(lexicon, field, phrases, folded)) rest = blank(rest, start, end);
    }
  }
  // A question whose language can't be told is treated as English for the stop words, though not
  // for the small words below.
  const isEnglish = locales.length === 0 || locales[0] === 'en';
  const stops = genericStop(isEnglish ? ['en'] : locales);
  // "Dr Cho's number", "lương của Châu": both are small words, too.
  const owners = new Set((text.match(OWNER) ?? []).map(fold));
  const titles = new Set(lexicons.flatMap(({ honorific }) => honorific.before.map(fold)));
  // Read from `text`, because folding loses the capitals. A capital at the start of a sentence
  // proves nothing and is passed over: "Chipnummer von Bruno" gives only "bruno".
  const names = new Set(
    (text.match(/(?<=[^.!?]\s)\p{Lu}[\p{L}\p{M}]+|[\p{L}\p{M}]+(?=['’]s(?!\p{L}))/gu) ?? []).map(fold),
  );
  // A slash or hyphen joins only if the part behind it has a digit. "hm-4471-22" stays one code,
  // while "e-mail" falls into "e" and "mail".
  const words = rest.match(/[\p{L}\p{M}\p{N}]+(?:[/-][\p{L}\p{M}\p{N}]*\d[\p{L}\p{M}\p{N}]*)*/gu) ?? [];
  const isYear = (word: string): boolean => /^(?:19|20)\d\d$/.test(word);
  // A code needs three digits in a row and must not look like a year. "0815" is kept; "77" and
  // "2026" are not, and as words with digits they don't get into `said` either.
  const numbers = words.filter((word) => /\d{3}/.test(word) && !isYear(word));
  // Other languages join no things in one word: "autónomos" has no "auto".
  const isWhole = (word: string): boolean =>
    (names.has(word) && !locales.includes('de')) ||
    (locales.length > 0 && !locales.some((locale) => COMPOUNDING.has(locale)));
  // Single letters are dropped, except in scripts without upper and lower case, where one
  // character can be a whole word.
  const said = words
    .filter((word) => !/\d/.test(word) && (word.length > 1 || /\p{Lo}/u.test(word)))
    .flatMap((word) => (isWhole(word) ? [word] : partsOf(word)));
  // With no language known, the small words of all of them count. For an English question the
  // others must stay out, or a word like "part", which is on the French list, would be lost.
  const spoken = locales.length === 0 ? Object.keys(OF_QUESTIONS) : isEnglish ? ['en'] : ['en', ...locales];
  // Three words may not tell their language: "Chipnummer von Bruno".
  const isLittle = (word: string): boolean =>
    word.length <= 3 &&
    !names.has(word) &&
    sameThings(word).length === 0 &&
    Object.values(OF_QUESTIONS).some((small) => small.has(word));
  // An owner is kept whatever the lists say. A word that is merely capitalised is shielded from
  // the test for short words and from the stop words, but still falls to the question words and
  // the titles.
  const isSmall = (word: string): boolean =>
    !owners.has(word) &&
    (isLittle(word) ||
      spoken.some((locale) => OF_QUESTIONS[locale]?.has(word)) ||
      titles.has(word) ||
      (!names.has(word) && stops.has(stopFold(word))));
  // The long things skip the test for small words. The set removes repeats, so a word said twice
  // is demanded once.
  const left = [...new Set([...long.map((hit) => hit.text), ...said.filter((word) => !isSmall(word))])];
  return {
    about: left.filter((word) => !LOOSE.has(word)),
    loose: left.filter((word) => LOOSE.has(word)),
    numbers,
  };
}

/**
 * Phrases that say when, or only wrap the question, each with the field name that lexFind takes.
 * Blanking them keeps a month or "latest" from becoming a word that must stand beside the value.
 * Months are numbered from 1, so the first list is "month.1".
 */
function timesAndFrames(lexicon: Lexicon): [string, readonly string[]][] {
  return [
    ['frame', lexicon.frame],
    ['filler', lexicon.filler],
    ['latest', lexicon.latest],
    ['quarter', lexicon.quarter],
    ['value.ask', lexicon.value.ask],
    ...lexicon.months.map((names, at): [string, readonly string[]] => [`month.${at + 1}`, names]),
    ...Object.entries(lexicon.rel).map(([slot, names]): [string, readonly string[]] => [`rel.${slot}`, names]),
  ];
}

/**
 * Swaps one character for one, so offsets don't move. It has to stay a function declaration,
 * because the tables above call it while the module loads.
 */
export function straight(text: string): string {
  return text.replaceAll('’', "'");
}
