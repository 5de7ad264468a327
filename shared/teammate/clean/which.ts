/*
 * Rebuilds a question from an unknown value, keeping only refs found among the candidates. An
 * option without a usable label or a known ref falls away, and with fewer than two left there is
 * no question.
 */
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { objectIn } from '../../values/given.ts';
import type { OfferCandidate, WhichQuestion } from '../records/offers.ts';
import { cutText, isName } from './values.ts';

/** Which of two or three the person means; only of files that are offered. */
export function sanitizeWhich(raw: unknown, candidates: readonly OfferCandidate[]): WhichQuestion | undefined {
  const { person, options } = objectIn(raw);
  const name = cutText(person, 80).trim();
  if (!isName(name) || !Array.isArray(options)) return undefined;
  const offered = new Set<unknown>(candidates.map(({ ref }) => ref));
  // The cut comes before the checks, so a fourth option doesn't move up for a refused one.
  const kept = options.slice(0, 3).flatMap((option) => {
    const { label, refs } = objectIn(option);
    const shown = cutText(label, 80).trim();
    if (!isName(shown) || !Array.isArray(refs)) return [];
    const known = [...new Set(refs.filter((ref): ref is string => offered.has(ref)))];
    return known.length ? [{ label: shown, refs: known.slice(0, TEAMMATE_LIMITS.maxMergedCandidates) }] : [];
  });
  return kept.length > 1 ? { person: name, options: kept } : undefined;
}
