// "How much was electricity in June?" Bills come each month, so the right one must be found among them.

import { isoDate } from '../fields/value-forms.ts';
import type { DateRange } from '../records/date-range.ts';
import type { FactPick, PreparedDoc } from '../records/doc-record.ts';
import { amountOn, wordsOf } from './asked-amount.ts';
import { chooseAnswer, type ValueAnswer } from './choose-answer.ts';
import { datesWithRoles, statedMonth } from './date-roles.ts';
import { UTILITY_GENRES } from './genres.ts';
import { lineOf } from './picks.ts';
import type { BillConcept, ValueAsk } from './value-asks.ts';

/** A question for what a bill says. */
export interface BillAsk extends ValueAsk {
  concept: BillConcept;
  /** Its words beside what paper it is and what is asked of it. */
  words: readonly string[];
  /** The same with those for the paper. */
  all: readonly string[];
  /** From 1 to 12, where months are named without a year. */
  months?: readonly number[];
}

interface Bill {
  /** The day that the bill is from, or the first of its month. */
  date: string;
  pick: FactPick;
  /** How many of the question's words say which paper it is, or which of its values. */
  said: number;
}

/** The value of the latest bill that the question can mean. */
export function billAnswer(docs: readonly PreparedDoc[], ask: BillAsk, nowMs: number): ValueAnswer | undefined {
  const { concept, genres, families, range, words, all, months = [] } = ask;
  // "The car hire" is no vehicle's paper.
  const kinds = genres.filter((genre) => genre !== 'vehicle');
  const isAny = UTILITY_GENRES.every((genre) => kinds.includes(genre));
  const isOpen = (kinds.length === 0 && families.length === 0) || isAny;
  const topic = words.length > 0 ? words : all;
  const bills = docs
    .filter(
      ({ genres: own }) =>
        isOpen || families.length > 0 || own.length === 0 || own.some((genre) => kinds.includes(genre)),
    )
    .flatMap((doc): Bill[] => {
      // Any other paper must say itself what one of that kind needn't: "the licence of the judo club".
      const isOfKind = kinds.some((kind) => doc.genres.includes(kind));
      const pick = concept === 'due' ? dueOn(doc) : amountOn(doc, { ...ask, words: isOfKind ? words : all });
      if (!pick) return [];
      const about = wordsOf([doc.rec.name, ...doc.lines.slice(0, TITLE_LINES), pick.line].join(' '));
      const said = topic.filter((word) => about.includes(word)).length;
      // A paper of no known kind must say what it is about.
      return doc.genres.length === 0 && said === 0 ? [] : [{ date: billDate(doc, nowMs), pick, said }];
    })
    .filter(
      ({ date, said, pick }) =>
        (range
          ? isWithin(date, range) || (pick.date !== undefined && isWithin(pick.date, range))
          : months.length === 0 || months.includes(Number(date.slice(5, 7)))) &&
        (said > 0 || !isOpen || topic.length === 0),
    );
  const most = Math.max(...bills.map(({ said }) => said));
  const meant = bills.filter(({ said }) => said === most);
  const latest = meant.map(monthOf).sort().at(-1);
  return chooseAnswer(
    concept,
    meant.filter((bill) => monthOf(bill) === latest).map(({ pick }) => pick),
    docs,
  );
}

const TITLE_LINES = 5;

/** Two bills of one month are as new: some state the month alone. */
function monthOf({ date }: Bill): string {
  return date.slice(0, 7);
}

function dueOn({ rec, lines, order }: PreparedDoc): FactPick | undefined {
  const date = datesWithRoles(lines, order).find(({ role }) => role === 'due');
  if (!date) return undefined;
  const { raw, line, start, end, iso } = date;
  return { rec, value: raw, ...lineOf(lines, line), span: [start, end], date: iso };
}

/** The month that the bill states, or else the day on which it was written or falls due. */
function billDate({ lines, order, rec }: PreparedDoc, nowMs: number): string {
  const stated = statedMonth(lines);
  if (stated) return stated;
  const dates = datesWithRoles(lines, order);
  const dated = (...roles: string[]) =>
    roles.flatMap((wanted) => dates.findLast(({ role }) => role === wanted)?.iso ?? [])[0];
  return (
    dated('period') ??
    rec.docDate ??
    dated('issued', 'paid', 'due') ??
    dayOf(Number.isFinite(rec.mtimeMs) ? rec.mtimeMs : nowMs)
  );
}

/** A month that was stated stands for all of its days. */
function isWithin(date: string, { from, to }: DateRange): boolean {
  return date.endsWith('-01') ? date.slice(0, 7) >= from.slice(0, 7) && date <= to : date >= from && date <= to;
}

function dayOf(ms: number): string {
  const day = new Date(ms);
  return isoDate(day.getFullYear(), day.getMonth() + 1, day.getDate()) ?? '';
}
