// Asking for access to a page, and deciding what somebody has asked for. Every call fails with an `ApiError`.
import type {
  AccessRequestView,
  AccessRole,
  AccessScope,
  AccessWish,
} from '#shared/service/access-requests.ts';
import { ask } from '../core/service/ask.ts';

/** The status 429 means that the person has asked too often. */
export async function sendAccessRequest(wish: AccessWish): Promise<void> {
  await ask('POST /access-requests', {}, { body: wish, noRetry: true });
}

export function getAccessRequest(id: string): Promise<AccessRequestView> {
  return ask('GET /access-requests/:request', { request: id });
}

export function approveAccessRequest(
  id: string,
  role: AccessRole,
  scope: AccessScope,
): Promise<AccessRequestView> {
  return ask('POST /access-requests/:request/approve', { request: id }, { body: { role, scope } });
}

export function denyAccessRequest(id: string): Promise<AccessRequestView> {
  return ask('POST /access-requests/:request/deny', { request: id });
}
