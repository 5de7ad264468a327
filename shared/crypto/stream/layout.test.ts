/*
 * Checks how stream lengths are rounded, cut into frames and split into relay parts. Fixed figures
 * pin the rounding and the limits, while 600 generated cases hold the layout functions to one
 * another: a total must cover the smallest base, its frames must add up to it, and the entries
 * must fit into them.
 */
import { expect, test } from 'vitest';
import {
  FINAL_FRAME,
  FRAME_OVERHEAD,
  frameSlot,
  headerFrameBytes,
  MIN_PAD_FRAME,
  PREAMBLE_BYTES,
} from './format.ts';
import {
  frameLayoutFor,
  frameStreamSize,
  layoutFits,
  minimalBase,
  padmeSize,
  relayPartSize,
} from './layout.ts';

const MIB = 1_048_576;
const file = { kind: 'file' } as const;
const packed = { kind: 'bundle', pk: 1 } as const;

// For 9 the exponent is 3, which itself takes two bits, so the step is 2^(3-2) = 2 and the result
// 10. For 1025 it is 2^(10-4) = 64, hence 1088.
test.each([
  [0, 0],
  [1, 1],
  [8, 8],
  [9, 10],
  [100, 104],
  [1000, 1024],
  [1025, 1088],
  [2 ** 40, 2 ** 40],
])('%i is rounded to %i', (size, rounded) => {
  expect(padmeSize(size)).toBe(rounded);
});

test.each([-1, 1.5, 2 ** 53, Number.NaN])('%d is no size', (size) => {
  expect(() => padmeSize(size)).toThrow(RangeError);
});

test('an empty file has one frame of its own', () => {
  expect(minimalBase(file, [0])).toBe(
    PREAMBLE_BYTES + headerFrameBytes('file') + FRAME_OVERHEAD + 7 + FINAL_FRAME,
  );
});

test('every stream is cut so that its entries fit, its frames make its length, and none is too short', () => {
  // A fixed seed gives the same cases on every run, so a failure can be repeated.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  for (let run = 0; run < 600; run++) {
    const header = [file, { kind: 'bundle' } as const, packed][run % 3] ?? file;
    const entries = header.kind === 'file' ? 1 : 1 + random(5);
    // Up to 29 bytes below a full slot, where the frame's head decides whether the entry still
    // fits.
    const edge = frameSlot(1 + random(8)) - random(30);
    const sizes = Array.from({ length: entries }, () => [random(40), edge, random(3 * MIB)][random(3)] ?? 0);
    const total = frameStreamSize(header, sizes);
    const frames = frameLayoutFor(total, header.kind);
    expect(total).toBeGreaterThanOrEqual(minimalBase(header, sizes));
    expect(PREAMBLE_BYTES + frames.reduce((sum, frame) => sum + frame, 0)).toBe(total);
    expect(layoutFits(frames, sizes, header)).toBe(true);
    // With three frames the only body frame may be shorter; the minimum holds once there are two
    // or more.
    if (frames.length > 3) expect(frames.at(-2)).toBeGreaterThanOrEqual(MIN_PAD_FRAME);
  }
});

test('sizes that no stream can have are refused', () => {
  expect(() => frameStreamSize(file, [])).toThrow('no entries');
  expect(() => frameStreamSize(file, [0.5])).toThrow('bad size');
  expect(frameStreamSize(packed, [2 ** 32 - 1])).toBeGreaterThan(2 ** 32);
  expect(() => frameStreamSize(packed, [2 ** 32])).toThrow('a packed entry is under 4 GiB');
});

test('a longer stream travels in larger parts', () => {
  expect([8 * MIB, 8 * MIB + 1, 1024 * MIB, 1024 * MIB + 1, 20_000 * MIB].map(relayPartSize)).toEqual([
    262_144,
    MIB,
    MIB,
    4 * MIB,
    16 * MIB,
  ]);
  // Even at 16 MiB each this would take 10,001 parts, one more than allowed.
  expect(() => relayPartSize(160_001 * MIB)).toThrow('too-large');
});
