// Looks into the PNG pictures that the browser takes: whether there is anything to see, and what colour lies around it.
import { inflateSync } from 'node:zlib';

/** Bytes of each pixel by the file's kind of colours: RGB, or RGB and alpha. */
const CHANNELS: Readonly<Record<number, number>> = { 2: 3, 6: 4 };
const MOST_BYTES = 256 * 2 ** 20;

/** No pixel of it can be seen. What can't be read counts as visible. */
export function pngIsFullyTransparent(png: Uint8Array): boolean {
  const picture = readPng(png);
  if (picture?.channels !== 4) return false;
  for (const row of picture.rows()) for (let at = 3; at < row.length; at += 4) if (row[at]) return false;
  return true;
}

/** The colour of all four corners, as six hexadecimal digits; null when they differ, or can be seen through. */
export function cornerColour(png: Uint8Array): string | null {
  const picture = readPng(png);
  if (!picture) return null;
  const { channels, rows } = picture;
  const corners = new Set<string>();
  const note = (row: Uint8Array) => {
    for (const at of [0, row.length - channels])
      corners.add(Buffer.from(row.subarray(at, at + channels)).toString('hex'));
  };
  let last: Uint8Array | null = null;
  for (const row of rows()) {
    if (!last) note(row);
    last = row;
  }
  if (last) note(last);
  const [colour = ''] = corners;
  return corners.size === 1 && (channels === 3 || colour.endsWith('ff'))
    ? colour.slice(0, 6).toUpperCase()
    : null;
}

interface Png {
  channels: number;
  /** From the top. Each is only good until the next one is asked for. */
  rows(): Generator<Uint8Array>;
}

/** Null for anything but eight bits a channel, in colour, line by line: the browser writes nothing else. */
function readPng(png: Uint8Array): Png | null {
  const bytes = Buffer.from(png.buffer, png.byteOffset, png.byteLength);
  const [width, height] = bytes.length > 33 ? [bytes.readUInt32BE(16), bytes.readUInt32BE(20)] : [0, 0];
  const channels = CHANNELS[bytes[25]!] ?? 0;
  const length = width * channels;
  if (bytes[24] !== 8 || bytes[28] !== 0 || !length || (length + 1) * height > MOST_BYTES) return null;
  const packed: Buffer[] = [];
  for (let at = 8; at + 12 <= bytes.length; ) {
    const size = bytes.readUInt32BE(at);
    if (bytes.toString('latin1', at + 4, at + 8) === 'IDAT') packed.push(bytes.subarray(at + 8, at + 8 + size));
    at += size + 12;
  }
  let data: Buffer;
  try {
    data = inflateSync(Buffer.concat(packed), { maxOutputLength: (length + 1) * height });
  } catch {
    return null;
  }
  return {
    channels,
    *rows() {
      let above = new Uint8Array(length);
      let row = new Uint8Array(length);
      for (let start = 0; start + length < data.length; start += length + 1) {
        row.set(data.subarray(start + 1, start + 1 + length));
        unfilter(data[start]!, row, above, channels);
        yield row;
        [above, row] = [row, above];
      }
    },
  };
}

/** Each byte was written as the difference to its neighbours: the one before it, the one above, or both. */
function unfilter(kind: number, row: Uint8Array, above: Uint8Array, channels: number): void {
  if (kind === 0) return;
  for (let at = 0; at < row.length; at++) {
    const left = at < channels ? 0 : row[at - channels]!;
    const up = above[at]!;
    if (kind === 1) row[at]! += left;
    else if (kind === 2) row[at]! += up;
    else if (kind === 3) row[at]! += (left + up) >> 1;
    else row[at]! += nearest(left, up, at < channels ? 0 : above[at - channels]!);
  }
}

function nearest(left: number, up: number, corner: number): number {
  const guess = left + up - corner;
  const [toLeft, toUp, toCorner] = [Math.abs(guess - left), Math.abs(guess - up), Math.abs(guess - corner)];
  if (toLeft <= toUp && toLeft <= toCorner) return left;
  return toUp <= toCorner ? up : corner;
}
