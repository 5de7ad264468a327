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

type Reader = (page: LivePage) => string | null;

type Giver = (page: LivePage) => boolean;

let keeper: Keeper | null = null;
let reader: Reader | null = null;
let giver: Giver | null = null;

export function setRoomKeeper(
  next: Keeper | null,
  read: Reader | null = null,
  give: Giver | null = null,
): void {
  keeper = next;
  reader = read;
  giver = give;
}

/** Gives the room what was changed last, without a wait. False when no room can take it now. */
export function givenToRoom(page: LivePage): boolean {
  return giver?.(page) === true;
}

/**
 * What the open page's room held when it last had all that was changed here. Others write there while this person does: beside an
 * older text, their words would count as this person's. Null when there is no such room.
 */
export function textInRoom(page: LivePage): string | null {
  return reader?.(page) ?? null;
}

/** Settles when it is clear who keeps the page as it is at this moment. */
export async function keptByRoom(page: LivePage): Promise<RoomKeeping> {
  return keeper ? keeper(page) : 'no-room';
}
