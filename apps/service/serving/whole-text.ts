// What partners and staff have written is kept whole or refused: nobody finds out later that the end of it is missing.
import { textIn } from './text-in.ts';

/** Of something that was sent: it is too much to be kept. The route answers with the message. */
export class TooLong extends Error {}

/** Trimmed. Empty for everything that is no text. */
export function wholeText(given: unknown, most: number): string {
  const text = textIn(given, Number.POSITIVE_INFINITY);
  if (text.length <= most) return text;
  throw new TooLong(
    `“${text.slice(0, 40)}…” is too long: it can have ${most.toLocaleString('en')} characters.`,
  );
}
