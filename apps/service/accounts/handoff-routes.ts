// Takes a guest, with all that they made, from another app's browser into the phone's own.
import { randomBytes } from 'node:crypto';
import { everybody, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Person } from './people.ts';

const LIFE_MS = 5 * 60_000;

export function handoffRoutes({ sessions }: World): Routes {
  const leaving = new Map<string, { person: Person; until: number }>();
  return {
    'GET /auth/handoff/config': everybody(() => ({ enabled: true })),
    'POST /auth/handoff': signedIn(({ person }) => {
      const code = randomBytes(16).toString('hex');
      leaving.set(code, { person, until: Date.now() + LIFE_MS });
      return { code };
    }),
    'POST /auth/handoff/redeem': everybody(async ({ json }) => {
      const { code } = await json();
      const left = leaving.get(String(code));
      leaving.delete(String(code));
      return left && left.until > Date.now()
        ? sessions.signIn(left.person)
        : refusal(410, 'This link has expired');
    }),
  };
}
