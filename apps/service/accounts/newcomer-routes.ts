// How people get an account of their own: as a guest at first, then with an email address and the codes sent there.
import type { MailedCodes } from './mailed-codes.ts';
import type { People, Person } from './people.ts';
import { refusal } from './refusal.ts';

export interface NewcomerRoutesOptions {
  people: People;
  codes: MailedCodes;
  signedIn(person: Person, more?: object): Response;
  /** Gives the person a workspace of their own, or calls theirs by their new name. */
  welcome(person: Person): Promise<void>;
  /** What a guest made belongs to this account too from now on. */
  adopt(guest: Person, account: Person): void;
}

/** Null for a route that is about something else. `route` is "METHOD /path". */
export function newcomerRoutes({ people, codes, signedIn, welcome, adopt }: NewcomerRoutesOptions) {
  return async (route: string, request: Request, asker: Person | null): Promise<Response | null> => {
    if (!ROUTES.includes(route)) return null;
    const fields = (await request.json().catch(() => ({}))) as Record<string, unknown>;
    const email = typeof fields.email === 'string' ? fields.email.trim().toLowerCase() : '';
    switch (route) {
      case 'POST /auth/guest': {
        const guest = people.addGuest();
        await welcome(guest);
        return signedIn(guest);
      }
      case 'POST /auth/signup': {
        if (!/^\S+@\S+\.\S+$/.test(email)) return refusal(400, 'This is no email address', 'InvalidEmail');
        if (people.find('email', email)) return refusal(409, 'This address has an account', 'EmailTaken');
        const person = asker?.isGuest ? asker : people.addGuest();
        people.change(person, { email, displayName: nameFrom(email), isGuest: false, emailVerified: false });
        await welcome(person);
        return signedIn(person, { isNewUser: true, emailVerifyToken: codes.send(email) });
      }
      case 'POST /auth/verify-email-confirm': {
        const person = people.find('email', codes.addressFor(String(fields.token), fields.code));
        if (!person) return wrongCode();
        people.change(person, { emailVerified: true });
        return Response.json({ verified: true });
      }
      case 'POST /auth/resend-verification':
        return asker?.email
          ? Response.json({ emailVerifyToken: codes.send(asker.email) })
          : refusal(401, 'Not signed in');
      case 'POST /auth/email-code/start': {
        const noAccount = !people.find('email', email);
        if (!noAccount) codes.send(email);
        return Response.json({ noAccount });
      }
      case 'POST /auth/email-code/verify': {
        const person = people.find('email', email);
        if (!person || !codes.addressFor(codes.tokenFor(email), fields.code)) return wrongCode();
        if (asker?.isGuest) adopt(asker, person);
        return signedIn(person, { firstSignIn: false });
      }
      case 'PATCH /account/profile': {
        const displayName = String(fields.displayName ?? '').trim();
        if (!asker) return refusal(401, 'Not signed in');
        if (displayName) people.change(asker, { displayName });
        await welcome(asker);
        return Response.json({ displayName: asker.displayName, workspaceSlugRenames: [] });
      }
      default:
        return null;
    }
  };
}

const ROUTES = [
  'POST /auth/guest',
  'POST /auth/signup',
  'POST /auth/verify-email-confirm',
  'POST /auth/resend-verification',
  'POST /auth/email-code/start',
  'POST /auth/email-code/verify',
  'PATCH /account/profile',
];

function wrongCode(): Response {
  return refusal(400, "This isn't the right code", 'WrongCode');
}

/** "mia.berg@…" is Mia Berg. */
function nameFrom(email: string): string {
  const words = email
    .split('@')[0]!
    .split(/[._-]+/)
    .filter(Boolean);
  return words.map((word) => word[0]!.toUpperCase() + word.slice(1)).join(' ');
}
