// When each person was last shown a tip, or something new: tips leave them in peace for a while after that.
import { readOfPerson, writeOfPerson } from '../per-person.ts';

export const TIP_LAST_KEY = 'lx_tip_last';

/** In milliseconds since the epoch; null where nothing was shown yet. */
export function readTipLast(text: string | null, userId: string | null | undefined): number | null {
  const at = readOfPerson(text, userId);
  return typeof at === 'number' ? at : null;
}

/** The text to keep from now on. */
export function writeTipLast(text: string | null, userId: string, at: number): string {
  return writeOfPerson(text, userId, at, { moves: true });
}
