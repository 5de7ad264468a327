// Looks into the PNG pictures that the browser takes: whether there is anything to see, and what colour lies around it.
import { inflateSync } from 'node:zlib';

export interface EdgeColours {
  above: string;
  below: string;
}

/** Bytes of each pixel by the file's kind of colours: RGB, or RGB and alpha. */
const CHANNELS: Readonly<Record<number, number>> = { 2: 3, 6: 4 };
/** Where the file says which of them it has. */
const COLOURS_AT = 25;
const SAME_COLOUR = 6;
const MOST_BYTES = 256 * 2 ** 20;

/** No pixel of it can be seen. What can't be read counts as visible. */
export function pngIsFullyTransparent(png: Uint8Array): boolean {
  const picture = png[COLOURS_AT] === 6 && readPng(png);
  if (!picture) return false;
  for (const { row } of picture.rows()) for (let at = 3; at < row.length; at += 4) if (row[at]) return false;
  return true;
}

/**
 * The colours in which a picture goes on above it and below it, as six hexadecimal digits: those of its upper and its lower
 * corners. Where two corners differ, the other two count; null when neither pair is alike.
 */
export function edgeColours(png: Uint8Array): EdgeColours | null {
  const picture = readPng(png);
  if (!picture) return null;
  let above: string | null | undefined;
  let below: string | null = null;
  for (const { row, isLast } of picture.rows()) {
    if (above === undefined) above = colourAlong(row, picture.channels);
    if (isLast) below = colourAlong(row, picture.channels);
  }
  const either = above ?? below;
  return either ? { above: either, below: below ?? either } : null;
}

/** Of a row whose ends have the same colour, to the eye. */
function colourAlong(row: Uint8Array, channels: number): string | null {
  const [start, end] = [row.subarray(0, channels), row.subarray(row.length - channels)];
  const isAlike = start.every((part, at) => Math.abs(part - end[at]!) <= SAME_COLOUR);
  const isOpaque = channels === 3 || start[3] === 255;
  return isAlike && isOpaque ? Buffer.from(start.subarray(0, 3)).toString('hex').toUpperCase() : null;
}

interface Png {
  channels: number;
  /** From the top. Each is only good until the next one is asked for. */
  rows(): Generator<{ row: Uint8Array; isLast: boolean }>;
}

/** Null for anything but eight bits a channel, in colour, line by line: the browser writes nothing else. */
function readPng(png: Uint8Array): Png | null {
  const bytes = Buffer.from(png.buffer, png.byteOffset, png.byteLength);
  const [width, height] = bytes.length > 33 ? [bytes.readUInt32BE(16), bytes.readUInt32BE(20)] : [0, 0];
  const channels = CHANNELS[bytes[COLOURS_AT]!] ?? 0;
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
        yield { row, isLast: start + 2 * (length + 1) > data.length };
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
