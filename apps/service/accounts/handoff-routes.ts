// Takes a guest, with all that they made, from another app's browser into the phone's own.
import type { HandoffRoutes } from '#shared/service/sign-in.ts';
import { everybody, type Routes, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { claimAccount } from './claimed-account.ts';
import { adoptGuest } from './own-workspace.ts';

export function handoffRoutes(world: World): RoutesFor<HandoffRoutes> & Routes {
  const { sessions } = world;
  return {
    'GET /auth/handoff/config': everybody(() => ({ enabled: true })),
    /** Whoever has an account signs in there by themselves: with their code, a link would put others into that account. */
    'POST /auth/handoff': signedIn(({ request, person }) =>
      person.isGuest
        ? { code: sessions.handoffFor(sessions.sessionOf(request.headers)!) }
        : refusal(403, 'You have an account: sign in with it there'),
    ),
    /**
     * Whoever is signed in there already stays so, and is given what the guest has made once they have said that it is theirs: the
     * link may come from anybody. For the same reason, a guest who goes on there is signed out where they were: the account that
     * they make is theirs alone.
     */
    'POST /auth/handoff/redeem': everybody(async ({ json, person, request }) => {
      const { code, isOwn } = await json();
      const guest = sessions.whoHandsOff(code);
      const isKnown = person !== null && person !== guest;
      if (!guest || (isKnown && !guest.isGuest)) return refusal(410, 'This link has expired');
      if (isKnown && isOwn !== true) return { asks: true, name: person.displayName };
      const from = sessions.spendHandoff(code);
      const here = sessions.sessionOf(request.headers);
      if (isKnown) {
        const adopted = await adoptGuest(world, guest, person);
        return sessions.signIn(person, { guest: guest.id, adopted }, here);
      }
      if (guest.isGuest) claimAccount(world, guest, here);
      return sessions.signIn(guest, {}, from);
    }),
  };
}
