// Of the amounts on a paper, the one that a question means: that whose label says the question's own words, or else what it
// comes to.

import { fold } from '#shared/text/fold.ts';
import type { FactPick, PreparedDoc } from '../records/doc-record.ts';
import type { BillAsk } from './bill-answer.ts';
import { type AmountPair, type AmountRole, amountPairs, moneyOn, roleOf } from './money.ts';
import { lineOf } from './picks.ts';

const PAID_OUT: readonly AmountRole[] = ['net', 'total', 'gross'];
/** They stand beside what a bill comes to. */
const ASIDE: ReadonlySet<AmountRole | undefined> = new Set<AmountRole>([
  'minimum',
  'past',
  'payment',
  'refund',
  'deposit',
]);
/** Only who asks for one of these gets it, and nothing else. */
const NAMED_ROLES: readonly AmountRole[] = [
  'minimum',
  'subtotal',
  'net',
  'gross',
  'tax',
  'fee',
  'deposit',
  'rent',
];

export function amountOn(doc: PreparedDoc, { concept, genres, words, all }: BillAsk): FactPick | undefined {
  const isPay = doc.genres[0] === 'paystub' || (genres.includes('paystub') && doc.genres.includes('paystub'));
  const pairs = amountPairs(doc.lines).filter(({ neg }) => !neg);
  const ofRole = (roles: readonly AmountRole[]): AmountPair[] =>
    roles.flatMap((role) => pairs.find((one) => one.role === role) ?? []);
  // What stands in its title says which paper it is, and not which of its amounts.
  const head = doc.lines.slice(0, 2).filter((line) => moneyOn(line).length === 0);
  const title = wordsOf([doc.rec.name, ...head].join(' '));
  const own = words.filter((word) => !title.includes(word));
  const said = mostSaid(pairs, own);
  const named = concept === 'minimum' ? concept : genres.includes('rent') ? 'rent' : roleOf(own.join(' '));
  // Two labels that say as much of it leave open which is meant.
  if (new Set(said.map(({ label }) => label)).size > 1) return undefined;
  const fitting = (): AmountPair[] => {
    if (said.length > 0) return said;
    if (named && NAMED_ROLES.includes(named)) return ofRole([named]);
    if (isPay) return ofRole(PAID_OUT);
    // What it costs, no single amount of a lease says.
    return isLease(doc) ? [] : comesTo(pairs, all);
  };
  const [pair] = fitting();
  if (!pair) return undefined;
  // A payslip shows this month's pay first and the year's behind it.
  const shown = isPay ? moneyOn(doc.lines[pair.line]!).find(({ neg }) => !neg) : undefined;
  const { start, end } = shown ?? pair;
  return { rec: doc.rec, value: shown?.raw ?? pair.value, ...lineOf(doc.lines, pair.line), span: [start, end] };
}

/** What a bill comes to: its label says so, or it is the largest amount and stands last. */
function comesTo(pairs: readonly AmountPair[], words: readonly string[]): AmountPair[] {
  const counted = pairs.filter(({ role }) => !ASIDE.has(role));
  const isLargest = ({ amount }: AmountPair, others: readonly AmountPair[]): boolean =>
    others.every((other) => other.amount <= amount);
  const last = counted.at(-1);
  const found =
    counted.find(({ role }) => role === 'due') ??
    // "Total" before taxes has a larger one below it.
    counted.find((pair, at) => pair.role === 'total' && isLargest(pair, counted.slice(at))) ??
    counted.find(({ role }) => role === 'premium') ??
    counted.find(({ label }) => wordsOf(label).every((word) => words.includes(word))) ??
    (last && isLargest(last, counted) ? last : undefined);
  return found ? [found] : [];
}

/** "The late fee", "Kaltmiete": those whose labels have most of the question's own words. */
function mostSaid(pairs: readonly AmountPair[], words: readonly string[]): AmountPair[] {
  const counted = pairs.map((pair) => {
    const label = wordsOf(pair.label);
    return { pair, count: words.filter((word) => label.includes(word)).length };
  });
  const most = Math.max(1, ...counted.map(({ count }) => count));
  return counted.filter(({ count }) => count === most).map(({ pair }) => pair);
}

/** Folded. */
export function wordsOf(text: string): string[] {
  return fold(text).match(/[\p{L}\p{M}]+/gu) ?? [];
}

function isLease({ genres }: PreparedDoc): boolean {
  return genres.includes('lease');
}
