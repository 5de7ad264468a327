// What the service is asked about share links. Every call fails with an `ApiError`.
import type { AccessRole } from '#shared/service/access-requests.ts';
import type { ShareLink, ShareLinkWish } from '#shared/service/sharing.ts';
import { apiFetch } from '../../core/service/api-client.ts';

type Target = Pick<ShareLinkWish, 'path'>;

/** Null when there is none; the status 403 means that the person may share no link to it. */
export function getShareLink({ path }: Target): Promise<ShareLink | null> {
  return apiFetch('GET', `/share-links?path=${encodeURIComponent(path)}`, undefined, { silent: true });
}

export function createShareLink({ path }: Target, role: AccessRole): Promise<ShareLink> {
  return apiFetch('POST', '/share-links', { path, role } satisfies ShareLinkWish, { noRetry: true });
}

export function setShareLinkRole(id: string, role: AccessRole): Promise<ShareLink> {
  return apiFetch('PATCH', routeOf(id), { role }, { noRetry: true });
}

/** It opens nothing any more. */
export async function turnOffShareLink({ id }: ShareLink): Promise<void> {
  await apiFetch('DELETE', routeOf(id), undefined, { noRetry: true });
}

/** The status 400 means that this is no address. */
export async function sendShareLink(id: string, email: string): Promise<void> {
  await apiFetch('POST', `${routeOf(id)}/send`, { email }, { noRetry: true });
}

/** As people read it. */
export function displayShareUrl({ url }: ShareLink): string {
  return url.replace(/^https?:\/\//, '');
}

function routeOf(id: string): string {
  return `/share-links/${encodeURIComponent(id)}`;
}
