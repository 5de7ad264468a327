// A pairing in as few characters as possible, for links that are scanned: fields one after another, each text and key with
// its length before it, ids that are UUIDs in 16 bytes.
import { b64ToBytes, bytesToB64, fromBase64Url, toBase64Url } from '../../crypto/base64.ts';
import { isUuid } from '../../text/uuid.ts';
import { decodePairingQr, encodePairingQr } from './pairing-text.ts';

const FORMAT = 1;
const EPOCH_MAX = 0xffff_ffff;
const HEX16_RE = /^[\da-f]{16}$/i;
const FIELDS = 'dev pid pin ps u v';
const DEVICE_FIELDS = 'boxPk deviceId kind platform signPk';
const PIN_FIELDS = 'epoch rootId rootSignPk userId';

/** Null for what is no pairing, or wouldn't come out of the packed form exactly as it is. */
export function packPairingQr(text: string): string | null {
  const record = decodePairingQr(text);
  if (!record?.pin || !HEX16_RE.test(record.u)) return null;
  const { pid, u, ps, dev, pin } = record;
  const isBare = namesOf(record) === FIELDS && namesOf(dev) === DEVICE_FIELDS && namesOf(pin) === PIN_FIELDS;
  if (!isBare || !Number.isInteger(pin.epoch) || pin.epoch < 0 || pin.epoch > EPOCH_MAX) return null;
  let packed: string;
  try {
    const writer = new W();
    writer.byte(FORMAT);
    writer.id(pid);
    for (const byte of hexBytes(u)) writer.byte(byte);
    writer.b64(ps);
    writer.id(dev.deviceId);
    writer.byte(dev.kind === 'agent' ? 0 : 1);
    writer.str(dev.platform);
    writer.b64(dev.signPk);
    writer.b64(dev.boxPk);
    writer.id(pin.userId);
    writer.id(pin.rootId);
    writer.b64(pin.rootSignPk);
    writer.u32(pin.epoch);
    packed = toBase64Url(writer.written);
  } catch {
    return null;
  }
  return unpackPairingQr(packed) === encodePairingQr(record) ? packed : null;
}

/** The pairing's text; null for whatever is no packed pairing. */
export function unpackPairingQr(packed: string): string | null {
  const bytes = fromBase64Url(packed);
  if (bytes?.[0] !== FORMAT) return null;
  try {
    const reader = new R(bytes);
    reader.byte();
    const pid = reader.id();
    const u = Array.from({ length: 8 }, () => reader.byte().toString(16).padStart(2, '0')).join('');
    const ps = reader.b64();
    const deviceId = reader.id();
    const kind = reader.byte() === 0 ? 'agent' : 'client';
    const dev = { deviceId, kind, platform: reader.str(), signPk: reader.b64(), boxPk: reader.b64() } as const;
    const pin = { userId: reader.id(), rootId: reader.id(), rootSignPk: reader.b64(), epoch: reader.u32() };
    const text = encodePairingQr({ v: 1, pid, u, ps, dev, pin });
    return decodePairingQr(text) && text;
  } catch {
    return null;
  }
}

/** Writes the fields. Fails with "long" where one has more than 255 bytes. */
export class W {
  readonly #bytes: number[] = [];

  get written(): Uint8Array<ArrayBuffer> {
    return Uint8Array.from(this.#bytes);
  }

  byte(value: number): void {
    this.#bytes.push(value & 255);
  }

  bytes(value: Uint8Array): void {
    if (value.length > 255) throw new Error('long');
    this.#bytes.push(value.length, ...value);
  }

  str(value: string): void {
    this.bytes(new TextEncoder().encode(value));
  }

  id(value: string): void {
    if (!isUuid(value)) {
      this.byte(1);
      this.str(value);
      return;
    }
    this.byte(0);
    this.#bytes.push(...hexBytes(value.replaceAll('-', '')));
  }

  b64(value: string): void {
    const key = b64ToBytes(value);
    if (!key) throw new Error('key');
    this.bytes(key);
  }

  u32(value: number): void {
    for (const shift of [24, 16, 8, 0]) this.byte(value >>> shift);
  }
}

/** Reads them. Fails with "short" at the end, and with "tag" at an id of an unknown form. */
export class R {
  readonly #bytes: Uint8Array;
  #at = 0;

  constructor(bytes: Uint8Array) {
    this.#bytes = bytes;
  }

  byte(): number {
    return this.#take(1)[0]!;
  }

  bytes(): Uint8Array {
    return this.#take(this.byte());
  }

  str(): string {
    return new TextDecoder().decode(this.bytes());
  }

  id(): string {
    const tag = this.byte();
    if (tag === 1) return this.str();
    if (tag !== 0) throw new Error('tag');
    const hex = Array.from(this.#take(16), (byte) => byte.toString(16).padStart(2, '0')).join('');
    return hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
  }

  b64(): string {
    return bytesToB64(this.bytes());
  }

  u32(): number {
    return this.#take(4).reduce((value, byte) => value * 256 + byte, 0);
  }

  #take(length: number): Uint8Array {
    if (this.#at + length > this.#bytes.length) throw new Error('short');
    this.#at += length;
    return this.#bytes.subarray(this.#at - length, this.#at);
  }
}

function namesOf(record: object): string {
  return Object.keys(record).sort().join(' ');
}

function hexBytes(hex: string): number[] {
  return Array.from({ length: hex.length / 2 }, (_, at) => Number.parseInt(hex.slice(at * 2, at * 2 + 2), 16));
}
