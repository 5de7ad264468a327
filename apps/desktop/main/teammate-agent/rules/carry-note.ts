// Takes a note about a standing rule to another device of the person, sealed for it.
import { sealFrom } from '#shared/crypto/envelope.ts';
import { type RuleNote, ruleNotePlaintext } from '#shared/teammate/standing/rule-note.ts';
import type { AgentCore } from '../agent-core.ts';
import { persistently } from '../persistently.ts';
import { ServiceRefusal } from '../service-line.ts';

/** A note takes the place of one in the same `slot` that still waits there. False when that device is gone, or isn't the person's any more. */
export async function carryNote(
  { device, devices, service, ended }: AgentCore,
  to: string,
  note: RuleNote,
  slot?: string,
): Promise<boolean> {
  const key = await persistently(() => devices.mayDecide(to), ended);
  if (!key) return false;
  const sealed = sealFrom(device.boxSecretKey, key, ruleNotePlaintext(note));
  const body = { deviceId: device.id, sealed, ...(slot && { slot }) };
  const post = () => service!.ask('POST /teammate/devices/:device/rules', { device: to }, { body });
  try {
    await persistently(post, ended);
    return true;
  } catch (error) {
    if (error instanceof ServiceRefusal && error.status === 404) return false;
    throw error;
  }
}
