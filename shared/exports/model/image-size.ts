import type { DocPicture } from './doc-model.ts';

/** The pixels of a PNG or JPEG, from its first bytes. */
export function imageSize(bytes: Uint8Array): { width: number; height: number } | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length > 24 && bytes[0] === 137 && bytes[1] === 80) {
    return { width: view.getUint32(16), height: view.getUint32(20) };
  }
  if (bytes[0] !== 255 || bytes[1] !== 216) return undefined;
  for (let at = 2; at + 10 <= bytes.length; ) {
    const marker = bytes[at + 1]!;
    if (bytes[at] !== 255) at++;
    else if (marker >= 192 && marker <= 207 && !NO_FRAME.has(marker)) {
      return { width: view.getUint16(at + 7), height: view.getUint16(at + 5) };
    } else at += 2 + view.getUint16(at + 2);
  }
  return undefined;
}

/** How large a picture is drawn, in pixels: as its page says, else as it is, and never wider than the text. */
export function shownSize(
  { width, height }: DocPicture,
  bytes: Uint8Array,
  widest: number,
): { width: number; height: number } {
  const own = imageSize(bytes) ?? { width: width ?? 480, height: height ?? 320 };
  const ratio = own.height / (own.width || 1) || 1;
  const wanted = width ?? (height ? height / ratio : own.width);
  const shown = Math.max(1, Math.min(widest, wanted));
  return { width: shown, height: width && height ? (height * shown) / width : shown * ratio };
}

const NO_FRAME = new Set([196, 200, 204]);
