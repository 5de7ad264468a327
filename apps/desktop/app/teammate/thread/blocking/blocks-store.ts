// Whom the person has blocked: one list for each host, which all of its views share.
import { useEffect, useSyncExternalStore } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { BlockedPerson, BlockReport } from '#shared/teammate/records/blocks.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';

export interface BlocksSnapshot {
  /** The newest first; null before the first read. */
  list: readonly BlockedPerson[] | null;
  /** The last read has failed. */
  failed: boolean;
}

export type PersonToBlock = Pick<BlockedPerson, 'userId' | 'displayName' | 'avatarUrl'>;
type BlockingHost = Pick<TeammateHost, 'blockPerson' | 'blockedPeople' | 'unblockPerson'>;
type Failed = (operation: 'read' | 'block' | 'unblock', error: unknown) => void;

export type BlocksStore = ReturnType<typeof createBlocksStore>;

/**
 * Holds one snapshot and replaces it through `change`. Reads and changes both end there; a failure
 * goes to `failed` first, and a failed change is also thrown on to the caller.
 */
export function createBlocksStore(host: BlockingHost, failed: Failed) {
  const { blockPerson, blockedPeople, unblockPerson } = host;
  // All three are needed: a host that can block but not list or unblock counts as unsupported.
  const supported = Boolean(blockPerson && blockedPeople && unblockPerson);
  const hearers = new Set<() => void>();
  let snapshot: BlocksSnapshot = { list: null, failed: false };
  let reading: Promise<void> | null = null;

  function change(next: BlocksSnapshot): void {
    snapshot = next;
    // Goes through a copy, so a hearer that subscribes or unsubscribes while being called doesn't
    // disturb the round.
    for (const hear of [...hearers]) hear();
  }

  const others = (userId: string) => (snapshot.list ?? []).filter((one) => one.userId !== userId);

  async function read(): Promise<void> {
    try {
      // `call(host)` keeps `this`, which the functions lost when they were taken off the host
      // above.
      change({ list: await blockedPeople!.call(host), failed: false });
    } catch (error) {
      failed('read', error);
      // Keeps the old list beside the failure, so a known list isn't lost when a re-read fails.
      change({ ...snapshot, failed: true });
    }
  }

  /** Reads the list, unless it is known. `force` reads it anyway. */
  async function load(force = false): Promise<void> {
    // A list that was read stays good until a forced load; an empty list counts as known, too,
    // since only null is falsy here.
    if (!supported || (!force && snapshot.list)) return;
    if (reading && !force) return reading;
    const mine = read().finally(() => {
      // A forced load may have replaced `reading` meanwhile. Without this check, the older read
      // would clear the newer one's place, and the next caller could start a third.
      if (reading === mine) reading = null;
    });
    reading = mine;
    return mine;
  }

  // Logs the failure and throws it again, so the lines after an awaited `told` run only for a
  // change that the service accepted.
  async function told<T>(operation: 'block' | 'unblock', act: () => Promise<T>): Promise<T> {
    if (!supported) throw new Error('UNSUPPORTED');
    try {
      return await act();
    } catch (error) {
      failed(operation, error);
      throw error;
    }
  }

  return {
    supported,
    // Must give the same object until something changes, or `useSyncExternalStore` would render
    // without end.
    snapshot: (): BlocksSnapshot => snapshot,
    subscribe(hear: () => void): () => void {
      hearers.add(hear);
      return () => void hearers.delete(hear);
    },
    load,
    has: (userId: string): boolean => snapshot.list?.some((one) => one.userId === userId) ?? false,

    async block(
      person: PersonToBlock,
      report: BlockReport | null,
      clock: () => Date = () => new Date(),
    ): Promise<{ reported: boolean }> {
      const { userId, displayName, avatarUrl } = person;
      const answer = await told('block', () => blockPerson!.call(host, userId, report));
      const entry = { userId, displayName, avatarUrl, createdAt: clock().toISOString() };
      // Shows the person at once with this device's time. With [chiara, ben], blocking ben gives
      // [ben, chiara].
      change({ list: [entry, ...others(userId)], failed: false });
      // The service's own list then replaces the guess. It isn't awaited, so the answer doesn't
      // wait for it, and a failed read shows up in `failed` and not as a failed block.
      void load(true);
      return answer;
    },

    async unblock(userId: string): Promise<void> {
      await told('unblock', () => unblockPerson!.call(host, userId));
      change({ ...snapshot, list: others(userId) });
      void load(true);
    },
  };
}

export function blocksStoreFor(host: TeammateHost | null | undefined): BlocksStore {
  // A WeakMap can't have null as a key, so all views without a host share `NO_HOST` and its
  // unsupported store.
  const owner = host ?? NO_HOST;
  let store = stores.get(owner);
  if (!store) {
    store = createBlocksStore(owner, (operation, error) =>
      log.warn('[teammate-block] failed', { operation, code: errCode(error) }),
    );
    stores.set(owner, store);
  }
  return store;
}

export function useBlocks(host: TeammateHost | null | undefined): BlocksSnapshot & { store: BlocksStore } {
  const store = blocksStoreFor(host);
  // Several views may do this at once; `load` merges them into one read. `void` keeps the promise
  // from being returned as the effect's cleanup.
  useEffect(() => void store.load(), [store]);
  return { ...useSyncExternalStore(store.subscribe, store.snapshot, store.snapshot), store };
}

const NO_HOST: BlockingHost = {};
/**
 * Weak, so a host that is no longer used can be dropped together with its store.
 */
const stores = new WeakMap<BlockingHost, BlocksStore>();
const log = createLogger('TeammateBlocks');
