// What every device agrees on when it seals, sends and reads.

export const TEAMMATE_LIMITS = {
  /** A file that travels as a stream of the first form. */
  maxFileBytes: 100 * 1024 * 1024,
  maxStreamFileBytes: 20 * 1024 ** 3,
  fileNameMax: 255,
  /** Characters of a remembered ask. */
  sentTextMax: 200,
  mineTextMax: 300,
  mineRootsHardMax: 64,
} as const;
