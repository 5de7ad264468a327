// Copies a workspace's folders into a new one, folder by folder, while the person looks on or does something else. Copies
// on their way end with the service.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { CopyJob, CopyRoutes } from '#shared/service/workspace-admin.ts';
import { keepOrigin } from '../../desktop/main/private-share/followed-writers.ts';
import { carryAllReferences } from '../../desktop/main/workspace/carried-references.ts';
import { copyInto } from '../../desktop/main/workspace/import-items.ts';
import { settleCopy } from '../datasets/copied-items.ts';
import type { RoutesFor, World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { keepPrivate, privateFolderAt } from '../sharing/private-folders.ts';
import { addressFor, holdingAddress } from '../workspaces/address-problem.ts';
import { addWorkspace } from '../workspaces/belongings.ts';
import { newWorkspaceId, openWorkspace, type Workspace } from '../workspaces/sample-workspaces.ts';
import { running } from './running.ts';

/** Slow enough to be seen. */
const EACH_ITEM_MS = 150;

export function copyRoutes({ workspaces, places, rooms }: World): RoutesFor<CopyRoutes> {
  // Held in memory only. An entry stays after its copy is done or has failed, so its last state
  // can still be asked for.
  const jobs = new Map<string, { job: CopyJob; by: string }>();

  // Changes `job` in place. The route that answers for a copy hands out the same object, so each
  // step here shows at the next request.
  async function copy(job: CopyJob, from: Workspace, to: Workspace, by: string): Promise<void> {
    job.view = 'copying';
    await rooms.stored(...job.folders.map(({ name }) => ({ workspace: from, rel: name })));
    for (const folder of job.folders) {
      folder.state = 'copying';
      const inside = await from.store.list(folder.name);
      // Counts what lies directly in the folder, nothing deeper. Three entries make a total of 3
      // and take at least 450 ms.
      folder.total = inside.length;
      for (const { name } of inside) {
        await wait(EACH_ITEM_MS);
        const rel = join(folder.name, name);
        await copyInto(to.store, await from.store.resolve(rel), rel);
        folder.done++;
      }
      // The loop copies entries, never the folder itself, so without this an empty folder would
      // have no copy step at all.
      if (inside.length === 0) await copyInto(to.store, await from.store.resolve(folder.name), folder.name);
      await settleCopy(from, { workspace: to, rel: folder.name }, by);
      // Whoever joins the copy later sees no more of it than the others do here.
      if (privateFolderAt(from, folder.name)) keepPrivate(to, folder.name, by);
      folder.state = 'done';
    }
    // Whoever joins the copy may not belong here, and this workspace may go one day.
    const items = job.folders.map(({ name }) => [name, name] as const);
    await carryAllReferences(from.store, to.store, items);
    for (const { name: rel } of job.folders)
      await keepOrigin({ store: from.store, rel }, { store: to.store, rel });
    const { id, name, slug } = to;
    // Comes after all the copying, since a throw in any step above skips it and a half-made
    // workspace isn't added.
    addWorkspace(workspaces, to);
    Object.assign(job, { view: 'done', workspace: { id, name, slug } });
  }

  return {
    'GET /workspaces/:workspace/clone': running('ADMIN', async ({ workspace }) => ({
      folders: (await foldersOf(workspace)).map((name) => ({ id: name, name })),
    })),
    'POST /workspaces/:workspace/clone': running('ADMIN', async ({ workspace, person, json }) => {
      const { folders } = await json();
      // Filters the real folders by the wish, not the other way round: unknown names drop out, a
      // name sent twice counts once, and anything but an array chooses nothing and ends in the 400
      // below.
      const chosen = (await foldersOf(workspace)).filter(
        (name) => Array.isArray(folders) && folders.includes(name),
      );
      if (chosen.length === 0) return refusal(400, 'Choose at least one folder.');
      const name = `${workspace.name} (copy)`;
      const slug = addressFor(workspaces, name);
      const job: CopyJob = {
        id: randomUUID(),
        view: 'starting',
        folders: chosen.map((id) => ({ id, name: id, state: 'waiting', done: 0, total: 0 })),
      };
      jobs.set(job.id, { job, by: person.id });
      const make = async () => {
        // The roles of the source aren't carried over. Whoever copies is the only one with a role
        // here, as owner.
        const to = await openWorkspace(places, {
          id: newWorkspaceId(slug),
          slug,
          name,
          kind: 'STANDARD',
          avatarUrl: workspace.avatarUrl,
          roles: { [person.id]: 'OWNER' },
        });
        await copy(job, workspace, to, person.id);
      };
      // Not awaited, so the answer needn't wait for the copy. Without the catch a failure would be
      // an unhandled rejection, and the job would stay at the view it had.
      void holdingAddress(workspaces, slug, make).catch((error) => {
        job.view = 'failed';
        console.warn('[clone] failed', String(error).slice(0, 120));
      });
      return job;
    }),
    'GET /workspaces/:workspace/clone/:job': running('VIEWER', ({ person, param }) => {
      const held = jobs.get(param('job'));
      // An unknown id and somebody else's copy get the same 404, even when the workspace's owner
      // asks.
      return held?.by === person.id ? held.job : refusal(404, 'There is no such copy.');
    }),
  };
}

/**
 * Serves both the offer and the check of the choice, so a folder with a leading dot can't be
 * copied by naming it.
 */
async function foldersOf({ store }: Workspace): Promise<string[]> {
  const nodes = await store.list('');
  return nodes.filter(({ type, name }) => type === 'folder' && !name.startsWith('.')).map(({ name }) => name);
}
