// The rooms of all pages that somebody has opened since the service started.
import { isInside } from '#shared/files/drive-path.ts';
import type { Place } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { PageRoom } from './page-room.ts';

export class PageRooms {
  /** By workspace and place in it. */
  readonly #rooms = new Map<string, Promise<PageRoom>>();
  /** Where the pages are by now whose rooms are still to follow them. */
  readonly #moving = new Set<() => string>();
  /** On their way to another workspace, by their places here. */
  readonly #leaving = new Map<() => string, Promise<void>>();

  async open(workspace: Workspace, rel: string): Promise<PageRoom> {
    const { store, id } = workspace;
    const key = `${id}/${rel}`;
    if (!this.#rooms.has(key)) await this.whenNotLeaving(workspace, rel);
    // A folder that has just got another name is there at once: nobody gets a second room for a page in it.
    if (!this.#rooms.has(key) && [...this.#moving].some((placeNow) => placeNow() === key))
      await store.followed(rel);
    const room = this.#rooms.get(key) ?? PageRoom.open(store, rel);
    this.#rooms.set(key, room);
    room.catch(() => this.#rooms.delete(key));
    return room;
  }

  async find({ id }: Workspace, rel: string): Promise<PageRoom | null> {
    return (await this.#rooms.get(`${id}/${rel}`)) ?? null;
  }

  /**
   * Runs what writes pages beside their rooms, and brings it to everybody on them. `rel` is the page, or a folder above all
   * that may be written.
   */
  async savedBy<T>(workspace: Workspace, rel: string, save: () => Promise<T>): Promise<T> {
    const opening = this.#below(workspace, rel).map(([, room]) => room.catch(() => null));
    const rooms = (await Promise.all(opening)).filter((room) => room !== null);
    // It begins when the last of them has written what people have typed, and has let go of its file.
    const ready = rooms.map(() => Promise.withResolvers<void>());
    const saved = Promise.all(ready.map(({ promise }) => promise)).then(save);
    const saving = rooms.map(async (room, at) => {
      const { resolve, reject } = ready[at]!;
      const waitFor = () => {
        resolve();
        return saved;
      };
      await room.savedBy(waitFor).catch((error) => {
        reject(error);
        throw error;
      });
    });
    const [answer] = await Promise.all([saved, ...saving]);
    // Whoever has come meanwhile may have found a page as it was.
    const now = await Promise.allSettled(this.#below(workspace, rel).map(([, room]) => room));
    const late = now.flatMap((room) => (room.status === 'fulfilled' ? room.value : []));
    await Promise.allSettled(late.filter((room) => !rooms.includes(room)).map((room) => room.followFile()));
    return answer;
  }

  /** Runs what gives an item another path, or takes it away. The files of its pages are left alone meanwhile. */
  whileMoving<T>(workspace: Workspace, from: string, move: () => Promise<T>): Promise<T> {
    return this.whileAllMoving([{ workspace, rel: from }], move);
  }

  /** The same for several items. One may lie in another: each page is held once, and all at the same moment. */
  async whileAllMoving<T>(items: readonly Place[], move: () => Promise<T>): Promise<T> {
    const { promise: moved, resolve: end } = Promise.withResolvers<void>();
    const below = items.flatMap(({ workspace, rel }) => this.#below(workspace, rel));
    const places = items.flatMap(({ workspace: { store, id }, rel }) =>
      this.#below({ id }, rel).map(([key]) => {
        const placeNow = store.following(key.slice(id.length + 1));
        return () => `${id}/${placeNow()}`;
      }),
    );
    for (const place of places) this.#moving.add(place);
    const opening = [...new Map(below).values()].map((room) => room.catch(() => null));
    await Promise.all((await Promise.all(opening)).map((room) => room?.hold(moved)));
    return move().finally(() => {
      for (const place of places) this.#moving.delete(place);
      end();
    });
  }

  /** The same for what goes to another workspace. Pages without a room are left alone, too: what is saved there late would stay behind. */
  async whileLeaving<T>(items: readonly Place[], leave: () => Promise<T>): Promise<T> {
    const { promise: left, resolve: end } = Promise.withResolvers<void>();
    const places = items.map(({ workspace: { store, id }, rel }) => {
      const placeNow = store.following(rel);
      return () => `${id}/${placeNow()}`;
    });
    for (const place of places) this.#leaving.set(place, left);
    try {
      return await this.whileAllMoving(items, leave);
    } finally {
      for (const place of places) this.#leaving.delete(place);
      end();
    }
  }

  /** To be awaited before a page is saved, or gets a room. */
  async whenNotLeaving({ id }: Workspace, rel: string): Promise<void> {
    for (;;) {
      const around = [...this.#leaving].find(([placeNow]) => isInside(`${id}/${rel}`, placeNow()));
      if (!around) return;
      await around[1];
    }
  }

  /** An item has another path now, or none: with a folder go all the pages in it. */
  async follow(workspace: Workspace, from: string, to: string | null): Promise<void> {
    const { id } = workspace;
    const placeOf = (key: string) => to + key.slice(`${id}/${from}`.length);
    const moving = this.#below(workspace, from);
    for (const [key, opening] of moving) {
      this.#rooms.delete(key);
      // Whoever comes to the new place at once is in the same room.
      if (to !== null) this.#rooms.set(`${id}/${placeOf(key)}`, opening);
    }
    for (const [key, opening] of moving) {
      const room = await opening.catch(() => null);
      if (to === null) room?.close();
      else if (room) await room.moveTo(placeOf(key));
      // Somebody came to the old place when the page had just left it.
      else this.#rooms.delete(`${id}/${placeOf(key)}`);
    }
  }

  /**
   * Settles once the files of these items, and of all pages in them, hold what their rooms hold. Rejects when one of them can't
   * be written: whoever reads files names only those, so that no page stops what has nothing to do with it.
   */
  async stored(...items: readonly Place[]): Promise<void> {
    const below = new Map(items.flatMap(({ workspace, rel }) => this.#below(workspace, rel)));
    await Promise.all([...below.values()].map(async (room) => (await room.catch(() => null))?.stored()));
  }

  /** The service ends: all pages are written that can be. Nobody was told that the words of another are kept. */
  async end(): Promise<void> {
    const ending = [...this.#rooms.values()].map(async (opening) => {
      const room = await opening;
      await room.stored().finally(() => room.close());
    });
    await Promise.allSettled(ending);
  }

  /** The rooms of an item, or of all that lies in it; without a name, of the whole workspace. */
  #below({ id }: Pick<Workspace, 'id'>, rel: string): [key: string, opening: Promise<PageRoom>][] {
    const place = rel ? `${id}/${rel}/` : `${id}/`;
    return [...this.#rooms].filter(([key]) => `${key}/`.startsWith(place));
  }
}
