// A passkey of this device that the service never hears of. With it the person confirms what is delicate, and their
// computers check it.
import { fromBase64Url } from '#shared/crypto/base64.ts';
import { spkiFromAttestationObject } from '#shared/crypto/web-authn.ts';
import { isNativeShell, nativeCall } from '../../../core/phone/bridge.ts';
import { TEAMMATE_PRODUCT } from '../../../core/words/translate.ts';
import { bytesToB64u } from './credential-json.ts';
import { credentialFromNative, hasNativePasskeys } from './native-passkeys.ts';
import { answerOf } from './passkey-support.ts';

type Bytes = Uint8Array<ArrayBuffer>;

/**
 * One shape for the browser's ceremonies and the phone program's, so callers needn't know which
 * they have. `credId` is base64url text, to be kept by the caller and handed back to `get`; null
 * means that no usable result came back, while a refused or failed ceremony may reject.
 */
export interface UnlockKeys {
  rpId(): string;
  /** Never fails. */
  available(): Promise<boolean>;
  /** `spki` is the public key as a SubjectPublicKeyInfo. */
  create(userId: string, challenge: Bytes, rpId: string): Promise<{ credId: string; spki: Bytes } | null>;
  get(
    credId: string,
    challenge: Bytes,
    rpId: string,
  ): Promise<{ authenticatorData: Bytes; clientDataJSON: Bytes; signature: Bytes } | null>;
}

const ES256 = { type: 'public-key', alg: -7 } as const;
const TIMEOUT_MS = 60_000;
/**
 * WebAuthn allows at most 64 bytes for a user's id.
 */
const USER_ID_MAX = 64;

/** Null where this page can use none. */
export function browserWebAuthn(): UnlockKeys | null {
  // Checked first: inside the phone program the answer is its own keys or null, without falling
  // back to the browser's interface.
  if (isNativeShell()) return nativeWebAuthn();
  if (!globalThis.navigator?.credentials || !globalThis.PublicKeyCredential) return null;
  return {
    rpId: () => location.hostname,
    available: () => answerOf(() => PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable()),
    async create(userId, challenge, rpId) {
      // The cut is made in characters before encoding, so the bytes match the limit for ids in
      // plain ASCII.
      const id = new TextEncoder().encode(userId.slice(0, USER_ID_MAX));
      // Asks for this device's own authenticator with verification of the person. The key needn't
      // be discoverable, because `get` names it by its id.
      const publicKey: PublicKeyCredentialCreationOptions = {
        challenge,
        rp: { id: rpId, name: TEAMMATE_PRODUCT.fullName },
        user: { id, name: 'teammate', displayName: TEAMMATE_PRODUCT.name },
        pubKeyCredParams: [ES256],
        authenticatorSelection: {
          authenticatorAttachment: 'platform',
          userVerification: 'required',
          residentKey: 'discouraged',
        },
        timeout: TIMEOUT_MS,
        attestation: 'none',
      };
      const made = (await navigator.credentials.create({ publicKey })) as PublicKeyCredential | null;
      // The browser hands out the key as a SubjectPublicKeyInfo already, so the attestation
      // needn't be parsed. It gives null for a key it can't express, and then the whole result is
      // null.
      const spki = (made?.response as AuthenticatorAttestationResponse | undefined)?.getPublicKey();
      return made && spki ? { credId: bytesToB64u(made.rawId), spki: new Uint8Array(spki) } : null;
    },
    async get(credId, challenge, rpId) {
      const id = fromBase64Url(credId);
      // An id that can't be decoded ends here, before the person sees a prompt.
      if (!id) return null;
      // Allows just the one credential, so another passkey for the same host can't answer.
      const publicKey: PublicKeyCredentialRequestOptions = {
        challenge,
        rpId,
        allowCredentials: [{ type: 'public-key', id }],
        userVerification: 'required',
        timeout: TIMEOUT_MS,
      };
      const used = (await navigator.credentials.get({ publicKey })) as PublicKeyCredential | null;
      const said = used?.response as AuthenticatorAssertionResponse | undefined;
      // These are the raw bytes that the signature covers or consists of, so they are passed on
      // without being parsed.
      return said
        ? {
            authenticatorData: new Uint8Array(said.authenticatorData),
            clientDataJSON: new Uint8Array(said.clientDataJSON),
            signature: new Uint8Array(said.signature),
          }
        : null;
    },
  };
}

export function nativeWebAuthn(): UnlockKeys | null {
  const host = globalThis.location?.hostname;
  // The host is checked first because `hasNativePasskeys` also claims the bridge. `rpId` later
  // answers with this host.
  return host && hasNativePasskeys() ? shellWebAuthn(host, nativeCall) : null;
}

/** Failures of `call` reach the caller. */
export function shellWebAuthn(
  host: string,
  call: (name: string, args?: unknown) => Promise<unknown>,
): UnlockKeys {
  // Binary fields must be base64url text by now, since the options travel as JSON. An empty answer
  // and an unreadable credential both give null.
  async function credentialOf(name: string, options: object) {
    const answer = Object(await call(name, { options: JSON.stringify(options) })) as { credential?: unknown };
    return credentialFromNative(answer.credential);
  }
  return {
    rpId: () => host,
    // A failed status call counts as not available, unlike failures of the two ceremonies, which
    // reach the caller.
    available: () => answerOf(async () => Object(await call('passkey.status')).available === true),
    async create(userId, challenge, rpId) {
      const made = await credentialOf('passkey.create', {
        challenge: bytesToB64u(challenge),
        rp: { id: rpId, name: 'unlock' },
        user: { id: bytesToB64u(new TextEncoder().encode(userId)), name: 'teammate', displayName: 'teammate' },
        pubKeyCredParams: [ES256],
        authenticatorSelection: { authenticatorAttachment: 'platform', userVerification: 'required' },
        attestation: 'none',
      });
      // The program's credential has no ready public key, so it is taken out of the attestation
      // object. If `made` is null, nothing is decoded and the result is null.
      const object = fromBase64Url(made?.response.attestationObject);
      const spki = object && spkiFromAttestationObject(object);
      // `rawId` is base64url text already, so `get` can put it into `allowCredentials` unchanged.
      return made && spki ? { credId: made.rawId, spki } : null;
    },
    async get(credId, challenge, rpId) {
      const used = await credentialOf('passkey.get', {
        challenge: bytesToB64u(challenge),
        rpId,
        allowCredentials: [{ type: 'public-key', id: credId }],
        userVerification: 'required',
      });
      // `Object` makes a null credential read as one without fields, so it ends in null below
      // instead of throwing.
      const { authenticatorData, clientDataJSON, signature } = Object(used?.response) as Record<
        string,
        unknown
      >;
      const said = [authenticatorData, clientDataJSON, signature].map(fromBase64Url);
      const [data, client, signed] = said;
      // All three parts are needed to check a signature, so one that is missing or can't be
      // decoded voids the whole.
      return data && client && signed
        ? { authenticatorData: data, clientDataJSON: client, signature: signed }
        : null;
    },
  };
}
