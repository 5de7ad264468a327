/*
 * Rebuilds an unknown value as a field ask. The field must be known to `fieldDef`; the other
 * properties are checked one by one, so a bad one is left out without losing the ask.
 */
import { fieldDef } from '../../asks/fields/field-table.ts';
import { objectIn } from '../../values/given.ts';
import type { FieldAsk } from '../records/offers.ts';
import { cutText, isName, wholeWithin } from './values.ts';

/** The value that was asked for. */
export function sanitizeFieldAsk(raw: unknown): FieldAsk | undefined {
  const { field, more, party, scan, withheld, locked, parties, fishing } = objectIn(raw);
  const asked = fieldDef(field);
  if (!asked) return undefined;
  // The asked field goes before the cut, so it takes none of the four places.
  const others = (Array.isArray(more) ? more : []).filter((id) => fieldDef(id) && id !== asked.id).slice(0, 4);
  const name = cutText(party, 80);
  const counts = { parties: wholeWithin(parties, 1, 999), fishing: wholeWithin(fishing, 1, 9999) };
  return {
    field: asked.id,
    ...(others.length > 0 && { more: others }),
    ...(isName(name) && { party: name }),
    ...(scan === true && { scan }),
    ...(withheld === true && { withheld }),
    ...(locked === true && { locked }),
    ...(counts.parties && { parties: counts.parties }),
    ...(counts.fishing && { fishing: counts.fishing }),
  };
}
