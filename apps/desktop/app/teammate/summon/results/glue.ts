// A chip inside a sentence stays on one line with the short word before it and the full stop after it.

/** A text, or the place of a chip. */
export type SentencePiece<Slot> = { text: string } | { slot: Slot };
export type GluedPiece<Slot> = { text: string } | { lead: string; slot: Slot; trail: string };

const SHORT_WORD_AT_END = /(?<!\S)\S{1,12}\s+$/u;
const PUNCTUATION_AT_START = /^\p{P}+/u;

export function glueSentence<Slot>(pieces: readonly SentencePiece<Slot>[]): GluedPiece<Slot>[] {
  const glued: GluedPiece<Slot>[] = [];
  const left = pieces.map((piece) => ({ ...piece }));
  for (const [at, piece] of left.entries()) {
    if ('text' in piece) {
      if (piece.text) glued.push(piece);
      continue;
    }
    const [before, after] = [glued.at(-1), left[at + 1]];
    let [lead, trail] = ['', ''];
    if (before && 'text' in before) {
      lead = SHORT_WORD_AT_END.exec(before.text)?.[0] ?? '';
      before.text = before.text.slice(0, before.text.length - lead.length);
      if (!before.text) glued.pop();
    }
    if (after && 'text' in after) {
      trail = PUNCTUATION_AT_START.exec(after.text)?.[0] ?? '';
      after.text = after.text.slice(trail.length);
    }
    glued.push({ lead, slot: piece.slot, trail });
  }
  return glued;
}
