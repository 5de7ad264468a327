// The proposed moves of all beliefs, and the reason for each signal. They are asked for belief by belief, all at once.
import { useEffect, useState } from 'react';
import type { Belief } from '#shared/service/growth/kelvora.ts';
import { kl } from '../frame/kl.ts';
import { type BeliefMove, movesOf } from '../model/belief-moves.ts';

export interface BeliefMoves {
  moves: readonly BeliefMove[];
  /** Why a belief's signal stands where it does, by its id. */
  notes: Readonly<Record<string, string>>;
  /** So many beliefs couldn't be read. */
  unread: number;
}

const NONE: BeliefMoves = { moves: [], notes: {}, unread: 0 };

/** Those of the company before are never shown for this one. A belief that can't be read is left out. */
export function useBeliefMoves(company: string | null, beliefs: readonly Belief[] | undefined): BeliefMoves {
  const [known, setKnown] = useState<{ company: string; found: BeliefMoves } | null>(null);
  useEffect(() => {
    if (!company || !beliefs) return;
    const own = beliefs.filter(({ companyId }) => companyId === company);
    if (beliefs.length > 0 && own.length === 0) return;
    let isWanted = true;
    void Promise.allSettled(own.map(({ id }) => kl.getAssumption(company, id))).then((answers) => {
      if (!isWanted) return;
      const details = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []));
      const notes = Object.fromEntries(details.map(({ id, signalRationale }) => [id, signalRationale]));
      const unread = answers.length - details.length;
      setKnown({ company, found: { moves: movesOf(details), notes, unread } });
    });
    return () => {
      isWanted = false;
    };
  }, [company, beliefs]);
  return known?.company === company ? known.found : NONE;
}
