// What the service's socket tells, as the hosts tell it to their screens.
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { SealedOffer } from '#shared/teammate/records/offers.ts';

/** As the socket hands it over. */
export interface SocketEvent {
  type: string;
  connected?: unknown;
  reason?: unknown;
  data?: unknown;
}

type Fields = Record<string, unknown>;

/** Null for what concerns no ask. */
export function hostEventOf({ type, connected, reason, data }: SocketEvent): TeammateHostEvent | null {
  if (type === 'connection') return { type, connected: Boolean(connected) };
  if (type === 'resync') {
    return { type, reason: reason === 'gap' || reason === 'ready' ? reason : 'reconnect' };
  }
  const told = Object(data) as Fields;
  const { askId, targetId, text: words, rev, deliveryId } = told;
  if (typeof askId !== 'string') return null;
  if (type === 'ask') {
    const about = { askId, targetId: text(targetId), workspaceId: text(told.workspaceId) };
    return { type, ...about, ...(typeof words === 'string' && { text: words }) };
  }
  if (type === 'choice') return { type, askId, targetId: text(targetId) };
  if (type !== 'update') return null;
  const sealed = sealedFromUpdate(told);
  return {
    type,
    askId,
    ...(typeof targetId === 'string' && { targetId }),
    status: text(told.status),
    ...(sealed && { sealed }),
    ...(typeof rev === 'number' && { rev }),
    ...(typeof deliveryId === 'string' && { deliveryId }),
    ...(told.gift === true && { gift: true }),
  };
}

/** Some updates carry a computer's whole entry, others what it has sealed, with the computer beside it. */
export function sealedFromUpdate(update: Fields): SealedOffer | undefined {
  return sealedEntry(update.sealed) ?? sealedEntry({ ...update, offer: update.sealed });
}

export function sealedEntry(raw: unknown): SealedOffer | undefined {
  const { agentDeviceId, agentName, offer, searchedAt } = Object(raw) as Fields;
  if (typeof agentDeviceId !== 'string' || !offer || typeof offer !== 'object' || Array.isArray(offer)) {
    return undefined;
  }
  return {
    agentDeviceId,
    agentName: text(agentName),
    offer: offer as SealedOffer['offer'],
    searchedAt: text(searchedAt) || new Date().toISOString(),
  };
}

const text = (value: unknown) => (typeof value === 'string' ? value : '');

/** By target, the delivery that was last said to be on its way. */
export function arrivingDeliveries(): {
  note(event: TeammateHostEvent): boolean;
  of(id: string): string | undefined;
} {
  const arriving = new Map<string, string>();
  return {
    /** True when one is on its way now. */
    note(event) {
      if (event.type !== 'update' || !event.targetId) return false;
      if (event.status === 'waiting') arriving.delete(event.targetId);
      if (event.status !== 'arriving' || !event.deliveryId) return false;
      arriving.set(event.targetId, event.deliveryId);
      return true;
    },
    of: (targetId) => arriving.get(targetId),
  };
}
