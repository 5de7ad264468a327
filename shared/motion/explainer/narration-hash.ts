import { flyHash } from '../../text/content-hash.ts';
import { oneLine } from '../../text/one-line.ts';

/** Tells whether a recorded line is still the one that is written. */
export function narrationHash(narration: string): string {
  return flyHash(oneLine(narration));
}
