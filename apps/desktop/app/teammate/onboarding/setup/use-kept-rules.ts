// Rules that were said in the first run while nothing could keep them. They are tried again each time that the screen opens.
import { useEffect, useRef } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { useStore } from '../../../core/store.ts';
import { remember, remembered } from '../layer/remembered.ts';
import { rulesMemory } from '../state/memory.ts';
import type { RulesRequest } from '../state/rules-request.ts';
import { onboardBridge } from './onboard-bridge.ts';

const log = createLogger('tm-onboard');

export function useKeptRules(): void {
  const pending = useStore(remembered, (memory) => memory?.pendingRules);
  const isTried = useRef(false);
  useEffect(() => {
    if (!pending || isTried.current) return;
    isTried.current = true;
    void replay(pending);
  }, [pending]);
}

async function replay(rules: RulesRequest): Promise<void> {
  const { ok } = await onboardBridge.sayRules(rules);
  log.info('[tm-onboard] kept rules replayed', { topics: rules.topics.length, words: rules.words !== '', ok });
  if (ok) remember((memory) => rulesMemory(memory, { saved: true }));
}
