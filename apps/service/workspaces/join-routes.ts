// Joining a workspace by a link, or asking its admins by its name. The code of the sample studio is "join-harbour".
import type { Person } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import { summaryFor, type Workspace } from './sample-workspaces.ts';

/** Null for a route that is about something else. */
export function joinRoutes(workspaces: readonly Workspace[]) {
  const shared = () => workspaces.filter(({ kind }) => kind === 'STANDARD');

  return async (route: string, request: Request, person: Person): Promise<Response | null> => {
    const code = /^(?:GET|POST) \/join\/([^/]+)$/.exec(route)?.[1];
    if (code) {
      const workspace = shared().find(({ slug }) => code === `join-${slug}`);
      if (!workspace) return refusal(404, 'This link no longer works');
      if (request.method === 'POST') workspace.roles[person.id] ??= 'VIEWER';
      return Response.json({ workspace: summaryFor(person, workspace) });
    }
    if (route === 'GET /workspaces/suggest') {
      const typed = new URL(request.url).searchParams.get('q')?.toLowerCase() ?? '';
      const found = typed && shared().find(({ name }) => name.toLowerCase().startsWith(typed));
      return Response.json(found ? { handle: found.slug, name: found.name } : {});
    }
    if (route !== 'POST /workspaces/join-by-handle') return null;
    const { handle } = (await request.json().catch(() => ({}))) as { handle?: unknown };
    const isKnown = shared().some(({ slug }) => slug === handle);
    return isKnown ? Response.json({ requested: true }) : refusal(404, 'No workspace has this name');
  };
}
