// What the person has decided on this device, until the service shows it, and what they sent.
import { useCallback, useMemo, useRef, useState } from 'react';
import type { AskDecision, ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { DecisionNote, SendNote, ThreadEnv } from '../thread-env.ts';
import { confirmedDecisions } from '../view-model/dock.ts';

export interface Decisions extends Pick<ThreadEnv, 'decided' | 'sentNote'> {
  /** By target. */
  decidedHere: Readonly<Record<string, AskDecision>>;
}

export function useDecisions(received: readonly ReceivedAsk[]): Decisions {
  const [all, setAll] = useState<Readonly<Record<string, AskDecision>>>({});
  const notes = useRef(new Map<string, DecisionNote>());
  const decided = useCallback((targetId: string, decision: AskDecision, note?: DecisionNote): void => {
    if (decision === 'send' && note) notes.current.set(targetId, note);
    setAll((before) => ({ ...before, [targetId]: decision }));
  }, []);
  const sentNote = useCallback((targetId: string): SendNote | null => notes.current.get(targetId) ?? null, []);
  const decidedHere = useMemo(() => {
    const confirmed = new Set(confirmedDecisions(received, all));
    return Object.fromEntries(Object.entries(all).filter(([targetId]) => !confirmed.has(targetId)));
  }, [received, all]);
  return useMemo(() => ({ decidedHere, decided, sentNote }), [decidedHere, decided, sentNote]);
}
