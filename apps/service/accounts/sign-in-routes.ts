// Signing in and out, as the app and the desktop program do it.
import { createHash, randomBytes } from 'node:crypto';
import type { ProfileRoutes } from '#shared/service/account.ts';
import { everybody, type Routes, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { choicePage } from '../serving/choice-page.ts';
import { refusal } from '../serving/refusal.ts';
import { adoptGuest } from './own-workspace.ts';
import { type Person, profileOf } from './people.ts';
import { withCookies } from './sessions.ts';
import { chooseAccount, redirect } from './sign-in-pages.ts';
import { outOfService } from './suspended.ts';

/** A sign-in that the desktop program has begun and the person's own browser ends. */
interface NativeSignIn {
  challenge: string;
  person: Person | null;
}

export function signInRoutes(world: World): RoutesFor<Pick<ProfileRoutes, 'GET /auth/me'>> & Routes {
  const { sessions, people, codes, options } = world;
  /** Where the desktop program waits for its browser to come back. */
  const desktopReturn = `http://127.0.0.1:${options.desktopPort}/auth/native/return`;
  /** By ticket, and once the person has chosen an account by code. */
  const started = new Map<string, NativeSignIn>();

  /** The browser's page of a desktop sign-in: choose who you are, then back to the program. */
  function native(query: URLSearchParams): Response {
    const ticket = query.get('ticket') ?? '';
    const signIn = started.get(ticket);
    if (!signIn) return choicePage('This sign-in is over', 'Start it again in Lumivex.', []);
    const person = people.sample(query.get('as'));
    if (!person) return chooseAccount((id) => `?ticket=${encodeURIComponent(ticket)}&as=${id}`);
    started.delete(ticket);
    const code = randomBytes(16).toString('hex');
    started.set(code, { ...signIn, person });
    return redirect(`${desktopReturn}?code=${code}`);
  }

  async function redeem({ code, verifier }: Record<string, unknown>, asker: Person | null): Promise<Response> {
    const signIn = started.get(String(code));
    started.delete(String(code));
    const proof = createHash('sha256').update(String(verifier)).digest('base64url');
    if (!signIn?.person || proof !== signIn.challenge) return refusal(400, 'This sign-in is over');
    const refused = outOfService(signIn.person);
    if (refused) return refused;
    const adopted = await adoptGuest(world, asker, signIn.person);
    return sessions.signIn(signIn.person, { workspaceSlugRenames: adopted?.renames });
  }

  return {
    'GET /auth/me': signedIn(({ person }) => ({
      ...profileOf(person),
      ...(person.emailVerified === false && {
        emailVerifyToken: codes.tokenFor('confirm', person.email ?? ''),
      }),
    })),
    'GET /auth/ws-ticket': everybody(({ request }) => {
      const session = sessions.sessionOf(request.headers);
      return session ? { ticket: sessions.ticketFor(session) } : refusal(401, 'Not signed in');
    }),
    'POST /auth/logout': everybody(({ request }) => {
      sessions.signOut(request.headers);
      return withCookies(Response.json({ success: true }), null);
    }),
    'POST /auth/oauth/native/ticket': everybody(async ({ json }) => {
      const ticket = randomBytes(16).toString('hex');
      // It is the digest of a verifier. Whoever begins one needs no account.
      started.set(ticket, { challenge: String((await json()).challenge).slice(0, 64), person: null });
      return { ticket, returnUrl: desktopReturn };
    }),
    'POST /auth/oauth/native/redeem': everybody(async ({ json, person }) => redeem(await json(), person)),
    'GET /auth/oauth/:provider/native-start': everybody(({ query }) => native(query)),
    // Not refused as unknown people: they may be signing in.
    '* /auth/*': everybody(() => refusal(404, 'Not Found')),
  };
}
