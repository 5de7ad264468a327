// Which of the offered files are gone through one by one, and which of them go only after a second step.
import type { OfferCandidate, PeriodCheck } from '#shared/teammate/records/offers.ts';
import { rowStrengths } from '../view-model/row-strength.ts';

/** Nobody goes through more of them. */
export const STACK_MAX = 12;

export interface CardStack {
  cards: OfferCandidate[];
  rows: OfferCandidate[];
}

/** Without those in `exclude`, and without files whose reasons say nothing. */
export function buildStack(
  rows: readonly OfferCandidate[],
  { exclude = new Set() }: { exclude?: ReadonlySet<string> } = {},
): CardStack {
  const strengths = rowStrengths(rows);
  const cards = rows.filter(({ ref, why }, at) => !exclude.has(ref) && (!why?.length || strengths[at]! > 0));
  return { cards: cards.slice(0, STACK_MAX), rows: [...rows] };
}

/** Why a file asks once more before it goes. */
export type SecondStep =
  { is: 'changed' | 'private' | 'partial' | 'none' } | { is: 'period'; check: PeriodCheck };

/** `changed`: the file isn't as it was offered any more. */
export function secondStep(
  { sensitive, checks, partial }: OfferCandidate,
  { changed = false }: { changed?: boolean } = {},
): SecondStep {
  if (changed) return { is: 'changed' };
  if (sensitive?.length) return { is: 'private' };
  const check = checks?.find(({ k }) => k === 'period');
  if (check) return { is: 'period', check };
  return { is: partial ? 'partial' : 'none' };
}

/** Cards help where there is a choice, or something to be careful with. A single plain file is one question. */
export function isForReview(rows: readonly OfferCandidate[]): boolean {
  return rows.length > 1 || rows.some((row) => secondStep(row).is !== 'none');
}
