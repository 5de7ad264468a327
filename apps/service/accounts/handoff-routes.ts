// Takes a guest, with all that they made, from another app's browser into the phone's own.
import type { HandoffRoutes } from '#shared/service/sign-in.ts';
import { everybody, type Routes, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { adoptGuest } from './own-workspace.ts';

export function handoffRoutes(world: World): RoutesFor<HandoffRoutes> & Routes {
  const { sessions } = world;
  return {
    'GET /auth/handoff/config': everybody(() => ({ enabled: true })),
    'POST /auth/handoff': signedIn(({ request }) => ({
      code: sessions.handoffFor(sessions.sessionOf(request.headers)!),
    })),
    /** Whoever is signed in there already stays so, and is given what the guest has made. */
    'POST /auth/handoff/redeem': everybody(async ({ json, person }) => {
      const guest = sessions.spendHandoff((await json()).code)?.person;
      if (!guest) return refusal(410, 'This link has expired');
      if (!person || person === guest || !guest.isGuest) return sessions.signIn(guest);
      return sessions.signIn(person, { guest: guest.id, adopted: await adoptGuest(world, guest, person) });
    }),
  };
}
