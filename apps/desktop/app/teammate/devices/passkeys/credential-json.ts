// Options and credentials of passkeys in the JSON forms in which they travel, and as the browser wants them.
import { fromBase64Url, toBase64Url } from '#shared/crypto/base64.ts';
import type { CredentialJSON, PasskeyOptions } from '#shared/service/passkeys.ts';

/** Nothing is the empty text. */
export function bytesToB64u(buffer: BufferSource | null | undefined): string {
  if (!buffer) return '';
  // A view may cover just part of its buffer, so its offset and length must go along. Bytes 1 to 3
  // of [1, 2, 3, 4] encode 2 and 3 as 'AgM'; the bare buffer would encode all four.
  return toBase64Url(
    ArrayBuffer.isView(buffer)
      ? new Uint8Array(buffer.buffer, buffer.byteOffset, buffer.byteLength)
      : new Uint8Array(buffer),
  );
}

export function credentialToJSON(credential: PublicKeyCredential): CredentialJSON {
  // The browser keeps these fields as getters on the prototype, where a spread would miss them, so
  // they are read by name.
  const { id, rawId, type, authenticatorAttachment, response } = credential;
  // Only the answer to a creation has an `attestationObject`, and its presence picks the
  // converter. An attachment that the browser doesn't report is left out, which `addPasskey`
  // relies on for its fallback.
  return {
    id,
    rawId: bytesToB64u(rawId),
    type,
    ...(authenticatorAttachment && { authenticatorAttachment }),
    clientExtensionResults: orElse(() => credential.getClientExtensionResults(), {}),
    response: 'attestationObject' in response ? madeToJSON(response as never) : usedToJSON(response as never),
  };
}

export function creationOptions(json: PasskeyOptions): PublicKeyCredentialCreationOptions {
  // The fields that hold binary values are taken out and decoded; the others pass through as the
  // service sent them.
  const { user, challenge, excludeCredentials, ...options } = json;
  return {
    ...options,
    user: { ...user, id: bytesOf(user.id) },
    challenge: bytesOf(challenge),
    excludeCredentials: excludeCredentials?.map(({ id, transports, ...known }) => ({
      ...known,
      id: bytesOf(id),
      ...(transports && { transports: transports as AuthenticatorTransport[] }),
    })),
  };
}

function madeToJSON(response: AuthenticatorAttestationResponse): CredentialJSON['response'] {
  return {
    clientDataJSON: bytesToB64u(response.clientDataJSON),
    attestationObject: bytesToB64u(response.attestationObject),
    transports: orElse(() => response.getTransports(), []),
  };
}

function usedToJSON(response: AuthenticatorAssertionResponse): CredentialJSON['response'] {
  // `userHandle` may be null, and is then left out instead of being sent as an empty text.
  return {
    clientDataJSON: bytesToB64u(response.clientDataJSON),
    authenticatorData: bytesToB64u(response.authenticatorData),
    signature: bytesToB64u(response.signature),
    ...(response.userHandle && { userHandle: bytesToB64u(response.userHandle) }),
  };
}

function bytesOf(text: string): Uint8Array<ArrayBuffer> {
  // Text that can't be decoded becomes zero bytes instead of an exception here.
  return fromBase64Url(text) ?? new Uint8Array();
}

/** Older browsers miss some of these. */
function orElse<T>(read: () => T | null | undefined, otherwise: T): T {
  // Covers both a method that is absent, whose call throws, and one that answers null or
  // undefined.
  try {
    return read() ?? otherwise;
  } catch {
    return otherwise;
  }
}
