// Asks that end because of what has become of the people. Whoever belonged there when they asked may not any more.
import type { TeammateWorld } from './teammate-area.ts';
import type { KeptAsk, KeptTarget } from './teammate-store.ts';
import { isClosed, settle } from './views.ts';

/** What is on its way stops, and both sides hear of it. */
export function endTarget(
  { store, tellTeammate }: TeammateWorld,
  ask: KeptAsk,
  target: KeptTarget,
  status: 'DECLINED' | 'CANCELLED' | 'EXPIRED',
): void {
  target.status = status;
  delete target.scheduled;
  void store.endTravelling(target);
  settle(ask);
  store.asks.keep();
  const about = { askId: ask.id, targetId: target.id, workspaceId: ask.workspaceId };
  if (!ask.gift) tellTeammate(target.ownerId, 'update', { ...about, status });
  if (ask.from !== target.ownerId) tellTeammate(ask.from, 'update', { ...about, status: status.toLowerCase() });
}

/**
 * Who has left a team, or whose client has ended the connection, gets nothing more of what they asked for there. To be called
 * after whatever may have changed a team or a connection.
 */
export function endAsksOfLeavers(world: TeammateWorld): () => void {
  const { store, workspaces } = world;

  /** Their own computers stay their own, and a gift was sent to them by name. */
  function hasLeft({ gift, scope, workspaceId, connectionId, from }: KeptAsk): boolean {
    if (gift || scope === 'self') return false;
    const isMember = workspaces.some(({ id, roles }) => id === workspaceId && roles[from]);
    const connection = connectionId && store.connections.value.find(({ id }) => id === connectionId);
    return !isMember || (connection ? connection.status === 'REVOKED' : false);
  }

  return () => {
    for (const ask of store.asks.value) {
      if (ask.status !== 'OPEN' || !hasLeft(ask)) continue;
      ask.expiresAt = new Date().toISOString();
      for (const target of ask.targets) if (!isClosed(target)) endTarget(world, ask, target, 'EXPIRED');
    }
  };
}
