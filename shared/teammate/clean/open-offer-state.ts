// Opens what a target's computers offer, for this device, and lets nothing of it through that wasn't looked at.
import type { DeviceKey } from '../../crypto/device-key.ts';
import type { OfferOpenState, SealedOffer } from '../records/offers.ts';
import { openOffersWithKey, type SenderChecks } from '../sealed/opening/open-offers.ts';
import { sanitizeOffer } from './clean-offer.ts';

export async function openOfferStateWithKey(
  offers: readonly SealedOffer[] | null | undefined,
  deviceId: string,
  key: DeviceKey,
  checks?: SenderChecks,
): Promise<OfferOpenState> {
  const state = await openOffersWithKey(offers, deviceId, key, sanitizeOffer, checks);
  return state.state === 'opened' ? { ...state, offer: sanitizeOffer(state.offer) ?? state.offer } : state;
}
