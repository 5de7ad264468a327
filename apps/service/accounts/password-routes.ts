// Signing in with a password, and choosing a new one.
import type { PasswordRoutes } from '#shared/service/sign-in.ts';
import { everybody, type RoutesFor, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { emailIn, sendConfirmation } from './addresses.ts';
import { claimAccount } from './claimed-account.ts';
import { adoptGuest } from './own-workspace.ts';
import { hashOf, isSample, PASSWORD_MIN, tryPassword } from './passwords.ts';
import type { Person } from './people.ts';
import { outOfService } from './suspended.ts';

/**
 * Lets people into an account by its password, and replaces one that they have forgotten. A login
 * passes the password, then whether the account is in service, then whether its address is
 * confirmed; only after that is a guest's work brought over and a session opened. Forgetting a
 * password mails a code, and the reset needs that code back before it stores the new hash.
 */
export function passwordRoutes(world: World): RoutesFor<PasswordRoutes> {
  const { people, sessions, codes } = world;
  return {
    'POST /auth/login': everybody(async (call) => {
      const email = await emailIn(call);
      const known = people.find('email', email);
      if (!known) return refusal(401, 'Nobody here has this email address. Check it, or sign up.');
      // Sign-up allows accounts without a password; only samples may go on without a stored one.
      if (!known.password && !isSample(known)) {
        return refusal(401, 'This account has no password yet. Have a code sent to your address instead.');
      }
      const { password } = await call.json();
      const fits = await tryPassword(known, password);
      // Null has to be told apart first: `!fits` would take it for a wrong password.
      if (fits === null) return tooManyTries();
      if (!fits) {
        return refusal(401, 'This isn’t the right password. Try again, or have a code sent to your address.');
      }
      const refused = outOfService(known);
      if (refused) return refused;
      // The token goes only to somebody whose password fitted: confirming with it counts as being
      // who signed up.
      if (known.emailVerified === false) return notConfirmed(known, waitingToken(known));
      // The guest's pages are moved before the session opens, so its answer can name what came
      // along.
      return sessions.signIn(known, { adopted: await adoptGuest(world, call.person, known) });
    }),
    /** It answers the same whoever asks: nobody learns who has an account. */
    'POST /auth/resend-verification-public': everybody(async (call) => {
      const email = await emailIn(call);
      if (people.find('email', email)?.emailVerified === false) sendConfirmation(codes, email);
      return {};
    }),
    'POST /auth/forgot-password': everybody(async (call) => {
      const email = await emailIn(call);
      if (people.find('email', email)) {
        codes.send('password', email, (token) => `/reset-password?${new URLSearchParams({ token, email })}`);
      }
      return {};
    }),
    'POST /auth/reset-password': everybody(async (call) => {
      const { token, code, newPassword } = await call.json();
      if (typeof newPassword !== 'string' || newPassword.length < PASSWORD_MIN) {
        return refusal(400, `A password needs ${PASSWORD_MIN} characters`);
      }
      const password = await hashOf(newPassword);
      // The mailed link brings its token; whoever types the code by hand sends their address
      // instead, and the token is looked up by it.
      const sent = typeof token === 'string' ? token : codes.tokenFor('password', await emailIn(call));
      const email = codes.check('password', sent, code);
      // Anything but a string is the refusal itself, passed on as it is.
      if (typeof email !== 'string') return email;
      const person = people.find('email', email);
      if (!person) return refusal(404, 'There is no such account any more');
      // The session that asks is spared below, while the account's others end.
      const here = sessions.sessionOf(call.request.headers);
      // Until now, anybody may have been in it who had only typed the address.
      if (person.emailVerified === false && !person.hasNewAddress) claimAccount(world, person, here);
      else sessions.endAllOf(person, here);
      // Comes after `claimAccount`, and confirms the address too, since the code was mailed there.
      people.change(person, { password, emailVerified: true });
      return { success: true };
    }),
  };

  function waitingToken({ email }: Person): string {
    return codes.tokenFor('confirm', email ?? '');
  }
}

/**
 * Carries the address and token along, so that the window can ask for the code straight away.
 */
export function notConfirmed({ email }: Person, emailVerifyToken: string): Response {
  const message = 'Confirm your address first';
  return Response.json(
    { statusCode: 403, error: 'EmailNotVerified', message, email, emailVerifyToken },
    { status: 403 },
  );
}

export function tooManyTries(): Response {
  return refusal(429, 'Too many wrong passwords. A code sent to your address still opens the account.');
}
