// The key of what has come: only one that the asked person's own device has sealed.
import { open, sealedBy } from '#shared/crypto/envelope.ts';
import type { DeliveryState } from '#shared/teammate/routes.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { meetConnected } from '../chain/connected-people.ts';
import { persistently } from '../persistently.ts';

export async function fileKeyOf(
  core: AgentCore,
  { keys, ownerId, fromDeviceId, askId }: DeliveryState,
): Promise<Uint8Array> {
  const { device } = core;
  const envelope = Object.hasOwn(keys, device.id) ? keys[device.id] : undefined;
  if (!envelope) throw new AgentError('OTHER_DEVICE', 403);
  const isMine = ownerId === core.person.userId;
  const known = () =>
    isMine ? core.devices.mayDecide(fromDeviceId) : core.devices.keyOf(ownerId, fromDeviceId);
  let sealer = await known();
  if (!sealer) {
    await persistently(() => meetPeople(core, askId), core.ended);
    sealer = await known();
  }
  if (!sealer || !sealedBy(envelope, sealer)) throw new AgentError('KEY_CHANGED', 409);
  const key = open(envelope, device.boxSecretKey);
  if (key?.length !== 32) throw new AgentError('CORRUPT', 422);
  return key;
}

/** The asked person's devices may never have been seen here. */
async function meetPeople(core: AgentCore, ask: string): Promise<void> {
  const { service } = core;
  if (!service) return;
  const { ask: sent } = await service.ask('GET /teammate/asks/:ask', { ask }, { query: { box: 'sent' } });
  if (sent.connection) {
    // A client belongs to no team.
    return meetConnected(core);
  }
  const workspace = sent.workspaceId;
  const { people } = await service.ask(
    'GET /teammate/workspaces/:workspace/people',
    { workspace },
    { query: {} },
  );
  for (const { userId, devices } of people) await core.devices.seen(userId, devices);
}
