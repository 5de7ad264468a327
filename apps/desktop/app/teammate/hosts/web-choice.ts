// What a browser seals for the computer that is to send what its person has chosen.
import type { AskBinding } from '#shared/teammate/records/offers.ts';
import { type ChoiceV2, choiceV2Plaintext as wholeChoice } from '#shared/teammate/sealed/choice-v2.ts';
import { CHOICE_V2_PLAIN_BYTES, jsonBytes } from '#shared/teammate/sealed/padding.ts';

/**
 * Writes the short record itself, padded to a fixed size, and leaves choices with `own` or `uv` to
 * the shared writer.
 */
export function choiceV2Plaintext(
  choice: Omit<ChoiceV2, keyof AskBinding | 'from'>,
  { askId, targetId }: AskBinding,
  from: string,
): Uint8Array<ArrayBuffer> {
  const about = { askId, targetId, from };
  // A `head` alone doesn't lead here and the short record would drop it, so a caller with a head
  // must set `own` too.
  if (choice.own || choice.uv) return wholeChoice({ ...choice, ...about });
  const { rev, refs, mode, whole } = choice;
  const record = {
    v: 2,
    rev,
    refs: refs.map(({ ref, sha256 }) => ({ ref, sha256 })),
    mode,
    ...(whole === true && mode === 'item' && { whole }),
    ...about,
  };
  // Spaces take one byte each and JSON allows them around a value, so they fill the record up to
  // the fixed size without changing what it says. A room of 0 still passes.
  const room = CHOICE_V2_PLAIN_BYTES - jsonBytes(record).length;
  if (room < 0) throw new Error('teammate-choice: too many rows to pad');
  return jsonBytes(record, ' '.repeat(room));
}
