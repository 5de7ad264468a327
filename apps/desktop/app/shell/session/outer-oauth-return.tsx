// The tab that left for a provider's page is back. A guest's pages may lie in the account's workspace by now: what was
// typed there, and the place where they were, go along.
import type { ReactNode } from 'react';
import { OAuthReturn } from '../../accounts/providers/oauth-return.tsx';
import type { ProviderAnswer } from '../../accounts/providers/provider-answer.ts';
import type { SlugRename } from '../../core/account/announcements.ts';
import { itemOfAddress } from '../../core/address/workspace-address.ts';
import { noteMovedWork } from '../workspaces/former-addresses.ts';
import { notePagesMoved } from './guests/pages-moved.ts';
import { forgetLastSession, keepUser, keptUser } from './last-session.ts';

export function OuterOAuthReturn(): ReactNode {
  return <OAuthReturn goOn={goOnAs} />;
}

/** Where the person goes on who wanted to go to `next`. */
export function goOnAs({ user, workspaceSlugRenames = [] }: ProviderAnswer, next: string): string {
  const guest = keptUser();
  if (!guest?.isGuest || guest.id === user.id) return next;
  noteMovedWork({ guest: guest.id, renames: workspaceSlugRenames });
  notePagesMoved();
  forgetLastSession();
  keepUser(user);
  return addressAfterMove(next, workspaceSlugRenames);
}

/** The start finds a guest's page at its new place; their workspace itself is gone. */
export function addressAfterMove(next: string, renames: readonly SlugRename[]): string {
  const movedTo = renames[0]?.newSlug.split('/')[0];
  const isPage = itemOfAddress(new URL(next, location.origin).pathname) !== null;
  return isPage || !movedTo ? next : `/app/${encodeURIComponent(movedTo)}/?view=files`;
}
