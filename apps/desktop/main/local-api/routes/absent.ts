// What the app asks of the hosted service and the workspace on this computer doesn't have. Reads find nothing,
// changes are refused, and what is only counted or logged is dropped.
import { type LocalApiAnswer, notFound, privateModeRefusal } from '../answers.ts';
import type { ApiCall } from '../api-call.ts';

/** Answers what no route took. Each method and family is logged once, for a route that may be missing here. */
export function absentRoutes(log: (line: string) => void): (call: ApiCall) => LocalApiAnswer {
  const logged = new Set<string>();
  return ({ method, path }) => {
    const family = routeFamily(path);
    const [first = ''] = family.split('/');
    if (DROPPED.has(first)) return { status: 204, headers: {}, body: null };
    const asked = `${method} ${family}`;
    if (!QUIET_ABSENT.test(first) && !logged.has(asked) && logged.size < MOST_LOGGED) {
      logged.add(asked);
      log(`[local-api] not in the local workspace: ${asked}`);
    }
    return method === 'GET' ? notFound() : privateModeRefusal();
  };
}

/** The first word of a route; under "ai" and "workspaces" also the next one. */
export function routeFamily(path: string): string {
  const [first = '', second = ''] = path.split('/').slice(1);
  return (first === 'ai' || first === 'workspaces') && second ? `${first}/${second}` : first;
}

const DROPPED = new Set(['log', 'analytics', 'events', 'editor-ai']);

/** Features of the cloud that the app asks about when it starts or opens a page. */
const QUIET_ABSENT =
  /^(?:feed|notifications|platform-flags|flags|announcements|gen|generation|pages|verify|verification|consent|branding|billing|invites?|safety|partners?|thumbnails|version)$/;

/** The app knows fewer; a page that makes them up doesn't fill the memory. */
const MOST_LOGGED = 500;
