// What devices seal for each other is filled up to a fixed size first: the service that carries it sees the same length
// whatever it says. Both ends agree on the sizes.

export const OFFER_PLAIN_BYTES = 32_768;
export const CHOICE_V2_PLAIN_BYTES = 16_384;
/** Of a choice that is made on one of the person's own devices: it may carry an unlock. */
export const CHOICE_V2_OWN_PLAIN_BYTES = 28_672;
export const PICK_FEEDBACK_PLAIN_BYTES = 512;
export const ANSWER_PLAIN_BYTES = 2048;
export const ACTIVITY_PLAIN_BYTES = 1024;

/** The record as compact JSON, with `pad` as its last field. */
export function jsonBytes(record: object, pad = ''): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(JSON.stringify({ ...record, pad }));
}

/** Exactly `size` bytes. A record that can't have them is refused; `kind` begins the message. */
export function padTo(record: object, size: number, kind: string): Uint8Array<ArrayBuffer> {
  const room = size - jsonBytes(record).length;
  if (room < 0) throw new Error(`${kind}: too long to pad`);
  const bytes = jsonBytes(record, ' '.repeat(room));
  if (bytes.length !== size) throw new Error(`${kind}: could not pad to its fixed size`);
  return bytes;
}
