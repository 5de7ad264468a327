// The names that people go by, and the address that follows from one. The service has the last word on both.
import { foldLatinSpecials } from './character-map.ts';

/** In 16-bit units. */
export const DISPLAY_NAME_MAX = 80;
export const HANDLE_SLUG_MAX = 40;

export type NameProblem = 'required' | 'too-long' | 'invalid-format';

export type CheckedName =
  | { ok: true; value: string }
  /** The reason stands in for a text that isn't there in the person's language. */
  | { ok: false; code: NameProblem; reason: string };

/** A good name comes back without the spaces around it. */
export function validateDisplayName(typed: unknown): CheckedName {
  const value = typeof typed === 'string' ? typed.trim() : '';
  if (!value) return refuse('required', 'Display name is required');
  if (value.length > DISPLAY_NAME_MAX) {
    return refuse('too-long', `Display name must be at most ${DISPLAY_NAME_MAX} characters`);
  }
  if (FORBIDDEN.test(value) || !/[\p{L}\p{N}]/u.test(value)) {
    return refuse(
      'invalid-format',
      'Enter your name using letters (any language), with optional spaces, hyphens, apostrophes, or periods — no angle brackets or control characters',
    );
  }
  return { ok: true, value };
}

/** "Søren Ångström" has the address "soren-angstrom". A name without Latin letters and digits has "user". */
export function deriveHandleSlug(name: string | null | undefined): string {
  const plain = foldLatinSpecials(name ?? '')
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase();
  const slug = (plain.match(/[a-z\d]+/g) ?? []).join('-').slice(0, HANDLE_SLUG_MAX);
  return slug.replace(/-$/, '') || 'user';
}

/** Angle brackets, control characters, and marks that turn the direction of the text around them. */
const FORBIDDEN = /[<>\p{Cc}\u2028\u2029\u202a-\u202e\u2066-\u2069]/u;

function refuse(code: NameProblem, reason: string): CheckedName {
  return { ok: false, code, reason };
}
