// How fast the sample box seems to be read: papers first and quickly, then pictures, then films.
import type { CardKind } from '#shared/teammate/records/understood.ts';

/** What one file of a kind takes. */
const TAKES_MS: Readonly<Record<CardKind, number>> = { doc: 90, picture: 140, video: 700 };

export const CARD_KINDS = Object.keys(TAKES_MS) as CardKind[];

/** Those that count as read so long after the first look, in the order in which they are read. */
export function readBy<Entry extends { kind: CardKind }>(entries: readonly Entry[], ms: number): Entry[] {
  const read: Entry[] = [];
  let taken = 0;
  for (const kind of CARD_KINDS) {
    for (const entry of entries.filter((one) => one.kind === kind)) {
      taken += TAKES_MS[kind];
      if (taken > ms) return read;
      read.push(entry);
    }
  }
  return read;
}
