// The card of a link, which says who sends the photos, and the note that a visitor leaves. Each kind always has the
// same length, so that nobody on the way can tell a short name from a long one.

import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '../../text/one-line.ts';
import { b64ToBytes, bytesToB64 } from '../base64.ts';
import { naclSecretbox, SECRETBOX_NONCE_BYTES, SECRETBOX_TAG_BYTES } from '../secretbox.ts';
import { joined } from '../stream/frame-writer.ts';
import { withoutInvisible } from './link-file.ts';
import { derive } from './link-key.ts';

/**
 * The text limits count UTF-16 code units, cardPlainBytes counts bytes. Cleaned text needs at most
 * 3 bytes a unit, so a full card takes up to (60 + 120 + 60) * 3 = 720 bytes plus about 50 for the
 * JSON around it. Whoever raises a limit must keep that sum under 1024, or sealing throws.
 */
export const PICK_LIMITS = {
  fromMax: 60,
  titleMax: 120,
  nameMax: 60,
  contactMax: 120,
  cardPlainBytes: 1024,
} as const;
const NOTE_PLAIN_BYTES = 1024;
/**
 * 24 + 1024 + 16 = 1064 bytes, counted after base64 is decoded.
 */
export const PICK_CARD_SEALED_BYTES = SECRETBOX_NONCE_BYTES + PICK_LIMITS.cardPlainBytes + SECRETBOX_TAG_BYTES;
export const PICK_NOTE_SEALED_BYTES = SECRETBOX_NONCE_BYTES + NOTE_PLAIN_BYTES + SECRETBOX_TAG_BYTES;

export interface PickCard {
  from: string;
  title?: string;
  /** The visitor is invited to join. */
  join?: true;
  /**
   * Present only together with `join`.
   */
  team?: string;
}

export interface PickNote {
  name?: string;
  contact?: string;
  /**
   * Present only together with `contact`, since there would be no way to answer otherwise.
   */
  join?: true;
}

export function sealPickCard(linkKey: Uint8Array, card: Record<keyof PickCard, unknown>): string {
  // `readCard` takes nothing but a real `true`, so other truthy values are turned into it here.
  const clean = readCard({ ...card, join: card.join ? true : undefined });
  return sealFixed(derive(linkKey, CARD_LABEL), { v: 1, ...clean }, PICK_LIMITS.cardPlainBytes);
}

/**
 * Null for a wrong length, a wrong key, a changed byte or another version; a link key of the wrong
 * length throws in `derive`. The fields are cleaned again because anybody with the link key can
 * seal a record.
 */
export function openPickCard(linkKey: Uint8Array, sealed: unknown): PickCard | null {
  const card = openFixed(derive(linkKey, CARD_LABEL), sealed, PICK_CARD_SEALED_BYTES);
  return card?.v === 1 ? readCard(card) : null;
}

/** Of a visitor, for the sender. */
export function sealPickNote(linkKey: Uint8Array, note: PickNote): string {
  // The spread gives a plain object type, which TypeScript accepts as a Record where it would
  // refuse the interface.
  return sealFixed(derive(linkKey, NOTE_LABEL), { v: 1, ...readNote({ ...note }) }, NOTE_PLAIN_BYTES);
}

export function openPickNote(linkKey: Uint8Array, sealed: unknown): PickNote | null {
  const note = openFixed(derive(linkKey, NOTE_LABEL), sealed, PICK_NOTE_SEALED_BYTES);
  return note?.v === 1 ? readNote(note) : null;
}

export function sealFixed(key: Uint8Array, record: object, plainBytes: number): string {
  const text = new TextEncoder().encode(JSON.stringify(record));
  // Measured in encoded bytes, and refused rather than cut, since cut JSON could not be read.
  if (text.length > plainBytes) throw new Error('too long');
  // Spaces fill the rest because they may follow JSON; `openFixed` trims them.
  const plain = new Uint8Array(plainBytes).fill(0x20);
  plain.set(text);
  // The key is the same for each card of a link, so every sealing needs a fresh nonce. It travels
  // in front of the sealed bytes.
  const nonce = crypto.getRandomValues(new Uint8Array(SECRETBOX_NONCE_BYTES));
  return bytesToB64(joined([nonce, naclSecretbox.seal(plain, nonce, key)]));
}

export function openFixed(
  key: Uint8Array,
  sealed: unknown,
  sealedBytes: number,
): Record<string, unknown> | null {
  const bytes = b64ToBytes(sealed);
  // Also catches input that gave no bytes at all.
  if (bytes?.length !== sealedBytes) return null;
  const nonce = bytes.subarray(0, SECRETBOX_NONCE_BYTES);
  const plain = naclSecretbox.open(bytes.subarray(SECRETBOX_NONCE_BYTES), nonce, key);
  if (!plain) return null;
  try {
    const value: unknown = JSON.parse(new TextDecoder().decode(plain).trimEnd());
    return value && typeof value === 'object' ? (value as Record<string, unknown>) : null;
  } catch {
    return null;
  }
}

/** One line of at most `max` characters; empty when there is nothing to show. */
export function cleanPickText(value: unknown, max: number): string {
  const line = oneLine(withoutInvisible(value));
  // The trim comes last because the cut can leave a space at the end.
  return cutWhole(line, max).toWellFormed().trim();
}

/**
 * Separate labels give separate keys, so a note never opens as a card. A changed label would lock
 * out everything already sealed under it.
 */
const CARD_LABEL = 'lx-pick-card';
const NOTE_LABEL = 'lx-pick-note';

function readCard(card: Record<string, unknown>): PickCard {
  const title = cleanPickText(card.title, PICK_LIMITS.titleMax);
  const team = cleanPickText(card.team, PICK_LIMITS.fromMax);
  return {
    from: cleanPickText(card.from, PICK_LIMITS.fromMax),
    ...(title ? { title } : {}),
    ...(card.join === true ? { join: true, ...(team ? { team } : {}) } : {}),
  };
}

function readNote(note: Record<string, unknown>): PickNote {
  const name = cleanPickText(note.name, PICK_LIMITS.nameMax);
  const contact = cleanPickText(note.contact, PICK_LIMITS.contactMax);
  return {
    ...(name ? { name } : {}),
    ...(contact ? { contact } : {}),
    ...(note.join === true && contact ? { join: true } : {}),
  };
}
