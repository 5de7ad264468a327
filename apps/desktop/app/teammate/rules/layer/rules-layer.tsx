// Stands with the teammate's screen: it keeps the names current with which rules are read, follows what the threads show of them,
// and holds the sheets over all threads.
import { type ReactNode, useEffect } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { useStore } from '../../../core/store.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { notifyThreadExtChanged } from '../../thread/extensions/registry.ts';
import { answeredStore } from '../cards/answered-store.ts';
import { followSnapshot } from '../pieces/follow-rules.ts';
import { rememberStore } from '../remember/remember-store.ts';
import { saidStore } from '../said/said-store.ts';
import { teamSwitchStore } from '../team-switch/team-switch-store.ts';
import { lookedAt } from './person-menu.tsx';
import { useRuleNames } from './use-rule-names.ts';
import { WithoutAskingLayer } from './without-asking-layer.tsx';

const PersonSheet = lazyNamed(() => import('../sheet/person-sheet.tsx'), 'PersonSheet');

export function RulesLayer(props: LayerProps): ReactNode {
  useRuleNames(props);
  useEffect(saidStore.restore, []);
  useEffect(() => {
    const followed = [
      subscribeAll(notifyThreadExtChanged),
      rememberStore.subscribe(notifyThreadExtChanged),
      teamSwitchStore.subscribe(notifyThreadExtChanged),
    ];
    return () => {
      for (const unfollow of followed) unfollow();
    };
  }, []);
  const person = useStore(lookedAt);
  return (
    <>
      {person && <PersonSheet {...person} onClose={() => lookedAt.set(null)} />}
      <WithoutAskingLayer {...props} />
    </>
  );
}

/** Hears of all that threads show of rules but for what was just sent by hand. */
export function subscribeAll(hear: () => void): () => void {
  const followed = [followSnapshot(hear), saidStore.subscribe(hear), answeredStore.subscribe(hear)];
  return () => {
    for (const unfollow of followed) unfollow();
  };
}
