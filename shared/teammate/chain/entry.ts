// What one entry of a person's device log has to be, whoever sent it. Whether it may follow the entries before it is
// judged by `verify-chain.ts`.
import { b64ToBytes, bytesToB64 } from '../../crypto/base64.ts';
import { sha256Hex } from '../../crypto/digests.ts';
import { isPublicKey } from '../../crypto/envelope.ts';
import { objectIn } from '../../values/given.ts';
import { HASH_RE, isId, isRev } from '../patterns.ts';
import type {
  ChainPin,
  ConfirmedKind,
  DeviceKeys,
  TrustEntry,
  TrustHead,
  UnlockKey,
} from '../records/trust.ts';
import { canonicalJson } from './canonical-json.ts';

/**
 * As `rootIdOf` writes it: lower case only, so that one id has one text.
 */
const ROOT_ID_RE = /^[0-9a-f]{32}$/;
const KEEP_MAX = 64;

export const CONFIRMED_KINDS = ['computer', 'phone', 'browser'] as const satisfies ConfirmedKind[];

/**
 * Takes the fields that all entries share out of the body first, then judges the rest by its type.
 * Only the form counts: `sig` is merely measured here, and fields that aren't named are ignored.
 */
export function isTrustEntry(value: unknown): value is TrustEntry {
  const { seq, prev, sig, body } = objectIn(value);
  if (!isRev(seq) || !(prev === '' || isHash(prev)) || !isText(sig, 120)) return false;
  const { v, userId, at, epoch, rootId, type, ...more } = objectIn(body);
  if (v !== 1 || !isText(userId, 64) || !isText(at, 40) || !isRev(epoch) || epoch < 1) return false;
  if (typeof rootId !== 'string' || !ROOT_ID_RE.test(rootId)) return false;
  switch (type) {
    case 'root':
      // The id must come from the very key in the body, so nobody can begin a log under another
      // device's root id. A reset is bound in the same way, but may have a later epoch.
      return isDeviceKeys(more) && epoch === 1 && rootId === rootIdOf(more.signPk);
    case 'reset':
      return isDeviceKeys(more) && rootId === rootIdOf(more.signPk) && isOptional(more.fromDeviceName, 80);
    case 'device':
      return isDeviceKeys(more) && isIssuer(more) && isOptionalKind(more.confirmedAs);
    case 'revoke':
      return isId(more.deviceId) && typeof more.cascade === 'boolean' && isKept(more.keep) && isIssuer(more);
    case 'reset-rejected':
      return isHash(more.resetHash) && isIssuer(more);
    case 'rekey':
      // A device changes its own box key and no other's. Its signing key isn't part of this, so
      // its later entries are still checked against the same one.
      return isIssuer(more) && more.issuer === more.deviceId && isPublicKey(more.boxPk);
    default:
      return false;
  }
}

/**
 * Other fields may stand beside these, as in an entry's body. `uvKey` may be missing, but null
 * doesn't count as missing.
 */
export function isDeviceKeys(value: unknown): value is DeviceKeys {
  const { deviceId, kind, platform, signPk, boxPk, uvKey } = objectIn(value);
  return (
    isId(deviceId) &&
    (kind === 'agent' || kind === 'client') &&
    isText(platform, 300) &&
    isSignPublicKey(signPk) &&
    isPublicKey(boxPk) &&
    (uvKey === undefined || isUnlockKey(uvKey))
  );
}

/** In one writing only: the log tells keys apart as texts. */
export function isSignPublicKey(value: unknown): value is string {
  const bytes = b64ToBytes(value);
  // 32 bytes leave two spare bits in the last base64 digit, so several texts can stand for one
  // key, as "AAE=" and "AAF=" can for the same two bytes. Writing the bytes again and comparing
  // lets only one through.
  return bytes?.length === 32 && bytesToB64(bytes) === value;
}

export function isConfirmedKind(value: unknown): value is ConfirmedKind {
  return (CONFIRMED_KINDS as readonly unknown[]).includes(value);
}

export function isChainPin(value: unknown): value is ChainPin {
  const { userId, rootId, rootSignPk, epoch } = objectIn(value);
  return isText(userId, 64) && typeof rootId === 'string' && isSignPublicKey(rootSignPk) && isRev(epoch);
}

export function isTrustHead(value: unknown): value is TrustHead {
  const { seq, hash } = objectIn(value);
  return isRev(seq) && isHash(hash);
}

/** Names a log, or a new start of one, by the key of the device that began it. */
export function rootIdOf(signPk: string): string {
  // The first 32 of 64 hexadecimal digits, as `ROOT_ID_RE` wants them. The label is part of what
  // is hashed: with another one, no pin or log written before would match.
  return sha256Hex(new TextEncoder().encode(`lx-root\n${signPk}`)).slice(0, 32);
}

/** Also of the signature: a signed entry can't be exchanged for another one that says the same. */
export function entryHash({ seq, prev, body, sig }: TrustEntry): string {
  // Canonical, so that the order of members in a received entry doesn't matter. As `prev` is
  // included, the hash of the last entry stands for all before it, and one head is enough to
  // compare whole logs.
  return sha256Hex(new TextEncoder().encode(canonicalJson({ seq, prev, body, sig })));
}

function isIssuer({ issuer, issuerSignPk }: Record<string, unknown>): boolean {
  return isId(issuer) && isSignPublicKey(issuerSignPk);
}

function isUnlockKey(value: unknown): value is UnlockKey {
  const { alg, pk, credId, rpId } = objectIn(value);
  return alg === 'webauthn' && isText(pk, 400) && isText(credId, 1400) && isText(rpId, 253);
}

function isKept(value: unknown): boolean {
  // The length comes first, so an overlong list is refused without a look at its ids.
  return Array.isArray(value) && value.length <= KEEP_MAX && value.every(isId);
}

function isHash(value: unknown): value is string {
  return typeof value === 'string' && HASH_RE.test(value);
}

function isText(value: unknown, most: number): value is string {
  // Counts UTF-16 units, not bytes, and lets an empty text pass.
  return typeof value === 'string' && value.length <= most;
}

/**
 * Only undefined counts as absent; null is refused.
 */
const isOptional = (value: unknown, most: number) => value === undefined || isText(value, most);
const isOptionalKind = (value: unknown) => value === undefined || isConfirmedKind(value);
