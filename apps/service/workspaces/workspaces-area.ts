// The workspaces themselves: which there are for somebody, and new ones.
import { readdir } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { followedReferences } from '../../desktop/main/workspace/followed-references.ts';
import { copyVersions } from '../../desktop/main/workspace/named-versions.ts';
import { ownWorkspaceOf } from '../accounts/own-workspace.ts';
import { type Area, signedIn, type World } from '../serving/area.ts';
import { followedFolderIds } from './folder-ids.ts';
import { bringToRoom } from './new-address.ts';
import { newWorkspaceRoutes } from './new-workspace-route.ts';
import { followedComments } from './page-comments.ts';
import { reachRoutes } from './reach-routes.ts';
import { rememberMove } from './renamed-items.ts';
import { summaryFor } from './sample-workspaces.ts';

export function workspacesArea(world: World): Area {
  const { workspaces, rooms } = world;
  return {
    routes: {
      ...newWorkspaceRoutes(world),
      ...reachRoutes(world),
      'GET /workspaces': signedIn(({ person }) =>
        workspaces.filter(({ roles }) => roles[person.id]).map((workspace) => summaryFor(person, workspace)),
      ),
      /** By which control people open a page's comments; who counts them isn't here. */
      'POST /pages/:page/comments/opens': signedIn(() => undefined),
      /** The second page that a guest makes asks for an account. */
      'GET /files/guest-page-status': signedIn(async ({ person }) => {
        const own = ownWorkspaceOf(workspaces, person);
        const names = own ? await readdir(own.store.root, { recursive: true }) : [];
        return { isGuest: person.isGuest === true, hasRun: names.some((name) => name.endsWith('.html')) };
      }),
    },
    belongings: (workspace) => [
      {
        name: 'open pages',
        moved: (from, to) => rooms.follow(workspace, from, isInTrash(to) ? null : to),
        replaced() {},
      },
      followedComments(workspace),
      {
        // Within a workspace, its store takes them along.
        name: 'carried versions',
        moved() {},
        carried: (rel, to) =>
          copyVersions({ store: workspace.store, rel }, { store: to.workspace.store, rel: to.rel }),
      },
      followedFolderIds(workspace),
      {
        name: 'old addresses',
        // Whoever comes by one is led on at once.
        turn: 'first',
        moved: (from, to) => rememberMove(workspace, from, to),
        replaced() {},
      },
      followedReferences(workspace.store, bringToRoom(rooms, workspace)),
    ],
    sample: fileURLToPath(new URL('sample', import.meta.url)),
  };
}
