// Asking for access to a page, and deciding what somebody has asked for. Every call fails with an `ApiError`.
import type {
  AccessRequestView,
  AccessRole,
  AccessScope,
  AccessWish,
} from '#shared/service/access-requests.ts';
import { apiFetch } from '../core/service/api-client.ts';

/** The status 429 means that the person has asked too often. */
export async function sendAccessRequest(wish: AccessWish): Promise<void> {
  await apiFetch('POST', '/access-requests', wish, { noRetry: true });
}

export function getAccessRequest(id: string): Promise<AccessRequestView> {
  return apiFetch('GET', routeOf(id));
}

export function approveAccessRequest(
  id: string,
  role: AccessRole,
  scope: AccessScope,
): Promise<AccessRequestView> {
  return apiFetch('POST', `${routeOf(id)}/approve`, { role, scope });
}

export function denyAccessRequest(id: string): Promise<AccessRequestView> {
  return apiFetch('POST', `${routeOf(id)}/deny`);
}

function routeOf(id: string): string {
  return `/access-requests/${encodeURIComponent(id)}`;
}
