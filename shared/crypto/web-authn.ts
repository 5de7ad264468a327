// What a new passkey says of itself, and whether one has really signed.
import { toBase64Url } from './base64.ts';
import { Reader, spkiFromCose } from './cose-key.ts';
import { sha256Bytes } from './digests.ts';

const USER_PRESENT = 0x01;
const USER_VERIFIED = 0x04;
const HAS_CREDENTIAL = 0x40;

const FLAGS_AT = 32;
const ID_LENGTH_AT = 53;
const ID_AT = 55;

export interface NewCredential {
  id: Uint8Array;
  /** Of its public key. */
  spki: Uint8Array<ArrayBuffer>;
  /** Holds for the relying party's id, and for a person who was there and was recognised. */
  isFor(rpId: string): boolean;
}

/** The credential in a registration's attestation object; null when there is none, or its key is of another kind. */
export function credentialIn(attestationObject: Uint8Array): NewCredential | null {
  const data = authDataOf(attestationObject);
  if (!data || data.length < ID_AT || !(data[FLAGS_AT]! & HAS_CREDENTIAL)) return null;
  const keyAt = ID_AT + data[ID_LENGTH_AT]! * 256 + data[ID_LENGTH_AT + 1]!;
  const spki = keyAt < data.length ? spkiFromCose(data.subarray(keyAt)) : null;
  return spki && { id: data.subarray(ID_AT, keyAt), spki, isFor: (rpId) => isVerifiedFor(data, rpId) };
}

export function spkiFromAttestationObject(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  return credentialIn(bytes)?.spki ?? null;
}

export interface ClientData {
  type: 'webauthn.create' | 'webauthn.get';
  challenge: Uint8Array;
  rpId: string;
}

/** Whether a browser or phone has answered this challenge, on a page of this relying party. */
export function isClientDataFor(bytes: Uint8Array, { type, challenge, rpId }: ClientData): boolean {
  let said: Record<string, unknown>;
  try {
    said = Object(JSON.parse(new TextDecoder().decode(bytes)));
  } catch {
    return false;
  }
  const { origin } = said;
  if (said.type !== type || said.challenge !== toBase64Url(challenge) || said.crossOrigin === true)
    return false;
  if (typeof origin !== 'string' || !URL.canParse(origin)) return false;
  const { protocol, hostname: host } = new URL(origin);
  // Phones name their program in place of a page.
  return !/^https?:$/.test(protocol) || host === rpId || host.endsWith(`.${rpId}`);
}

export interface Assertion {
  authenticatorData: Uint8Array;
  clientDataJSON: Uint8Array<ArrayBuffer>;
  signature: Uint8Array;
}

/** Never fails: whatever is malformed wasn't signed. */
export async function isSignedByPasskey(
  spki: Uint8Array<ArrayBuffer>,
  { authenticatorData, clientDataJSON, signature }: Assertion,
  { challenge, rpId }: { challenge: Uint8Array; rpId: string },
): Promise<boolean> {
  const raw = rawSignature(signature);
  const asked = { type: 'webauthn.get', challenge, rpId } as const;
  if (!raw || !isVerifiedFor(authenticatorData, rpId) || !isClientDataFor(clientDataJSON, asked)) return false;
  const signed = Uint8Array.from([...authenticatorData, ...sha256Bytes(clientDataJSON)]);
  try {
    const key = await crypto.subtle.importKey('spki', spki, { name: 'ECDSA', namedCurve: 'P-256' }, false, [
      'verify',
    ]);
    return await crypto.subtle.verify({ name: 'ECDSA', hash: 'SHA-256' }, key, raw, signed);
  } catch {
    return false;
  }
}

function authDataOf(attestationObject: Uint8Array): Uint8Array | null {
  try {
    const object = new Reader(attestationObject).item();
    const data = object instanceof Map ? object.get('authData') : null;
    return data instanceof Uint8Array ? data : null;
  } catch {
    return null;
  }
}

function isVerifiedFor(data: Uint8Array, rpId: string): boolean {
  const asked = sha256Bytes(new TextEncoder().encode(rpId));
  const isThere = USER_PRESENT | USER_VERIFIED;
  return (
    data.length > FLAGS_AT &&
    asked.every((byte, at) => data[at] === byte) &&
    (data[FLAGS_AT]! & isThere) === isThere
  );
}

/** Two numbers of 32 bytes, as WebCrypto reads them, of the DER in which passkeys write them. */
function rawSignature(der: Uint8Array): Uint8Array<ArrayBuffer> | null {
  const raw = new Uint8Array(64);
  if (der[0] !== 0x30 || der[1] !== der.length - 2) return null;
  let at = 2;
  for (const end of [32, 64]) {
    const length = der[at + 1] ?? 0;
    const number = der.subarray(at + 2, at + 2 + length);
    const digits = number[0] === 0 ? number.subarray(1) : number;
    if (der[at] !== 0x02 || number.length !== length || digits.length > 32) return null;
    raw.set(digits, end - digits.length);
    at += 2 + length;
  }
  return at === der.length ? raw : null;
}
