/** What is known of a value that was found for a field ask. */
export interface OfferedValue {
  conflict?: boolean;
  /** How well its party is the one that was asked for: "partial", "none" and others. */
  partyMatch?: string;
  party?: string;
  branch?: string;
  checks?: readonly unknown[];
  requesterKnown?: boolean;
  sensitive?: boolean | string;
}

/** The one value that may be chosen for the owner in advance; null when there is any doubt. */
export function preselectAnswer<T extends OfferedValue>(answers: readonly T[] | null | undefined): T | null {
  const [answer, ...others] = answers ?? [];
  if (!answer || others.length > 0 || answer.conflict) return null;
  const { partyMatch, party, branch, checks, requesterKnown, sensitive } = answer;
  if (partyMatch === 'partial' || branch || (checks?.length ?? 0) > 0) return null;
  if (partyMatch === 'none' && party) return null;
  return requesterKnown && sensitive ? null : answer;
}
