// How people get an account of their own: as a guest at first, then with an email address.
import type { NewcomerRoutes } from '#shared/service/sign-in.ts';
import { everybody, type Routes, type RoutesFor, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { emailIn, isAddress, sendConfirmation } from './addresses.ts';
import { countInvited, invitationRefusal } from './invitations.ts';
import { welcome } from './own-workspace.ts';
import { notConfirmed, tooManyTries } from './password-routes.ts';
import { hashOf, PASSWORD_MIN, tryPassword } from './passwords.ts';

/**
 * Makes accounts in two steps: a guest comes first, and signing up turns that same person into an
 * account with an address. Sign-up checks the address, the invitation and the password before it
 * looks for an owner, and changes nobody until all have passed. The new account is signed in at
 * once, though unconfirmed, with the token for the code just mailed.
 */
export function newcomerRoutes(world: World): RoutesFor<NewcomerRoutes> & Routes {
  const { people, sessions, codes } = world;
  return {
    'POST /auth/guest': everybody(async () => {
      const guest = people.addGuest();
      await welcome(world, guest);
      return sessions.signIn(guest);
    }),
    'POST /auth/signup': everybody(async (call) => {
      const email = await emailIn(call);
      if (!isAddress(email)) return refusal(400, 'This is no email address', 'InvalidEmail');
      const refused = invitationRefusal(world, call);
      if (refused) return refused;
      const { password } = await call.json();
      if (password !== undefined && String(password).length < PASSWORD_MIN)
        return refusal(400, `A password needs ${PASSWORD_MIN} characters`);
      // Without a password `kept` stays empty, so the spread below adds no `password` key.
      const kept = password === undefined ? {} : { password: await hashOf(String(password)) };
      const owner = people.find('email', email);
      // Signing up again with the right password resumes the waiting confirmation; a wrong one
      // falls through to the 409.
      if (owner?.emailVerified === false && password !== undefined) {
        const fits = await tryPassword(owner, password);
        if (fits === null) return tooManyTries();
        if (fits) return notConfirmed(owner, codes.tokenFor('confirm', email));
      }
      if (owner) return refusal(409, 'This address has an account', 'EmailTaken');
      // A guest keeps their id, and so their workspace and sessions.
      const person = call.person?.isGuest ? call.person : people.addGuest();
      people.change(person, {
        email,
        displayName: nameFrom(email),
        nameToConfirm: true,
        isGuest: false,
        emailVerified: false,
        ...kept,
      });
      // Comes after the change, since the workspace is named after the person.
      await welcome(world, person);
      await countInvited(world, call.request, person);
      return sessions.signIn(person, { isNewUser: true, emailVerifyToken: sendConfirmation(codes, email) });
    }),
  };
}

/** "mia.berg@…" is Mia Berg. */
function nameFrom(email: string): string {
  // "_tea--shop@…" splits into "", "tea" and "shop"; without the filter, `word[0]!` would fail on
  // the empty one.
  const words = email
    .split('@')[0]!
    .split(/[._-]+/)
    .filter(Boolean);
  return words.map((word) => word[0]!.toUpperCase() + word.slice(1)).join(' ');
}
