// The signed-in person, for screens that stand outside the application and its session.
import { useEffect, useState } from 'react';
import { ask } from '../service/ask.ts';
import type { CurrentUser } from './session.ts';

/** Asks once. Nobody, when the service knows nobody or doesn't answer. */
export function useCurrentUser(): { user: CurrentUser | null; loading: boolean } {
  const [answer, setAnswer] = useState<{ user: CurrentUser | null; loading: boolean }>({
    user: null,
    loading: true,
  });
  useEffect(() => {
    let isShown = true;
    void readCurrentUser().then((user) => {
      if (isShown) setAnswer({ user, loading: false });
    });
    return () => {
      isShown = false;
    };
  }, []);
  return answer;
}

/** The service answers the person, or a record that holds them as `user`. */
async function readCurrentUser(): Promise<CurrentUser | null> {
  try {
    const answer: (CurrentUser & { user?: CurrentUser }) | null = await ask(
      'GET /auth/me',
      {},
      { credentials: 'include', silent: true },
    );
    return answer?.user ?? answer;
  } catch {
    return null;
  }
}
