// The public key of a passkey, as browsers and phones hand it out: a COSE key, written in CBOR. Only what such a key needs
// is read, within limits, since the bytes come from outside.

const DEPTH_MAX = 16;
const ITEMS_MAX = 256;
const PAIRS_MAX = 64;

/** Reads CBOR items one after another. Fails with a message that begins "cbor:". */
export class Reader {
  readonly #bytes: Uint8Array;
  #at = 0;

  constructor(bytes: Uint8Array) {
    this.#bytes = bytes;
  }

  item(depth = 0): unknown {
    if (depth > DEPTH_MAX) throw new Error('cbor: deep');
    const head = this.#byte();
    const [type, info] = [head >> 5, head & 31];
    if (type === 7) return simple(info);
    if (type === 6) throw new Error('cbor: type');
    const argument = this.#argument(info);
    switch (type) {
      case 0:
        return argument;
      case 1:
        return -1 - argument;
      case 2:
        return this.#take(argument);
      case 3:
        return new TextDecoder('utf-8', { ignoreBOM: true }).decode(this.#take(argument));
      case 4:
        if (argument > ITEMS_MAX) throw new Error('cbor: big');
        return Array.from({ length: argument }, () => this.item(depth + 1));
      default: {
        if (argument > PAIRS_MAX) throw new Error('cbor: big');
        const map = new Map<unknown, unknown>();
        for (let pair = 0; pair < argument; pair++) {
          const key = this.item(depth + 1);
          map.set(key, this.item(depth + 1));
        }
        return map;
      }
    }
  }

  #byte(): number {
    const byte = this.#bytes[this.#at++];
    if (byte === undefined) throw new Error('cbor: short');
    return byte;
  }

  /** A view into the input. */
  #take(length: number): Uint8Array {
    if (length > this.#bytes.length - this.#at) throw new Error('cbor: short');
    this.#at += length;
    return this.#bytes.subarray(this.#at - length, this.#at);
  }

  #argument(info: number): number {
    if (info < 24) return info;
    if (info > 26) throw new Error('cbor: length');
    let value = 0;
    for (let left = 2 ** (info - 24); left > 0; left--) value = value * 256 + this.#byte();
    return value;
  }
}

function simple(info: number): boolean | null {
  if (info === 20 || info === 21) return info === 21;
  if (info === 22) return null;
  throw new Error('cbor: simple');
}

/** Of a SubjectPublicKeyInfo with an uncompressed point on P-256, all but the point's two numbers. */
const P256_PREFIX = [
  0x30, 0x59, 0x30, 0x13, 0x06, 0x07, 0x2a, 0x86, 0x48, 0xce, 0x3d, 0x02, 0x01, 0x06, 0x08, 0x2a, 0x86, 0x48,
  0xce, 0x3d, 0x03, 0x01, 0x07, 0x03, 0x42, 0x00, 0x04,
];

/** An ES256 key as a SubjectPublicKeyInfo; null for any other key, and for what is none. */
export function spkiFromCose(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  let key: unknown;
  try {
    key = new Reader(bytes).item();
  } catch {
    return null;
  }
  if (!(key instanceof Map)) return null;
  const [x, y] = [key.get(-2), key.get(-3)];
  const isP256 = key.get(1) === 2 && key.get(3) === -7 && key.get(-1) === 1;
  if (!isP256 || !isCoordinate(x) || !isCoordinate(y)) return null;
  return Uint8Array.from([...P256_PREFIX, ...x, ...y]);
}

function isCoordinate(value: unknown): value is Uint8Array {
  return value instanceof Uint8Array && value.length === 32;
}
