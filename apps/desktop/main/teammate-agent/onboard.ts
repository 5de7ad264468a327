// The area "onboard": what the windows remember of the first run. Two of them may write at once, and one may close before it
// has read anything, so nothing that was there is lost to what it sends.
import type { AgentCore } from './agent-core.ts';
import type { Verbs } from './areas.ts';

interface KeptMemory extends Record<string, unknown> {
  rulesAnswered?: boolean;
  /** Said, and not yet saved. */
  pendingRules?: object;
}

const FLAG = /^[a-zA-Z]{1,40}$/;
const MOST_FLAGS = 60;
const MOST_CHARS = 20_000;

export async function onboardVerbs(core: AgentCore): Promise<Verbs> {
  const kept = await core.store<KeptMemory>('onboarding', {});
  return {
    memory: () => kept.value,
    async remember(given) {
      const memory = mergedMemory(kept.value, Object(given));
      if (JSON.stringify(memory).length > MOST_CHARS) return kept.value;
      kept.value = memory;
      await kept.keep();
      return memory;
    },
  };
}

/** Flags stay true, the first time of an event stays, and counts only rise. */
export function mergedMemory(before: KeptMemory, given: KeptMemory): KeptMemory {
  const after: KeptMemory = { ...before };
  for (const [name, value] of Object.entries(given)) {
    if (!FLAG.test(name)) continue;
    const was = before[name];
    if (value === true) after[name] = true;
    else if (name.endsWith('At') && isCount(value)) after[name] = isCount(was) ? Math.min(was, value) : value;
    else if (isCount(value)) after[name] = isCount(was) ? Math.max(was, value) : value;
  }
  if (given.pendingRules) after.pendingRules = Object(given.pendingRules);
  // Only whoever knows of them can say that they were saved.
  else if (given.rulesAnswered === true) delete after.pendingRules;
  return Object.keys(after).length > MOST_FLAGS ? before : after;
}

const isCount = (value: unknown): value is number => typeof value === 'number' && value >= 0;
