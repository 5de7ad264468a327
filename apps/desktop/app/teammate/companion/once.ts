// Several windows hear of the same thing; one of them is to tell the person.
import { pause } from '../../core/pause.ts';

/** So much later another window may hear of it. */
const TOLD_MS = 10_000;

/** Runs `act` unless another window has done so for the same thing. */
export async function onceAmongWindows(thing: string, act: () => void): Promise<void> {
  if (!navigator.locks) return act();
  const tell = async (lock: Lock | null): Promise<void> => {
    if (!lock) return;
    act();
    await pause(TOLD_MS);
  };
  await navigator.locks.request(`lx-told:${thing}`, { ifAvailable: true }, tell).catch(act);
}
