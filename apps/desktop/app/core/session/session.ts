// The person who is signed in, as the service (or the workspace on this computer) knows them.
import { createStore } from '../store.ts';

export interface CurrentUser {
  id: string;
  displayName: string | null;
  email: string | null;
  avatarUrl?: string | null;
  /** The service made this account by itself, for somebody who hasn't signed up yet. */
  isGuest?: boolean;
  emailVerified?: boolean;
  locale?: string | null;
  createdAt?: string | null;
  /** What is new in the program and was shown to them. Missing while nobody has said. */
  seenAnnouncements?: string[];
  isAmbassador?: boolean;
  /** They belong to the service's staff. */
  isAdmin?: boolean;
  isSupport?: boolean;
}

export interface Session {
  user: CurrentUser | null;
  /** The sign-in check at start has ended; nothing that depends on the person runs before. */
  authChecked: boolean;
}

export const session = createStore<Session>({ user: null, authChecked: false });

/**
 * When somebody began to sign out of this page load, in milliseconds since the epoch; 0 while nobody has. Whoever signs
 * in afterwards gets the app afresh.
 */
export const signOutBeganAt = createStore(0);

/** The session has ended while the person was at work: they are asked to sign in where they are. */
export const signInAgain = createStore(false);

/** Changes the record of the person; without one nothing happens. */
export function updateUser(change: (user: CurrentUser) => CurrentUser): void {
  session.update((now) => (now.user ? { ...now, user: change(now.user) } : now));
}
