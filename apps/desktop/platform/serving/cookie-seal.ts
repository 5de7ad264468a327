// The other server's cookies lie in the browser, which sends them to every port of this computer: there they are sealed, and good for
// nobody but us.
import { createCipheriv, createDecipheriv, createHmac } from 'node:crypto';
import { ownKey } from '../user-data.ts';

const CIPHER = 'aes-256-gcm';
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

export interface CookieSeal {
  seal(name: string, value: string): string;
  /** Null for what wasn't sealed here, under this name. Whoever listens at another port can put such a cookie there. */
  open(name: string, sealed: string): string | null;
}

/** The key lies in the folder of the settings. */
export function cookieSeal(userData: string): CookieSeal {
  let known: Buffer | null = null;
  const key = () => (known ??= ownKey(userData, 'cookie-key.json'));
  return {
    seal(name, value) {
      // The same again for the same value: the browser has nothing new to keep.
      const nonce = createHmac('sha256', key()).update(`${name}=${value}`).digest().subarray(0, NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, key(), nonce).setAAD(Buffer.from(name));
      const sealed = [cipher.update(value, 'utf8'), cipher.final()];
      return Buffer.concat([nonce, ...sealed, cipher.getAuthTag()]).toString('base64url');
    },
    open(name, sealed) {
      const bytes = Buffer.from(sealed, 'base64url');
      if (bytes.length < NONCE_BYTES + TAG_BYTES) return null;
      const nonce = bytes.subarray(0, NONCE_BYTES);
      const decipher = createDecipheriv(CIPHER, key(), nonce, { authTagLength: TAG_BYTES });
      decipher.setAAD(Buffer.from(name)).setAuthTag(bytes.subarray(-TAG_BYTES));
      try {
        const value = [decipher.update(bytes.subarray(NONCE_BYTES, -TAG_BYTES)), decipher.final()];
        return Buffer.concat(value).toString('utf8');
      } catch {
        return null;
      }
    },
  };
}
