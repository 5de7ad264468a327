// An invitation that somebody was sent by email: what it is about, who is here, and accepting it.
import type { GateWorkspace, InviteContext } from '#shared/service/gates.ts';
import type { CurrentUser } from '../../../core/session/session.ts';
import { ACTIVE_WORKSPACE_KEY, LAST_WORKSPACE_KEY } from '../../../core/workspace/workspace-item.ts';
import { askGate, GateRefusal, lookupRefusal } from '../gate-request.ts';

export interface OpenedInvite {
  context: InviteContext;
  /** Null for guests, too: they need an account. */
  person: CurrentUser | null;
}

/** Who is here doesn't matter to the invitation: it shows without them. */
export async function openInvite(token: string): Promise<OpenedInvite> {
  const [lookup, me] = await Promise.all([
    askGate('GET', routeOf(token), { credentials: 'include' }),
    askGate('GET', '/auth/me', { credentials: 'include', withToken: true }),
  ]);
  if (!lookup.ok) throw lookupRefusal(lookup, 'inviteAccept.error.lookupFailed');
  const person = me.ok ? ((me.data.user ?? me.data) as CurrentUser) : null;
  return { context: lookup.data as InviteContext, person: person?.id && !person.isGuest ? person : null };
}

/** The workspace is the one that the app opens next. */
export async function acceptInvite(token: string, workspace: GateWorkspace, role = 'VIEWER'): Promise<void> {
  const answer = await askGate('POST', `${routeOf(token)}/accept`, {
    body: {},
    credentials: 'include',
    withToken: true,
  });
  if (!answer.ok) throw new GateRefusal(answer, 'inviteAccept.error.couldNotAccept');
  const { id, slug, name } = workspace;
  try {
    localStorage.setItem(LAST_WORKSPACE_KEY, id);
    localStorage.setItem(ACTIVE_WORKSPACE_KEY, JSON.stringify({ id, slug, name, kind: 'STANDARD', role }));
  } catch {
    // Its address opens it all the same.
  }
}

function routeOf(token: string): string {
  return `/invites/${encodeURIComponent(token)}`;
}
