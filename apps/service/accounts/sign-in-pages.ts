// The few pages on which a plain browser signs in: one chooses who one is.
import { choicePage } from '../serving/choice-page.ts';
import { PEOPLE, type People } from './people.ts';
import { type Sessions, withCookies } from './sessions.ts';
import { SUSPENDED_TEXT } from './suspended.ts';

/** Null for an address that is about something else, and for whatever a page shows: nobody signs in by looking at a picture. */
export function signInPage({ url, headers }: Request, people: People, sessions: Sessions): Response | null {
  if ((headers.get('sec-fetch-dest') ?? 'document') !== 'document') return null;
  const address = new URL(url);
  if (address.pathname === '/sign-in') return chooseAccount((id) => `/sign-in/${id}${address.search}`);
  if (!address.pathname.startsWith('/sign-in/')) return null;
  const person = people.sample(address.pathname.slice('/sign-in/'.length));
  if (person?.suspended) return new Response(SUSPENDED_TEXT, { status: 403 });
  return person && withCookies(redirect(nextAddress(address)), sessions.tokenFor(person));
}

export function chooseAccount(address: (id: string) => string): Response {
  const choices = PEOPLE.map(({ id, displayName }) => ({ href: address(id), label: displayName }));
  return choicePage('Sign in to the development service', 'Who are you today?', choices);
}

export function redirect(address: string): Response {
  return new Response(null, { status: 302, headers: { Location: address, 'Cache-Control': 'no-store' } });
}

/** Where a sign-in leads: an address of this service, whether or not it came encoded. */
function nextAddress({ searchParams, origin }: URL): string {
  const next = URL.parse(searchParams.get('next') ?? '/app/', origin);
  return next?.origin === origin ? next.href : '/app/';
}
