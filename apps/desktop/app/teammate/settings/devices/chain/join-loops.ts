// Two devices that meet at the service take turns: each asks again and again whether the other has answered.
import { pause } from '../../../../core/pause.ts';

/** For so long they wait for each other. */
export const TTL_MS = 5 * 60_000;

export interface WaitOptions {
  /** Between two tries. */
  pollMs: number;
  /** False ends the waiting, such as when the sheet has closed. */
  goesOn(): boolean;
}

/** The first answer that isn't null. "expired" when none has come in time, "left" when nobody waits for it any more. */
export async function waitFor<T>(
  tryOnce: () => Promise<T | null>,
  { pollMs, goesOn }: WaitOptions,
): Promise<{ answer: T } | 'expired' | 'left'> {
  const end = Date.now() + TTL_MS;
  while (goesOn()) {
    if (Date.now() >= end) return 'expired';
    const answer = await tryOnce();
    if (answer !== null && goesOn()) return { answer };
    await pause(pollMs);
  }
  return 'left';
}

/** For a try whose failure may pass. */
export function orNull<T>(tryOnce: () => Promise<T | null>): () => Promise<T | null> {
  return () => tryOnce().catch(() => null);
}
