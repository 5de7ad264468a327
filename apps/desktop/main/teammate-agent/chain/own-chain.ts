// This computer's place in its person's log of devices. The first computer begins the log; later ones join it by a code.

import { type ChainRecord, type OwnLog, openOwnLog } from '#shared/teammate/chain/own-log.ts';
import { firstBody } from '#shared/teammate/chain/sign-entry.ts';
import type { DeviceKeys } from '#shared/teammate/records/trust.ts';
import type { AgentCore } from '../agent-core.ts';

export interface OwnChain extends OwnLog {
  keys: DeviceKeys;
  record(): ChainRecord;
  /** As the only device, where there is no log yet. */
  beginFirst(): Promise<void>;
  /** With this computer as its first device again. The others have to join anew. */
  startOver(): Promise<void>;
}

/** Null for "local", who has no other devices. `onEntries` comes before new entries count as read. */
export async function openOwnChain(core: AgentCore, onEntries: () => Promise<void>): Promise<OwnChain | null> {
  const { service, person, device, log } = core;
  if (!service) return null;
  const kept = await core.store<ChainRecord>('chain', { seen: null });
  const { id: deviceId, platform, signPublicKey: signPk, boxPublicKey: boxPk } = device;
  const keys: DeviceKeys = { deviceId, kind: 'agent', platform, signPk, boxPk };
  const own: OwnLog = openOwnLog({
    userId: person.userId,
    ask: service.ask,
    self: async () => ({ ...keys, signSecretKey: device.signSecretKey }),
    record: {
      get: async () => kept.value,
      async set(record) {
        await onEntries();
        kept.value = record;
        await kept.keep();
      },
    },
    log,
    onChange() {
      core.tell('chain', { type: 'changed' });
      core.answering.again();
      // Telling them reads the log: after each read that failed, it would begin anew without end.
      if (!own.readFailed()) core.rules.others.again();
    },
  });

  return {
    ...own,
    keys,
    record: () => kept.value,
    beginFirst: () => own.begin(firstBody(person.userId, keys)),
    async startOver() {
      await own.refresh();
      const starts = own.entries().filter(({ body }) => body.type === 'root' || body.type === 'reset');
      await own.begin(firstBody(person.userId, keys, starts.length + 1, device.name));
    },
  };
}
