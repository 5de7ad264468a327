// The size of a JPEG picture, and how many colours each of its points has.

export interface JpegInfo {
  width: number;
  height: number;
  /** 1 for grey, 3 for colours, 4 for the inks of a printer. */
  components: 1 | 3 | 4;
}

/** Null for what is no whole JPEG picture. */
export function jpegInfo(bytes: unknown): JpegInfo | null {
  if (!(bytes instanceof Uint8Array) || bytes.length < 4 || bytes[0] !== 0xff || bytes[1] !== 0xd8) return null;
  const word = (at: number): number => (bytes[at]! << 8) | bytes[at + 1]!;
  let at = 2;
  while (at + 4 <= bytes.length) {
    if (bytes[at] !== 0xff) return null;
    while (bytes[at + 1] === 0xff) at++;
    const marker = bytes[at + 1];
    if (marker === undefined || marker === 0xd9 || marker === 0xda) return null;
    at += 2;
    if (marker >= 0xd0 && marker <= 0xd7) continue;
    const length = word(at);
    if (!(length >= 2) || at + length > bytes.length) return null;
    if (isFrame(marker)) return length < 8 ? null : frameAt(word(at + 5), word(at + 3), bytes[at + 7]!);
    at += length;
  }
  return null;
}

/** The headers of pictures, among those of tables (C4, CC) and one that was never used (C8). */
function isFrame(marker: number): boolean {
  return marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc;
}

function frameAt(width: number, height: number, components: number): JpegInfo | null {
  if (width === 0 || height === 0 || (components !== 1 && components !== 3 && components !== 4)) return null;
  return { width, height, components };
}
