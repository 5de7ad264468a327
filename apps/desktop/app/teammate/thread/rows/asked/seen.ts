// What has come while the page was open stands out until the person does something with it.
import { createStore, useStore } from '../../../../core/store.ts';
import type { ThreadEnv } from '../../thread-env.ts';

/** By target. */
const seen = createStore<Readonly<Record<string, true>>>({});

export function noteSeen(targetId: string): void {
  seen.update((all) => (all[targetId] ? all : { ...all, [targetId]: true }));
}

export function useIsNew(targetId: string, { tm }: Pick<ThreadEnv, 'tm'>): boolean {
  const isSeen = useStore(seen, (all) => all[targetId] === true);
  return tm.state.landed[targetId] === true && !isSeen;
}
