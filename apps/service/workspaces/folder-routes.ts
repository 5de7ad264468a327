// What is asked of a folder as a whole: its versions, and its zip file. The desktop's routes answer; they read the
// files, so what people have typed is written there first.
import { notFound } from '../../desktop/main/local-api/answers.ts';
import { decoded, type RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { answerFolderExport } from '../../desktop/main/local-api/routes/folder-export.ts';
import { versionRoutes } from '../../desktop/main/local-api/routes/versions.ts';
import type { PageRooms } from '../rooms/page-rooms.ts';
import { isKeptFrom, wasKeptFrom } from '../sharing/private-folders.ts';
import { isSeen, whoLooks } from '../sharing/seen-store.ts';
import { givenSince } from '../sharing/stored-shares.ts';
import type { Workspace } from './sample-workspaces.ts';
import { bringBackPage } from './trash-routes.ts';

const READ = 'GET /workspaces/_/folders/*';
const CHANGE = 'POST /workspaces/_/folders/*';

/** `arrived` hears of a folder to which pages may have come back, and `nameOf` says what a person is called. */
export function folderRoutes(
  workspace: Workspace,
  rooms: PageRooms,
  arrived: (filePath: string) => void,
  nameOf: (person: string) => string | undefined,
): RouteTable {
  const { store } = workspace;
  const isShown = (rel: string) => isSeen(store, rel) && !wasKeptFrom(whoLooks(), workspace, rel);
  const since = (rel: string): number => {
    const person = whoLooks();
    const isTheirs = !person || (workspace.roles[person] && !isKeptFrom(person, workspace, rel));
    return isTheirs ? 0 : givenSince(workspace, rel, person);
  };
  const versions = versionRoutes(
    store,
    isShown,
    (rel) => bringBackPage(workspace, rel),
    (person) => ({ displayName: nameOf(person) ?? null }),
    since,
  );
  return {
    async [READ](call, rest) {
      await rooms.stored({ workspace, rel: store.relOf(folderOfRoute(call.path)) });
      return (await answerFolderExport(store, call)) ?? versions[READ]!(call, rest);
    },
    async [CHANGE](call, rest) {
      // Only folders have versions here.
      const folder = store.relOf(folderOfRoute(call.path));
      if (!folder) return notFound();
      const placeNow = store.following(folder);
      // The rooms of its pages follow, too.
      await store.followed(folder);
      const answer = await rooms.savedBy(workspace, placeNow(), async () => versions[CHANGE]!(call, rest));
      if (answer?.status === 200) arrived(store.keyOf(placeNow()));
      return answer;
    },
  };
}

/** The drive path in a route that has "_" in the place of the workspace. */
export function folderOfRoute(path: string): string | null {
  const folder = /^\/workspaces\/_\/folders\/([^/]+)/.exec(path)?.[1];
  return folder ? decoded(folder) : null;
}
