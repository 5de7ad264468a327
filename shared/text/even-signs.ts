// Documents turn a typed apostrophe, quotation mark and hyphen into a handsomer one, and a search field doesn't. For whoever looks for
// "isn't" or "2025-2026", they are one sign.

/** As each of them is typed, with all that may stand for it. As a part of patterns. */
export const SIGNS: readonly (readonly [typed: string, others: string])[] = [
  ["'", '‘’‚‛′‹›´`ʼ＇'],
  ['"', '“”„‟″«»「」『』＂'],
  ['-', '‐‑‒–—−－'],
];

/** French sets a narrow blank inside its quotation marks, which nobody types. */
export const ROOM_IN_QUOTES = /(?<=[«‹])[\u00a0\u202f]|[\u00a0\u202f](?=[»›])/g;

const ALIKE = SIGNS.map(([typed, others]) => [typed, new RegExp(`[${others}]`, 'g')] as const);

/** The text as it would be typed. Each sign stays one, so that a match covers the same letters of the text itself. */
export function withEvenSigns(text: string): string {
  return ALIKE.reduce((even, [typed, others]) => even.replace(others, typed), text);
}
