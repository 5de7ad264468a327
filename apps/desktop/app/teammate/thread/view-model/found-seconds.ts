import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';

const LONGEST = 60;
const SHORTEST = 0.1;

/** How long the search for an ask took; null where nobody knows, or where it was no quick one. */
export function foundSeconds(
  offer: Pick<OfferPlaintext, 'tookMs' | 'agentDeviceId'> | null,
  { createdAt, target }: Pick<ReceivedAsk, 'createdAt' | 'target'>,
): number | null {
  if (!offer) return null;
  const { tookMs } = offer;
  if (Number.isFinite(tookMs) && tookMs! >= 0) {
    return tookMs! < LONGEST * 1000 ? Math.max(SHORTEST, tookMs! / 1000) : null;
  }
  const from = target.offers.find(({ agentDeviceId }) => agentDeviceId === offer.agentDeviceId);
  const took = (Date.parse(from?.searchedAt ?? target.searchedAt ?? '') - Date.parse(createdAt)) / 1000;
  return took > 0 && took < LONGEST ? Math.max(SHORTEST, took) : null;
}
