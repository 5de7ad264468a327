// What is remembered of the first run, as the screen's pieces share it: the run itself, and the door that takes it up again.
import { createStore } from '../../../core/store.ts';
import { onboardBridge } from '../setup/onboard-bridge.ts';
import type { OnboardingMemory } from '../state/memory.ts';

/** Null until it is read, and where it can't be. */
export const remembered = createStore<OnboardingMemory | null>(null);

/** The run is on the screen. */
export const isRunOpen = createStore(false);

export async function readRemembered(): Promise<OnboardingMemory | null> {
  const memory = await onboardBridge.memory();
  remembered.set(memory);
  return memory;
}

export function remember(change: (memory: OnboardingMemory) => OnboardingMemory): void {
  const next = change(remembered.get() ?? {});
  remembered.set(next);
  void onboardBridge.remember(next);
}

/** For the hints of the search, which leave newcomers alone. */
export async function unfinishedRun(): Promise<OnboardingMemory | null> {
  const memory = await onboardBridge.memory();
  const hasBegun = memory !== null && Object.keys(memory).length > 0;
  return hasBegun && !memory.finished ? memory : null;
}
