// The end of a workspace's files, and of the workspace itself. Nothing of it stays: not on the web, and for nobody.
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { POSTS_MEDIA } from '#shared/service/posts.ts';
import type { World } from '../serving/area.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import type { Workspace } from './sample-workspaces.ts';

/** Answers how many folders there were. */
export function removeFiles({ store }: Workspace): Promise<number> {
  return seeingAll(async () => {
    const nodes = (await store.list('')).filter(({ name }) => name !== POSTS_MEDIA);
    for (const { name } of nodes) {
      // First: an open page would be written anew.
      await store.belongings.dropped(name);
      await rm(join(store.root, name), { recursive: true, force: true });
    }
    return nodes.filter(({ type, name }) => type === 'folder' && !name.startsWith('.')).length;
  });
}

export async function removeWorkspace({ workspaces }: World, workspace: Workspace): Promise<void> {
  await removeFiles(workspace);
  workspaces.splice(workspaces.indexOf(workspace), 1);
  await rm(workspace.store.root, { recursive: true, force: true });
}
