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
    /**
     * Whoever is signed in there already stays so, and is given what the guest has made once they have said that it is theirs: the
     * link may come from anybody.
     */
    'POST /auth/handoff/redeem': everybody(async ({ json, person }) => {
      const { code, isOwn } = await json();
      const guest = sessions.whoHandsOff(code);
      const isKnown = person !== null && person !== guest;
      if (!guest || (isKnown && !guest.isGuest)) return refusal(410, 'This link has expired');
      if (isKnown && isOwn !== true) return { asks: true, name: person.displayName };
      sessions.spendHandoff(code);
      if (!isKnown) return sessions.signIn(guest);
      return sessions.signIn(person, { guest: guest.id, adopted: await adoptGuest(world, guest, person) });
    }),
  };
}
