// The key of a link through which photos are handed to somebody without an account. It stands in the address after the
// "#", which browsers send to nobody, and everything behind the link is sealed under keys made from it.
import { toBase64Url } from '../base64.ts';
import { sha512Bytes } from '../digests.ts';
import { joined } from '../stream/frame-writer.ts';

export const LINK_KEY_BYTES = 32;

export const LINK_LIMITS = {
  filesMax: 200,
  fileBytesMax: 50 * 1024 * 1024,
  photosMax: 100,
  /** The longer side of a preview, in pixels. */
  previewPixels: 1600,
  previewQuality: 0.8,
} as const;

export function newLinkKey(): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(LINK_KEY_BYTES));
}

export function linkFileKey(linkKey: Uint8Array, index: number): Uint8Array {
  if (!Number.isInteger(index) || index < 0 || index >= LINK_LIMITS.filesMax) throw new Error('bad file index');
  const place = new Uint8Array(4);
  new DataView(place.buffer).setUint32(0, index);
  return derive(linkKey, 'lx-link-file', place);
}

/** Previews come first; a photo's original has an index of its own behind them. */
export function pickOriginalIndex(photo: number): number {
  return LINK_LIMITS.photosMax + photo;
}

export function derive(linkKey: Uint8Array, label: string, place = new Uint8Array(0)): Uint8Array {
  if (!(linkKey instanceof Uint8Array) || linkKey.length !== LINK_KEY_BYTES) throw new Error('bad link key');
  return sha512Bytes(joined([new TextEncoder().encode(label), linkKey, place])).slice(0, LINK_KEY_BYTES);
}

export function isLinkId(value: unknown): value is string {
  return typeof value === 'string' && /^[\w-]{16,64}$/.test(value);
}

/** The address for the visitor; null when the service's base is not exactly the page of this link. */
export function linkUrlFromBase(base: unknown, id: unknown, linkKey: Uint8Array): string | null {
  if (typeof base !== 'string' || !isLinkId(id) || !URL.canParse(base) || /[#?]/.test(base)) return null;
  const { protocol, hostname, username, password, pathname, origin } = new URL(base);
  const isLoopback = /^(?:localhost|127\.0\.0\.1|\[::1\]|.+\.localhost)$/.test(hostname);
  if (protocol !== 'https:' && !(protocol === 'http:' && isLoopback)) return null;
  if (username || password || pathname !== `/l/${id}`) return null;
  return `${origin}/l/${id}#${toBase64Url(linkKey)}`;
}
