// Share links: what one leads to, and opening it. Both calls fail with an `ApiError`.
import type { ShareLinkView } from '#shared/service/gates.ts';
import { ApiError, apiFetch } from '../../../core/service/api-client.ts';
import { sameSitePath } from '../../../core/sign-in/same-site-path.ts';

export function peekShareLink(token: string): Promise<ShareLinkView> {
  return apiFetch('GET', routeOf(token), undefined, { credentials: 'include', silent: true });
}

/** Answers the address in the app where it opens. */
export async function openShareLink(token: string): Promise<string> {
  const options = { credentials: 'include', silent: true, noRetry: true } as const;
  const { path } = await apiFetch<{ path?: unknown }>('POST', `${routeOf(token)}/open`, {}, options);
  return sameSitePath(path);
}

/** "gone": what was shared is no more; "off": the link was turned off; "invalid": there is no such link. */
export type SharePhase = 'gone' | 'off' | 'invalid' | 'error';

export function errorPhase(error: unknown): SharePhase {
  if (!(error instanceof ApiError)) return 'error';
  const code = (error.data as { error?: unknown } | null)?.error ?? error.errorCode;
  if (error.status === 410) return code === 'ShareLinkTargetGone' ? 'gone' : 'off';
  return error.status === 404 ? 'invalid' : 'error';
}

function routeOf(token: string): string {
  return `/share-links/${encodeURIComponent(token)}`;
}
