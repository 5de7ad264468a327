// Whether the makers of the program have signed a web build.
import { createPublicKey, verify } from 'node:crypto';

/**
 * An Ed25519 signature over the manifest's bytes. The signature is base64, and so is the public key, in the form that
 * `openssl pkey -pubout -outform DER` gives. Whatever is malformed is no signature.
 */
export function signatureValid(bytes: Uint8Array, signature: string, publicKey: string): boolean {
  try {
    const key = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' });
    return (
      key.asymmetricKeyType === 'ed25519' && verify(null, bytes, key, Buffer.from(signature.trim(), 'base64'))
    );
  } catch {
    return false;
  }
}
