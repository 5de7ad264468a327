// Which of the phone's contacts are here already. Their numbers leave the phone only as digests.
import { GROW_BATCH, type NumberMatch } from '#shared/teammate/records/invites.ts';
import { type ContactsCalls, readable } from './contacts-calls.ts';

export interface Friend {
  h: string;
  /** Their name as the service knows it. */
  name: string;
  /** Their name as it stands in the contacts. */
  localName: string;
  phone: string | null;
}

export type FoundFriends =
  | { kind: 'denied'; access: string }
  | {
      kind: 'done';
      /** By their names. */
      friends: Friend[];
      /** How many numbers were asked about. */
      checked: number;
      /** How many contacts there are. */
      total: number;
      /** Why the rest wasn't. */
      stoppedBy?: unknown;
    };

export interface FriendCalls extends Pick<ContactsCalls, 'status' | 'authorize' | 'hashes' | 'lookup'> {
  match(hashes: string[]): Promise<NumberMatch[]>;
  onProgress?(done: number, all: number): void;
}

/** `cc` is the country's number, for contacts that were noted without. Fails when the service answers nothing at all. */
export async function findFriends(cc: string, calls: FriendCalls): Promise<FoundFriends> {
  let access = await calls.status();
  if (!readable(access)) access = await calls.authorize();
  if (!readable(access)) return { kind: 'denied', access };

  const { hashes, total } = await calls.hashes(cc);
  const all = batches(hashes);
  const matches: NumberMatch[] = [];
  let checked = 0;
  let stop: { stoppedBy?: unknown } = {};
  for (const [done, batch] of all.entries()) {
    try {
      matches.push(...(await calls.match(batch)));
    } catch (error) {
      if (done === 0) throw error;
      stop = { stoppedBy: error };
      break;
    }
    checked += batch.length;
    calls.onProgress?.(done + 1, all.length);
  }
  if (matches.length === 0) return { kind: 'done', friends: [], checked, total, ...stop };

  const found = await calls.lookup(
    cc,
    matches.map(({ h }) => h),
  );
  const contacts = new Map(found.map((contact) => [contact.h, contact]));
  const friends = matches.map(({ h, name }): Friend => {
    const contact = contacts.get(h);
    return { h, name, localName: contact?.name || name, phone: contact?.phone ?? null };
  });
  friends.sort((one, other) => one.localName.localeCompare(other.localName));
  return { kind: 'done', friends, checked, total, ...stop };
}

/** Each number once. */
function batches(hashes: readonly string[]): string[][] {
  const all = [...new Set(hashes)];
  return Array.from({ length: Math.ceil(all.length / GROW_BATCH) }, (_, at) =>
    all.slice(at * GROW_BATCH, (at + 1) * GROW_BATCH),
  );
}
