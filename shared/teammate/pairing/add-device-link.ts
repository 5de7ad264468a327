// A pairing as a link, for phones whose camera opens links. What it holds stands behind the "#": no service sees it.
import { ADD_DEVICE_PATH } from './add-device-path.ts';
import { packPairingQr, unpackPairingQr } from './packed-pairing.ts';
import { decodePairingQr, PAIRING_PREFIX } from './pairing-text.ts';

/** A code that signs the new device in, too. */
export function isLinkCode(value: unknown): value is string {
  return typeof value === 'string' && /^[\w-]{16,128}$/.test(value);
}

/** Fails with "BadPair" when `pair` is no pairing text. */
export function encodeAddDeviceLink(
  webOrigin: string,
  { pair, sign }: { pair: string; sign?: string },
): string {
  if (!pair.startsWith(PAIRING_PREFIX)) throw new Error('BadPair');
  const packed = packPairingQr(pair);
  const part = packed ? `k=${packed}` : `p=${urlSafe(pair.slice(PAIRING_PREFIX.length))}`;
  const signed = isLinkCode(sign) ? `&s=${sign}` : '';
  return `${webOrigin.replace(/\/+$/, '')}${ADD_DEVICE_PATH}#${part}${signed}`;
}

/** The pairing text in such a link, or the text itself where it is one; null for anything else. */
export function pairOf(scanned: string): string | null {
  const text = scanned.trim();
  if (decodePairingQr(text)) return text;
  const parts = new URLSearchParams(text.split('#')[1] ?? '');
  const [packed, plain] = [parts.get('k'), parts.get('p')];
  const pair = packed
    ? unpackPairingQr(packed)
    : plain && PAIRING_PREFIX + plain.replaceAll('-', '+').replaceAll('_', '/');
  return pair && decodePairingQr(pair) ? pair : null;
}

/** With its padding. */
const urlSafe = (b64: string) => b64.replaceAll('+', '-').replaceAll('/', '_');
