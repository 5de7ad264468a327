// The person who is signed in, as the service (or the workspace on this computer) knows them.
import { createStore } from '../store.ts';

export interface CurrentUser {
  id: string;
  displayName: string | null;
  email: string | null;
  isGuest?: boolean;
  emailVerified?: boolean;
  locale?: string;
}

export interface Session {
  user: CurrentUser | null;
  /** The sign-in check at start has ended; nothing that depends on the person runs before. */
  authChecked: boolean;
}

export const session = createStore<Session>({ user: null, authChecked: false });
