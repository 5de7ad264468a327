// Hears of everything that the views of rules are drawn from.
import { useSyncExternalStore } from 'react';
import { onRulesClientChange, rulesClient, rulesStore } from '../client/rules-client.ts';
import type { RulesSnapshot } from '../client/types.ts';
import { rememberStore } from '../remember/remember-store.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';

/** Follows the rules, also once something else keeps them: it hears of that, too. */
export function followSnapshot(hear: () => void): () => void {
  let unfollow = rulesStore().subscribe(hear);
  const unsubscribe = onRulesClientChange(() => {
    unfollow();
    unfollow = rulesStore().subscribe(hear);
    hear();
  });
  return () => {
    unsubscribe();
    unfollow();
  };
}

/** The same with what was just sent by hand, and the switches of the teams. */
export function subscribeRules(hear: () => void): () => void {
  const followed = [followSnapshot(hear), rememberStore.subscribe(hear), teamSwitchStore.subscribe(hear)];
  return () => {
    for (const unfollow of followed) unfollow();
  };
}

export function useRules(): RulesSnapshot {
  return useSyncExternalStore(followSnapshot, () => rulesStore().get());
}

export interface RememberState extends Pick<RulesSnapshot, 'rules' | 'auto'> {
  /** Something keeps rules, and answers. */
  available: boolean;
  v: number;
}

export function useRememberState(): RememberState {
  return useSyncExternalStore(subscribeRules, readState);
}

let last: { of: unknown[]; state: RememberState } | null = null;

/** The same object as long as none of its sources is another one. */
function readState(): RememberState {
  const snapshot = rulesStore().get();
  const v = rememberStore.version();
  const of = [snapshot, v, teamSwitchStore.get()];
  if (!last || of.some((one, at) => one !== last!.of[at])) {
    const { rules, auto, available } = snapshot;
    const isKept = available && rulesClient().kind !== 'none';
    last = { of, state: { rules, auto, available: isKept, v } };
  }
  return last.state;
}
