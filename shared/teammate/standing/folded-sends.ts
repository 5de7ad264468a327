// One file that goes to one person again and again within a few minutes says no more about them than one sending.

export const FOLD_WINDOW_MS = 10 * 60_000;

export interface SentFile {
  /** In milliseconds. */
  at: number;
  file: string;
  personId: string;
}

/** The newest first. Of several that count as one, it is the last. */
export function foldSent<Sent extends SentFile>(sent: readonly Sent[]): Sent[] {
  const folded: { first: Sent; last: Sent }[] = [];
  for (const one of sent.toSorted((a, b) => a.at - b.at)) {
    const same = folded.findLast(({ first }) => first.file === one.file && first.personId === one.personId);
    if (same && one.at - same.first.at <= FOLD_WINDOW_MS) same.last = one;
    else folded.push({ first: one, last: one });
  }
  return folded.map(({ last }) => last).sort((a, b) => b.at - a.at);
}
