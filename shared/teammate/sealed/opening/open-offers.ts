// A person's computers seal what they have found for each device that may decide. This device opens what was sealed for it,
// and believes only a list that is bound to this ask and was sealed by the computer that it names.
import type { DeviceKey } from '../../../crypto/device-key.ts';
import { openJson, openJsonWithKey, sealedBy } from '../../../crypto/envelope.ts';
import { isId } from '../../patterns.ts';
import type { AskBinding, OfferOpenState, OfferPlaintext, SealedOffer } from '../../records/offers.ts';
import { mergeOffers, type OpenedList } from './merge-offers.ts';

export interface SenderChecks {
  binding: AskBinding;
  /** The key with which a computer has to have sealed; null when none is known. */
  senderKey?: (agentDeviceId: string) => string | null | undefined;
  /** Unless it is given as false, nothing passes that can't be proven. */
  strict?: boolean;
}

/** The record to use, or nothing to drop it. */
export type ShapeOffer = (plain: unknown) => OfferPlaintext | null | undefined;

export function openOffers(
  offers: readonly SealedOffer[] | null | undefined,
  deviceId: string,
  secretKey: string,
  shape: ShapeOffer = withoutPad,
  checks?: SenderChecks,
): OfferOpenState {
  const mine = envelopesFor(offers, deviceId);
  const plains = mine.map(({ envelope }) => openJson(envelope, secretKey));
  return stateOf(offers, mine, plains, shape, checks);
}

export async function openOffersWithKey(
  offers: readonly SealedOffer[] | null | undefined,
  deviceId: string,
  key: DeviceKey,
  shape: ShapeOffer = withoutPad,
  checks?: SenderChecks,
): Promise<OfferOpenState> {
  const mine = envelopesFor(offers, deviceId);
  const plains = await Promise.all(mine.map(({ envelope }) => openJsonWithKey(envelope, key)));
  return stateOf(offers, mine, plains, shape, checks);
}

interface Sealed {
  entry: SealedOffer;
  envelope: unknown;
}

function envelopesFor(offers: unknown, deviceId: string): Sealed[] {
  if (!Array.isArray(offers)) return [];
  return offers.flatMap((entry: SealedOffer) => {
    const seals = Object(entry).offer;
    const envelope = Object(seals) === seals && Object.hasOwn(seals, deviceId) ? seals[deviceId] : null;
    return envelope ? [{ entry, envelope }] : [];
  });
}

function stateOf(
  offers: unknown,
  mine: readonly Sealed[],
  plains: readonly unknown[],
  shape: ShapeOffer,
  checks: SenderChecks | undefined,
): OfferOpenState {
  if (!Array.isArray(offers) || !offers.length) return { state: 'none' };
  if (!mine.length) return { state: 'other-device' };
  const [first, ...others] = mine.flatMap(({ entry, envelope }, index): OpenedList[] => {
    const { agentDeviceId, agentName } = entry;
    const opened = plains[index];
    if (!opened || (checks && !offerPasses(envelope, opened, agentDeviceId, checks))) return [];
    const plain = shape(opened);
    if (plain?.v !== 1 || !Array.isArray(plain.candidates)) return [];
    if (plain.agentDeviceId !== undefined && plain.agentDeviceId !== agentDeviceId) return [];
    return [{ agentDeviceId, computer: agentName ?? '', plain }];
  });
  if (!first) return { state: 'failed' };
  return { state: 'opened', offer: mergeOffers([first, ...others]), computers: 1 + others.length };
}

/** Whether an opened record belongs to this ask. */
export function bindingState(plain: unknown, expected: AskBinding): 'match' | 'wrong' | 'missing' {
  const { askId, targetId } = Object(plain) as Partial<AskBinding>;
  if (askId === undefined && targetId === undefined) return 'missing';
  if (!isId(askId) || !isId(targetId)) return 'wrong';
  return askId === expected.askId && targetId === expected.targetId ? 'match' : 'wrong';
}

export function offerPasses(
  envelope: unknown,
  plain: unknown,
  agentDeviceId: string,
  { binding, senderKey, strict = true }: SenderChecks,
): boolean {
  const bound = bindingState(plain, binding);
  if (bound === 'wrong' || (bound === 'missing' && strict)) return false;
  if (!senderKey || !strict) return true;
  try {
    const key = senderKey(agentDeviceId);
    return Boolean(key) && sealedBy(envelope, key!);
  } catch {
    return false;
  }
}

function withoutPad(plain: unknown): OfferPlaintext {
  const { pad: _, ...offer } = plain as OfferPlaintext & { pad?: string };
  return offer;
}
