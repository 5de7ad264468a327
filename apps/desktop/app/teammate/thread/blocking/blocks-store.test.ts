/*
 * Checks the blocks store against a fake service that holds its own list. The cases cover sharing
 * one store for each host, the order after a repeated block, and what stays after a failed read or
 * change. Changes start a second read in the background, so the fake has to keep its list in step
 * with what the store shows at once.
 */
import { expect, test, vi } from 'vitest';
import type { BlockedPerson } from '#shared/teammate/records/blocks.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { blocksStoreFor, createBlocksStore } from './blocks-store.ts';

const person = (userId: string): BlockedPerson => ({
  userId,
  displayName: userId,
  avatarUrl: null,
  createdAt: '2026-01-01T00:00:00Z',
});

/** A service that keeps the list. */
function host(list: BlockedPerson[] = []) {
  // Each function closes over `list`, which is reassigned and not mutated, so an array that an
  // earlier read returned stays as it was.
  return {
    blockedPeople: vi.fn(async () => list),
    blockPerson: vi.fn(async (userId: string) => {
      // Puts the person first and drops an older entry, the same order that the store builds for
      // itself. A re-read therefore can't turn the expected order around.
      list = [person(userId), ...list.filter((one) => one.userId !== userId)];
      return { reported: true };
    }),
    unblockPerson: vi.fn(async (userId: string) => {
      list = list.filter((one) => one.userId !== userId);
    }),
  };
}

const ids = ({ snapshot }: ReturnType<typeof createBlocksStore>) =>
  snapshot().list?.map(({ userId }) => userId);

test('views of one host share a list and its first read', async () => {
  const [one, other] = [host([person('ben')]), host()];
  const store = blocksStoreFor(one as unknown as TeammateHost);
  expect(blocksStoreFor(one as unknown as TeammateHost)).toBe(store);
  expect(blocksStoreFor(other as unknown as TeammateHost)).not.toBe(store);
  // The second call joins the read under way, and the third finds the list known, so the service
  // is asked once in all.
  await Promise.all([store.load(), store.load()]);
  await store.load();
  expect([one.blockedPeople.mock.calls.length, ids(store)]).toEqual([1, ['ben']]);
});

test('whoever is blocked again stands first, once; a failed change changes nothing', async () => {
  const service = host([person('chiara'), person('ben')]);
  const store = createBlocksStore(service, () => {});
  await store.load();
  expect(await store.block(person('ben'), null)).toEqual({ reported: true });
  // Ben was second and moves to the front; his old entry is gone, so the list still has two
  // people.
  expect(ids(store)).toEqual(['ben', 'chiara']);
  // Only the next call fails. The same store then unblocks Ben normally, which shows that the
  // failure left nothing stuck.
  service.unblockPerson.mockRejectedValueOnce(new Error('offline'));
  await expect(store.unblock('ben')).rejects.toThrow('offline');
  expect(store.has('ben')).toBe(true);
  await store.unblock('ben');
  expect(ids(store)).toEqual(['chiara']);
});

test('a failed read keeps what was known, and a host without lists says so', async () => {
  const failed = vi.fn();
  const service = host();
  service.blockedPeople.mockRejectedValueOnce(new Error('offline'));
  const store = createBlocksStore(service, failed);
  await store.load();
  // Nothing was read before, so the list stays null and not empty, and `has` answers false for a
  // list that isn't known.
  expect([store.snapshot(), store.has('ben'), failed.mock.calls[0]![0]]).toEqual([
    { list: null, failed: true },
    false,
    'read',
  ]);
  // Without a host, loading is a quiet no-op while a change rejects, so a caller can't take it for
  // done.
  const none = blocksStoreFor(null);
  await none.load();
  expect(none.supported).toBe(false);
  await expect(none.block(person('ben'), null)).rejects.toThrow('UNSUPPORTED');
});
