// The colour by which a person is known on a page: their avatar, the ring around what they are on, the flag with their
// name. White text can be read on it.
import { flyHash } from '#shared/text/content-hash.ts';

const HUES = [18, 52, 96, 148, 182, 222, 258, 292, 334];

/** The same person always has the same one. */
export function presenceColor(userId: string): string {
  const hash = [...flyHash(userId)].reduce((sum, letter) => sum + letter.charCodeAt(0), 0);
  return `oklch(0.53 0.13 ${HUES[hash % HUES.length]})`;
}
