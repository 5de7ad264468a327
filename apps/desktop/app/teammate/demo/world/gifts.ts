// Files that somebody sends without being asked: one, one that is on its way, or a whole trip's pictures.
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import { mockCandidateBlob } from '../samples/candidate-blob.ts';
import { BEN } from './cast.ts';
import { type DemoFile, deliver } from './deliver.ts';
import { sentAsk } from './make-asks.ts';
import type { World } from './world.ts';

const SET_COUNT = 240;
const FIRST_PICTURE = 5100;
const GIFT = { ref: 'gift-harbour', name: 'Harbour in the morning.png', kind: 'image' };

/** Once, when the world is made. */
export async function giftReady(world: World): Promise<void> {
  // A missing mode leaves the world without a gift, and 'set' goes its own way. For the others
  // newGift has already put the ask into the sent list, so the branches change that same ask and
  // target in place.
  const { giftMode } = world.settings;
  if (!giftMode) return;
  if (giftMode === 'set') return giveSet(world);
  const { ask, target } = newGift(world);
  switch (giftMode) {
    case 'stopped':
      target.status = 'cancelled';
      ask.status = 'CANCELLED';
      break;
    case 'arriving':
      target.status = 'arriving';
      // The figures stand for a transfer under way: 30 of 81 parts and 31 of 84 million bytes.
      // With all three permissions false, the receiving side can neither pause, resume nor cancel
      // it.
      target.transfer = {
        deliveryId: 'd-gift-in',
        bytesDone: 31_000_000,
        bytesTotal: 84_000_000,
        partsDone: 30,
        parts: 81,
        paused: false,
        lastPartAt: new Date(world.t0).toISOString(),
        permissions: { pause: false, resume: false, cancel: false },
      };
      break;
    default: {
      // A second computer of the sender's, which nobody has vouched for.
      const from = giftMode === 'unverified' ? `d-${BEN}-new` : undefined;
      deliver(world, ask, target, await pictureFile(), from);
      target.decidedAt = aMinuteAgo(world);
    }
  }
}

function giveSet(world: World): void {
  const batchId = 'batch-gift';
  // Each picture is an ask of its own, and the shared batchId is what ties the 240 together. Names
  // run from IMG_5100.HEIC to IMG_5339.HEIC; as newGift puts each ask in front, the last one made
  // stands first in the sent list.
  for (let at = 0; at < SET_COUNT; at++) {
    const { ask, target } = newGift(world, { batchId });
    const name = `IMG_${FIRST_PICTURE + at}.HEIC`;
    // The bytes are just the encoded name, so every picture has different content without 240
    // images being drawn.
    deliver(world, ask, target, { name, type: 'image/png', bytes: new TextEncoder().encode(name) });
    target.decidedAt = aMinuteAgo(world);
  }
}

function newGift(world: World, more: Partial<TeammateAsk> = {}): { ask: TeammateAsk; target: TeammateTarget } {
  const { userId, displayName, avatarUrl } = world.st.people.find((one) => one.userId === BEN)!;
  const from = { userId, displayName, avatarUrl };
  // The text is empty because nobody asked. Ben is both the only owner and the sender, and `more`
  // is spread last, so a caller's fields win over these.
  const ask = sentAsk(world, '', [BEN], { origin: 'gift', from, ...more });
  world.st.sent.unshift(ask);
  return { ask, target: ask.targets[0]! };
}

async function pictureFile(): Promise<DemoFile> {
  // A failed or missing picture becomes a short text file with a matching .txt name and type, so
  // the gift arrives either way.
  const made = await mockCandidateBlob(GIFT).catch(() => null);
  if (made) return { name: GIFT.name, type: made.type, bytes: new Uint8Array(await made.arrayBuffer()) };
  const words = 'The harbour in the morning. Ben wanted you to have it.';
  return { name: 'Harbour in the morning.txt', type: 'text/plain', bytes: new TextEncoder().encode(words) };
}

function aMinuteAgo(world: World): string {
  return new Date(world.t0 - 60_000).toISOString();
}
