// Saves a person's name, and has the page of their own workspace written from a few words about them.
import type { ProfileSaved } from '#shared/service/account.ts';
import { announceDisplayName, announceSlugRenames } from '../../core/account/announcements.ts';
import { workspacesIn } from '../../core/account/handle.ts';
import { createLogger } from '../../core/log/logger.ts';

export interface ProfileRequests {
  apiRoot: string;
  /** Say who the person is. */
  headers: Record<string, string>;
}

/** `message`: why it was refused, in the service's words. */
export type NameSaved = { ok: true } | { ok: false; message: string | null };

const PERSONALIZE_MS = 25_000;
const log = createLogger('ProfileStep');

/** The app hears of the new name and of the addresses that follow from it. Rejects without an answer. */
export async function saveName(requests: ProfileRequests, name: string, isNew: boolean): Promise<NameSaved> {
  const body = isNew ? { displayName: name, confirmName: true } : { confirmName: true };
  const response = await send(requests, 'PATCH', '/account/profile', body);
  const answer = (await response.json().catch(() => null)) as
    | (Partial<ProfileSaved> & { message?: unknown })
    | null;
  if (!response.ok) return { ok: false, message: typeof answer?.message === 'string' ? answer.message : null };
  announceSlugRenames(answer?.workspaceSlugRenames);
  if (isNew) announceDisplayName(answer?.displayName ?? name);
  return { ok: true };
}

/** As well as it can be done: nobody has to wait for it longer than a while, or hears that it failed. */
export async function personalize(requests: ProfileRequests, bio: string): Promise<void> {
  try {
    const workspaces = workspacesIn(await (await send(requests, 'GET', '/workspaces')).json());
    const { slug } = workspaces.find(({ kind }) => kind === 'PERSONAL') ?? workspaces[0] ?? {};
    if (!slug) return;
    const signal = AbortSignal.timeout(PERSONALIZE_MS);
    await send(requests, 'POST', `/workspaces/${encodeURIComponent(slug)}/profile/generate`, { bio }, signal);
  } catch (error) {
    log.warn('[profile-step] personalize failed (best-effort)', error);
  }
}

function send(
  { apiRoot, headers }: ProfileRequests,
  method: string,
  path: string,
  body?: object,
  signal?: AbortSignal,
): Promise<Response> {
  return fetch(apiRoot + path, {
    method,
    signal,
    credentials: 'include',
    headers: { ...headers, ...(body && { 'Content-Type': 'application/json' }) },
    body: body && JSON.stringify(body),
  });
}
