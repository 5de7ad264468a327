// A device's box key whose secret stays where it is kept: in the browser's key store or with the phone's shell.
import { b64ToBytes, bytesToB64 } from './base64.ts';
import { sodium } from './sodium.ts';

export interface DeviceKey {
  publicKey: string;
  /** The key that NaCl's box derives for this device and the other; whoever asked wipes it after use. */
  deriveShared(peerPublicKey: string): Promise<Uint8Array>;
}

/** `agree` answers the raw X25519 secret of this device's key and the given public key. */
export function nativeDeviceKey(
  publicKey: string,
  agree: (peerPublicKey: string) => Promise<Uint8Array>,
): DeviceKey {
  return {
    publicKey,
    async deriveShared(peerPublicKey) {
      const secret = await agree(peerPublicKey);
      try {
        return sodium.crypto_core_hsalsa20(new Uint8Array(16), secret, null);
      } finally {
        secret.fill(0);
      }
    },
  };
}

/** Of a secret key that is at hand, in base64. */
export function rawDeviceKey(secretKey: string): DeviceKey {
  const secret = b64ToBytes(secretKey);
  if (secret?.length !== 32) throw new Error('teammate-crypto: bad sender key');
  const publicKey = bytesToB64(sodium.crypto_scalarmult_base(secret));
  return nativeDeviceKey(publicKey, async (peerPublicKey) => {
    const peer = b64ToBytes(peerPublicKey);
    if (!peer) throw new Error('teammate-crypto: bad recipient key');
    return sodium.crypto_scalarmult(secret, peer);
  });
}

export function webCryptoDeviceKey(privateKey: CryptoKey, publicKey: string, subtle: SubtleCrypto): DeviceKey {
  return nativeDeviceKey(publicKey, async (peerPublicKey) => {
    const bytes = b64ToBytes(peerPublicKey);
    if (!bytes) throw new Error('teammate-crypto: bad recipient key');
    const peer = await subtle.importKey('raw', bytes, { name: 'X25519' }, false, []);
    return new Uint8Array(await subtle.deriveBits({ name: 'X25519', public: peer }, privateKey, 256));
  });
}

/** The private key can be used by this browser and read by nobody. */
export async function generateWebCryptoDeviceKey(
  subtle: SubtleCrypto,
): Promise<{ privateKey: CryptoKey; publicKey: string }> {
  const pair = (await subtle.generateKey({ name: 'X25519' }, false, ['deriveBits'])) as unknown as KeyHandles;
  const publicKey = new Uint8Array(await subtle.exportKey('raw', pair.publicKey));
  return { privateKey: pair.privateKey, publicKey: bytesToB64(publicKey) };
}

export async function hasX25519WebCrypto(subtle: SubtleCrypto | undefined): Promise<boolean> {
  try {
    return Boolean(subtle && (await generateWebCryptoDeviceKey(subtle)));
  } catch {
    return false;
  }
}

interface KeyHandles {
  privateKey: CryptoKey;
  publicKey: CryptoKey;
}
