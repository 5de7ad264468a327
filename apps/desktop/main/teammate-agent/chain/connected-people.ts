// The people whom a firm and its client know each other by. They belong to no common team, so that nobody has seen their devices
// before something is to go there: the key for which an invitation has vouched is believed before any that the service names.
import { openJson, type SealedEnvelope, sealedBy } from '#shared/crypto/envelope.ts';
import { type ConnectionPin, parseConnectionPin } from '#shared/teammate/sealed/opening/connection-pin.ts';
import type { AgentCore } from '../agent-core.ts';

/** Notes their devices. To be called before something is sealed for one of them, or comes from them. */
export async function meetConnected({ service, device, devices }: AgentCore): Promise<void> {
  if (!service) return;
  const query = { deviceId: device.id };
  const { connections } = await service.ask('GET /teammate/connections', {}, { query });
  for (const { pin } of connections) {
    const vouched = pin && (await pinIn(pin));
    if (vouched) await devices.seen(vouched.userId, [{ id: vouched.deviceId, publicKey: vouched.publicKey }]);
  }
  for (const { person } of connections) if (person) await devices.seen(person.userId, person.devices);

  /** Only one that a device of the person's own has sealed. */
  async function pinIn(sealed: SealedEnvelope): Promise<ConnectionPin | null> {
    const found = parseConnectionPin(openJson(sealed, device.boxSecretKey));
    const key = found && (await devices.mayDecide(found.from));
    return key && sealedBy(sealed, key) ? found : null;
  }
}
