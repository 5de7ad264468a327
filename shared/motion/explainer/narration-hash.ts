import { flyHash } from '../../text/content-hash.ts';

/** Tells whether a recorded line is still the one that is written. */
export function narrationHash(narration: string): string {
  return flyHash(narration.replace(/\s+/g, ' ').trim());
}
