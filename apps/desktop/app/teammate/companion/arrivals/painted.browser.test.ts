/*
 * Takes one photo through a whole delivery by the mock host, with a browser's own picture
 * decoding. It asks, waits until the target is arriving, receives the file, and measures each
 * paint as well as the finished picture.
 */
import { expect, test } from 'vitest';
import { createMockHost } from '../../demo/mock-host.ts';
import type { ArrivalPaint } from '../../hosts/teammate-host.ts';

// The photo comes within seconds, whether the machine has looked meanwhile or not.
test('of a photo that is on its way, the upper part can be looked at', { retry: 3 }, async () => {
  const host = createMockHost();
  const text = 'the photo of the whiteboard';
  const ask = await host.ask({ workspaceId: 'ws-harbour', scope: 'person', toUserId: 'ben', text });
  const target = async () => (await host.sent(ask.workspaceId)).find(({ id }) => id === ask.id)!.targets[0]!;
  await expect.poll(async () => (await target()).status).toBe('arriving');
  const paints: ArrivalPaint[] = [];
  const seen: Promise<string>[] = [];
  const onPaint = (paint: ArrivalPaint): void => {
    paints.push(paint);
    // Loading starts as soon as the paint comes, but is awaited only after the file is here, so
    // measuring doesn't hold up the delivery.
    seen.push(heightOf(paint.dataUrl!));
  };
  const file = await host.receive(ask, (await target()).id, { onPaint });
  const shares = paints.map(({ bytes, total }) => bytes / total);
  expect(shares.length).toBeGreaterThan(1);
  // The first paint must come before half of the bytes, or nothing would be seen early.
  expect(shares[0]).toBeLessThan(0.5);
  // A browser draws what there is, at the size of the whole.
  expect(new Set([...(await Promise.all(seen)), await heightOf(file.url!)]).size).toBe(1);
});

async function heightOf(address: string): Promise<string> {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  // Width and height go into one string, so a Set of them has size 1 only if all pictures measure
  // the same.
  return `${picture.naturalWidth} × ${picture.naturalHeight}`;
}
