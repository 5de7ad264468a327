// The workspaces themselves: which there are for somebody, and new ones.
import { readdir } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { ownWorkspaceOf } from '../accounts/own-workspace.ts';
import { type Area, signedIn, type World } from '../serving/area.ts';
import { newWorkspaceRoutes } from './new-workspace-route.ts';
import { reachRoutes } from './reach-routes.ts';
import { summaryFor } from './sample-workspaces.ts';

export function workspacesArea(world: World): Area {
  const { workspaces } = world;
  return {
    routes: {
      ...newWorkspaceRoutes(world),
      ...reachRoutes(world),
      'GET /workspaces': signedIn(({ person }) =>
        workspaces.filter(({ roles }) => roles[person.id]).map((workspace) => summaryFor(person, workspace)),
      ),
      /** The second page that a guest makes asks for an account. */
      'GET /files/guest-page-status': signedIn(async ({ person }) => {
        const own = ownWorkspaceOf(workspaces, person);
        const names = own ? await readdir(own.store.root, { recursive: true }) : [];
        return { isGuest: person.isGuest === true, hasRun: names.some((name) => name.endsWith('.html')) };
      }),
    },
    sample: fileURLToPath(new URL('sample', import.meta.url)),
  };
}
