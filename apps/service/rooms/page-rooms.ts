// The rooms of all pages that somebody has opened since the service started.
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { PageRoom } from './page-room.ts';

export class PageRooms {
  /** By workspace and place in it. */
  readonly #rooms = new Map<string, Promise<PageRoom>>();

  open({ store, id }: Workspace, rel: string): Promise<PageRoom> {
    const key = `${id}/${rel}`;
    const room = this.#rooms.get(key) ?? PageRoom.open(store, rel);
    this.#rooms.set(key, room);
    room.catch(() => this.#rooms.delete(key));
    return room;
  }

  async find({ id }: Workspace, rel: string): Promise<PageRoom | null> {
    return (await this.#rooms.get(`${id}/${rel}`)) ?? null;
  }

  /** An item has another path now, or none: with a folder go all the pages in it. */
  async follow({ id }: Workspace, from: string, to: string | null): Promise<void> {
    for (const [key, opening] of [...this.#rooms]) {
      const below = `${key}/`.startsWith(`${id}/${from}/`) ? key.slice(`${id}/${from}`.length) : null;
      if (below === null) continue;
      this.#rooms.delete(key);
      const room = await opening;
      if (to === null) room.close();
      else {
        room.rel = to + below;
        this.#rooms.set(`${id}/${room.rel}`, opening);
      }
    }
  }

  /** Files have been written by other means: everybody on their pages gets what they hold now. */
  async allFollowFiles(): Promise<void> {
    await Promise.allSettled([...this.#rooms.values()].map(async (room) => (await room).followFile()));
  }

  /** Settles once every page's file holds what its room holds. */
  async allStored(): Promise<void> {
    await Promise.all([...this.#rooms.values()].map(async (room) => (await room).stored()));
  }
}
