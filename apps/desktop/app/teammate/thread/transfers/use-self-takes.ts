// Takes what one's own computers have found, on the device that asked, as soon as it is clear what was meant.
import { useLayoutEffect, useMemo } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useStore } from '../../../core/store.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { dockShape } from '../view-model/dock.ts';
import { computerOf, firstValue, noteTake, selfTake, takes } from './self-take.ts';

const log = createLogger('teammate');

type DecidedHere = Readonly<Record<string, AskDecision>>;

/** Answers the decisions with what is being taken, so that no dock is shown for it. */
export function useSelfTakes({ state, actions }: TeammateModel, decidedHere: DecidedHere): DecidedHere {
  const { received, offers, device } = state;
  const deviceId = device?.id ?? null;
  useLayoutEffect(() => {
    for (const r of received) {
      const { id, sendFailed } = r.target;
      if (r.scope !== 'self') continue;
      const taken = takes.get()[id];
      // What went wrong once is left to the person.
      if (taken && taken !== 'by-hand' && sendFailed) noteTake(id, 'by-hand');
      const slot = offers[id];
      if (taken || slot?.state !== 'opened') continue;
      const { offer } = slot;
      const shape = dockShape(slot, { noAgent: false, canAnswerHere: false, ask: r });
      const take = selfTake({ r, deviceId, shape, offer, value: firstValue(offer) });
      if (take.kind === 'hold') continue;
      noteTake(id, { computer: take.kind === 'file' ? computerOf(r, take.row, offer) : null });
      const answer = take.kind === 'value' ? { aref: take.aref } : null;
      actions.decide(r, 'send', take.ref, offer, answer).catch((error: unknown) => {
        log.warn('[teammate-self] not taken', { target: id.slice(0, 8), code: errCode(error) });
        noteTake(id, 'by-hand');
      });
    }
  }, [received, offers, deviceId, actions]);
  const all = useStore(takes);
  return useMemo(() => {
    const taken = Object.keys(all).filter((id) => all[id] !== 'by-hand');
    return { ...Object.fromEntries(taken.map((id) => [id, 'send' as const])), ...decidedHere };
  }, [all, decidedHere]);
}
