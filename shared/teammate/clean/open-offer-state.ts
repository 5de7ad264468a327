// Opens what a target's computers offer, for this device, and lets nothing of it through that wasn't looked at.
import type { DeviceKey } from '../../crypto/device-key.ts';
import type { OfferOpenState, SealedOffer } from '../records/offers.ts';
import { openOffers, openOffersWithKey, type SenderChecks } from '../sealed/opening/open-offers.ts';
import { sanitizeOffer } from './clean-offer.ts';

export function openOfferState(
  offers: readonly SealedOffer[] | null | undefined,
  deviceId: string,
  secretKey: string,
  checks?: SenderChecks,
): OfferOpenState {
  return cleaned(openOffers(offers, deviceId, secretKey, sanitizeOffer, checks));
}

export async function openOfferStateWithKey(
  offers: readonly SealedOffer[] | null | undefined,
  deviceId: string,
  key: DeviceKey,
  checks?: SenderChecks,
): Promise<OfferOpenState> {
  return cleaned(await openOffersWithKey(offers, deviceId, key, sanitizeOffer, checks));
}

function cleaned(state: OfferOpenState): OfferOpenState {
  if (state.state !== 'opened') return state;
  return { ...state, offer: sanitizeOffer(state.offer) ?? state.offer };
}
