// The side of a device that joins its person's others.
import { objectIn } from '../../values/given.ts';
import { isChainPin, isDeviceKeys } from '../chain/entry.ts';
import type { ChainPin, DeviceKeys } from '../records/trust.ts';
import { pairOf } from './add-device-link.ts';
import { commitmentOf, newNonce, pairingCode } from './pairing-code.ts';
import { decodePairingQr, encodePairingQr, newSecret, tagOf } from './pairing-text.ts';
import { type PairingRelay, proven, provenMessage } from './relay.ts';

export interface ShownQr {
  pairingId: string;
  qr: string;
  secret: string;
}

export async function joinerShowQr(relay: PairingRelay, userId: string, dev: DeviceKeys): Promise<ShownQr> {
  const pairingId = await relay.open({ msg: { how: 'qr' } });
  const secret = newSecret();
  const qr = encodePairingQr({ v: 1, pid: pairingId, u: tagOf(userId), ps: secret, dev });
  return { pairingId, qr, secret };
}

/** Null while the computer hasn't answered; "bad" when somebody else has. */
export async function joinerQrResult(
  relay: PairingRelay,
  { pairingId, secret }: ShownQr,
): Promise<ChainPin | 'bad' | null> {
  const { result } = await relay.get(pairingId);
  if (!result) return null;
  const pin = provenMessage(secret, { pairingId, slot: 'result' }, result)?.pin;
  return isChainPin(pin) ? pin : 'bad';
}

/** What a computer of this person shows; null for any other text. The computer learns of this device. */
export async function joinerScanQr(
  relay: PairingRelay,
  userId: string,
  dev: DeviceKeys,
  scanned: string,
): Promise<{ pairingId: string; pin: ChainPin; trusted: DeviceKeys } | null> {
  const shown = decodePairingQr(pairOf(scanned));
  if (!shown?.pin || shown.u !== tagOf(userId) || shown.pin.userId !== userId) return null;
  const { pid: pairingId, ps, pin, dev: trusted } = shown;
  await relay.put(pairingId, 'joiner', proven(ps, { pairingId, slot: 'joiner' }, { dev }));
  return { pairingId, pin, trusted };
}

export interface CodePairing {
  pairingId: string;
  r: string;
  /** The other device's first good answer. Nothing replaces it. */
  seen?: { dev: DeviceKeys; pin: ChainPin; n: string };
  /** The other device can read this one's keys. */
  revealed?: true;
}

export async function joinerOpenCode(relay: PairingRelay, dev: DeviceKeys): Promise<CodePairing> {
  const r = newNonce();
  const msg = { how: 'code', commitment: commitmentOf(dev, r), deviceId: dev.deviceId };
  return { pairingId: await relay.open({ msg }), r };
}

/** Null while the other device hasn't answered. */
export async function joinerCode(
  relay: Pick<PairingRelay, 'get' | 'put'>,
  pairing: CodePairing,
  dev: DeviceKeys,
): Promise<{ code: string; trusted: DeviceKeys; pin: ChainPin } | null> {
  if (!pairing.seen || !pairing.revealed) {
    const { trusted, reveal } = await relay.get(pairing.pairingId);
    pairing.seen ??= answerIn(trusted?.msg);
    if (!pairing.seen) return null;
    if (!reveal) await relay.put(pairing.pairingId, 'reveal', { msg: { dev, r: pairing.r } });
    pairing.revealed = true;
  }
  const { dev: trusted, pin, n } = pairing.seen;
  return { code: pairingCode(trusted, dev, pairing.r, n), trusted, pin };
}

function answerIn(msg: unknown): CodePairing['seen'] {
  const { dev, pin, n } = objectIn(msg);
  return isDeviceKeys(dev) && isChainPin(pin) && typeof n === 'string' && n ? { dev, pin, n } : undefined;
}

/** Whether the person has confirmed the code at the other device. */
export async function joinerCodeResult(relay: PairingRelay, { pairingId }: CodePairing): Promise<boolean> {
  return (await relay.get(pairingId)).result !== undefined;
}
