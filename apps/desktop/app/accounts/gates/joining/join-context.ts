// What a join link leads to, as it looks to the person who is here.
import type { GateWorkspace, JoinConfirmation, JoinContext } from '#shared/service/gates.ts';
import { apiUrl } from '../../../core/service/api-address.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { ask } from '../../../core/service/ask.ts';
import { errText, statusOf } from '../../../core/service/network-error.ts';
import { hasSessionHint } from '../../../core/session/auth-token.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { avatarSrc } from '../../../core/workspace/workspace-avatar.tsx';
import { joinRoute } from './join-workspace.ts';

/** Somebody whose sign-in has to be renewed counts as signed out at first: they are looked for a second time. */
export async function readJoinContext(token: string): Promise<JoinContext> {
  const first = await read(token);
  if (first.authed || !hasSessionHint()) return first;
  try {
    await ask('GET /auth/me', {}, { credentials: 'include', silent: true, noRetry: true });
    return await read(token);
  } catch {
    return first;
  }
}

/** Why a join link doesn't open. A service that fails hasn't looked: the link may be a good one. */
export function joinProblemText(reason: unknown, t: Translate): string {
  if ((statusOf(reason) ?? 0) >= 500) return t('inviteAccept.error.couldNotLoad');
  return errText(reason, t('join.error.notFound'));
}

export function hasJoinConfirmation({ message, linkUrl, imageUrl }: JoinConfirmation): boolean {
  return Boolean(message || linkUrl || imageUrl);
}

/** Null for a workspace without a picture. */
export function workspaceAvatarSrc({ slug, avatarUrl }: Partial<GateWorkspace>): string | null {
  if (!avatarUrl) return null;
  if (/^(?:https?|data|blob):/i.test(avatarUrl)) return avatarUrl;
  return slug ? apiUrl(`/workspaces/${encodeURIComponent(slug)}/profile/avatar/raw`) : avatarSrc(avatarUrl);
}

/** An address of the web that others have written, with the host that it leads to. Null for any other one. */
export function outsideLink(address: string | null | undefined): { href: string; host: string } | null {
  const url = URL.parse(address?.trim() ?? '');
  return url && /^https?:$/.test(url.protocol) ? { href: url.href, host: url.host } : null;
}

function read(token: string): Promise<JoinContext> {
  return apiFetch('GET', joinRoute(token), undefined, { credentials: 'include', silent: true });
}
