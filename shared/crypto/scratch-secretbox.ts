// NaCl's secretbox over a libsodium that is already there. It works in one area of the library's own memory and wipes it
// after each call: the library's wrappers would leave plaintext lying there.

export const SECRETBOX_KEY_BYTES = 32;
export const SECRETBOX_NONCE_BYTES = 24;
/** The authenticator, which comes before the encrypted bytes. */
export const SECRETBOX_TAG_BYTES = 16;

export interface Secretbox {
  name: string;
  ready: Promise<void>;
  seal(plain: Uint8Array, nonce: Uint8Array, key: Uint8Array): Uint8Array<ArrayBuffer>;
  /** Null when the bytes were not sealed under this key and nonce, or have changed since. `room` gives the plaintext its place. */
  open(
    sealed: Uint8Array,
    nonce: Uint8Array,
    key: Uint8Array,
    room?: (bytes: number) => Uint8Array<ArrayBuffer>,
  ): Uint8Array<ArrayBuffer> | null;
  /** Seals into `out`, which has exactly the sealed length. */
  sealInto?(out: Uint8Array, plain: Uint8Array, nonce: Uint8Array, key: Uint8Array): void;
}

/** `sodium` is the library as its wrappers export it. */
export function scratchSecretbox(name: string, sodium: object, ready: Promise<void>): Secretbox {
  const memory = (sodium as { libsodium: SodiumMemory }).libsodium;
  const area = { address: 0, size: 0 };

  function sealInto(out: Uint8Array, plain: Uint8Array, nonce: Uint8Array, key: Uint8Array): void {
    if (key.length !== SECRETBOX_KEY_BYTES || nonce.length !== SECRETBOX_NONCE_BYTES) {
      throw new Error('secretbox: bad key or nonce length');
    }
    if (out.length !== plain.length + SECRETBOX_TAG_BYTES) throw new Error('secretbox: bad output length');
    inMemory(key, nonce, plain, SECRETBOX_TAG_BYTES, (at) => {
      memory._crypto_secretbox_detached(at + PLAIN, at + TAG, at + PLAIN, plain.length, 0, at + NONCE, at);
      out.set(memory.HEAPU8.subarray(at + TAG, at + PLAIN + plain.length));
    });
  }

  /** Puts the bytes `offset` after the tag's place, works on them, and leaves nothing behind. */
  function inMemory<T>(
    key: Uint8Array,
    nonce: Uint8Array,
    bytes: Uint8Array,
    offset: number,
    work: (address: number) => T,
  ): T {
    const used = TAG + offset + bytes.length;
    if (area.size < used) {
      if (area.address) memory._free(area.address);
      area.size = 0;
      area.address = memory._malloc(used);
      if (!area.address) throw new Error('secretbox: out of memory');
      area.size = used;
    }
    const at = area.address;
    memory.HEAPU8.set(key, at);
    memory.HEAPU8.set(nonce, at + NONCE);
    memory.HEAPU8.set(bytes, at + TAG + offset);
    try {
      return work(at);
    } finally {
      memory.HEAPU8.fill(0, at, at + used);
    }
  }

  return {
    name,
    ready,
    seal(plain, nonce, key) {
      const sealed = new Uint8Array(plain.length + SECRETBOX_TAG_BYTES);
      sealInto(sealed, plain, nonce, key);
      return sealed;
    },
    open(sealed, nonce, key, room = (bytes) => new Uint8Array(bytes)) {
      const length = sealed.length - SECRETBOX_TAG_BYTES;
      if (length < 0 || nonce.length !== SECRETBOX_NONCE_BYTES || key.length !== SECRETBOX_KEY_BYTES)
        return null;
      return inMemory(key, nonce, sealed, 0, (at) => {
        const plain = at + PLAIN;
        const refused = memory._crypto_secretbox_open_detached(
          plain,
          plain,
          at + TAG,
          length,
          0,
          at + NONCE,
          at,
        );
        if (refused) return null;
        const opened = room(length);
        opened.set(memory.HEAPU8.subarray(plain, plain + length));
        return opened;
      });
    },
    sealInto,
  };
}

// The area holds the key, the nonce, then the tag directly before the bytes, as a sealed value has it.
const NONCE = 32;
const TAG = 64;
const PLAIN = TAG + SECRETBOX_TAG_BYTES;

/** The part of the compiled library that its wrappers use themselves. Its memory is replaced when it grows. */
interface SodiumMemory {
  HEAPU8: Uint8Array<ArrayBuffer>;
  _malloc(bytes: number): number;
  _free(address: number): void;
  _crypto_secretbox_detached(
    sealed: number,
    tag: number,
    plain: number,
    lengthLow: number,
    lengthHigh: number,
    nonce: number,
    key: number,
  ): number;
  _crypto_secretbox_open_detached(
    plain: number,
    sealed: number,
    tag: number,
    lengthLow: number,
    lengthHigh: number,
    nonce: number,
    key: number,
  ): number;
}
