// What the person has decided on this device, until the service shows it, and what they sent.
import { useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { AskDecision, ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { createSentLedger, recordsFromAgent, type SentLedger } from '../../../core/asks/sent-ledger.ts';
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { DecisionNote, ThreadEnv } from '../thread-env.ts';
import { confirmedDecisions } from '../view-model/dock.ts';
import { decidedOver } from './decided-over.ts';
import { noteOf, remember } from './sent-notes.ts';

export interface Decisions extends Pick<ThreadEnv, 'decided' | 'sentNote' | 'sentRecord'> {
  /** By target. */
  decidedHere: Readonly<Record<string, AskDecision>>;
}

/**
 * A decision goes into `all` at once and stays there; `decidedHere` is what is left of it after
 * those that `received` already confirms. What was sent is kept apart: in `notes` for this mount,
 * and in the ledger, which `useSentHere` fills as well.
 */
export function useDecisions({ state }: Pick<TeammateModel, 'state'>, host: TeammateHost): Decisions {
  const { t } = useTranslation();
  const { me, received } = state;
  const [all, setAll] = useState<Readonly<Record<string, AskDecision>>>({});
  // Writing to a ref renders nothing. The note shows because `decided` calls `setAll` right after
  // it, which leads to a new `decidedHere` and with it a new result.
  const notes = useRef(new Map<string, DecisionNote>());
  const userId = me?.userId;
  const ledger = useMemo(() => ledgerOf(userId), [userId]);
  const version = useSyncExternalStore(ledger.subscribe, ledger.version);
  useSentHere(ledger, host, received);
  // The newest offers are read through a ref, so `decided` keeps its identity when offers arrive.
  // As a dependency they would renew the callback and make the effect below subscribe again each
  // time.
  const offers = useRef(state.offers);
  offers.current = state.offers;
  const decided = useCallback(
    (targetId: string, decision: AskDecision, note?: DecisionNote): void => {
      // Only a sending that comes with a note is remembered; any other decision is just recorded
      // in `all`. The offer is looked up at this moment and may be undefined.
      if (decision === 'send' && note) {
        notes.current.set(targetId, note);
        remember(ledger, offers.current[targetId], targetId, note);
      }
      setAll((before) => ({ ...before, [targetId]: decision }));
    },
    [ledger],
  );
  useEffect(
    () =>
      decidedOver.subscribe(() => {
        const over = decidedOver.get();
        if (over) decided(over.targetId, over.decision, over.note);
      }),
    [decided],
  );
  const decidedHere = useMemo(() => {
    // With decisions for "a" and "b" in `all` and "a" confirmed, only "b" remains. Nothing is
    // deleted from `all`, so "b" drops out by itself once `received` confirms it.
    const confirmed = new Set(confirmedDecisions(received, all));
    return Object.fromEntries(Object.entries(all).filter(([targetId]) => !confirmed.has(targetId)));
  }, [received, all]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the ledger tells when it holds something else.
  return useMemo(
    () => ({
      decidedHere,
      decided,
      // The note from this mount comes first, and the ledger's record stands in where there is
      // none, as after a reload.
      sentNote: (targetId) => notes.current.get(targetId) ?? noteOf(ledger.get(targetId), t),
      sentRecord: ledger.get,
    }),
    [decidedHere, decided, ledger, version, t],
  );
}

/** What this computer has sent by itself, or from another window, is known here, too. */
function useSentHere(ledger: SentLedger, host: TeammateHost, received: readonly ReceivedAsk[]): void {
  // A count serves as the dependency, since `received` may be a new array with nothing newly sent.
  // Going from two to three sent targets reads the list again; staying at three doesn't.
  const sent = received.filter(({ target }) => target.status === 'SENT').length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked anew whenever something has gone.
  useEffect(() => {
    // On a host without `sentHere` the whole chain is skipped, `.then` included. A failed read is
    // logged, and the ledger keeps what it has.
    host.sentHere?.().then(
      (list) => ledger.putMany(recordsFromAgent(list, ledger.get)),
      (error) => log.warn('[teammate-sent] list not read', { code: errCode(error) }),
    );
  }, [ledger, host, sent]);
}

/** As long as nobody is known, nothing is kept. */
function ledgerOf(userId: string | undefined) {
  return createSentLedger(userId ? deviceStorage() : null, userId ?? '', {
    onError: (stage, error) => log.warn('[teammate-sent] failed', { stage, code: errCode(error) }),
  });
}

/**
 * It may stand below the functions that use it, because they run only after the module has been
 * evaluated.
 */
const log = createLogger('teammate');
