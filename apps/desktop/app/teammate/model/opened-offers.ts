// Opens what the person's computers have found for those who ask, as soon as it is here, and again when it changes.
import { errCode } from '#shared/crypto/err-code.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { SealedOffer } from '#shared/teammate/records/offers.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { ModelCore, OfferSlot } from './model-state.ts';

export function openedOffers({ host, patch, store }: ModelCore) {
  /** Which lists the slot of a target stands for. */
  const lists = new Map<string, string>();
  let opening = 0;

  /** A list that is sealed for one more device keeps its time. */
  function listOf({ agentDeviceId, searchedAt, offer }: SealedOffer): string {
    const { device } = store.get();
    return `${agentDeviceId} ${searchedAt} ${device !== null && Object.hasOwn(offer, device.id)}`;
  }

  async function open(ask: ReceivedAsk, listed: string): Promise<void> {
    const { id } = ask.target;
    let slot: OfferSlot;
    opening++;
    try {
      slot = await host.openOffer(ask);
    } catch (error) {
      log.warn('[teammate-offer] not opened', { target: id.slice(0, 8), code: errCode(error) });
      slot = { state: 'failed' };
    }
    opening--;
    // Newer lists are being opened already.
    if (lists.get(id) === listed) patch(({ offers }) => ({ offers: { ...offers, [id]: slot } }));
  }

  return {
    /** How many are being opened. */
    opening: () => opening,

    openOffers(received: readonly ReceivedAsk[]): void {
      const fresh: Record<string, OfferSlot> = {};
      for (const ask of received) {
        const { id, offers, status } = ask.target;
        if (status === 'SENT' || status === 'DECLINED') continue;
        const listed = offers.map(listOf).join();
        if (lists.get(id) === listed) continue;
        // What is shown stays until the newer lists are open.
        if (offers.length === 0) fresh[id] = { state: 'none' };
        else if (!lists.has(id)) fresh[id] = { state: 'loading' };
        lists.set(id, listed);
        if (offers.length > 0) void open(ask, listed);
      }
      if (Object.keys(fresh).length > 0) patch((state) => ({ offers: { ...state.offers, ...fresh } }));
    },

    /** After the device, its keys or the person's devices have changed: what didn't open may open now. */
    tryAgain(received: readonly ReceivedAsk[], offers: Readonly<Record<string, OfferSlot>>): void {
      const closed = received.filter(({ target }) =>
        ['failed', 'other-device'].includes(offers[target.id]?.state ?? ''),
      );
      for (const { target } of closed) lists.delete(target.id);
      this.openOffers(closed);
    },
  };
}

const log = createLogger('teammate');
