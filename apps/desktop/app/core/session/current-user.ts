// The signed-in person, for screens that stand outside the application. Their entrance asks who it is.
import { useStore } from '../store.ts';
import { type CurrentUser, session } from './session.ts';

/** Nobody, when the service knows nobody or doesn't answer. */
export function useCurrentUser(): { user: CurrentUser | null; loading: boolean } {
  const { user, authChecked } = useStore(session);
  return { user, loading: !authChecked };
}
