// Whose devices this computer trusts. Others' keep the keys that they were first seen with. The person's own may decide
// for this computer only after they were confirmed at it, or when their signed log has them: the service lists devices, and
// could invent any.
import type { SealTarget } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { AgentDeviceNotice } from '#shared/shell/teammate-agent.ts';
import { isTrustHead } from '#shared/teammate/chain/entry.ts';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import { isUnlockedFor } from '#shared/teammate/chain/unlock.ts';
import {
  acknowledged,
  keyIsTrusted,
  keyWarningsOf,
  type Pins,
  pinOf,
  reconcilePins,
  type SeenDevice,
  trustPending,
} from '#shared/teammate/devices/pins.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { AgentCore, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { noteOpened } from './opened-notes.ts';
import { openOwnChain } from './own-chain.ts';

interface Kept {
  pins: Pins;
  /** Appeared after another device of the same person, browsers too: nothing goes there without a press. */
  late: Record<string, true>;
  /** The person's own devices, with the key that was confirmed here. */
  confirmed: Record<string, string>;
  /** Own browsers that were refused. */
  refused: Record<string, true>;
}

export async function makeDevices(core: AgentCore): Promise<Part<'devices'>> {
  const { person, device: here, service, log } = core;
  const kept = await core.store<Kept>('devices', { pins: {}, late: {}, confirmed: {}, refused: {} });
  /** Being taken out of the log; the service may still list them. */
  const taken = await core.store<{ ids: string[] }>('taken-out', { ids: [] });
  const chain = await openOwnChain(core, forgetRemoved);
  const usedProofs = new Set<string>();
  /** The codes of own devices in the notices that windows have. */
  const asked = new Map<string, string>();
  let listed: TeammateDevice[] = [];

  async function seen(devices: readonly SeenDevice[]): Promise<void> {
    const before = kept.value.pins;
    const warned = new Set(keyWarningsOf(before).map(({ deviceId }) => deviceId));
    const { pins, added, dirty } = reconcilePins(before, devices);
    if (!dirty) return;
    const known = new Set(Object.values(before).map(({ userId }) => userId));
    for (const { id, userId } of devices) {
      if (known.has(userId) && pinOf(pins, id) && !pinOf(before, id))
        kept.value.late = { ...kept.value.late, [id]: true };
    }
    kept.value.pins = pins;
    await kept.keep();
    for (const { userId, deviceId } of keyWarningsOf(pins)) {
      if (!warned.has(deviceId)) core.tellHost({ type: 'key-changed', userId, deviceId });
    }
    for (const { userId, deviceId } of added) core.tellHost({ type: 'device-added', userId, deviceId });
  }

  async function mine(): Promise<TeammateDevice[]> {
    if (!service) return [];
    const { devices } = await service.ask('GET /teammate/devices', {});
    listed = devices;
    await seen(devices.filter(({ id }) => id !== here.id));
    return devices;
  }

  const isRemoved = (id: string) => chain?.view()?.revoked.has(id) === true;

  /** Confirmed with exactly this key, here or in the log. What was removed from the log has to join it anew. */
  function isConfirmed({ id, publicKey }: SealTarget): boolean {
    if (id === here.id) return publicKey === here.boxPublicKey;
    if (isRemoved(id) || Object.hasOwn(kept.value.refused, id)) return false;
    const member = chain?.isMember() ? chain.view()?.devices.get(id) : undefined;
    if (member) return member.boxPk === publicKey;
    return Object.hasOwn(kept.value.confirmed, id) && kept.value.confirmed[id] === publicKey;
  }

  /** For good: a log that the service hides or cuts short later brings nobody back. */
  async function forgetRemoved(): Promise<void> {
    const removed = Object.keys(kept.value.confirmed).filter(isRemoved);
    if (!removed.length) return;
    for (const id of removed) kept.value.confirmed = without(kept.value.confirmed, id);
    await kept.keep();
  }

  /** With the log as it is now. As long as the service doesn't show it, what was verified last holds. */
  async function known(): Promise<TeammateDevice[]> {
    const [devices] = await Promise.all([mine(), chain?.refresh().catch(() => {})]);
    return devices;
  }

  const ownDevices = async (): Promise<SealTarget[]> => {
    const others = (await known()).filter(({ id }) => id !== here.id);
    return [{ id: here.id, publicKey: here.boxPublicKey }, ...others.filter(isConfirmed)];
  };

  function ownNotices(): AgentDeviceNotice[] {
    return listed
      .filter(
        (one) =>
          one.id !== here.id &&
          !isConfirmed(one) &&
          !isRemoved(one.id) &&
          !Object.hasOwn(kept.value.refused, one.id),
      )
      .map(({ id, name, publicKey, platform }) => ({
        userId: person.userId,
        deviceId: id,
        own: true,
        needsConfirm: true,
        name,
        safetyCode: safetyCode(publicKey),
        ...(platform === 'web' && { tabReach: true }),
      }));
  }

  /** Without a code it is the key that the person was last asked about. */
  async function confirm(deviceId: string, shownCode = asked.get(deviceId)): Promise<void> {
    const found = (await mine()).find(({ id }) => id === deviceId);
    if (!found) throw new AgentError('DEVICE_UNKNOWN', 404);
    if (isRemoved(deviceId)) throw new AgentError('DEVICE_REMOVED', 409);
    if (shownCode !== undefined && safetyCode(found.publicKey) !== shownCode)
      throw new AgentError('KEY_CHANGED', 409);
    kept.value.confirmed = { ...kept.value.confirmed, [deviceId]: found.publicKey };
    kept.value.refused = without(kept.value.refused, deviceId);
    kept.value.pins = acknowledged(kept.value.pins, deviceId);
    await kept.keep();
    const body = { deviceId: here.id };
    await service?.ask('POST /teammate/devices/:device/confirm', { device: deviceId }, { body });
    core.answering.again();
    core.rules.others.again();
  }

  async function acknowledge(deviceId: string): Promise<void> {
    kept.value.pins = acknowledged(kept.value.pins, deviceId);
    kept.value.late = without(kept.value.late, deviceId);
    await kept.keep();
  }

  async function takePart(): Promise<void> {
    try {
      if ((await chain?.refresh()) === 'none') await chain?.beginFirst();
      await signOutTaken();
    } catch (error) {
      if (!core.ended.aborted) log.warn('[my-devices] log not read', { code: errCode(error) });
    }
  }

  async function takeOut(deviceIds: readonly string[], remove: () => Promise<void>): Promise<void> {
    const others = deviceIds.filter((id) => id !== here.id);
    taken.value.ids = [...new Set([...taken.value.ids, ...others])];
    await taken.keep();
    await remove();
    await signOutTaken().catch((error) =>
      log.warn('[my-devices] a removed device is not signed out yet', { code: errCode(error) }),
    );
  }

  async function signOutTaken(): Promise<void> {
    for (const id of taken.value.ids) {
      if (isRemoved(id)) await signOut(id);
      taken.value.ids = taken.value.ids.filter((one) => one !== id);
      await taken.keep();
    }
  }

  async function signOut(deviceId: string): Promise<void> {
    await service?.ask('DELETE /teammate/devices/:device', { device: deviceId }).catch((error) => {
      // Somebody else was faster.
      if (error.status !== 404) throw error;
    });
    kept.value.pins = without(kept.value.pins, deviceId);
    kept.value.confirmed = without(kept.value.confirmed, deviceId);
    await kept.keep();
    listed = listed.filter(({ id }) => id !== deviceId);
  }

  return {
    mine,
    seen: (userId, devices) => seen(devices.map((device) => ({ ...device, userId }))),
    keyOf(userId, deviceId) {
      const pin = pinOf(kept.value.pins, deviceId);
      return pin && keyIsTrusted(kept.value.pins, userId, deviceId, pin.publicKey) ? pin.publicKey : null;
    },
    async mayDecide(deviceId) {
      return (await ownDevices()).find(({ id }) => id === deviceId)?.publicKey ?? null;
    },
    offerTo: ownDevices,
    async sealTo(userId, devices, { pressed }) {
      if (userId === person.userId) {
        const own = await ownDevices();
        return own.filter(({ id }) => devices.some((device) => device.id === id));
      }
      await seen(devices.map((device) => ({ ...device, userId })));
      const { pins, late } = kept.value;
      const trusted = devices.filter(({ id, publicKey }) => keyIsTrusted(pins, userId, id, publicKey));
      const to = pressed ? trusted : trusted.filter(({ id }) => !Object.hasOwn(late, id));
      // Whoever sends there by hand knows the device from then on.
      for (const { id } of to) if (Object.hasOwn(late, id)) await acknowledge(id);
      return to.map(({ id, publicKey }) => ({ id, publicKey }));
    },
    head: () => (chain?.isMember() ? (chain.view()?.head ?? null) : null),
    async heardHead(head, deviceId) {
      if (isTrustHead(head)) await chain?.notePeerHead(head, deviceId);
    },
    async unlockedFor(deviceId, proof, choice) {
      const key = chain?.isMember() && chain.view()?.devices.get(deviceId)?.uvKey;
      const { nonce } = proof.claim;
      if (!key || usedProofs.has(nonce) || !(await isUnlockedFor(key, proof, choice))) return false;
      usedProofs.add(nonce);
      return true;
    },
    chain,
    confirm,
    takeOut,
    /** The first computer begins the log, as soon as the service knows it. */
    start() {
      service?.on(({ type }) => {
        if (type === 'resync') void takePart();
      });
      if (service && chain) noteOpened(core, service, chain);
    },

    calls: {
      keyWarnings: () => keyWarningsOf(kept.value.pins),
      async deviceNotices() {
        await known().catch(() => {});
        const others = Object.entries(kept.value.pins).flatMap(([deviceId, pin]): AgentDeviceNotice[] => {
          if (!pin.unseen || pin.pending || pin.userId === person.userId) return [];
          const { userId, publicKey, name } = pin;
          const about = { userId, deviceId, own: false, needsConfirm: false };
          return [{ ...about, ...(name && { name }), safetyCode: safetyCode(publicKey) }];
        });
        const own = ownNotices();
        for (const { deviceId, safetyCode } of own) asked.set(deviceId, safetyCode);
        return [...own, ...others];
      },
      async trustKey(deviceId, shownCode) {
        const pins = trustPending(kept.value.pins, deviceId, shownCode);
        if (pins === kept.value.pins) throw new AgentError('KEY_CHANGED_AGAIN', 409);
        kept.value.pins = pins;
        await kept.keep();
        log.info('[teammate-pins] trusted a new key');
      },
      confirmOwnDevice: confirm,
      async tabReach(deviceId, allowed) {
        if (allowed === true) return confirm(deviceId);
        kept.value.refused = { ...kept.value.refused, [deviceId]: true };
        kept.value.confirmed = without(kept.value.confirmed, deviceId);
        await kept.keep();
      },
      acknowledgeDevice: (_, deviceId) => acknowledge(deviceId),
      async rejectDevice(deviceId) {
        const isMine = (await mine()).some(({ id }) => id === deviceId && id !== here.id);
        if (!isMine) throw new AgentError('NOT_YOUR_DEVICE', 403);
        await signOut(deviceId);
        log.warn('[teammate-device] a device the person did not recognise was signed out', {
          device: deviceId.slice(0, 8),
        });
      },
    },
  };
}

function without<T>(record: Readonly<Record<string, T>>, key: string): Record<string, T> {
  return Object.fromEntries(Object.entries(record).filter(([name]) => name !== key));
}
