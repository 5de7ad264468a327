// What an ask is doing at this moment. It changes by itself as time passes.
import { useEffect, useState } from 'react';
import { type LiveAskState, liveAskState } from '#shared/teammate/lifecycle/live-state.ts';
import type { StoredDelivery, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { AUTO_OPEN_BYTES } from '../../../model/arrived-files.ts';
import type { ThreadEnv } from '../../thread-env.ts';

/** A timer may ring a moment early. */
const AFTER_MS = 2;

export function useLiveAsk(ask: TeammateAsk, { tm }: Pick<ThreadEnv, 'tm'>): LiveAskState {
  const [noted, setNoted] = useState(0);
  const { live, arriving, files } = tm.state;
  const now = Math.max(noted, Date.now());
  // What opens only when the person saves it has come as far as it can.
  const isHere = ({ id, sizeBytes }: StoredDelivery): boolean =>
    sizeBytes > AUTO_OPEN_BYTES || (files[id] !== undefined && files[id].state !== 'receiving');
  const state = liveAskState(ask, live[ask.id], arriving, isHere, now);
  const { nextAt } = state;
  useEffect(() => {
    if (nextAt === null) return;
    const timer = setTimeout(() => setNoted(nextAt + AFTER_MS), nextAt + AFTER_MS - Date.now());
    return () => clearTimeout(timer);
  }, [nextAt]);
  return state;
}
