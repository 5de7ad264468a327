// Takes a guest, with all that they made, from another app's browser into the phone's own.
import type { HandoffRoutes } from '#shared/service/sign-in.ts';
import { everybody, type Routes, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

export function handoffRoutes({ sessions }: World): RoutesFor<HandoffRoutes> & Routes {
  return {
    'GET /auth/handoff/config': everybody(() => ({ enabled: true })),
    'POST /auth/handoff': signedIn(({ request }) => ({
      code: sessions.handoffFor(sessions.sessionOf(request.headers)!),
    })),
    'POST /auth/handoff/redeem': everybody(async ({ json }) => {
      const left = sessions.spendHandoff((await json()).code);
      return left ? sessions.signIn(left.person) : refusal(410, 'This link has expired');
    }),
  };
}
