// The fields of a PDF form, whose keys say what was typed into them: "employer_ein", "topmost[0].BankAccount[0]".

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { dateOrderOf } from '../../documents/dates.ts';
import type { DateOrder, DocumentText, FieldHit } from '../../records/doc-record.ts';
import { hasCheck, validateValue } from '../checks.ts';
import type { FieldDef } from '../field-table.ts';
import { allMatches, normalizeValue, squash } from '../value-forms.ts';
import { compiled } from './anchors.ts';
import { type PartyName, partyFor } from './party-names.ts';
import { scoreFor } from './score.ts';

export const SSN_SHAPE_RE = /^\s*\d{3}[-\s]\d{2}[-\s]\d{4}\s*$/;

/** Whether nine digits are grouped as a social security number is, also when they stand in boxes. */
export function isSsnShaped(raw: string): boolean {
  // The second try is for digits in boxes: "1 2 3 – 4 5 – 6 7 8 9" loses its blanks, dots and
  // bars, its dashes become hyphens, and "123-45-6789" fits.
  return SSN_SHAPE_RE.test(raw) || SSN_SHAPE_RE.test(raw.replace(/[ .|]/g, '').replace(/[–—]/g, '-'));
}
/**
 * Compares digits as numbers, so "f1_2" comes before "f1_10". The joining of neighbouring fields
 * below depends on this order.
 */
const IN_NUMBERS = new Intl.Collator('en', { numeric: true });
const ORDER_CHARS = 4000;
const PERSON_FIELDS: ReadonlySet<string> = new Set(['vn.cccd']);

/** The hits that the form fields of a document give. */
export function acroformHits(def: FieldDef, doc: DocumentText, names: readonly PartyName[]): FieldHit[] {
  if (!doc.acroform) return [];
  const fields = Object.entries(doc.acroform)
    .filter(([key, value]) => typeof value === 'string' && value.trim() !== '' && keyMatches(key, def))
    .sort(([a], [b]) => IN_NUMBERS.compare(a, b));
  const order = dateOrder(doc);
  const party = def.partyBound ? partyOf(def, doc, names) : undefined;
  const hitOf = (label: string, raw: string, box = false): FieldHit | undefined => {
    if (def.value.validate === 'ein' && isSsnShaped(raw)) return undefined;
    // A field that nothing can check gives no hit from a form, however well the key fits.
    if (!hasCheck(def) && def.value.validate === 'none') return undefined;
    const value = normalizeValue(def, raw, order);
    if (value === undefined || !validateValue(def, value)) return undefined;
    const validated = hasCheck(def);
    // The hit stands on no line, so its `line` is -1 and its place counts within `ctx`: in "EIN:
    // 12-3456789" the value runs from 5 to 15.
    const ctx = `${label}: ${value}`;
    return {
      field: def.id,
      value,
      line: -1,
      start: ctx.length - value.length,
      end: ctx.length,
      block: null,
      source: 'acroform',
      validated,
      score: scoreFor('acroform', { validated, box }),
      label,
      ctx,
      ...(box && { boxSplit: true }),
      ...(def.value.normalize === 'date' && { order }),
      ...(party && { partyName: party }),
    };
  };

  const hits = fields.flatMap(([key, value]) => hitOf(prettyKey(key), value) ?? []);
  // Whole values come first; joining is tried only when none of them passed.
  if (hits.length > 0) return hits;
  // A number may be cut into two fields of the form.
  for (let at = 0; at + 1 < fields.length; at++) {
    const [first, second] = [fields[at]![1], fields[at + 1]![1]].map((value) => value.replace(/\s/g, ''));
    // Both halves must be bare digits once their blanks are gone: "12" and "3456789" are tried as
    // "123456789".
    if (!/^\d+$/.test(first!) || !/^\d+$/.test(second!)) continue;
    // Drops the numbering of the half from the label: the key "ein.f1_2[0]" reads "ein f1 2" and
    // becomes "ein".
    const label = prettyKey(fields[at]![0]).replace(/\s*f\d+\s*\d+$/i, '');
    const hit = hitOf(label, first! + second!, true);
    // The first pair that passes ends the search. It is marked as split, which costs it a little
    // of its score.
    if (hit) return [hit];
  }
  return [];
}

/** Whether a form field's key names the field. */
export function keyMatches(key: string, def: FieldDef): boolean {
  const { all, neg } = compiled(def);
  const label = fold(prettyKey(key));
  // One phrase that speaks against the field outweighs any number that speak for it.
  return allMatches(label, all).length > 0 && allMatches(label, neg).length === 0;
}

/** A form field's key in words: "form1[0].BankAccount_No[0]" is "Bank Account No". */
export function prettyKey(key: string): string {
  // Containers of the form's layout say nothing about a value, so
  // "topmostSubform[0].Page1[0].f1_2[0]" leaves "f1 2". The cut to 400 characters comes first and
  // bounds the work on a long key.
  const parts = key
    .slice(0, 400)
    .split('.')
    .map((part) => part.replace(/\[\d+\]/g, ''))
    .filter((part) => part && !/^(?:topmostsubform|form\d*|page\d*|subform\d*)$/i.test(part));
  return squash(
    parts
      .join(' ')
      .replace(/[_-]+/g, ' ')
      .replace(/(?<=\p{Ll})(?=\p{Lu})/gu, ' '),
  );
}

const COMPANY_KEYS = phraseRe(
  'business name|company name|legal name|entity name|name of entity|employer name|employer|company|tên công ty|tên đơn vị'.split(
    '|',
  ),
  'u',
);

/** The company that a form was filled in for. */
export function companyFromForm({ acroform = {} }: DocumentText): string | undefined {
  // Two letters in a row are asked of the value, since a key such as "employer_id" names a
  // company, too, but holds a number.
  const found = Object.entries(acroform).find(
    ([key, value]) => /\p{L}{2}/u.test(value) && COMPANY_KEYS.test(fold(prettyKey(key))),
  );
  return found && squash(found[1]).slice(0, 160);
}

export function dateOrder({ lines }: DocumentText): DateOrder {
  let head = '';
  for (const { text } of lines) {
    // Stops adding lines once there is enough to judge by; the last line may overshoot, hence the
    // cut afterwards.
    if (head.length >= ORDER_CHARS) break;
    head += `${text}\n`;
  }
  return dateOrderOf(head.slice(0, ORDER_CHARS));
}

function partyOf(def: FieldDef, doc: DocumentText, names: readonly PartyName[]): string | undefined {
  const isPerson = PERSON_FIELDS.has(def.id);
  const named = partyFor(names, 0, undefined, isPerson)?.name;
  // The company of the form never stands in for the missing name of a person.
  return named ?? (isPerson ? undefined : companyFromForm(doc));
}
