// What stays in a thread after a look: the question whether its folder may be asked from now on. Known as long as the page lives.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { LookContext, LookEnd } from '#shared/teammate/records/elsewhere.ts';
import { notifyThreadExtChanged } from '../../thread/extensions/registry.ts';
import type { TeammateThread, ThreadExtItem } from '../../thread/view-model/thread.ts';

export const SOURCES_ITEM = 'sources-after';

export interface SourcesPayload extends LookContext {
  requesterName: string;
  firmName?: string;
}

/**
 * By target id. A plain Map tells nobody when it changes, so whoever changes it has to call
 * notifyThreadExtChanged as well.
 */
const kept = new Map<string, { how: LookEnd; at: number }>();

/** The target is set aside. */
export function keepAfterLook(targetId: string, how: LookEnd): void {
  // Keeping the same target again replaces the entry, and its item takes the new time.
  kept.set(targetId, { how, at: Date.now() });
  notifyThreadExtChanged();
}

export function dropAfterLook(targetId: string): void {
  // Deleting what isn't there gives false, so a second call causes no needless redraw.
  if (kept.delete(targetId)) notifyThreadExtChanged();
}

/**
 * The connection's id and the firm's name go in together or not at all: only for an ask that came
 * by a connection and carries one.
 */
export function payloadOf(r: ReceivedAsk): SourcesPayload {
  const { id: askId, target, requester, workspaceId, text, via, connection } = r;
  return {
    targetId: target.id,
    askId,
    requesterId: requester.userId,
    workspaceId,
    ...(via === 'connection' && connection && { connectionId: connection.id, firmName: connection.firmName }),
    text,
    requesterName: requester.displayName,
  };
}

export function isPayload(value: unknown): value is SourcesPayload {
  // Object() turns null and undefined into an empty object, so this line can't throw on them, and
  // the checks for strings below then refuse them.
  const { connectionId, firmName, ...texts } = Object(value) as Record<string, unknown>;
  const names = ['targetId', 'askId', 'requesterId', 'workspaceId', 'text', 'requesterName'];
  return (
    names.every((name) => typeof texts[name] === 'string') &&
    [connectionId, firmName].every((more) => more === undefined || typeof more === 'string')
  );
}

/**
 * Goes by the asks of the thread, not by what is kept: an entry whose ask isn't among them gives
 * no item, but stays in the map. The empty list for the others vanishes in flatMap.
 */
export function sourcesExtItems({ received }: Pick<TeammateThread, 'received'>): ThreadExtItem[] {
  if (kept.size === 0) return [];
  return received.flatMap((r) => {
    const one = kept.get(r.target.id);
    return one ? { type: SOURCES_ITEM, key: `sources:${r.target.id}`, at: one.at, payload: payloadOf(r) } : [];
  });
}
