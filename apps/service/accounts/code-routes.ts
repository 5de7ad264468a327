// Codes by email: they confirm the address of a new account, and let people into an account that they have.
import type { CodeRoutes } from '#shared/service/sign-in.ts';
import { everybody, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { emailIn, isAddress, sendConfirmation } from './addresses.ts';
import { claimAccount } from './claimed-account.ts';
import { adoptGuest } from './own-workspace.ts';
import type { Person } from './people.ts';
import { outOfService } from './suspended.ts';

export function codeRoutes(world: World): RoutesFor<CodeRoutes> {
  const { people, sessions, codes } = world;

  /**
   * Whoever reads the mail has the address. Somebody else may have signed up with it, and still know the password: they are
   * out, unless `isWhoSignedUp`, or the account was somebody's own before it got this address. Answers whether this was the
   * first time.
   */
  function confirm(person: Person, isWhoSignedUp: boolean): boolean {
    if (person.emailVerified !== false) return false;
    if (!isWhoSignedUp && !person.hasNewAddress) {
      delete person.password;
      claimAccount(world, person);
    }
    people.change(person, { emailVerified: true, hasNewAddress: false });
    return true;
  }

  return {
    'POST /auth/verify-email-confirm': everybody(async (call) => {
      const { token, code } = await call.json();
      // The other token is only told to who has signed up, or knows the password.
      const isFromMail = codes.isFromMail(token);
      const email = codes.check('confirm', token, code);
      if (typeof email !== 'string') return email;
      const person = people.find('email', email);
      if (!person) return refusal(404, 'There is no such account any more');
      confirm(person, !isFromMail || call.person === person);
      return { verified: true };
    }),
    'POST /auth/resend-verification': signedIn(({ person: { email, emailVerified } }) => {
      if (!email) return refusal(401, 'Not signed in');
      if (emailVerified !== false) return refusal(409, 'This address is confirmed already. Reload the page.');
      return { emailVerifyToken: sendConfirmation(codes, email) };
    }),
    /** For an account that isn't confirmed yet: the first address may have been mistyped. */
    'POST /auth/change-pending-email': signedIn(async (call) => {
      const email = await emailIn(call);
      const { person } = call;
      if (person.isGuest || person.emailVerified !== false)
        return refusal(403, 'This address is confirmed already');
      if (!isAddress(email)) return refusal(400, 'This is no email address', 'InvalidEmail');
      const owner = people.find('email', email);
      if (owner && owner !== person) return refusal(409, 'This address has an account', 'EmailTaken');
      // Whoever names an address may name a stranger's.
      people.change(person, { email, hasNewAddress: false });
      return { email, emailVerifyToken: sendConfirmation(codes, email) };
    }),
    'POST /auth/email-code/start': everybody(async (call) => {
      const email = await emailIn(call);
      const noAccount = !people.find('email', email);
      if (!noAccount) codes.send('sign-in', email);
      return { noAccount };
    }),
    'POST /auth/email-code/verify': everybody(async (call) => {
      const email = await emailIn(call);
      const sentTo = codes.check('sign-in', codes.tokenFor('sign-in', email), (await call.json()).code);
      if (typeof sentTo !== 'string') return sentTo;
      const person = people.find('email', sentTo);
      if (!person) return refusal(404, 'There is no such account any more');
      const refused = outOfService(person);
      if (refused) return refused;
      const firstSignIn = confirm(person, call.person === person);
      const adopted = await adoptGuest(world, call.person, person);
      return sessions.signIn(person, { firstSignIn, adopted });
    }),
  };
}
