// The person's other computers search for the same ask. Whoever sits at this one sees what all of them have found in one list,
// and can have any of it sent: a ref with a colon names a file of another computer.
import { sanitizeOffer } from '#shared/teammate/clean/clean-offer.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { openOffers } from '#shared/teammate/sealed/opening/open-offers.ts';
import { splitPickRef } from '#shared/teammate/sealed/opening/pick-ref.ts';
import type { AgentCore } from '../agent-core.ts';

/** `own` is this computer's list, and the answer where no other one has anything to say. */
export async function offerOfAll(
  { device, devices }: Pick<AgentCore, 'device' | 'devices'>,
  { id: askId, target }: ReceivedAsk,
  own: OfferPlaintext | null,
): Promise<OfferPlaintext | null> {
  const here = device.id;
  const keys = new Map((await devices.offerTo()).map(({ id, publicKey }) => [id, publicKey]));
  const opened = openOffers(target.offers, here, device.boxSecretKey, sanitizeOffer, {
    binding: { askId, targetId: target.id },
    senderKey: (id) => keys.get(id) ?? null,
  });
  if (opened.state !== 'opened' || opened.offer.agentDeviceId === here) return own;
  const { offer } = opened;
  const refFromHere = (key: string): string => {
    const { agentDeviceId = offer.agentDeviceId, ref } = splitPickRef(key);
    return agentDeviceId === here ? ref : `${agentDeviceId}:${ref}`;
  };
  const placed = <Row extends { ref: string }>(row: Row): Row => ({ ...row, ref: refFromHere(row.ref) });
  const { answers, which } = offer;
  return {
    ...offer,
    agentDeviceId: here,
    candidates: offer.candidates.map(placed),
    ...(answers && { answers: answers.map(placed) }),
    ...(which && {
      which: {
        ...which,
        options: which.options.map((option) => ({ ...option, refs: option.refs.map(refFromHere) })),
      },
    }),
  };
}
