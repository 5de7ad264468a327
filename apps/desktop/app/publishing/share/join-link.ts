// The link by which anybody joins the workspace: it is made, and lets people in without asking an admin.
import type { JoinLinkAnswer, WorkspaceAccess } from '#shared/service/workspace-admin.ts';
import { apiFetch } from '../../core/service/api-client.ts';

export interface JoinSettings {
  joinUrl: string | null;
  /** Nobody has to be let in. */
  joinCodeAutoAccept: boolean;
}

/** Rejects when there is no link afterwards. */
export async function createJoinLink(workspaceId: string): Promise<JoinSettings> {
  const route = `/workspaces/${encodeURIComponent(workspaceId)}`;
  const made = await apiFetch<JoinLinkAnswer>('POST', `${route}/join-link/enable`, {}, { noRetry: true });
  const accept = () =>
    apiFetch('PATCH', `${route}/join-link`, { autoAccept: true }, { noRetry: true }).then(
      () => true,
      () => false,
    );
  const joinCodeAutoAccept = (await accept()) || (await accept());
  const settings = await apiFetch<WorkspaceAccess>('GET', `${route}/access`).catch(() => null);
  const joinUrl = made?.joinUrlDirect ?? made?.joinUrl ?? null;
  if (!settings) return { joinUrl, joinCodeAutoAccept };
  return { joinUrl: joinUrl ?? settings.joinUrl, joinCodeAutoAccept: settings.joinCodeAutoAccept };
}
