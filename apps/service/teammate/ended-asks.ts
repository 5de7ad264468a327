// Asks that end because of what has become of the people. Whoever belonged there when they asked may not any more.
import { runs } from './clients.ts';
import type { TeammateWorld } from './teammate-area.ts';
import type { KeptAsk, KeptDevice, KeptTarget } from './teammate-store.ts';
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

/** Nothing comes of what was decided: the person is asked again, and told why where that is known. */
export function decideAgain(
  store: TeammateWorld['store'],
  target: KeptTarget,
  failure?: KeptTarget['sendFailed'],
): void {
  Object.assign(target, { status: 'OFFERED', decidedAt: null, chosenAgentDeviceId: null });
  if (failure) target.sendFailed = failure;
  for (const name of ['choice', 'scheduled', 'auto'] as const) delete target[name];
  void store.endTravelling(target);
}

/** A device that was signed out offers nothing any more, and what it was to send would never come. */
export function endAnswersOf(world: TeammateWorld, { id, userId }: KeptDevice): void {
  const { store, tellTeammate } = world;
  for (const ask of store.asks.value) {
    const target = ask.status === 'OPEN' && ask.targets.find(({ ownerId }) => ownerId === userId);
    if (!target || isClosed(target)) continue;
    const isSender = target.status === 'APPROVED' && target.chosenAgentDeviceId === id;
    const offers = target.offers.filter(({ agentDeviceId }) => agentDeviceId !== id);
    if (!isSender && offers.length === target.offers.length) continue;
    target.offers = offers;
    if (isSender && ask.gift) {
      endTarget(world, ask, target, 'CANCELLED');
      continue;
    }
    if (isSender) decideAgain(store, target, { agentDeviceId: id, reason: 'unreachable' });
    else if (target.status === 'OFFERED' && offers.length === 0) target.status = 'SEARCHED';
    store.asks.keep();
    const about = { askId: ask.id, targetId: target.id, workspaceId: ask.workspaceId };
    tellTeammate(userId, 'update', { ...about, status: target.status });
    if (isSender && ask.from !== userId) tellTeammate(ask.from, 'update', { ...about, status: 'waiting' });
  }
}

/**
 * Who has left a team, speaks for the firm no more, or whose client has ended the connection, gets nothing more of what they asked
 * for there, and nobody waits for an answer of theirs. To be called after whatever may have changed a team or a connection.
 */
export function endAsksOfLeavers(world: TeammateWorld): () => void {
  const { store, workspaces } = world;

  const isMember = (workspaceId: string, userId: string): boolean =>
    workspaces.some(({ id, roles }) => id === workspaceId && roles[userId]);

  /** Their own computers stay their own, and a gift was sent to them by name. */
  function hasLeft({ gift, scope, workspaceId, connectionId, from }: KeptAsk): boolean {
    if (gift || scope === 'self') return false;
    if (!connectionId) return !isMember(workspaceId, from);
    const firm = workspaces.find(({ id }) => id === workspaceId);
    const connection = store.connections.value.find(({ id }) => id === connectionId);
    return !runs(firm, { id: from }) || connection?.status === 'REVOKED';
  }

  /** A client is in no team of the firm. What somebody has said yes to still comes, but nobody gives who has left. */
  function isAnswerLost({ gift, scope, workspaceId, connectionId }: KeptAsk, target: KeptTarget): boolean {
    if (connectionId || scope === 'self' || (target.status === 'APPROVED' && !gift)) return false;
    return !isMember(workspaceId, target.ownerId);
  }

  /** Of a firm that is no more, nobody is a client. */
  function endConnections(): void {
    const ended = store.connections.value.filter(
      ({ status, workspaceId }) => status !== 'REVOKED' && !workspaces.some(({ id }) => id === workspaceId),
    );
    for (const one of ended) Object.assign(one, { status: 'REVOKED', token: null });
    if (ended.length > 0) store.connections.keep();
  }

  return () => {
    endConnections();
    // What lies here sealed and was never fetched waits for its person, also where the ask is done.
    const waiting = new Map(
      store.deliveries.value
        .filter(({ state, firstDownloadedAt }) => state === 'sealed' && firstDownloadedAt === null)
        .map((delivery) => [delivery.id, delivery]),
    );
    const waitingIn = ({ targets }: KeptAsk) =>
      waiting.size > 0
        ? targets.flatMap(({ deliveries }) => deliveries.flatMap((id) => waiting.get(id) ?? []))
        : [];
    for (const ask of store.asks.value) {
      const files = waitingIn(ask);
      if (ask.status !== 'OPEN' && files.length === 0) continue;
      const isOver = hasLeft(ask);
      if (isOver) for (const file of files) void store.endDelivery(file, 'gone');
      if (ask.status !== 'OPEN') continue;
      if (isOver) ask.expiresAt = new Date().toISOString();
      for (const target of ask.targets) {
        if (!isClosed(target) && (isOver || isAnswerLost(ask, target)))
          endTarget(world, ask, target, 'EXPIRED');
      }
    }
  };
}
