// Folders for a workspace that isn't the person's own: finding it, offering them, and the answer of its owners. Each call
// rejects with an `ApiError`.

import type { DeliveryDestination, DeliveryWish, FolderDeliveryView } from '#shared/service/folder-delivery.ts';
import { decoded } from '#shared/text/decoded.ts';
import { apiFetch, FOLDERS_TAKE_MS } from '../../../core/service/api-client.ts';
import { statusOf } from '../../../core/service/network-error.ts';

const ROUTE = '/folder-deliveries';
const SHORTEST_NAME = 3;

export function isLookupReady(typed: string): boolean {
  return nameIn(typed).length >= SHORTEST_NAME;
}

/** Null when no workspace has that name or address. */
export async function lookupDestination(
  typed: string,
  signal?: AbortSignal,
): Promise<DeliveryDestination | null> {
  const route = `${ROUTE}/destination?q=${encodeURIComponent(nameIn(typed))}`;
  try {
    return await apiFetch('GET', route, undefined, { signal, silent: true });
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

export function sendFolderDelivery(wish: DeliveryWish): Promise<FolderDeliveryView> {
  return apiFetch('POST', ROUTE, wish, { noRetry: true });
}

export function getFolderDelivery(id: string): Promise<FolderDeliveryView> {
  return apiFetch('GET', `${ROUTE}/${encodeURIComponent(id)}`);
}

export function acceptFolderDelivery(id: string): Promise<FolderDeliveryView> {
  return decide(id, 'accept');
}

export function declineFolderDelivery(id: string): Promise<FolderDeliveryView> {
  return decide(id, 'decline');
}

function decide(id: string, decision: string): Promise<FolderDeliveryView> {
  const options = { noRetry: true, timeoutMs: FOLDERS_TAKE_MS };
  return apiFetch('POST', `${ROUTE}/${encodeURIComponent(id)}/${decision}`, undefined, options);
}

/** A link to any place in a workspace names that workspace. */
function nameIn(typed: string): string {
  const token = /\/app\/([^/?#\s]+)/.exec(typed)?.[1];
  return token ? decoded(token) : typed.trim();
}
