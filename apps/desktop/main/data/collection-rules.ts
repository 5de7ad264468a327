// Which fields a collection declares, and whether an answer fits them.

import type { CollectionField } from '#shared/responses/page-forms.ts';

export const FIELD_TYPES: readonly CollectionField['type'][] = ['string', 'number', 'boolean'];

const MAX_FIELDS = 200;
const MAX_FIELD_NAME_LEN = 120;
export const MAX_STRING_LEN = 20_000;
/** What can stand in a control's name; nothing that would end a line or an attribute. */
const SAFE_NAME = /^[^\p{Cc}<>"`]+$/u;

/** Names that can't be used, or come twice, are left out. */
export function normalizeCollectionFields(declared: unknown): CollectionField[] {
  const fields = new Map<string, CollectionField>();
  for (const item of Array.isArray(declared) ? declared : []) {
    if (fields.size >= MAX_FIELDS) break;
    const { name: given, type, required } = (item ?? {}) as Record<string, unknown>;
    const name = typeof given === 'string' || typeof given === 'number' ? String(given).trim() : '';
    if (!name || name.length > MAX_FIELD_NAME_LEN || !SAFE_NAME.test(name) || fields.has(name)) continue;
    fields.set(name, {
      name,
      type: FIELD_TYPES.find((known) => known === type) ?? 'string',
      required: required === true,
    });
  }
  return [...fields.values()];
}

/** What is wrong with an answer that fills in none of the declared fields. */
export const NOTHING_DECLARED = 'no valid fields in data';

export type CheckedAnswer = { ok: true; value: Record<string, unknown> } | { ok: false; error: string };

/** Of what declared fields hold, each as its type. */
export function validateAndCoerceRow(answer: unknown, fields: readonly CollectionField[]): CheckedAnswer {
  if (!answer || typeof answer !== 'object' || Array.isArray(answer)) return failed('data must be an object');
  const value: Record<string, unknown> = {};
  for (const { name, type, required } of fields) {
    const given = Object.hasOwn(answer, name) ? (answer as Record<string, unknown>)[name] : undefined;
    if (given === undefined || given === null || given === '') {
      if (required) return failed(`missing required field: ${name}`);
    } else if (type === 'number') {
      const number = typeof given === 'number' ? given : Number(given);
      if (!Number.isFinite(number)) return failed(`field ${name} must be a number`);
      set(value, name, number);
    } else if (type === 'boolean') {
      set(value, name, Array.isArray(given) ? given.length > 0 : YES.has(given));
    } else {
      const text = typeof given === 'string' ? given : JSON.stringify(given);
      if (text.length > MAX_STRING_LEN) return failed(`field ${name} too long (max ${MAX_STRING_LEN})`);
      set(value, name, text);
    }
  }
  return Object.keys(value).length ? { ok: true, value } : failed(NOTHING_DECLARED);
}

const YES = new Set<unknown>([true, 'true', 1, '1', 'on', 'yes']);

function failed(error: string): CheckedAnswer {
  return { ok: false, error };
}

/** Also under a name such as "__proto__". */
function set(value: Record<string, unknown>, name: string, entry: unknown): void {
  Object.defineProperty(value, name, { value: entry, enumerable: true, writable: true, configurable: true });
}
