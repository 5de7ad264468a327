// How people get an account of their own: as a guest at first, then with an email address and the codes sent there.
import { type Call, everybody, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { openOwnWorkspace, ownWorkspaceName } from '../workspaces/sample-workspaces.ts';
import { MailedCodes } from './mailed-codes.ts';
import type { Person } from './people.ts';

export function newcomerRoutes({ people, sessions, workspaces, places, options }: World): Routes {
  const codes = new MailedCodes(options.sendMail);

  /** Gives the person a workspace of their own, or calls theirs by their new name. */
  async function welcome(person: Person): Promise<void> {
    const own = workspaces.find(({ slug }) => slug === person.id);
    if (own) own.name = ownWorkspaceName(person);
    else workspaces.push(await openOwnWorkspace(places, person));
  }

  /** What a guest made belongs to this account too from now on. */
  function adopt(guest: Person, { id }: Person): void {
    for (const { roles } of workspaces) if (roles[guest.id] === 'OWNER') roles[id] = 'OWNER';
  }

  return {
    'POST /auth/guest': everybody(async () => {
      const guest = people.addGuest();
      await welcome(guest);
      return sessions.signIn(guest);
    }),
    'POST /auth/signup': everybody(async (call) => {
      const email = await emailIn(call);
      if (!/^\S+@\S+\.\S+$/.test(email)) return refusal(400, 'This is no email address', 'InvalidEmail');
      if (people.find('email', email)) return refusal(409, 'This address has an account', 'EmailTaken');
      const person = call.person?.isGuest ? call.person : people.addGuest();
      people.change(person, { email, displayName: nameFrom(email), isGuest: false, emailVerified: false });
      await welcome(person);
      return sessions.signIn(person, { isNewUser: true, emailVerifyToken: codes.send(email) });
    }),
    'POST /auth/verify-email-confirm': everybody(async ({ json }) => {
      const { token, code } = await json();
      const person = people.find('email', codes.addressFor(String(token), code));
      if (!person) return wrongCode();
      people.change(person, { emailVerified: true });
      return { verified: true };
    }),
    'POST /auth/resend-verification': signedIn(({ person: { email } }) =>
      email ? { emailVerifyToken: codes.send(email) } : refusal(401, 'Not signed in'),
    ),
    'POST /auth/email-code/start': everybody(async (call) => {
      const email = await emailIn(call);
      const noAccount = !people.find('email', email);
      if (!noAccount) codes.send(email);
      return { noAccount };
    }),
    'POST /auth/email-code/verify': everybody(async (call) => {
      const email = await emailIn(call);
      const person = people.find('email', email);
      const { code } = await call.json();
      if (!person || !codes.addressFor(codes.tokenFor(email), code)) return wrongCode();
      if (call.person?.isGuest) adopt(call.person, person);
      return sessions.signIn(person, { firstSignIn: false });
    }),
    'PATCH /account/profile': signedIn(async ({ person, json }) => {
      const displayName = String((await json()).displayName ?? '').trim();
      if (displayName) people.change(person, { displayName });
      await welcome(person);
      return { displayName: person.displayName, workspaceSlugRenames: [] };
    }),
  };
}

async function emailIn({ json }: Call): Promise<string> {
  const { email } = await json();
  return typeof email === 'string' ? email.trim().toLowerCase() : '';
}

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
