// Asks of one person that one file answers.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';

/** Other asks that still wait and would get the very file that was chosen for this one, oldest first. */
export function repeatAsks(
  received: readonly ReceivedAsk[],
  r: ReceivedAsk,
  file: OfferCandidate | null,
  topFileOf: (targetId: string) => OfferCandidate | null,
  now: number,
): ReceivedAsk[] {
  if (!file) return [];
  return received
    .filter(
      (ask) =>
        ask.target.id !== r.target.id &&
        isFromSame(ask, r) &&
        ask.target.status === 'OFFERED' &&
        !ask.target.sendFailed &&
        Date.parse(ask.expiresAt) > now &&
        isSameFile(topFileOf(ask.target.id), file),
    )
    .sort((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt));
}

function isFromSame(ask: ReceivedAsk, r: ReceivedAsk): boolean {
  return (
    ask.requester.userId === r.requester.userId &&
    ask.workspaceId === r.workspaceId &&
    ask.scope === r.scope &&
    (ask.connection?.id ?? null) === (r.connection?.id ?? null)
  );
}

function isSameFile(one: OfferCandidate | null, other: OfferCandidate): boolean {
  const isSameState = !one?.sha256 || !other.sha256 || one.sha256 === other.sha256;
  return isSameState && one?.ref === other.ref && one.agentDeviceId === other.agentDeviceId;
}
