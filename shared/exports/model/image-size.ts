import type { DocModelPaper, DocPicture } from './doc-model.ts';

/** In pixels. */
export interface Size {
  width: number;
  height: number;
}

/** The pixels of a PNG or JPEG, from its first bytes. */
export function imageSize(bytes: Uint8Array): Size | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length > 24 && bytes[0] === 137 && bytes[1] === 80) {
    return { width: view.getUint32(16), height: view.getUint32(20) };
  }
  for (const { marker, at } of jpegParts(view)) {
    if (isFrame(marker)) return { width: view.getUint16(at + 7), height: view.getUint16(at + 5) };
  }
  return undefined;
}

/** Whether a JPEG is stored otherwise than it is seen: phones store an upright photo lying, with a note that turns it. */
export function isTurned(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  try {
    for (const { marker, at } of jpegParts(view)) {
      if (isFrame(marker)) return false;
      if (marker === 0xe1 && view.getUint32(at + 4) === EXIF) return orientationIn(view, at + 10) > 1;
    }
  } catch {
    // A note that is cut short says nothing.
  }
  return false;
}

/** How large a picture is drawn: as its page says, else as it is, and never larger than the place in which it stands. */
export function shownSize({ width, height }: DocPicture, bytes: Uint8Array, room: Size): Size {
  const own = imageSize(bytes) ?? { width: width ?? 480, height: height ?? 320 };
  const ratio = own.height / (own.width || 1) || 1;
  const wide = width ?? (height ? height / ratio : own.width);
  const high = width && height ? height : wide * ratio;
  const scale = Math.min(1, room.width / wide, room.height / high);
  return { width: Math.max(1, wide * scale), height: Math.max(1, high * scale) };
}

/** The room for a picture between the margins of a sheet, with a line for its caption. */
export function roomOnSheet({ width, height, margin }: DocModelPaper): Size {
  return { width: (width - 2 * margin) * 96, height: (height - 2 * margin) * 96 - CAPTION_LINE };
}

export const CAPTION_LINE = 48;

const NO_FRAME = new Set([196, 200, 204]);
const EXIF = 0x45786966;
const ORIENTATION = 0x0112;

function isFrame(marker: number): boolean {
  return marker >= 192 && marker <= 207 && !NO_FRAME.has(marker);
}

function* jpegParts(view: DataView): Generator<{ marker: number; at: number }> {
  if (view.byteLength < 2 || view.getUint16(0) !== 0xffd8) return;
  for (let at = 2; at + 10 <= view.byteLength; ) {
    if (view.getUint8(at) !== 255) at++;
    else {
      yield { marker: view.getUint8(at + 1), at };
      at += 2 + view.getUint16(at + 2);
    }
  }
}

/** Laid out like a TIFF file. */
function orientationIn(view: DataView, start: number): number {
  const isLittle = view.getUint16(start) === 0x4949;
  const list = start + view.getUint32(start + 4, isLittle);
  for (let left = view.getUint16(list, isLittle), at = list + 2; left > 0; left--, at += 12) {
    if (view.getUint16(at, isLittle) === ORIENTATION) return view.getUint16(at + 8, isLittle);
  }
  return 1;
}
