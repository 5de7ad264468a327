// Whom this computer's person may ask, and for which folders: only the computer has the key that opens their names.
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import { isPublicKey } from '#shared/crypto/envelope.ts';
import { isId } from '#shared/teammate/patterns.ts';
import { askableOpener } from '#shared/teammate/people/open-askable.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { AgentCore } from './agent-core.ts';
import { AgentError } from './agent-error.ts';
import type { Verbs } from './areas.ts';

export function peopleVerbs(core: AgentCore): Verbs {
  const { device, devices, log, person, service } = core;
  const here = { id: device.id, key: rawDeviceKey(device.boxSecretKey) };
  const openAskable = askableOpener({
    userId: person.userId,
    keyOf: (userId, deviceId) => devices.keyOf(userId, deviceId),
    onFailures: (workspaceId, failures) =>
      log.warn('[teammate-askable] lists did not open here', {
        workspace: workspaceId.slice(0, 8),
        failures,
      }),
  });
  return {
    async list(workspace): Promise<TeammatePerson[]> {
      if (!isId(workspace)) throw new AgentError('BAD_REQUEST', 400);
      if (!service) return [];
      const { people } = await service.ask(
        'GET /teammate/workspaces/:workspace/people',
        { workspace },
        { query: { deviceId: device.id } },
      );
      for (const one of people) if (!one.isMe) await devices.seen(one.userId, one.devices);
      return openAskable(people, workspace, here);
    },
    /** The key in a link that the person has followed: no other one is believed later. */
    async meet(inviter): Promise<void> {
      const { userId, deviceId: id, publicKey } = Object(inviter) as Record<string, unknown>;
      if (!isId(userId) || !isId(id) || !isPublicKey(publicKey)) throw new AgentError('BAD_REQUEST', 400);
      await devices.seen(userId, [{ id, publicKey }]);
    },
  };
}
