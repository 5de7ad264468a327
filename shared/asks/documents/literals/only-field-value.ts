import { hasCheck, validateValue } from '../../fields/checks.ts';
import { fieldDef } from '../../fields/field-table.ts';
import { digitsOf, normalizeValue } from '../../fields/value-forms.ts';

/** Whether a text holds this value of a field, and no other that passes the field's check. */
export function onlyFieldValue(id: string, value: string, text: string): boolean {
  const def = fieldDef(id);
  if (!def || !hasCheck(def)) return false;
  const wanted = digitsOf(value);
  if (!wanted) return false;
  const kept = new Set<string>();
  for (const [found] of text.matchAll(new RegExp(def.value.re, 'gu'))) {
    const digits = digitsOf(found);
    if (digits && validateValue(def, normalizeValue(def, found) ?? '')) kept.add(digits);
  }
  return kept.size === 1 && kept.has(wanted);
}
