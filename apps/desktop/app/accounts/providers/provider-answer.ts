// What the service answers when somebody comes in through an account that they have elsewhere, whichever way they took.
import type { SlugRename } from '../../core/account/announcements.ts';
import type { CurrentUser } from '../../core/session/session.ts';

export interface ProviderAnswer {
  token: string;
  user: CurrentUser;
  /** The sign-in made the account. */
  isNewUser?: boolean;
  oauthProfile?: { firstName?: string | null; lastName?: string | null } | null;
  /** It made it of the guest that this browser was. */
  guestConverted?: boolean;
  workspaceSlugRenames?: SlugRename[];
}

/** Null for anything that lets nobody in. */
export function providerAnswerIn(answer: unknown): ProviderAnswer | null {
  const { token, user } = (answer ?? {}) as Partial<ProviderAnswer>;
  return typeof token === 'string' && token && user?.id ? (answer as ProviderAnswer) : null;
}

/** The name that a new person probably goes by. */
export function suggestedName({ oauthProfile, user }: ProviderAnswer): string {
  const { firstName, lastName } = oauthProfile ?? {};
  return (firstName && lastName ? `${firstName} ${lastName}` : (user.displayName ?? '')).trim();
}
