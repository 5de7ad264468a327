/** One entry for each token of an ask; 1 for those that a reader has understood, so that no other reads them again. */
export type UsedFlags = Uint8Array;

/** Marks the tokens from `from` up to `to`. */
export function take(used: UsedFlags, from: number, to: number): void {
  used.fill(1, Math.max(0, from), to);
}
