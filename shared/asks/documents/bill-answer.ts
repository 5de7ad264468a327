// "How much was electricity in June?" Bills come each month, so the right one must be found among them, and on it the
// amount that is meant: what is due, the least that must be paid, or what a payslip pays out.

import { isoDate } from '../fields/value-forms.ts';
import type { DateRange } from '../records/date-range.ts';
import type { FactPick, PreparedDoc } from '../records/doc-record.ts';
import { chooseAnswer, type ValueAnswer } from './choose-answer.ts';
import { datesWithRoles, statedMonth } from './date-roles.ts';
import { BILL_GENRES, UTILITY_GENRES } from './genres.ts';
import { type AmountRole, amountPairs, moneyOn } from './money.ts';
import { lineOf } from './picks.ts';
import type { BillConcept, ValueAsk } from './value-asks.ts';

/** What answers "how much" on a paper, the best first. */
const AMOUNT_ROLES: readonly AmountRole[] = ['due', 'total', 'rent', 'other'];
const PAID_OUT: readonly AmountRole[] = ['net', 'total', 'gross'];

/** A question for what a bill says. */
export interface BillAsk extends ValueAsk {
  concept: BillConcept;
  /** The question says whose bill it is ("the Verizon bill"), and only papers that say so are looked at. */
  isNamed: boolean;
}

interface Bill {
  /** The day that the bill is from, or the first of its month. */
  date: string;
  pick: FactPick;
}

/** The value of the latest bill that the question can mean. */
export function billAnswer(
  docs: readonly PreparedDoc[],
  { concept, genres, families, range, isNamed }: BillAsk,
  nowMs: number,
): ValueAnswer | undefined {
  const wanted = genres.length > 0 ? genres : [...BILL_GENRES, 'invoice'];
  // Many a bill doesn't say what it is for, but what is due.
  const isAnyBill = isNamed && UTILITY_GENRES.every((genre) => wanted.includes(genre));
  const bills = docs
    .filter(
      ({ genres: own, lines }) =>
        families.length > 0 ||
        own.some((genre) => wanted.includes(genre)) ||
        (isAnyBill && own.length === 0 && amountPairs(lines).some(({ role }) => role === 'due')),
    )
    .flatMap((doc): Bill[] => {
      const pick = billFact(doc, concept);
      return pick ? [{ date: billDate(doc, nowMs), pick }] : [];
    })
    .filter(({ date }) => !range || isWithin(date, range))
    .sort((a, b) => (monthOf(a) < monthOf(b) ? 1 : monthOf(a) > monthOf(b) ? -1 : 0));
  const latest = bills.filter((bill) => monthOf(bill) === monthOf(bills[0]!)).map(({ pick }) => pick);
  return chooseAnswer(concept, latest, docs);
}

/** Two bills of one month are as new: some state the month alone. */
function monthOf({ date }: Bill): string {
  return date.slice(0, 7);
}

function billFact(doc: PreparedDoc, concept: BillConcept): FactPick | undefined {
  if (concept === 'due') {
    const date = datesWithRoles(doc.lines, doc.order).find(({ role }) => role === 'due');
    return (
      date && {
        rec: doc.rec,
        value: date.raw,
        ...lineOf(doc, date.line),
        span: [date.start, date.end],
        date: date.iso,
      }
    );
  }
  const isPay = doc.genres[0] === 'paystub';
  const roles = concept === 'minimum' ? (['minimum'] as const) : isPay ? PAID_OUT : AMOUNT_ROLES;
  const pairs = amountPairs(doc.lines).filter(({ neg }) => !neg);
  const pair = roles.flatMap((wanted) => pairs.find(({ role }) => role === wanted) ?? [])[0];
  if (!pair) return undefined;
  // A payslip shows this month's pay first and the year's behind it.
  const shown = isPay ? moneyOn(doc.lines[pair.line]!).find(({ neg }) => !neg) : undefined;
  const { start, end } = shown ?? pair;
  return {
    rec: doc.rec,
    value: shown?.raw ?? pair.value,
    ...lineOf(doc, pair.line),
    span: [start, end],
  };
}

/** The month that the bill states, or else the day on which it was written or falls due. */
function billDate({ lines, order, rec }: PreparedDoc, nowMs: number): string {
  const stated = statedMonth(lines);
  if (stated) return stated;
  const dates = datesWithRoles(lines, order);
  const dated = ['issued', 'paid', 'period', 'due'].flatMap(
    (wanted) => dates.find(({ role }) => role === wanted)?.iso ?? [],
  )[0];
  return dated ?? rec.docDate ?? dayOf(Number.isFinite(rec.mtimeMs) ? rec.mtimeMs : nowMs);
}

/** A month that was stated stands for all of its days. */
function isWithin(date: string, { from, to }: DateRange): boolean {
  return date.endsWith('-01') ? date.slice(0, 7) >= from.slice(0, 7) && date <= to : date >= from && date <= to;
}

function dayOf(ms: number): string {
  const day = new Date(ms);
  return isoDate(day.getFullYear(), day.getMonth() + 1, day.getDate()) ?? '';
}
