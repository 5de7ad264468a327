// The page of an invitation, over the program's way to sign out.
import type { ReactNode } from 'react';
import { InviteAcceptScreen } from '../../accounts/gates/joining/invite-accept-screen.tsx';

export function OuterInvite(): ReactNode {
  return <InviteAcceptScreen onSignOut={async () => (await import('./sign-out.ts')).handleLogout()} />;
}
