// Signing out takes along the asks that still wait to be sent.
import { idbStore } from './idb-store.ts';
import { livingOutboxes, OUTBOX_DATABASE, OUTBOX_KEY, pressesStore } from './kept-presses.ts';

/** Of everybody who has used this browser. Never fails. */
export async function forgetAskOutboxesHere(): Promise<void> {
  try {
    await Promise.all([...livingOutboxes].map((end) => end()));
    await idbStore(OUTBOX_DATABASE).deletePrefix(OUTBOX_KEY);
  } catch {
    // A browser that keeps no database has kept none.
  }
}

/** Whether asks of theirs would be lost by it. */
export async function hasWaitingAsks(userId: string): Promise<boolean> {
  try {
    const { entries } = await pressesStore(idbStore(OUTBOX_DATABASE), userId).read();
    return entries.some(({ cancelPending }) => !cancelPending);
  } catch {
    return false;
  }
}
