// A page that several people can write in is kept by its room: what they change is stored by the service as it comes, and
// a save only waits for the word that it is. Without a room, a page is written by its window.
import type { RoomKeeping } from '../../../editor/sync/sync-client.ts';
import type { LivePage } from '../live-page.ts';

/**
 * What a page has for a revision while its room keeps it. No file has it: a page that is saved by itself one day is first
 * brought together with its file, where others may have written.
 */
export const NO_REVISION = 'kept-by-room';

type Keeper = (page: LivePage) => Promise<RoomKeeping>;

let keeper: Keeper | null = null;

export function setRoomKeeper(next: Keeper | null): void {
  keeper = next;
}

/** Settles when it is clear who keeps the page as it is at this moment. */
export async function keptByRoom(page: LivePage): Promise<RoomKeeping> {
  return keeper ? keeper(page) : 'no-room';
}
