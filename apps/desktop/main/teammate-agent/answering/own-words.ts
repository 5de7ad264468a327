// Sealed words of the person's own devices. They count when a device that may decide has sealed them.
import { open, sealedBy } from '#shared/crypto/envelope.ts';
import type { ReceivedAsk, SealedWord } from '#shared/teammate/records/asks.ts';
import type { LookPlaintext } from '#shared/teammate/records/offers.ts';
import { parseLook } from '#shared/teammate/sealed/look.ts';
import type { AgentCore } from '../agent-core.ts';
import type { List } from './offered-lists.ts';

/** Null for what nobody may have said. */
export async function opened(
  { devices, device, log }: AgentCore,
  { from, sealed }: SealedWord,
): Promise<Uint8Array | null> {
  const key = await devices.mayDecide(from);
  if (key && sealedBy(sealed, key)) return open(sealed, device.boxSecretKey);
  log.warn('[teammate-choose] not from a device that may decide', { device: String(from).slice(0, 8) });
  return null;
}

/** That the person wants this ask looked up again. Each such word counts once. */
export async function openLook(
  core: AgentCore,
  ask: ReceivedAsk,
  list: List,
  word: SealedWord,
): Promise<LookPlaintext | null> {
  const look = parseLook(await opened(core, word));
  const isFor = look?.askId === ask.id && look.targetId === ask.target.id && look.from === word.from;
  if (!isFor || look.seq <= list.value.look) return null;
  if (look.head) await core.devices.heardHead(look.head, look.from);
  list.value.look = look.seq;
  await list.keep();
  return look;
}
