// What the service is asked about share links. Every call fails with an `ApiError`.

import type { AccessRole } from '#shared/service/access-requests.ts';
import type { ShareLink, ShareLinkWish } from '#shared/service/sharing.ts';
import { ask } from '../../core/service/ask.ts';

type Target = Pick<ShareLinkWish, 'path'>;

/** Null when there is none; the status 403 means that the person may share no link to it. */
export function getShareLink({ path }: Target): Promise<ShareLink | null> {
  return ask('GET /share-links', {}, { query: { path }, silent: true });
}

export function createShareLink({ path }: Target, role: AccessRole): Promise<ShareLink> {
  return ask('POST /share-links', {}, { body: { path, role }, noRetry: true });
}

export function setShareLinkRole(id: string, role: AccessRole): Promise<ShareLink> {
  return ask('PATCH /share-links/:token', { token: id }, { body: { role }, noRetry: true });
}

/** Whether those who have it also see the answers to the page's forms. */
export function setShareLinkAnswers(id: string, includeResponses: boolean): Promise<ShareLink> {
  return ask('PATCH /share-links/:token', { token: id }, { body: { includeResponses }, noRetry: true });
}

/** It opens nothing any more. */
export async function turnOffShareLink({ id }: ShareLink): Promise<void> {
  await ask('DELETE /share-links/:token', { token: id }, { noRetry: true });
}

/** The status 400 means that this is no address. */
export async function sendShareLink(id: string, email: string): Promise<void> {
  await ask('POST /share-links/:token/send', { token: id }, { body: { email }, noRetry: true });
}

/** As people read it. */
export function displayShareUrl({ url }: ShareLink): string {
  return url.replace(/^https?:\/\//, '');
}
