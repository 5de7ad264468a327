// What windows ask of the agent itself: who it works for, this computer, and the person's settings.

import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { AgentSettings } from '#shared/shell/teammate-agent.ts';
import type { AgentStatus } from '#shared/teammate/records/host-event.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import type { AgentCore, CallsOf, KeptFile } from './agent-core.ts';

export type KeptSettings = AgentCore['settings'];

export interface OwnCallsOptions {
  core: AgentCore;
  settings: KeptFile<KeptSettings>;
  /** This computer leaves the person's devices, and forgets its keys. */
  signOut(options?: { eraseLearned?: boolean }): Promise<void>;
  setUpAgain(): void | Promise<void>;
}

export function ownCalls({ core, settings, signOut, setUpAgain }: OwnCallsOptions): CallsOf<'agent'> {
  const { person, device, service } = core;

  // Changes the object in place, so whoever holds it sees the new values. The host is told only
  // after they are kept; when keeping fails, no status goes out.
  async function change(patch: Partial<KeptSettings>): Promise<void> {
    Object.assign(settings.value, patch);
    await settings.keep();
    core.tellHost({ type: 'status', status: statusOf(core) });
  }

  return {
    status: () => statusOf(core),
    async device() {
      // A failed ask counts like no answer. Then, or when the service doesn't list this computer,
      // it is described from what is known here.
      const listed = await service?.ask('GET /teammate/devices', {}).catch(() => null);
      const known = listed?.devices.find(({ id }) => id === device.id) ?? {
        id: device.id,
        userId: person.userId,
        name: settings.value.deviceName,
        kind: 'agent' as const,
        platform: device.platform,
        lastSeenAt: null,
        createdAt: '',
        confirmedBy: [],
        online: service?.connected ?? false,
      };
      // People compare the key that lies here, whatever the service tells of it.
      return { ...known, publicKey: device.boxPublicKey };
    },
    settings() {
      // Taken out by name, so any other setting is shown without a change here.
      const { paused: _, resumedAt: __, ...shown } = settings.value;
      return shown;
    },
    async setSettings(sent) {
      const patch = cleanSettings(sent);
      const { deviceName } = patch;
      // The service hears of a new name first: when it refuses, this throws, and nothing of the
      // patch is kept here. Without a service, the name changes only on this computer.
      if (deviceName && deviceName !== settings.value.deviceName) {
        await service?.ask(
          'PATCH /teammate/devices/:device',
          { device: device.id },
          { body: { name: deviceName } },
        );
      }
      await change(patch);
    },
    async setPaused(on) {
      // Read before change() overwrites it. Only the end of a real pause sets resumedAt; switching
      // off a pause that wasn't on leaves the old time.
      const isOver = on !== true && settings.value.paused;
      await change({ paused: on === true, ...(isOver && { resumedAt: new Date().toISOString() }) });
      // Has to follow change(), so that `paused` is already false in the settings by then.
      if (on !== true) core.answering.again();
    },
    signOutDevice: signOut,
    setUpAgain,
  };
}

/**
 * What doesn't apply is left out and not sent as false: `reading` is there only while something is
 * read, and `canStartAtLogin` only where the desk has a way to do it.
 */
export function statusOf({ person, service, settings, folders, desk }: AgentCore): AgentStatus {
  const reading = folders.reading();
  return {
    signedIn: service !== null,
    ...person,
    starting: false,
    paused: settings.paused,
    connected: service?.connected ?? false,
    ...(desk.startsAtLogin && { canStartAtLogin: true }),
    ...(reading && { reading: [reading] }),
  };
}

/** What is unknown or malformed stays as it was. */
function cleanSettings(sent: unknown): Partial<AgentSettings> {
  // Only these fields are picked, so `paused` can't be changed by way of setSettings.
  const { deviceName, autoSendNotice, ownReach, ownReachNotice, ownUnlock } = Object(sent) as AgentSettings;
  // Trimmed before it is cut, so outer spaces don't use up the limit. A name of nothing but spaces
  // becomes empty and leaves the old one in place.
  const name = typeof deviceName === 'string' && cutWhole(deviceName.trim(), TEAMMATE_LIMITS.deviceNameMax);
  return {
    ...(name && { deviceName: name }),
    ...(typeof autoSendNotice === 'boolean' && { autoSendNotice }),
    ...((ownReach === 'home' || ownReach === 'off') && { ownReach }),
    ...(typeof ownReachNotice === 'boolean' && { ownReachNotice }),
    ...(typeof ownUnlock === 'boolean' && { ownUnlock }),
  };
}
