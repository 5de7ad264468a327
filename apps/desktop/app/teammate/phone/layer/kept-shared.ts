// What other apps have shared to this one. The phone's program forgets it as it hands it over, and may end the page at any
// time: until it is sent or its card is closed, it is kept here, for the person who is signed in.
import { idbStore } from '../../../core/asks/idb-store.ts';
import { SHARED_FILES_DATABASE } from '../../../core/session/kept-of-person.ts';
import { session } from '../../../core/session/session.ts';
import type { PhoneBridge } from '../native/capabilities.ts';
import { type OutboxItem, takeOutbox } from '../native/phone-files.ts';
import { briefly, log } from '../native/phone-log.ts';

interface Kept extends OutboxItem {
  id: string;
}

/** One for each page. */
export function keptShared() {
  const store = idbStore(SHARED_FILES_DATABASE);
  const ids = new WeakMap<OutboxItem, string>();
  let hasRead = false;

  const key = (): string => `${session.get().user?.id ?? ''}:shared`;

  async function change(next: (kept: readonly Kept[]) => readonly Kept[]): Promise<void> {
    try {
      await store.update(key(), (before) => {
        const after = next(listOf(before));
        return after.length > 0 ? after : undefined;
      });
    } catch (error) {
      log.warn('shared files not kept', { message: briefly(error, 40) });
    }
  }

  function known({ id, p, files }: Kept): OutboxItem {
    const item = { p, files };
    ids.set(item, id);
    return item;
  }

  /** What an earlier page has left. */
  async function left(): Promise<OutboxItem[]> {
    if (hasRead) return [];
    hasRead = true;
    try {
      return listOf(await store.get(key())).map(known);
    } catch {
      return [];
    }
  }

  return {
    async take(bridge?: PhoneBridge): Promise<OutboxItem[]> {
      const before = await left();
      const taken = (await takeOutbox(bridge)).filter(({ files }) => files.length > 0);
      const news = taken.map((item) => ({ ...item, id: crypto.randomUUID() }));
      if (news.length > 0) await change((kept) => [...kept, ...news]);
      return [...before, ...news.map(known)];
    },
    async forget(item: OutboxItem): Promise<void> {
      const gone = ids.get(item);
      if (gone) await change((kept) => kept.filter(({ id }) => id !== gone));
    },
  };
}

function listOf(value: unknown): readonly Kept[] {
  return Array.isArray(value) ? value : [];
}
