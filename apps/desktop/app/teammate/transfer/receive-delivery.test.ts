/*
 * Checks that a delivery which can't be received is refused before any part is fetched, for want
 * of room or of a key.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type ReceivingDevice, receiveDelivery } from './receive-delivery.ts';

afterEach(() => vi.unstubAllGlobals());

const AWAITED = { deliveryId: 'd', askId: 'a', targetId: 't', ownerId: 'ben' };
const MB = 1024 * 1024;

// With room for 1000 MB the check passes and the empty keys end it. The 30 MB skip the room check
// altogether.
test.each([
  [900 * MB, 500 * MB, 'too-big'],
  [900 * MB, 1000 * MB, 'OTHER_DEVICE'],
  // It stays in memory.
  [30 * MB, 10 * MB, 'OTHER_DEVICE'],
])(
  'a delivery of %s bytes, with room for %s, ends with "%s" before any of it is fetched',
  async (sizeBytes, room, code) => {
    vi.stubGlobal('navigator', { storage: { estimate: async () => ({ quota: room + 5, usage: 5 }) } });
    const fetchRaw = vi.fn();
    const ask = async () => ({ ...AWAITED, sizeBytes, parts: 9, keys: {} });
    // No sealerKey is needed, because the missing key for "tab" is noticed first.
    const device = { ask, fetchRaw, device: { id: 'tab' } } as unknown as ReceivingDevice;
    await expect(receiveDelivery(AWAITED, device)).rejects.toMatchObject({ code });
    expect(fetchRaw).not.toHaveBeenCalled();
  },
);
