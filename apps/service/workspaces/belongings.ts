// What belongs to the items of the workspaces here. Each area says what it keeps by their paths; the store of a workspace
// tells it of every item that moves, goes into the trash or comes back, by whichever road.
import { whenFollowed } from '../../desktop/main/local-api/when-followed.ts';
import type { Belonging } from '../../desktop/main/workspace/belongings.ts';
import type { Area } from '../serving/area.ts';
import type { Workspace } from './sample-workspaces.ts';

/** An item that is there. */
export interface Place {
  workspace: Workspace;
  rel: string;
}

export interface WorkspaceBelonging extends Belonging {
  /**
   * An item has arrived in another workspace, for good. It is still in its old place, from where it goes into the trash
   * next. Without this, what belongs to it goes there too.
   */
  carried?(from: string, to: Place): Promise<void> | void;
}

/** From now on, what these areas keep follows the items of the workspaces. */
export function followItems(workspaces: Workspace[], areas: readonly Pick<Area, 'belongings'>[]): void {
  areasOf.set(workspaces, areas);
  for (const workspace of workspaces) follow(workspace, areas);
}

/** A new workspace is there for everybody who belongs to it. */
export function addWorkspace(workspaces: Workspace[], workspace: Workspace): void {
  follow(workspace, areasOf.get(workspaces) ?? []);
  workspaces.push(workspace);
}

/** Takes along what belongs to an item that is in another workspace from now on. Both may get other names meanwhile. */
export async function takeAlong({ workspace, rel }: Place, to: Place): Promise<void> {
  const [there, here] = [workspace.store, to.workspace.store];
  const [from, now] = [there.following(rel), here.following(to.rel)];
  for (const belonging of followers.get(workspace) ?? []) {
    if (!belonging.carried) continue;
    const place = { workspace: to.workspace, rel: await whenFollowed(here, now()) };
    await belonging.carried(await whenFollowed(there, from()), place);
  }
}

const areasOf = new WeakMap<readonly Workspace[], readonly Pick<Area, 'belongings'>[]>();
const followers = new WeakMap<Workspace, WorkspaceBelonging[]>();

function follow(workspace: Workspace, areas: readonly Pick<Area, 'belongings'>[]): void {
  const all = areas.flatMap(({ belongings }) => belongings?.(workspace) ?? []);
  followers.set(workspace, all);
  workspace.store.belongings.add(...all);
}
