// What is sent in the demo is sealed as everywhere else, for the browser in which it is played: the screens open it by the same
// road as a colleague's file.
import { sealFileKey } from '#shared/crypto/envelope.ts';
import { encryptFile } from '#shared/crypto/stream/file-encryptor.ts';
import { createFrameWriter, joined } from '#shared/crypto/stream/frame-writer.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import type { StoredDelivery, TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { AnswerItem } from '#shared/teammate/records/offers.ts';
import { padAnswer } from '#shared/teammate/sealed/answer.ts';
import { streamHeader } from '#shared/teammate/transfer/stream-header.ts';
import { COMPUTER_NAMES, HERE } from './cast.ts';
import type { World } from './world.ts';

export const TEAMMATE_ANSWER_TYPE = 'application/json';
export const WEEK_MS = 7 * 24 * 3600_000;
const BIG_BYTES = 30 * 1024 * 1024;

export interface DemoFile {
  name: string;
  type: string;
  bytes: Uint8Array;
}

/** The ask is done with it. Answers the delivery's id. */
export function deliver(
  world: World,
  ask: TeammateAsk,
  target: TeammateTarget,
  file: DemoFile,
  from = macOf(target.ownerId),
): string {
  const delivery = sealFile(world, ask, target, file, from);
  land(world, ask, target, delivery);
  return delivery.id;
}

/** The file as it lies at the service, before anybody is told that it has come. */
export function sealFile(
  world: World,
  ask: TeammateAsk,
  target: TeammateTarget,
  { name, type, bytes }: DemoFile,
  from = macOf(target.ownerId),
): StoredDelivery {
  const header = { v: 1, name, type, askId: ask.id, targetId: target.id } as const;
  const delivery = seal(world, world.nextId('dl'), header, bytes, from);
  if (world.settings.bigFiles) delivery.sizeBytes = Math.max(delivery.sizeBytes, BIG_BYTES);
  return delivery;
}

export function land(world: World, ask: TeammateAsk, target: TeammateTarget, delivery: StoredDelivery): void {
  const decidedAt = new Date(world.now()).toISOString();
  Object.assign(target, { status: 'sent', delivered: true, decidedAt, delivery });
  delete target.transfer;
  if (ask.targets.every(({ status }) => status !== 'waiting' && status !== 'arriving')) ask.status = 'DONE';
}

/** What has come before the page was there: its bytes are made when somebody opens it. */
export function landUnmade(
  world: World,
  ask: TeammateAsk,
  target: TeammateTarget,
  sizeBytes: number,
  make: () => Promise<DemoFile>,
): void {
  const id = world.nextId('dl');
  const { expiresAt } = ask;
  land(world, ask, target, { id, sizeBytes, keys: {}, expiresAt, firstDownloadedAt: null });
  world.unmade.set(id, async () => {
    const { name, type, bytes } = await make();
    const header = { v: 1, name, type, askId: ask.id, targetId: target.id } as const;
    target.delivery = seal(world, id, header, bytes, macOf(target.ownerId));
  });
}

/** A value in place of a file. */
export function deliverAnswer(
  world: World,
  ask: TeammateAsk,
  target: TeammateTarget,
  item: AnswerItem,
  computer: string = COMPUTER_NAMES[macOf(target.ownerId)] ?? 'MacBook Air',
  from = macOf(target.ownerId),
): string {
  const { ownerId } = target;
  const about = { askId: ask.id, targetId: target.id };
  const body = padAnswer({
    v: 1,
    ...about,
    items: [item],
    computer,
    agentDeviceId: from,
    approvedBy: { userId: ownerId, deviceId: `d-${ownerId}-web` },
    approvedAt: new Date(world.now() - 60_000).toISOString(),
  });
  const header = { v: 2, kind: 'answer', name: 'answer.json', type: TEAMMATE_ANSWER_TYPE, ...about } as const;
  const delivery = seal(world, world.nextId('dl'), header, body, from);
  land(world, ask, target, delivery);
  return delivery.id;
}

function seal(
  world: World,
  id: string,
  header: Parameters<typeof encryptFile>[1],
  bytes: Uint8Array,
  from: string,
): StoredDelivery {
  const key = newFileKey();
  try {
    const cipher = header.v === 1 ? sealedFile(key, header, bytes) : encryptFile(key, header, bytes);
    world.st.ciphers.set(id, cipher);
    world.senders.set(id, from);
    const here = { id: HERE, publicKey: world.keys.publicKeyOf(HERE) };
    return {
      id,
      sizeBytes: cipher.length,
      keys: sealFileKey(world.keys.secretKeyOf(from), [here], key),
      expiresAt: new Date(world.now() + WEEK_MS).toISOString(),
      firstDownloadedAt: null,
    };
  } finally {
    key.fill(0);
  }
}

/** As people's computers seal it: one sees a picture's upper part before the rest is here. */
function sealedFile(
  key: Uint8Array,
  { name, type, askId = '', targetId = '' }: Parameters<typeof encryptFile>[1],
  bytes: Uint8Array,
): Uint8Array<ArrayBuffer> {
  const header = streamHeader([{ name, type }], { askId, targetId });
  const writer = createFrameWriter(key, header, { expectedSizes: [bytes.length] });
  return joined([...writer.push(bytes), ...writer.final()]);
}

export function macOf(userId: string): string {
  return `d-${userId}-mac`;
}
