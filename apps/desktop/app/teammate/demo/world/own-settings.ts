// What the person of the demo sets for their devices, and whom they don't want to hear of. A reload forgets it.
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { BlockedPerson } from '#shared/teammate/records/blocks.ts';
import { copySecret } from '../../hosts/copy-secret.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { World } from './world.ts';

/**
 * Works on `world.own` in place, so whoever reads the world sees a change at once. `personBlocked`
 * belongs to the caller and holds bare ids, while `blocked` keeps the details for the list;
 * blocking and unblocking must change both, or they drift apart.
 */
export function ownSettings(world: World, personBlocked: Set<string>) {
  const { own, st } = world;
  const gifts = new Map<string, string>();
  const blocked = new Map<string, BlockedPerson>();
  let paused = false;
  let picksUp = false;
  const nameOf = (userId: string) => st.people.find((one) => one.userId === userId)?.displayName ?? '';
  const status = () => ({
    signedIn: true,
    userId: st.people[0]!.userId,
    displayName: st.people[0]!.displayName,
    starting: false,
    paused,
    connected: true,
  });

  return {
    settings: async () => ({
      deviceName: own.deviceName,
      autoSendNotice: own.autoNotice,
      ownReach: own.ownReach,
      ownReachNotice: false,
      ownUnlock: own.ownUnlock,
    }),
    async setSettings({ deviceName, ownReach, ownUnlock, autoSendNotice }) {
      // Refuses before the wait and before any assignment, so a failed rename leaves the other
      // settings of the same call unchanged, too.
      if (deviceName !== undefined && world.param('mockRenameFail') === '1') {
        throw new Error('mock: rename refused');
      }
      await world.wait(200);
      // The notice can only be switched off here; true is ignored.
      if (autoSendNotice === false) own.autoNotice = false;
      if (ownReach) own.ownReach = ownReach;
      // Tested by type, since false is a real choice that a truthiness test would drop.
      if (typeof ownUnlock === 'boolean') own.ownUnlock = ownUnlock;
      // A blank name keeps the old one. Trimming comes before the cut, so spaces at the front
      // don't use up the limit.
      if (deviceName?.trim()) own.deviceName = deviceName.trim().slice(0, TEAMMATE_LIMITS.deviceNameMax);
    },
    async setPaused(on) {
      // Has to come before the event, because status() reads `paused` at the moment it is called.
      paused = on;
      world.emit({ type: 'status', status: status() });
    },
    agentStatus: async () => status(),
    async setTeamAutoSend() {},
    pickup: {
      info: async () => ({ available: true, on: picksUp }),
      async set(on) {
        picksUp = on;
        return { available: true, on };
      },
    },

    keyWarnings: () => [],
    deviceNotices: () => [],
    async trustKey() {},
    async confirmDevice() {},
    async rejectDevice() {},
    async dismissDeviceNotice() {},
    async signOutDevice() {},
    sealPinTo: async () => null,
    copySecret: (text) => copySecret(text),

    giftBlocks: async () => [...gifts].map(([userId, displayName]) => ({ userId, displayName })),
    async blockGifts(userId) {
      // The name is stored as it is now, and is empty for somebody who isn't among the world's
      // people. Blocking gifts leaves `blocked` and `personBlocked` alone.
      gifts.set(userId, nameOf(userId));
    },
    async unblockGifts(userId) {
      gifts.delete(userId);
    },
    async blockPerson(userId, report) {
      const createdAt = new Date(world.now()).toISOString();
      // Somebody unknown has no record to read, so the empty object lets the avatar fall back to
      // null.
      const { avatarUrl = null } = st.people.find((one) => one.userId === userId) ?? {};
      blocked.set(userId, { userId, displayName: nameOf(userId), avatarUrl, createdAt });
      personBlocked.add(userId);
      // Nothing is sent or kept of the report; the answer only tells whether one was passed, and
      // null means none.
      return { reported: report !== null };
    },
    blockedPeople: async () => [...blocked.values()],
    async unblockPerson(userId) {
      blocked.delete(userId);
      personBlocked.delete(userId);
    },
  } satisfies Partial<TeammateHost>;
}
