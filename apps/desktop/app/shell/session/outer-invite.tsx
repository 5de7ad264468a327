// The page of an invitation, over the program's way to sign out.
import type { ReactNode } from 'react';
import { InviteAcceptScreen } from '../../accounts/gates/joining/invite-accept-screen.tsx';
import { type CurrentUser, session } from '../../core/session/session.ts';

export function OuterInvite(): ReactNode {
  return <InviteAcceptScreen onSignOut={signOut} />;
}

/** The page has found out by itself who is here. */
async function signOut(user: CurrentUser): Promise<boolean> {
  const { leaveAccount } = await import('./site-account.ts');
  session.set({ user, authChecked: true });
  return leaveAccount();
}
