// What people really ask each other's computers for, as counts: never a word of it.
import type { World } from '../../serving/area.ts';
import { type KeptAsk, type TeammateStore, teammateStoreOf } from '../../teammate/teammate-store.ts';
import type { Doer } from '../history/product-events.ts';
import type { Team, TeammateAsk } from '../history/teammate-events.ts';

/** Those to one's own computers aren't counted, nor what is sent without being asked for. */
export function receivedAsks(world: World, doerOf: (person: string) => Doer): TeammateAsk[] {
  const store = teammateStoreOf(world);
  // `askOf` leaves out the fields of the doer, which are added here, so neither spread overwrites
  // the other.
  return store.asks.value
    .filter(({ scope, gift }) => scope !== 'self' && !gift)
    .map((ask) => ({ ...askOf(ask, store), ...doerOf(ask.from) }));
}

/** The workspaces in which somebody has asked, each with the computers of its people. */
export function receivedTeams(world: World): Team[] {
  const { asks, devices } = teammateStoreOf(world);
  return world.workspaces.flatMap(({ id, name, kind, roles }): Team[] => {
    // The same choice as in `receivedAsks`, so a workspace with nothing but gifts or asks to own
    // computers isn't listed.
    const asked = asks.value.filter(
      ({ workspaceId, scope, gift }) => workspaceId === id && scope !== 'self' && !gift,
    );
    // Must come before the earliest time is sought, as `Math.min` of nothing is Infinity.
    if (asked.length === 0) return [];
    // Only agents that haven't been revoked and whose owner still has a role in the workspace.
    const computers = devices.value
      .filter((device) => device.kind === 'agent' && !device.revokedAt && roles[device.userId])
      .map(({ userId, createdAt }) => ({ person: userId, at: Date.parse(createdAt) }));
    const at = Math.min(...asked.map(({ createdAt }) => Date.parse(createdAt)));
    return [{ id, at, name, kind: kind === 'PERSONAL' ? 'personal' : 'team', isPilot: false, computers }];
  });
}

/**
 * Sums up all targets of an ask as one. If one was offered at 200, decided at 300 and downloaded
 * at 400, the ask was looked at and offered at 200 and delivered and ended at 400. Without a
 * download, the decision counts as the delivery. An expired ask ends at its expiry, and one
 * without an outcome has no end.
 */
function askOf(ask: KeptAsk, store: TeammateStore): Omit<TeammateAsk, keyof Doer> {
  const { id, createdAt, expiresAt, workspaceId, targets, status } = ask;
  const at = Date.parse(createdAt);
  const deliveries = new Set(targets.flatMap((target) => target.deliveries));
  const landed = store.deliveries.value
    .filter((one) => deliveries.has(one.id))
    .map((one) => one.firstDownloadedAt);
  const offeredAt = firstOf(targets.map((target) => target.offeredAt ?? target.searchedAt));
  const decidedAt = firstOf(targets.map((target) => target.decidedAt));
  const isSent = targets.some((target) => target.status === 'SENT');
  const deliveredAt = isSent ? (firstOf(landed) ?? decidedAt) : null;
  // One sent target is enough, whatever the status of the ask says.
  const outcome = isSent ? 'sent' : (OUTCOMES[status] ?? null);
  return {
    id,
    at,
    team: workspaceId,
    // When it has reached a computer isn't kept, only that it has.
    lookedAt: offeredAt ?? (targets.some(({ delivered }) => delivered) ? at : null),
    offeredAt,
    deliveredAt,
    endedAt: outcome && (outcome === 'expired' ? Date.parse(expiresAt) : (deliveredAt ?? decidedAt ?? at)),
    outcome,
    safety: 'fine',
  };
}

/**
 * The earliest of the times that are known, or null if there are none.
 */
function firstOf(times: readonly (string | null | undefined)[]): number | null {
  const known = times.flatMap((time) => (time ? Date.parse(time) : []));
  return known.length > 0 ? Math.min(...known) : null;
}

/**
 * A status that isn't listed gives no outcome by itself: an ask that is `DONE` counts as sent only
 * through its targets.
 */
const OUTCOMES: Partial<Record<KeptAsk['status'], NonNullable<TeammateAsk['outcome']>>> = {
  DECLINED: 'declined',
  EXPIRED: 'expired',
  CANCELLED: 'cancelled',
};
