// Lends the engine's sessions to tasks. Who comes back finds the session of before, with what it has read.
import type { PooledSession, SessionManaging, SessionPooling } from './session-types.ts';

/** A task that claims a session and then does nothing with it loses the claim. */
const CLAIMED_FOR_MS = 30_000;

interface Lent {
  session: PooledSession;
  identity: string;
  usedAt: number;
}

export function sessionPool(
  manager: Pick<SessionManaging, 'open' | 'setContext' | 'close'>,
  slots: number,
  now: () => number = Date.now,
): SessionPooling {
  let lent: Lent[] = [];
  /** Raised when all are dropped. */
  let epoch = 0;
  const isClaimed = ({ session: { claimedAt } }: Lent) =>
    claimedAt !== undefined && now() - claimedAt < CLAIMED_FOR_MS;
  const claim = (one: Lent) => {
    one.usedAt = now();
    one.session.claimedAt = now();
    return one.session;
  };
  /** Tells whether one more has a place without waiting. */
  const makeRoom = (): boolean => {
    while (lent.length >= slots) {
      const idle = lent.filter((one) => !one.session.busy && !isClaimed(one));
      const oldest = idle.toSorted((a, b) => a.usedAt - b.usedAt)[0];
      if (!oldest) return false;
      lent = lent.filter((one) => one !== oldest);
      manager.close(oldest.session.id);
    }
    return true;
  };

  return {
    async get({ role, variant, key, priority, owner }) {
      const identity = JSON.stringify([role, variant, key, priority, owner]);
      const own = lent.filter((one) => one.identity === identity && !isClaimed(one));
      // A new suggestion takes the place of the one before. All else that was asked for is finished.
      const known = own.find(({ session }) => !session.busy) ?? (role === 'suggest' ? own[0] : undefined);
      if (known) return claim(known);
      if (!makeRoom() && priority === 'bg') return undefined;
      const from = epoch;
      const opened = await manager.open({ role, variant, priority, workspaceId: '', docId: key });
      if (typeof opened !== 'string') return undefined;
      if (from !== epoch) {
        manager.close(opened);
        return undefined;
      }
      const session: PooledSession = { id: opened, stable: { rev: 0 }, window: { rev: 0 }, busy: false };
      const one = { session, identity, usedAt: now() };
      lent.push(one);
      return claim(one);
    },
    set(session, seg, text) {
      const rev = session[seg].rev + 1;
      session[seg].rev = rev;
      manager.setContext(session.id, { seg, text, rev });
      return rev;
    },
    unclaim(session) {
      session.claimedAt = undefined;
    },
    forget() {
      epoch++;
      for (const { session } of lent) manager.close(session.id);
      lent = [];
    },
  };
}
