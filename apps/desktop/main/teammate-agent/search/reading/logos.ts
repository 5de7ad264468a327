// Whether a small picture is part of a letterhead, or one of a card or a paper. The weight of both is the same.
import { imageSize } from '#shared/exports/model/image-size.ts';

/** A heavier one is never taken for a logo. */
export const LOGO_BYTES = 60_000;
const LOGO_PIXELS = 100_000;
const PICTURES_IN_TEXT = /data:image\/[\w.+-]+[^,"'()\s]{0,60};base64,([\w+/=%-]+)/gi;

export interface Sides {
  width: number;
  height: number;
}

/** Names and emblems are small or long; cards and sheets of paper are neither. */
export function hasSidesOfLogo({ width, height }: Sides): boolean {
  return width * height < LOGO_PIXELS || Math.max(width, height) > 2 * Math.min(width, height);
}

/** What has no pixels is a drawing. */
export function isLogo(bytes: Uint8Array): boolean {
  if (bytes.length > LOGO_BYTES || isTiff(bytes)) return false;
  const sides = sidesOf(bytes);
  return !sides || hasSidesOfLogo(sides);
}

/** Of a page, an attribute or a style that has pictures written into it. */
export function holdsMoreThanLogos(text: string): boolean {
  return text.matchAll(PICTURES_IN_TEXT).some(([, data]) => !isLogo(Buffer.from(data!, 'base64')));
}

/** Scanners write these. */
function isTiff(bytes: Uint8Array): boolean {
  const start = String.fromCharCode(...bytes.subarray(0, 4));
  return start === 'II*\0' || start === 'MM\0*';
}

function sidesOf(bytes: Uint8Array): Sides | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, 16));
  if (bytes.length < 32) return undefined;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const short = (at: number) => view.getUint16(at, true);
  if (start.startsWith('GIF8')) return { width: short(6), height: short(8) };
  if (start.startsWith('BM')) return { width: short(18), height: Math.abs(view.getInt32(22, true)) };
  if (!start.startsWith('RIFF')) return imageSize(bytes);
  // WebP has three forms.
  if (start.endsWith('VP8X')) return { width: short(24) + 1, height: short(27) + 1 };
  if (start.endsWith('VP8 ')) return { width: short(26) & 0x3fff, height: short(28) & 0x3fff };
  const both = view.getUint32(21, true);
  return { width: (both & 0x3fff) + 1, height: ((both >>> 14) & 0x3fff) + 1 };
}
