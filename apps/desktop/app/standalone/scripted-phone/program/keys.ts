// The keys that the phone's program holds for its people. A real phone keeps them where no page can read them; here they lie
// in the browser's storage, and belong to nobody.
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import { refuse } from './refusal.ts';

/**
 * Makes, stores and uses key pairs in the browser's WebCrypto, and hands passkey requests on to
 * the browser. Pairs lie in localStorage under their use and owner: X25519 pairs for agreeing on
 * secrets, Ed25519 pairs for signing. Creating stores a pair and answers its public half; agreeing
 * and signing later load the private half by the same name, and fail if none was created. Errors
 * from passkey calls are turned into the phone's own refusal codes.
 */
type Bytes = Uint8Array<ArrayBuffer>;
type Call = (args: Record<string, string>) => Promise<unknown>;

interface KeptPair {
  publicKey: string;
  secret: JsonWebKey;
}

const { subtle } = crypto;

/** `deviceKey` is the person's device for the teammate, `privateKey` that for private copies, which signs, too. */
export function keyAnswers(): Record<string, Call> {
  return {
    'deviceKey.get': async ({ userId }) => {
      // Without a pair the key is null, even if facts are stored. With a pair but no facts,
      // spreading null adds nothing. The public key comes last, so a saved fact of that name can't
      // replace it.
      const pair = readPair('box', `device:${userId}`);
      return { key: pair && { ...read(`device-facts:${userId}`), publicKey: pair.publicKey } };
    },
    async 'deviceKey.create'({ userId }) {
      const { publicKey } = await newPair('box', `device:${userId}`);
      return { publicKey };
    },
    'deviceKey.save': async ({ userId, ...facts }) => keep(`device-facts:${userId}`, facts),
    'deviceKey.agree': ({ userId, peer }) => agreed(`device:${userId}`, peer!),
    // Removes the facts together with the pair, so that a device created later doesn't inherit
    // them.
    async 'deviceKey.delete'({ userId }) {
      for (const name of [`box:device:${userId}`, `device-facts:${userId}`])
        localStorage.removeItem(KEY + name);
    },

    // Both pairs must exist; with just one of them, the answer is null.
    async 'privateKey.get'({ userId }) {
      const [box, sign] = [readPair('box', `private:${userId}`), readPair('sign', `private:${userId}`)];
      return { key: box && sign && { boxKey: box.publicKey, signKey: sign.publicKey } };
    },
    async 'privateKey.create'({ userId }) {
      const box = await newPair('box', `private:${userId}`);
      const sign = await newPair('sign', `private:${userId}`);
      return { boxKey: box.publicKey, signKey: sign.publicKey };
    },
    'privateKey.agree': ({ userId, peer }) => agreed(`private:${userId}`, peer!),
    async 'privateKey.sign'({ userId, data }) {
      const key = await secretOf('sign', `private:${userId}`);
      const signature = await subtle.sign('Ed25519', key, b64ToBytes(data) as Bytes);
      return { sigBase64: bytesToB64(new Uint8Array(signature)) };
    },
  };
}

/** The browser makes and uses them; where it has none, the phone has none. */
export function passkeyAnswers(): Record<string, Call> {
  // The credential becomes JSON text, in which binary fields are base64url strings. The browser
  // may also answer null, which counts as cancelled.
  const result = (credential: Credential | null) =>
    credential
      ? { credential: JSON.stringify((credential as PublicKeyCredential).toJSON()) }
      : refuse('cancelled');
  return {
    'passkey.status': async () => ({
      available: await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable(),
      autofill: false,
    }),
    async 'passkey.create'({ options }) {
      const publicKey = PublicKeyCredential.parseCreationOptionsFromJSON(JSON.parse(options!));
      return result(await navigator.credentials.create({ publicKey }).catch(refused));
    },
    async 'passkey.get'({ options }) {
      const publicKey = PublicKeyCredential.parseRequestOptionsFromJSON(JSON.parse(options!));
      return result(await navigator.credentials.get({ publicKey }).catch(refused));
    },
  };
}

/**
 * A passkey that already exists is told apart by its message. NotAllowedError covers both a
 * dismissed and a timed-out prompt, so both arrive as cancelled.
 */
function refused(error: unknown): never {
  const { name } = error as Error;
  if (name === 'InvalidStateError') refuse('failed', 'failed: duplicate');
  refuse(name === 'NotAllowedError' ? 'cancelled' : 'failed');
}

/**
 * For user 7 the device pair lies under scripted-phone:key:box:device:7 and its facts under
 * scripted-phone:key:device-facts:7.
 */
const KEY = 'scripted-phone:key:';

/**
 * The pair must be extractable, because the private half is exported as a JWK for storage. A pair
 * already kept under the same use and name is overwritten.
 */
async function newPair(use: 'box' | 'sign', name: string): Promise<KeptPair> {
  const pair = (await (use === 'box'
    ? subtle.generateKey('X25519', true, ['deriveBits'])
    : subtle.generateKey('Ed25519', true, ['sign', 'verify']))) as CryptoKeyPair;
  const publicKey = bytesToB64(new Uint8Array(await subtle.exportKey('raw', pair.publicKey)));
  const kept = { publicKey, secret: await subtle.exportKey('jwk', pair.privateKey) };
  keep(`${use}:${name}`, kept);
  return kept;
}

/**
 * The imported key can't be exported again and has a single usage, the one that its algorithm
 * needs here.
 */
function secretOf(use: 'box' | 'sign', name: string): Promise<CryptoKey> {
  const { secret } = readPair(use, name) ?? refuse('failed', 'failed: no key');
  return subtle.importKey('jwk', secret, use === 'box' ? 'X25519' : 'Ed25519', false, [
    use === 'box' ? 'deriveBits' : 'sign',
  ]);
}

/**
 * WebCrypto wants no usages for an X25519 public key, hence the empty list. The 256 bits are the
 * raw 32-byte shared secret, the same that the peer gets from its own private key and this public
 * one.
 */
async function agreed(name: string, peer: string): Promise<{ sharedBase64: string }> {
  const theirs = await subtle.importKey('raw', b64ToBytes(peer) as Bytes, 'X25519', false, []);
  const mine = await secretOf('box', name);
  const shared = await subtle.deriveBits({ name: 'X25519', public: theirs }, mine, 256);
  return { sharedBase64: bytesToB64(new Uint8Array(shared)) };
}

function readPair(use: 'box' | 'sign', name: string): KeptPair | null {
  return read(`${use}:${name}`) as KeptPair | null;
}

/**
 * A name that isn't stored is read as the text null, which parses to null instead of throwing.
 */
function read(name: string): object | null {
  return JSON.parse(localStorage.getItem(KEY + name) ?? 'null');
}

function keep(name: string, value: object): void {
  localStorage.setItem(KEY + name, JSON.stringify(value));
}
