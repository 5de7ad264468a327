// The end of a workspace's files, and of the workspace itself. Nothing of it stays: not on the web, and for nobody.
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { POSTS_MEDIA } from '#shared/service/posts.ts';
import { takeOff } from '#shared/values/take-off.ts';
import { dropMaterials } from '../ai/materials.ts';
import { closeDoors } from '../gates/workspace-doors.ts';
import type { World } from '../serving/area.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import type { Workspace } from './sample-workspaces.ts';

/** Posts and chats stay, so what they show does, too. */
const KEPT: readonly string[] = [POSTS_MEDIA, '.chat'];

/** Of a workspace that stays. Answers how many folders there were. */
export function removeFiles(workspace: Workspace): Promise<number> {
  return removeAllBut(KEPT, workspace);
}

/** From this moment on nobody comes in. Whoever asks while it is being removed waits for the same removal. */
export function removeWorkspace(world: World, workspace: Workspace): Promise<void> {
  const before = underWay.get(workspace);
  if (before) return before;
  const removing = remove(world, workspace).finally(() => underWay.delete(workspace));
  underWay.set(workspace, removing);
  return removing;
}

const underWay = new WeakMap<Workspace, Promise<void>>();

async function remove(world: World, workspace: Workspace): Promise<void> {
  const { workspaces } = world;
  // Another one may have its folder by now.
  if (!workspaces.includes(workspace)) return;
  closeDoors(workspace);
  dropMaterials(world, workspace.id);
  await removeAllBut([POSTS_MEDIA], workspace);
  takeOff(workspaces, workspace);
  // A page may just be being saved.
  await rm(workspace.store.root, { recursive: true, force: true, maxRetries: 10, retryDelay: 50 });
}

function removeAllBut(kept: readonly string[], { store }: Workspace): Promise<number> {
  return seeingAll(async () => {
    const nodes = (await store.list('')).filter(({ name }) => !kept.includes(name));
    for (const { name } of nodes) {
      // First: an open page would be written anew.
      await store.belongings.dropped(name);
      await rm(join(store.root, name), { recursive: true, force: true });
    }
    return nodes.filter(({ type, name }) => type === 'folder' && !name.startsWith('.')).length;
  });
}
