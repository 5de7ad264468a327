// Share links: what one leads to, and opening it. Both calls fail with an `ApiError`.
import type { ShareLinkView } from '#shared/service/gates.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import { ask } from '../../../core/service/ask.ts';
import { sameSitePath } from '../../../core/sign-in/same-site-path.ts';

export function peekShareLink(token: string): Promise<ShareLinkView> {
  return ask('GET /share-links/:token', { token }, { credentials: 'include', silent: true });
}

/** Answers the address in the app where it opens. */
export async function openShareLink(token: string): Promise<string> {
  const given = { body: {}, credentials: 'include', silent: true, noRetry: true } as const;
  const { path } = await ask('POST /share-links/:token/open', { token }, given);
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
