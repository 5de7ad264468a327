// The tab that left for a provider's page is back. A guest's pages may lie in the account's workspace by now: what was
// typed there, and the place where they were, go along.
import type { ReactNode } from 'react';
import { OAuthReturn } from '../../accounts/providers/oauth-return.tsx';
import type { ProviderAnswer } from '../../accounts/providers/provider-answer.ts';
import { goOnWithPages } from './guests/pages-moved.ts';
import { forgetLastSession, keepUser, keptUser } from './last-session.ts';
import { keepLanguageOf } from './sign-in.ts';

export function OuterOAuthReturn(): ReactNode {
  return <OAuthReturn goOn={goOnAs} />;
}

/** Where the person goes on who wanted to go to `next`. */
export function goOnAs(answer: ProviderAnswer, next: string): string {
  const { user, isNewUser, guestConverted, workspaceSlugRenames = [] } = answer;
  if (!isNewUser && !guestConverted) keepLanguageOf(user);
  const guest = keptUser();
  if (!guest?.isGuest || guest.id === user.id) return next;
  const place = goOnWithPages({ guest: guest.id, renames: workspaceSlugRenames }, next);
  forgetLastSession();
  keepUser(user);
  return place;
}
