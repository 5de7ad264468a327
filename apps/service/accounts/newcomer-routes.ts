// How people get an account of their own: as a guest at first, then with an email address.
import { type Call, everybody, type Routes, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { welcome } from './own-workspace.ts';
import type { SentCodes } from './sent-codes.ts';

export function newcomerRoutes(world: World): Routes {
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
      if (people.find('email', email)) return refusal(409, 'This address has an account', 'EmailTaken');
      const person = call.person?.isGuest ? call.person : people.addGuest();
      people.change(person, { email, displayName: nameFrom(email), isGuest: false, emailVerified: false });
      await welcome(world, person);
      return sessions.signIn(person, { isNewUser: true, emailVerifyToken: sendConfirmation(codes, email) });
    }),
  };
}

/** With a link that opens in whatever browser the mail is read. */
export function sendConfirmation(codes: SentCodes, email: string): string {
  return codes.send('confirm', email, (token) => `/verify-email?${new URLSearchParams({ token, email })}`);
}

export async function emailIn({ json }: Call): Promise<string> {
  const { email } = await json();
  return typeof email === 'string' ? email.trim().toLowerCase() : '';
}

export function isAddress(email: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email);
}

/** "mia.berg@…" is Mia Berg. */
function nameFrom(email: string): string {
  const words = email
    .split('@')[0]!
    .split(/[._-]+/)
    .filter(Boolean);
  return words.map((word) => word[0]!.toUpperCase() + word.slice(1)).join(' ');
}
