// A workspace gets another address. Its pages name files by that: they are written with the new one, also where people have them open.
import { followNewAddress } from '../../desktop/main/workspace/carried-references.ts';
import type { World } from '../serving/area.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import { giveAddress, type Workspace } from './sample-workspaces.ts';

export async function moveToAddress(
  { rooms }: Pick<World, 'rooms'>,
  workspace: Workspace,
  slug: string,
): Promise<void> {
  const former = workspace.slug;
  giveAddress(workspace, slug);
  await seeingAll(() => followNewAddress(workspace.store, former, bringToRoom(rooms, workspace)));
}

/** What has been written into a page's file is brought to whoever has it open. */
export function bringToRoom(rooms: World['rooms'], workspace: Workspace): (rel: string) => void {
  return (rel) => {
    rooms.find(workspace, rel).then(
      (room) => room?.followFile(),
      () => {},
    );
  };
}
