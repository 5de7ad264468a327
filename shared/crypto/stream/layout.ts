// How long a sealed stream is and how it is cut. Its length is rounded so that it tells little of what is inside, and
// the length of every frame follows from the stream's alone: writer and reader work them out alike.
import {
  DATA_HEAD,
  FINAL_FRAME,
  FRAME_OVERHEAD,
  type FrameHeader,
  frameSlot,
  headerFrameBytes,
  isPacked,
  MIN_PAD_FRAME,
  PACK_HEAD,
  PACK_LEN,
  PACKED_ENTRY_MAX,
  PREAMBLE_BYTES,
  type StreamKind,
} from './format.ts';
import { FrameError } from './frame-error.ts';

type Planned = Pick<FrameHeader, 'kind' | 'pk'>;

/** The Padmé size of the PURBs paper: at most 12 % more, and only the length's first few bits show. */
export function padmeSize(size: number): number {
  if (!Number.isSafeInteger(size) || size < 0) {
    throw new RangeError('padme: size must be a non-negative safe integer');
  }
  if (size < 2) return size;
  let exponent = Math.floor(Math.log2(size));
  if (2 ** exponent > size) exponent--;
  if (2 ** (exponent + 1) <= size) exponent++;
  const step = 2 ** Math.max(0, exponent - (Math.floor(Math.log2(exponent || 1)) + (exponent ? 1 : 0)));
  return Math.ceil(size / step) * step;
}

/** The smallest stream that holds entries of these sizes. */
export function minimalBase(header: Planned, sizes: readonly number[]): number {
  const { runs, head } = laidOut(header, sizes);
  let bytes = PREAMBLE_BYTES + headerFrameBytes(header.kind) + FINAL_FRAME;
  let frame = 1;
  for (const [index, run] of runs.entries()) {
    let left = run;
    do {
      const room = frameSlot(frame) - head;
      const whole = left > room || index < runs.length - 1;
      bytes += FRAME_OVERHEAD + (whole ? frameSlot(frame) : head + left);
      frame++;
      left -= room;
    } while (left > 0);
  }
  return bytes;
}

export function streamTotal(header: Planned, sizes: readonly number[]): number {
  let total = padmeSize(minimalBase(header, sizes));
  while (!layoutFits(frameLayoutFor(total, header.kind), sizes, header)) total = padmeSize(total + 1);
  return total;
}

/** `streamTotal` of sizes that may be wrong. */
export function frameStreamSize(header: Planned, sizes: readonly number[]): number {
  if (!sizes.length) throw new FrameError('bad-header', 'no entries');
  if (sizes.some((size) => !Number.isSafeInteger(size) || size < 0))
    throw new FrameError('bad-header', 'bad size');
  if (isPacked(header) && sizes.some((size) => size > PACKED_ENTRY_MAX)) {
    throw new FrameError('bad-header', 'a packed entry is under 4 GiB');
  }
  return streamTotal(header, sizes);
}

/** The length on the wire of every frame: header, body, final. */
export function frameLayoutFor(total: number, kind: StreamKind): number[] {
  const frames = [headerFrameBytes(kind)];
  let left = total - PREAMBLE_BYTES - headerFrameBytes(kind) - FINAL_FRAME;
  for (let frame = 1; left > 0; frame++) {
    let take = Math.min(left, FRAME_OVERHEAD + frameSlot(frame));
    const rest = left - take;
    if (rest > 0 && rest < MIN_PAD_FRAME) take = left - MIN_PAD_FRAME;
    frames.push(take);
    left -= take;
  }
  frames.push(FINAL_FRAME);
  return frames;
}

export function layoutFits(frames: readonly number[], sizes: readonly number[], header: Planned): boolean {
  const { runs, head } = laidOut(header, sizes);
  let frame = 1;
  for (const [index, run] of runs.entries()) {
    let left = run;
    do {
      const length = frames[frame];
      if (length === undefined || frame >= frames.length - 1) return false;
      const room = length - FRAME_OVERHEAD - head;
      if (room < 0) return false;
      const mustBeWhole = left > room || index < runs.length - 1;
      if (mustBeWhole && length !== FRAME_OVERHEAD + frameSlot(frame)) return false;
      frame++;
      left -= room;
    } while (left > 0);
  }
  return true;
}

/** The parts in which the service carries a stream of this length. */
export function relayPartSize(total: number): number {
  const part = RELAY_PARTS.find(([upTo]) => total <= upTo)?.[1] ?? 16 * MIB;
  if (Math.ceil(total / part) > RELAY_MAX_PARTS) throw new FrameError('too-large');
  return part;
}

/** The runs of bytes to place one after the other, and what each frame that carries them keeps for its own head. */
function laidOut(header: Planned, sizes: readonly number[]): { runs: readonly number[]; head: number } {
  if (!isPacked(header)) return { runs: sizes, head: DATA_HEAD };
  return { runs: [sizes.reduce((sum, size) => sum + PACK_LEN + size, 0)], head: PACK_HEAD };
}

const MIB = 1_048_576;
const RELAY_SMALL_STREAM_MAX = 8 * MIB;
const RELAY_SMALL_PART = 262_144;
const RELAY_MAX_PARTS = 10_000;
const RELAY_PARTS: readonly (readonly [upTo: number, part: number])[] = [
  [RELAY_SMALL_STREAM_MAX, RELAY_SMALL_PART],
  [1024 * MIB, MIB],
  [4096 * MIB, 4 * MIB],
  [16_384 * MIB, 8 * MIB],
];
