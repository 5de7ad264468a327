// The values on one paper that a question may mean, by their labels and their forms.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { type DateRole, datesWithRoles, type RoleDate } from '../documents/date-roles.ts';
import { type DateFind, datesOn } from '../documents/dates.ts';
import { MONTH_NAME } from '../documents/literals/month-keys.ts';
import { type AmountPair, type AmountRole, amountPairs, moneyOn } from '../documents/money.ts';
import { termEnds } from '../documents/term-end.ts';
import { extractFields } from '../fields/extract/extract-fields.ts';
import { fieldDef } from '../fields/field-table.ts';
import { fieldWords } from '../fields/field-words.ts';
import { allMatches, isoDate, parseDate } from '../fields/value-forms.ts';
import type { DateOrder } from '../records/doc-record.ts';
import type { Paper, PaperLine } from './paper.ts';
import type { DateWanted, ValueQuestion } from './question.ts';
import { isSaid } from './said-words.ts';
import { sameThings } from './same-things.ts';

export interface FoundValue {
  paper: Paper;
  /** The id of its field. */
  field: string;
  /** In the form in which its field answers. */
  value: string;
  line: number;
  start: number;
  end: number;
  /** What it means, where it is a date. */
  date?: string;
  /** It passed the check of its field. */
  validated?: boolean;
  label?: string;
  partyName?: string;
  mrz?: true;
}

export function valuesOn(
  paper: Paper,
  question: ValueQuestion,
  more: Pick<Parameters<typeof extractFields>[0], 'acroform' | 'xml'> = {},
): FoundValue[] {
  const { wanted } = question;
  const proven = provenOn(paper, question);
  if (proven) return [proven];
  switch (wanted.form) {
    case 'field':
      return namedOn(paper, question, wanted.fields, more);
    case 'money':
      return amountsOn(paper, question, wanted);
    case 'date':
      return datesOnPaper(paper, question, wanted.role);
    case 'labelled':
      return firstOf(
        labelledOn(paper, question, wanted.names),
        // "The plumber's number"
        wanted.names.length === 0 ? unlabelledOn(paper, ['phone'], question.about, false) : [],
      );
  }
}

function firstOf<T>(...lists: readonly T[][]): T[] {
  return lists.find((list) => list.length > 0) ?? [];
}

/** What the machine-readable zone of a passport says of it. */
function provenOn(paper: Paper, { wanted }: ValueQuestion): FoundValue | undefined {
  const { mrz } = paper;
  if (!mrz) return undefined;
  const isDate = wanted.form === 'date';
  // A passport's zone says nothing of a licence.
  const isPassport = mrz.docType === 'P';
  const asked = isDate
    ? wanted.role
    : wanted.form === 'field' && (isPassport ? /passport/ : /cccd/).test(wanted.fields[0]!)
      ? 'number'
      : '';
  if (asked !== 'number' && asked !== 'expiry' && asked !== 'birth') return undefined;
  const { value, valid } = mrz[asked];
  if (!valid || !value) return undefined;
  const field = { number: 'passport.number', expiry: 'expiry.date', birth: 'birth.date' }[asked];
  return {
    paper,
    field,
    value,
    line: mrz.line + (asked === 'number' && mrz.format === 'TD1' ? 0 : 1),
    start: 0,
    end: 0,
    validated: true,
    mrz: true,
    ...(isDate && { date: value }),
  };
}

const BANKS = /(?<!\p{L})(?:sort code|iban|bic|swift|routing|bank|banca|banco|banque)(?!\p{L})/u;
const ACCOUNTS = 'account|acct|a/c|konto|compte|cuenta|conto|conta|rekening|konta'.split('|');

function namedOn(
  paper: Paper,
  question: ValueQuestion,
  fields: readonly string[],
  more: Pick<Parameters<typeof extractFields>[0], 'acroform' | 'xml'>,
): FoundValue[] {
  const labelled = firstOf(
    fieldsOn(paper, fields, more),
    fields.includes('licence.number') ? numberedOn(paper) : [],
  );
  if (labelled.length === 0 && fields[0] === 'bank.account') {
    return labelledOn(paper, question, ACCOUNTS)
      .filter(({ line }) => BANKS.test(paper.lines[line]!.folded))
      .map((value) => ({ ...value, field: 'bank.account' }));
  }
  // The row of a list has its number below "Phone", and maybe that of somebody else.
  const isRead = ({ line }: FoundValue): boolean =>
    labelled.some((other) => {
      const [one, same] = [paper.lines[line]!, paper.lines[other.line]];
      return other.line === line || (one.row !== undefined && one.row === same?.row);
    });
  return [...labelled, ...unlabelledOn(paper, fields, question.about).filter((value) => !isRead(value))];
}

/** A European driving licence numbers its fields, and says no more of them. */
function numberedOn(paper: Paper): FoundValue[] {
  if (!isSaid('driving licence', paper.head)) return [];
  return paper.lines.flatMap(({ text }, line) => {
    const [, label, value] = /^(5|4d)[.:]?\s+((?=\S*\d)[A-Z\d][A-Z\d ]{5,20})$/.exec(text) ?? [];
    if (!label || !value) return [];
    const start = text.length - value.length;
    return [{ paper, field: 'licence.number', value, line, start, end: text.length, label }];
  });
}

const UNLABELLED: Readonly<Record<string, RegExp>> = {
  phone: /(?<![\p{L}\p{N}+/.,-])(?:\+|\()?\d(?:[\s()./-]{0,2}\d){7,14}(?![\p{L}\p{N}]|[.,/-]\d)/gu,
  email: /(?<![\p{L}\p{N}._%+-])[\p{L}\p{N}._%+-]+@[\p{L}\p{N}-]+(?:\.[\p{L}\p{N}-]+)+/gu,
};

/** "+49 171 …", "(503) …", "0171 …", or in groups: "655 550 447"; no day, and no sum. */
const PHONE_FORM = /^(?:[+(0]|1-)|^\d{2,3}(?:[-. ]\d{2,4}){2,5}$/;

/** "Ring Gareth on 01434 555 0163": its form says what it is, and the name beside it whose. */
function unlabelledOn(
  paper: Paper,
  ids: readonly string[],
  about: readonly string[],
  isTitled = true,
): FoundValue[] {
  const [id = ''] = ids;
  const form = UNLABELLED[id];
  if (!form || about.length === 0) return [];
  const all = paper.lines.flatMap((said, line) =>
    Array.from(said.text.matchAll(form), ({ 0: value, index: start }) => ({
      paper,
      field: id,
      value,
      line,
      start,
      end: start + value.length,
    })).filter(({ value }) => id !== 'phone' || (PHONE_FORM.test(value) && datesOn(value, 'dmy').length === 0)),
  );
  const beside = all.filter(({ line, start }) => {
    const said = paper.lines[line]!;
    const own = about.filter((word) => !isSaid(word, paper.head));
    return (own.length > 0 ? own : about).every((word) => isSaid(word, said.row ?? sentenceAt(said, start)));
  });
  if (beside.length > 1) return ofNamed(beside, paper, about);
  // Of whom the title speaks, a letter has the only number, unless it is "his".
  const isAbout =
    isTitled &&
    all.length === 1 &&
    about.every((word) => isSaid(word, paper.head)) &&
    !OF_OTHER.test(paper.lines[all[0]!.line]!.folded.slice(0, all[0]!.start));
  return beside.length > 0 || !isAbout ? beside : all;
}

/** "Her number is", "Seine Nummer ist" */
const OF_OTHER =
  /(?<!\p{L})(?:his|her|their|seine?|ihre?|son|sa|su|suo|sua|zijn|haar|jego|jej|dele|dela|hans|hennes|cua (?:anh|chi|co|ong|ba))(?!\p{L})[^.]{0,30}$/u;

/** "Mrs Alvarez can be reached at …, Mr Boone at …": each number stands behind its name. */
function ofNamed(found: FoundValue[], { lines }: Paper, about: readonly string[]): FoundValue[] {
  const [first, ...more] = found;
  const { folded, row } = lines[first!.line]!;
  const isBehind =
    !row &&
    more.every(({ line }) => line === first!.line) &&
    !/\p{L}{3}/u.test(folded.slice(found.at(-1)!.end));
  if (!isBehind) return found;
  const own = found.filter(({ start }, at) => {
    const before = folded.slice(found[at - 1]?.end ?? 0, start);
    return about.some((word) => isSaid(word, before));
  });
  return own.length === 1 ? own : found;
}

function fieldsOn(
  paper: Paper,
  ids: readonly string[],
  more: Pick<Parameters<typeof extractFields>[0], 'acroform' | 'xml'>,
): FoundValue[] {
  const lines = paper.lines.map(({ text }) => ({ text }));
  const defs = ids.flatMap((id) => fieldDef(id) ?? []);
  const hits = extractFields({ lines, ...more }, defs);
  const seen = new Set<string>();
  return hits
    .filter(({ line, start }) => !seen.has(`${line} ${start}`) && seen.add(`${line} ${start}`))
    .map(({ field, value, line, start, end, validated, label, partyName }) => ({
      paper,
      field,
      value,
      line,
      start,
      end,
      validated,
      ...(label && { label }),
      ...(partyName && { partyName }),
    }));
}

const PAID_OUT: readonly AmountRole[] = ['net', 'total', 'gross'];
/** What is left after a deposit. */
const BALANCE = /^(?:balance|rest(?!\p{L})|restbetrag|restzahlung|restschuld|solde|saldo|resto|restant)/u;
/** They stand beside what a bill comes to. */
const ASIDE: ReadonlySet<AmountRole | undefined> = new Set<AmountRole>([
  'minimum',
  'past',
  'payment',
  'refund',
  'deposit',
]);
const MONTHLY =
  /(?<!\p{L})(?:monthly|per month|a month|monatlich\p{L}*|pro monat|im monat|mensuel\p{L}*|par mois|mensual\p{L}*|al mes|mensile|al mese|per maand|maandelijks\p{L}*|mensal|por mes|miesiecznie|hang thang)(?!\p{L})/u;
const BEGINS_MONTHLY =
  /^[\s/]*(?:per month|a month|pro monat|im monat|par mois|al mes|al mese|per maand|por mes|miesiecznie)(?!\p{L})/u;
const WHOLE = /(?<!sub)total|gesamt|warm|brutto|totaal|monthly|mensual|mensuel|mensile/i;
const PAYSLIP =
  /(?<!\p{L})(?:pension (?:statement|payment|advice)|rentenbezug\p{L}*|pay ?slip|pay ?stub|earnings statement|gehaltsabrechnung|lohnabrechnung|entgeltabrechnung|nomina|bulletin de (?:paie|salaire)|fiche de paie|busta paga|cedolino|loonstrook|salarisstrook|recibo de vencimento|holerite|pasek|lista plac|phieu luong|bang luong)(?!\p{L})/u;

/** Stands above the second column of such papers. */
const YEAR_TO_DATE =
  /(?<!\p{L})(?:year to date|ytd|this year so far|jahressumme\p{L}*|kumuliert|aufgelaufen|cumul annuel|acumulado|progressivo|cumulatief|narastajaco|luy ke)(?!\p{L})/u;

/** Of the amounts on a paper, those whose labels say the question's own words, or else what it comes to. */
function amountsOn(
  paper: Paper,
  { about, loose, text }: ValueQuestion,
  { role, said = '' }: { role?: AmountRole; said?: string },
): FoundValue[] {
  const all = amountPairs(paper.lines.map(({ text }) => text)).filter(({ neg }) => !neg);
  // Beside sums, "71,000" is something else.
  const sums = all.filter(({ value }) => /[^\d.,\s]|[.,]\d\d$/.test(value));
  const pairs = sums.length > 0 ? sums : all;
  const contextOf = (pair: AmountPair): string => {
    const line = paper.lines[pair.line]!;
    return line.row ? `${line.row} ${line.folded.split(':', 1)[0]}` : sentenceAt(line, pair.start);
  };
  const own = about.filter((word) => !isSaid(word, paper.head));
  const saidBy = (pair: AmountPair): number => own.filter((word) => isSaid(word, contextOf(pair))).length;
  const most = Math.max(0, ...pairs.map(saidBy));
  const fitting = ((): readonly AmountPair[] => {
    // What is owed may be what an invoice comes to, and no monthly rate.
    if (role === 'due')
      return [
        ...pairs.filter((pair) => pair.role === 'due'),
        ...pairs.filter(({ label }) => BALANCE.test(fold(label))),
        ...pairs.filter((pair) => pair.role === 'total'),
      ].slice(0, 1);
    if (!role && said) return pairs.filter(({ label }) => isSaid(said, fold(label)));
    const inRole = pairs.filter((pair) => pair.role === role);
    const mostInRole = Math.max(0, ...inRole.map(saidBy));
    const ofRole = inRole.filter((pair) => saidBy(pair) === mostInRole);
    // Of "school fees", where the whole paper is about them, the term's fee is a part; "Loyer" alone is the rent.
    const isPart =
      ofRole.length === 0
        ? isSaid(said, paper.head)
        : !isSaid('lease', paper.head) &&
          isSaid(said, paper.head.split('\n', 1)[0]!) &&
          !ofRole.some(({ label }) => fold(label).trim() === said);
    if (role && !(isPart && comesTo(pairs, about, paper).length > 0)) {
      // "Kaltmiete" is no "Gesamtmiete", and of both "die Miete" is the whole.
      const called = ofRole.filter(({ label }) => fold(label).includes(said));
      const whole = (called.length > 0 ? called : ofRole).filter(({ label }) => WHOLE.test(label));
      return called.length === 1 || whole.length !== 1 ? (called.length > 0 ? called : ofRole) : whole;
    }
    if (most > 0) {
      const saying = pairs.filter((pair) => saidBy(pair) === most);
      // In a list, "Paid" stands beside "Due".
      const typed = saying.filter(
        ({ label, line }) => paper.lines[line]!.row && ` ${fold(text)} `.includes(` ${fold(label).trim()} `),
      );
      if (typed.length > 0) return typed;
      const open = saying.filter((pair) => pair.role !== 'payment' && pair.role !== 'past');
      const left = open.length > 0 ? open : saying;
      const called = left.filter(({ label }) => own.some((word) => isSaid(word, fold(label))));
      return inLastColumn(called.length > 0 ? called : left, paper);
    }
    const monthly = pairs.filter((pair) => isMonthly(pair, paper));
    if (MONTHLY.test(fold(text)) && monthly.length === 1) return monthly;
    // What it costs, no single amount of a lease says.
    if (isSaid('lease', paper.head)) return [];
    if (PAYSLIP.test(paper.head))
      return PAID_OUT.flatMap((one) => pairs.find((pair) => pair.role === one) ?? []).slice(0, 1);
    return comesTo(pairs, [...about, ...loose], paper);
  })();
  const isPay = PAYSLIP.test(paper.head) || YEAR_TO_DATE.test(paper.around);
  return fitting.map((pair) => {
    // A payslip shows this month's pay first and the year's behind it.
    const shown = isPay ? moneyOn(paper.lines[pair.line]!.text).find(({ neg }) => !neg) : undefined;
    const { start, end } = shown ?? pair;
    return {
      paper,
      field: 'total',
      value: shown?.raw ?? pair.value,
      line: pair.line,
      start,
      end,
      label: pair.label,
    };
  });
}

/** Of a row with a price for each and what they come to, the latter. */
function inLastColumn(pairs: readonly AmountPair[], { lines }: Paper): readonly AmountPair[] {
  const rows = new Set(pairs.map(({ line }) => lines[line]!.row));
  return rows.size === 1 && !rows.has(undefined) ? pairs.slice(-1) : pairs;
}

function isMonthly({ label, line, end }: AmountPair, { lines }: Paper): boolean {
  // "31,99 € par mois, puis 41,99 €"
  const before = fold(label).replace(BEGINS_MONTHLY, '');
  return MONTHLY.test(`${before} ${lines[line]!.folded.slice(end, end + 16)}`);
}

/** What a bill comes to, where its label says so or there is nothing else: a guess may be wrong. */
function comesTo(pairs: readonly AmountPair[], words: readonly string[], paper: Paper): AmountPair[] {
  const counted = pairs.filter(({ role }) => !ASIDE.has(role));
  const isLargest = ({ amount }: AmountPair, others: readonly AmountPair[]): boolean =>
    others.every((other) => other.amount <= amount);
  const found =
    counted.find(({ role }) => role === 'due') ??
    // "Total" before taxes has a larger one below it.
    counted.find((pair, at) => pair.role === 'total' && isLargest(pair, counted.slice(at))) ??
    // "Netto", "VAT", "Brutto"
    ((counted.some(({ role }) => role === 'tax') &&
      counted.find((pair) => pair.role === 'gross' && isLargest(pair, counted))) ||
      (counted.find(({ role }) => role === 'premium') ??
        alone(
          pairs.filter((pair) => pair.role !== 'past' && pair.role !== 'minimum' && isMonthly(pair, paper)),
        ) ??
        // "Hire fee", of a hire
        alone(
          counted.filter(
            (pair) => isLargest(pair, counted) && words.some((word) => isSaid(word, fold(pair.label))),
          ),
        ) ??
        // "Montant payé", where there is nothing else.
        (pairs.length === 1 ? pairs[0] : undefined)));
  if (!found) return [];
  // Of a bill for gas and electricity, each is asked for by itself.
  const things = counted.filter(({ label }) => sameThings(fold(label).trim()).length > 0);
  const asked = things.filter(({ label }) =>
    words.some((word) => !/^energ/.test(word) && isSaid(word, fold(label))),
  );
  if (asked.length === 1 && things.length > 1) return asked;
  // After what was paid or granted, less is due than it cost.
  const cost = counted.filter(
    ({ label, role, amount }) =>
      amount > found.amount &&
      (role === 'total' ||
        ((role === undefined || role === 'other') && words.some((word) => isSaid(word, fold(label))))),
  );
  return cost.length > 0 ? [...cost.slice(0, 1), ...(cost.length > 1 ? [found] : [])] : [found];
}

function alone<T>(found: readonly T[]): T | undefined {
  return found.length === 1 ? found[0] : undefined;
}

const BIRTHDAYS = phraseRe(
  [
    'birthdays',
    'geburtstage',
    'cumpleaños',
    'anniversaires',
    'compleanni',
    'verjaardagen',
    'aniversários',
    'urodziny',
    'sinh nhật',
    ...fieldWords('birth.date'),
  ],
  'u',
);

const ROLES: Readonly<Record<DateWanted, readonly DateRole[]>> = {
  expiry: ['expiry'],
  due: ['due'],
  birth: ['birth'],
  issued: ['issued'],
  start: ['start'],
  any: [],
};
const FIELD_OF: Readonly<Record<DateWanted, string>> = {
  expiry: 'expiry.date',
  due: 'due.date',
  birth: 'birth.date',
  issued: 'other',
  start: 'other',
  any: 'other',
};

function datesOnPaper(paper: Paper, { about }: ValueQuestion, role: DateWanted): FoundValue[] {
  const lines = paper.lines.map(({ text }) => text);
  const dates = datesWithRoles(lines, paper.order);
  const ofRole = (...roles: readonly DateRole[]): RoleDate[] =>
    dates.filter((date) => roles.includes(date.role));
  const found = ((): readonly Omit<RoleDate, 'role'>[] => {
    if (role !== 'any') {
      const labelled = ofRole(...ROLES[role]);
      // "Felix 09.11.2012", in a list of birthdays
      if (role === 'birth' && labelled.length === 0 && BIRTHDAYS.test(paper.head))
        return eventsOn(paper, new Set(), about);
      if (role === 'due' && labelled.length === 0) return toPayBy(paper);
      if (labelled.length > 0 || role !== 'expiry') return labelled;
      const short = paper.lines.flatMap((line, at) => shortEndsOn(line, at, paper.order));
      if (short.length > 0) return short;
      const ends = termEnds(lines, paper.order);
      // A bill doesn't expire, it falls due.
      return ends.length > 0 ? ends : ofRole('due');
    }
    const known = new Set(ofRole('birth', 'issued', 'paid').map(({ line, start }) => `${line} ${start}`));
    return eventsOn(paper, known, about);
  })();
  return found.map(({ iso, line, start, end }) => ({
    paper,
    field: FIELD_OF[role],
    value: iso,
    line,
    start,
    end,
    date: iso,
  }));
}

/** "Expires 03/2027", which means the month's last day, and "31.05.32". Elsewhere they are amounts, versions and birthdays. */
const SHORT = new RegExp(
  `(?:${phraseRe(['exp', ...fieldWords('expiry.date')]).source})[\\s:：.]{0,4}(?:(\\d{1,2})[/.-](20\\d\\d)|(\\d{1,2}[/.-]\\d{1,2})[/.-](\\d\\d))(?![\\d/-]|\\.\\d)`,
  'gu',
);

function shortEndsOn({ text, folded }: PaperLine, line: number, order: DateOrder): Omit<RoleDate, 'role'>[] {
  return Array.from(folded.matchAll(SHORT)).flatMap((match) => {
    const [all, month, year, day, shortYear] = match;
    const raw = day
      ? `${day}${text[match.index + all.length - 3]}${shortYear}`
      : all.slice(all.search(/\d{1,2}[/.-]20/));
    const iso = day
      ? parseDate(`${day}/20${shortYear}`.replace(/[.-]/g, '/'), raw.includes('.') ? 'dmy' : order)
      : isoDate(Number(year), Number(month), new Date(Date.UTC(Number(year), Number(month), 0)).getUTCDate());
    const end = match.index + all.length;
    return iso ? [{ iso, raw, line, start: end - raw.length, end }] : [];
  });
}

const TO_PAY =
  /(?<!\p{L})(?:pay|paid|payable|transfer|uberweis\p{L}*|zahl\p{L}*|bezahl\p{L}*|abgebucht|eingezogen|carg\p{L}*|cobr\p{L}*|preleve\p{L}*|addebit\p{L}*|afgeschreven|begleich\p{L}*|regler|payer|virement|pagar|abonar|ingresar|pagare|versare|versata|betalen|overmaken|voldoen|zaplac\p{L}*|betala\p{L}*|betale\p{L}*|uhrad\p{L}*|thanh toan|dong tien)(?!\p{L})/u;

/** "Bitte überweisen Sie den Betrag bis zum 31. Oktober 2026." */
function toPayBy(paper: Paper): Omit<RoleDate, 'role'>[] {
  const found = paper.lines.flatMap((line, at) =>
    line.row
      ? []
      : datesOn(line.text, paper.order).flatMap((date) =>
          TO_PAY.test(sentenceAt(line, date.start)) ? { ...date, line: at } : [],
        ),
  );
  return found.length === 1 ? found : [];
}

const GREETING =
  /^(?:dear|hello|hi|liebe[rs]?|sehr geehrte[rs]?|hallo|guten tag|cher|chere|chers|cheres|bonjour|madame|monsieur|estimad[oa]s?|querid[oa]s?|hola|gentil[ei]|car[oaie]|egregi[oa]|beste|geachte|prezad[oa]s?|car[oa]s|drodzy|drog[ai]|szanown[iya]|kinh gui|than gui|hej|kara|kare|mil[iy]|vazen[iya])(?!\p{L})/u;
const DAY_WITHOUT_YEAR = new RegExp(
  `(?<![\\p{L}\\d.,/-])(?:\\d{1,2}(?:\\.|er|[º°ª]|st|nd|rd|th)?\\s(?:de\\s|di\\s|of\\s)?${MONTH_NAME}|${MONTH_NAME}\\s\\d{1,2}(?:st|nd|rd|th)?)(?![\\p{L}\\d]|[.,]?\\s?(?:del?\\s)?\\d{4})`,
  'gu',
);

/** "Thursday, October 22", in a letter of that year, or of the one before. */
function daysWithoutYear(text: string, written: string): DateFind[] {
  return allMatches(fold(text), DAY_WITHOUT_YEAR).flatMap(({ start, end }) => {
    const raw = text.slice(start, end);
    const inYear = (year: number): string | undefined => datesOn(`${raw} ${year}`, 'dmy')[0]?.iso;
    const year = Number(written.slice(0, 4));
    const iso = inYear(year);
    const next = iso && iso.slice(0, 7) < written.slice(0, 7) ? inYear(year + 1) : iso;
    return next ? [{ start, end, raw, iso: next }] : [];
  });
}

function dayOf(ms: number): string {
  return new Date(ms).toISOString().slice(0, 10);
}

/** Days on which something happens: beside the question's words, or the only one that the paper has. */
function eventsOn(
  paper: Paper,
  known: ReadonlySet<string>,
  about: readonly string[],
): Omit<RoleDate, 'role'>[] {
  const greeting = paper.lines.findIndex(({ folded }) => GREETING.test(folded));
  const written = paper.lines.flatMap(({ text }) => datesOn(text, paper.order))[0]?.iso;
  const all = paper.lines.flatMap(({ text, folded }, line) =>
    // When a letter was written stands above its greeting.
    line < greeting || /^(?:date|sent|received|datum|gesendet|envoye|fecha|data):/.test(folded)
      ? []
      : [...datesOn(text, paper.order), ...daysWithoutYear(text, written ?? dayOf(paper.rec.mtimeMs))].flatMap(
          (date) => (known.has(`${line} ${date.start}`) ? [] : [{ ...date, line }]),
        ),
  );
  const own = about.filter((word) => !isSaid(word, paper.head));
  const beside = all.filter(({ line, start }) => {
    const said = paper.lines[line]!;
    const text = said.row ? `${said.row} ${said.folded}` : sentenceAt(said, start);
    return own.length > 0 && own.every((word) => isSaid(word, text));
  });
  // "From 3 to 7 May" begins on the first of them.
  if (beside.length > 0)
    return beside.every(({ line }) => line === beside[0]!.line) ? beside.slice(0, 1) : beside;
  return new Set(all.map(({ iso }) => iso)).size === 1 ? all : [];
}

/** A value that the papers name themselves: "Zählernummer 1EMH0012345678". */
function labelledOn(paper: Paper, { about, loose }: ValueQuestion, names: readonly string[]): FoundValue[] {
  const label = names.length > 0 ? phraseRe(names) : null;
  // What the paper is called is no label.
  const name = paper.head.split('\n', 1)[0]!;
  const unnamed = [...about, ...loose].filter((word) => !isSaid(word, name));
  const own = unnamed.length > 0 ? unnamed : about;
  return paper.lines.flatMap(({ text, folded }, line) =>
    Array.from(text.matchAll(CODES)).flatMap((match): FoundValue[] => {
      const [found] = match;
      // "DNI 19884402M": the label may be in capitals, too.
      const named = /^(\p{Lu}+) (?=\S*\d)/u.exec(found);
      const isName = named && [...names, ...about].includes(fold(named[1]));
      const value = isName ? found.slice(named[0].length) : found;
      const start = match.index + found.length - value.length;
      const before = folded.slice(0, start);
      if (
        !/\d/.test(value) ||
        datesOn(value, 'dmy').length > 0 ||
        value.replace(/[^\p{L}\p{N}]/gu, '').length < 4
      )
        return [];
      // Behind the last other value, as far as the label reaches.
      const near =
        // "Serial number, left: L7-440918"
        /^([^\d:：]{2,48}[:：]\s*)$/.exec(before)?.[1] ??
        /(?:^|[\d,;|)](?=\s)|\.\s)([^\d,;|]{0,60})$/.exec(before)?.[1] ??
        '';
      const isLabelled = label
        ? allMatches(near, label).some(({ end }) => isShortGap(near.slice(end)))
        : own.some((word) => isSaid(word, near)) &&
          (unnamed.length > 0 || /(?:number|nummer|numero|no|nr|id|code)\W*$/u.test(near));
      if (!isLabelled) return [];
      const said = near.replace(/[\s:：#.–-]+$/, '').trim();
      return [
        {
          paper,
          field: 'other',
          value,
          line,
          start,
          end: start + value.length,
          ...(said && {
            label: text
              .slice(start - near.length, start)
              .replace(/[\s:：#.–-]+$/, '')
              .trim(),
          }),
        },
      ];
    }),
  );
}

const CODES =
  /(?<![\p{L}\p{N}*•])(?:\+|\()?(?=[\p{Lu}/.-]{0,8} ?[\p{Lu}/.-]{0,4} ?\d)[\p{Lu}\d][\p{Lu}\d/._()-]*(?: (?:(?=[\p{Lu}/.()-]{0,6}\d)[\p{Lu}\d][\p{Lu}\d/.()-]{0,24}|\p{Lu})(?![\p{L}\p{N}])){0,9}(?![\p{L}\p{N}]|[.,]\d)/gu;

function isShortGap(gap: string): boolean {
  return (
    /^(?:[\s:：#.=–—*·|>)(/-]|(?:is|no|nr|so|id|ist|est|es)(?!\p{L}))*$/u.test(gap) ||
    /^[^,;]{0,30}[:：–-]\s*$/.test(gap) ||
    gap.trim().split(/\s+/).length <= 2
  );
}

/** The sentence of a line in which a place lies, folded. "Tel. 601 555 018" is one. */
export function sentenceAt({ text, folded }: PaperLine, place: number): string {
  let start = 0;
  for (const { index, 0: end } of text.matchAll(
    /(?<=\p{L}{4}|\d|\d(?:st|nd|rd|th))(?<!(?:Mtr[ao]|Prof|Srta))[.;!?]\s+(?=["“„(]?\p{Lu}|§)/gu,
  )) {
    if (index >= place) return folded.slice(start, index);
    start = index + end.length;
  }
  return folded.slice(start);
}
