// The list that a computer offers always has the same size, so that nobody on its way sees how much was found. What
// doesn't fit is left out, the least important first.
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { cutWhole } from '../../text/cut-whole.ts';
import type { OfferAnswer, OfferPlaintext } from '../records/offers.ts';
import { jsonBytes, OFFER_PLAIN_BYTES } from './padding.ts';

export const ROW_NAME_MAX = 80;
export const ROW_FOLDER_MAX = 60;

/** A copy that fits, unless its answers alone are too long. */
export function fitOffer(offer: OfferPlaintext, size = OFFER_PLAIN_BYTES): OfferPlaintext {
  // A pad from an earlier fitting must not count towards the size.
  const { pad: _, ...given } = offer as OfferPlaintext & { pad?: string };
  const candidates = [...given.candidates];
  const answers = given.answers?.slice(0, TEAMMATE_LIMITS.answersMax);
  // Holds the same arrays that the steps below change in place, so every shortened or removed row
  // shows up here. They are copies, so the caller's offer stays as it was.
  const fitted = { ...given, candidates, ...(answers && { answers }) };

  let excess = jsonBytes(fitted).length - size;
  // Keeps excess up to date by the difference of one row, without encoding the whole list again: a
  // row that goes from 300 to 220 bytes lowers it by 80.
  const change = <Row extends object>(rows: Row[], at: number, changed: (row: Row) => Row) => {
    const row = rows[at]!;
    rows[at] = changed(row);
    excess -= lengthOf(row) - lengthOf(rows[at]);
  };
  const whileTooLong = (indices: Iterable<number>, shorten: (at: number) => void) => {
    for (const at of indices) {
      if (excess <= 0) return;
      shorten(at);
    }
  };
  const fromLast = () => [...candidates.keys()].reverse();

  whileTooLong(answers?.keys() ?? [], (at) =>
    change(answers!, at, (row): OfferAnswer => ({ ...row, context: row.value, span: [0, row.value.length] })),
  );
  if (excess <= 0) return fitted;
  // Not stopped halfway: once the list is still too long, names and folders are cut in all rows
  // alike.
  for (const at of candidates.keys()) {
    change(candidates, at, (row) => ({
      ...row,
      name: cutWhole(row.name, ROW_NAME_MAX),
      ...(row.folder !== undefined && { folder: cutWhole(row.folder, ROW_FOLDER_MAX) }),
    }));
  }
  whileTooLong(fromLast(), (at) =>
    change(candidates, at, ({ hl, ...row }) => ({
      ...row,
      ...(row.snippet !== undefined && { snippet: '' }),
      ...(hl?.name?.length && { hl: { name: hl.name } }),
    })),
  );
  whileTooLong(fromLast(), (at) => change(candidates, at, ({ why: _, hl: __, sent: ___, ...row }) => row));
  // The last resort: whole rows go, from the end of the list.
  whileTooLong(fromLast(), () => {
    const row = candidates.pop()!;
    // With the row goes the comma before it; the last remaining row has none.
    excess -= lengthOf(row) + (candidates.length ? 1 : 0);
  });
  return fitted;
}

export function paddedOfferBytes(offer: OfferPlaintext, size = OFFER_PLAIN_BYTES): Uint8Array<ArrayBuffer> {
  const fitted = fitOffer(offer, size);
  // repeat throws on a negative count, so a list that is still too long gets no pad and meets the
  // clearer error below.
  const bytes = jsonBytes(fitted, ' '.repeat(Math.max(0, size - jsonBytes(fitted).length)));
  if (bytes.length !== size) throw new Error('teammate-offer: could not pad the list to its fixed size');
  return bytes;
}

const encoder = new TextEncoder();
/**
 * UTF-8 bytes and not string length, because the fixed size is in bytes.
 */
const lengthOf = (row: object) => encoder.encode(JSON.stringify(row)).length;
