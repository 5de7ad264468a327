// Signing in and out, as the app, a plain browser and the desktop program do it.
import { createHash, randomBytes } from 'node:crypto';
import { choicePage } from '../serving/choice-page.ts';
import { accountOf, PEOPLE, type People, type Person } from './people.ts';
import { refusal } from './refusal.ts';
import { type Sessions, sessionCookies } from './sessions.ts';

const API = '/api/v1';
const START = /^\/api\/v1\/auth\/oauth\/[\w-]+\/native-start$/;

/** A sign-in that the desktop program has begun and the person's own browser ends. */
interface NativeSignIn {
  challenge: string;
  person: Person | null;
}

/** Signs the person in and answers so, with whatever else a route has to say. */
export type SignedIn = (person: Person, more?: object) => Response;

export interface AccountRoutesOptions {
  sessions: Sessions;
  people: People;
  /** Where the desktop program waits for its browser to come back. */
  desktopReturn: string;
}

/** Null for a request that is about something else. */
export function accountRoutes({ sessions, people, desktopReturn }: AccountRoutesOptions) {
  /** By ticket, and once the person has chosen an account by code. */
  const started = new Map<string, NativeSignIn>();
  const signedIn = signInWith(sessions);

  /** The browser's page of a desktop sign-in: choose who you are, then back to the program. */
  function native({ searchParams }: URL): Response {
    const ticket = searchParams.get('ticket') ?? '';
    const signIn = started.get(ticket);
    if (!signIn) return choicePage('This sign-in is over', 'Start it again in Lumivex.', []);
    const person = people.find('id', searchParams.get('as'));
    if (!person) return choose((id) => `?ticket=${encodeURIComponent(ticket)}&as=${id}`);
    started.delete(ticket);
    const code = randomBytes(16).toString('hex');
    started.set(code, { ...signIn, person });
    return redirect(`${desktopReturn}?code=${code}`);
  }

  function redeem({ code, verifier }: Record<string, unknown>): Response {
    const signIn = started.get(String(code));
    started.delete(String(code));
    const proof = createHash('sha256').update(String(verifier)).digest('base64url');
    return signIn?.person && proof === signIn.challenge
      ? signedIn(signIn.person)
      : refusal(400, 'This sign-in is over');
  }

  return async (request: Request): Promise<Response | null> => {
    const url = new URL(request.url);
    const { pathname } = url;
    if (request.method === 'GET' && START.test(pathname)) return native(url);
    if (pathname === '/sign-in') return choose((id) => `/sign-in/${id}${url.search}`);
    if (pathname.startsWith('/sign-in/')) {
      const person = people.find('id', pathname.slice('/sign-in/'.length));
      return person && withCookies(redirect(nextAddress(url)), sessions.tokenFor(person));
    }
    if (!pathname.startsWith(`${API}/auth/`)) return null;

    const person = sessions.whoAsks(request.headers);
    switch (`${request.method} ${pathname.slice(API.length)}`) {
      case 'GET /auth/me':
        return person ? Response.json(accountOf(person)) : refusal(401, 'Not signed in');
      case 'GET /auth/ws-ticket':
        return person ? Response.json({ ticket: sessions.ticketFor(person) }) : refusal(401, 'Not signed in');
      case 'POST /auth/login': {
        const { email } = await fieldsOf(request);
        const known = people.find('email', email);
        return known ? signedIn(known) : refusal(401, 'Nobody here has this e-mail address');
      }
      case 'POST /auth/logout':
        return withCookies(Response.json({ success: true }), null);
      case 'POST /auth/oauth/native/ticket': {
        const { challenge } = await fieldsOf(request);
        const ticket = randomBytes(16).toString('hex');
        started.set(ticket, { challenge: String(challenge), person: null });
        return Response.json({ ticket, returnUrl: desktopReturn });
      }
      case 'POST /auth/oauth/native/redeem':
        return redeem(await fieldsOf(request));
      default:
        return refusal(404, 'Not Found');
    }
  };
}

export function signInWith(sessions: Sessions): SignedIn {
  return (person, more) => {
    const token = sessions.tokenFor(person);
    return withCookies(Response.json({ token, user: accountOf(person), isNewUser: false, ...more }), token);
  };
}

function choose(address: (id: string) => string): Response {
  const choices = PEOPLE.map(({ id, displayName }) => ({ href: address(id), label: displayName }));
  return choicePage('Sign in to the development service', 'Who are you today?', choices);
}

/** Where a sign-in leads: an address of this service, whether or not it came encoded. */
function nextAddress({ searchParams, origin }: URL): string {
  const next = URL.parse(searchParams.get('next') ?? '/app/', origin);
  return next?.origin === origin ? next.href : '/app/';
}

function redirect(address: string): Response {
  return new Response(null, { status: 302, headers: { Location: address, 'Cache-Control': 'no-store' } });
}

function withCookies(response: Response, token: string | null): Response {
  for (const cookie of sessionCookies(token)) response.headers.append('Set-Cookie', cookie);
  return response;
}

async function fieldsOf(request: Request): Promise<Record<string, unknown>> {
  return (await request.json().catch(() => ({}))) as Record<string, unknown>;
}
