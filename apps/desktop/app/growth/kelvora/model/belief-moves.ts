// The moves on the ladder that the service has proposed for the beliefs, with its argument for each.
import type { BeliefInDetail, Signal } from '#shared/service/growth/kelvora.ts';

export interface BeliefMove {
  id: string;
  assumptionId: string;
  /** The belief's. */
  statement: string;
  /** From 0 to 100. */
  confidenceBefore: number;
  statusBefore: Signal;
  suggestedConfidence: number;
  suggestedStatus: Signal;
  rationale: string;
  unknowns: readonly string[];
  alternatives: readonly string[];
  /** As soon as a person has confirmed it. */
  confirmedAt?: string;
}

/** Those that wait for a person come first; otherwise they keep the order of the beliefs. */
export function movesOf(beliefs: readonly BeliefInDetail[]): BeliefMove[] {
  const moves = beliefs.flatMap(({ id, statement, beliefUpdates }) =>
    beliefUpdates.map(
      (update): BeliefMove => ({
        id: update.id,
        assumptionId: id,
        statement,
        confidenceBefore: update.confidenceBefore,
        statusBefore: update.statusBefore,
        suggestedConfidence: update.aiSuggestedConfidence,
        suggestedStatus: update.aiSuggestedStatus,
        rationale: update.aiRationale,
        unknowns: update.remainingUnknowns ?? [],
        alternatives: update.alternativeExplanations ?? [],
        confirmedAt: update.confirmedAt,
      }),
    ),
  );
  return moves.toSorted((a, b) => Number(Boolean(a.confirmedAt)) - Number(Boolean(b.confirmedAt)));
}
