// Joining a workspace by a link, or asking its admins by its name. The code of the sample studio is "join-harbour".
import { type PersonsCall, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { summaryFor } from '../workspaces/sample-workspaces.ts';

export function joinRoutes({ workspaces }: World): Routes {
  const shared = () => workspaces.filter(({ kind }) => kind === 'STANDARD');

  function join({ request: { method }, person, param }: PersonsCall): unknown {
    // The code is "join-" and the slug, so the slug harbour answers to join-harbour. A workspace
    // of another kind than STANDARD is not found here and gets the same 404 as a wrong code.
    const workspace = shared().find(({ slug }) => param('code') === `join-${slug}`);
    if (!workspace) return refusal(404, 'This link no longer works');
    // A GET only shows where the link leads. A POST lets the person in as VIEWER, and whoever has
    // a role already keeps it.
    if (method === 'POST') workspace.roles[person.id] ??= 'VIEWER';
    return { workspace: summaryFor(person, workspace) };
  }

  return {
    'GET /join/:code': signedIn(join),
    'POST /join/:code': signedIn(join),
    'GET /workspaces/suggest': signedIn(({ query }) => {
      const typed = query.get('q')?.toLowerCase() ?? '';
      // An empty q finds nothing, instead of the first workspace, since any name starts with an
      // empty text.
      const found = typed && shared().find(({ name }) => name.toLowerCase().startsWith(typed));
      return found ? { handle: found.slug, name: found.name } : {};
    }),
    'POST /workspaces/join-by-handle': signedIn(async ({ json }) => {
      const { handle } = await json();
      const isKnown = shared().some(({ slug }) => slug === handle);
      return isKnown ? { requested: true } : refusal(404, 'No workspace has this name');
    }),
  };
}
