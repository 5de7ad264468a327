// Takes a guest, with all that they made, from another app's browser into the phone's own.
import { randomBytes } from 'node:crypto';
import type { HandoffRoutes } from '#shared/service/sign-in.ts';
import { everybody, type Routes, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Session } from './sessions.ts';

const LIFE_MS = 5 * 60_000;

export function handoffRoutes({ sessions }: World): RoutesFor<HandoffRoutes> & Routes {
  const leaving = new Map<string, { session: Session; until: number }>();
  return {
    'GET /auth/handoff/config': everybody(() => ({ enabled: true })),
    'POST /auth/handoff': signedIn(({ request }) => {
      const code = randomBytes(16).toString('hex');
      leaving.set(code, { session: sessions.sessionOf(request.headers)!, until: Date.now() + LIFE_MS });
      return { code };
    }),
    'POST /auth/handoff/redeem': everybody(async ({ json }) => {
      const { code } = await json();
      const left = leaving.get(String(code));
      leaving.delete(String(code));
      return left && left.until > Date.now() && sessions.isLiving(left.session)
        ? sessions.signIn(left.session.person)
        : refusal(410, 'This link has expired');
    }),
  };
}
