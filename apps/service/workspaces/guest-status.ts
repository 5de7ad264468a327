// Tells whether a guest has made a page already: the second one asks for an account.
import { readdir } from 'node:fs/promises';
import type { Person } from '../accounts/people.ts';
import type { Workspace } from './sample-workspaces.ts';

/** Null for a route that is about something else. */
export function guestStatus(workspaces: readonly Workspace[]) {
  return async (route: string, person: Person): Promise<Response | null> => {
    if (route !== 'GET /files/guest-page-status') return null;
    const own = workspaces.find(({ slug }) => slug === person.id);
    const names = own ? await readdir(own.store.root, { recursive: true }) : [];
    return Response.json({
      isGuest: person.isGuest === true,
      hasRun: names.some((name) => name.endsWith('.html')),
    });
  };
}
