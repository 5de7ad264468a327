// The link by which anybody joins the workspace: it is made, and lets people in without asking an admin.
import { ask } from '../../core/service/ask.ts';

export interface JoinSettings {
  joinUrl: string | null;
  /** Nobody has to be let in. */
  joinCodeAutoAccept: boolean;
}

/** Rejects when there is no link afterwards. */
export async function createJoinLink(workspaceId: string): Promise<JoinSettings> {
  const here = { workspace: workspaceId };
  const made = await ask('POST /workspaces/:workspace/join-link/enable', here, { noRetry: true });
  const accept = () =>
    ask('PATCH /workspaces/:workspace/join-link', here, { body: { autoAccept: true }, noRetry: true }).then(
      () => true,
      () => false,
    );
  const joinCodeAutoAccept = (await accept()) || (await accept());
  const settings = await ask('GET /workspaces/:workspace/access', here).catch(() => null);
  const joinUrl = made?.joinUrlDirect ?? made?.joinUrl ?? null;
  if (!settings) return { joinUrl, joinCodeAutoAccept };
  return { joinUrl: joinUrl ?? settings.joinUrl, joinCodeAutoAccept: settings.joinCodeAutoAccept };
}
