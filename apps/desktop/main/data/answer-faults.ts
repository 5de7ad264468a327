// What keeps an answer from being kept.
import type { CollectionField } from '#shared/responses/page-forms.ts';
import { isRecord } from '#shared/values/is-record.ts';
import { MAX_STRING_LEN, NOTHING_DECLARED, validateAndCoerceRow } from './collection-rules.ts';

/** In characters of its JSON text. */
export const LARGEST_ANSWER = 256 * 1024;

/** A list of answers could not be sent any more with one that is nested for as long as a program can bear. */
export const MOST_LEVELS = 64;

/** Whether it is nested deeper than so many levels. */
export function isDeeper(value: unknown, levels: number): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return levels === 0 || Object.values(value).some((inner) => isDeeper(inner, levels - 1));
}

/**
 * What keeps an answer from being stored. Fields that came to the form later are answers, too. Whether something is missing, the
 * form has seen to itself, as it was when somebody opened it: what its page asks for since then must not cost their answer.
 */
export function faultOf(answer: unknown, fields: readonly CollectionField[]): string | null {
  if (!isRecord(answer)) return 'data must be an object';
  if (!fields.length) return null;
  const values = 'responses' in answer ? answer.responses : answer;
  // How long a text is, is seen of the answer as a whole: an essay is longer than what most fields are made for.
  const isLong = ({ name }: CollectionField) => {
    const value = isRecord(values) ? values[name] : undefined;
    return (typeof value === 'string' ? value : JSON.stringify(value ?? '')).length > MAX_STRING_LEN;
  };
  const asked = fields.filter((field) => !isLong(field)).map((field) => ({ ...field, required: false }));
  const checked = validateAndCoerceRow(values, asked);
  if (checked.ok) return null;
  const isFilledIn = Object.values(values ?? {}).some((value) => value !== '' && value !== null);
  return checked.error === NOTHING_DECLARED && isFilledIn ? null : checked.error;
}
