// The values of all fields that a document has: on its lines behind their labels, in its form fields, and in its XML
// where it is an electronic invoice.

import { fold } from '#shared/text/fold.ts';
import type { DateOrder, DocumentText, FieldHit } from '../../records/doc-record.ts';
import { hasCheck, validateValue } from '../checks.ts';
import { type FieldDef, fieldDefs } from '../field-table.ts';
import { allMatches, normalizeValue } from '../value-forms.ts';
import {
  addressTail,
  anchorsOn,
  compiled,
  extendBlock,
  isBlockField,
  type ValueSpan,
  valuesAfter,
} from './anchors.ts';
import { bankNear } from './bank-near.ts';
import { type FieldLine, markBlocks } from './blocks.ts';
import { acroformHits, dateOrder, isSsnShaped } from './form-fields.ts';
import { xmlHits } from './invoice-xml.ts';
import { companyNames, type PartyName, partyFor } from './party-names.ts';
import { scoreFor } from './score.ts';

/**
 * What is worked out once for a document and then read for field after field. `folded[i]` belongs
 * to `lines[i]`, and places found in the folded text are used to cut the original one, so folding
 * must not change the length of a line.
 */
interface Reading {
  lines: FieldLine[];
  folded: string[];
  names: PartyName[];
  order: DateOrder;
}

/** Fields of a person, whatever company stands beside them. */
const OF_PERSONS: ReadonlySet<string> = new Set([
  'vn.cccd',
  'us.ssn',
  'us.itin',
  'passport.number',
  'licence.number',
  'birth.date',
]);

/** The hits of the fields, those of one field together and its best first. */
export function extractFields(doc: DocumentText, defs: readonly FieldDef[] = fieldDefs()): FieldHit[] {
  // Composed before anything is measured, so the `start` and `end` of a hit count characters of
  // the NFC text; a line that came with separate accents has other offsets.
  const lines = markBlocks(doc.lines.map(({ text }) => ({ text: text.normalize('NFC') })));
  const reading: Reading = {
    lines,
    folded: lines.map(({ text }) => fold(text).replaceAll('’', "'")),
    names: companyNames(lines),
    order: dateOrder(doc),
  };
  return defs.flatMap((def) => {
    const hits = [
      ...xmlHits(def, doc, lines),
      ...acroformHits(def, doc, reading.names),
      ...lineHits(def, reading),
    ];
    // Two labels may lead to the same value. Sorting comes first, so the hit that is kept for a
    // place is its best scored; among equal scores the stable sort leaves XML before form fields
    // before lines.
    const seen = new Set<string>();
    return hits
      .sort((a, b) => b.score - a.score)
      .filter((hit) => {
        const place = `${hit.line} ${hit.start} ${hit.value}`;
        // `add` returns the set, which is truthy, so a new place is noted and kept in one step.
        return !seen.has(place) && seen.add(place);
      });
  });
}

function lineHits(def: FieldDef, reading: Reading): FieldHit[] {
  const { lines, folded } = reading;
  return lines.flatMap((line, at) =>
    anchorsOn(def, folded[at]!)
      .map(({ start, end }) => ({ start, end, gated: false }))
      .concat(gatedAnchor(def, reading, at))
      .flatMap(({ start, end, gated }) => {
        const label = line.text.slice(start, end);
        const [value] = valuesAfter(def, line.text, folded[at]!, end);
        // A value on the label's own line ends the search even where `hitOf` refuses it: the line
        // below is tried only when there was nothing to read behind the label.
        if (value) return hitOf(def, reading, at, value, { label, inline: true, gated }) ?? [];
        const below = valueBelow(def, reading, at, end);
        return below
          ? (hitOf(def, reading, below.line, below.value, { label, inline: false, gated }) ?? [])
          : [];
      }),
  );
}

/** A plain label, "Number", that is all that stands before a value or on its line, with the field spoken of near it. */
function gatedAnchor(
  def: FieldDef,
  { folded }: Reading,
  line: number,
): { start: number; end: number; gated: boolean }[] {
  const { gated, gateNear } = compiled(def);
  if (!gated || !gateNear) return [];
  // In "number 77" the group grows until a colon, a digit or the end of the line follows, and
  // gives "number". A beginning of more than 40 characters gives no label.
  const label = /^\s*([^\d:：]{1,40}?)\s*(?=[:：\d]|$)/.exec(folded[line]!);
  // "Số / No." is a label in two languages.
  const plain = label?.[1]?.replace(/[^\p{L}\p{N}]+/gu, ' ').trim();
  if (!label?.[1] || !plain || !gated.test(plain)) return [];
  const near = folded.slice(Math.max(0, line - 3), line + 4).join('\n');
  if (allMatches(near, gateNear).length === 0) return [];
  const start = label[0].indexOf(label[1]);
  return [{ start, end: start + label[1].length, gated: true }];
}

/** The value of a label that ends its line, below it. */
function valueBelow(
  def: FieldDef,
  { lines, folded }: Reading,
  at: number,
  end: number,
): { line: number; value: ValueSpan } | undefined {
  const next = lines[at + 1];
  // Words or digits behind the label mean that it doesn't end its line: "Account number:" looks
  // below, "Account number see back" doesn't.
  if (!next || /[\p{L}\p{N}]/u.test(lines[at]!.text.slice(end))) return undefined;
  const [value] = valuesAfter(def, next.text, folded[at + 1]!, 0);
  return value && { line: at + 1, value };
}

const DATE = /^\d{1,4}[/.-]\d{1,2}[/.-]\d{4}$|^\d{1,2}[/.-](?:19|20)\d\d$|^\d{4}-\d\d-\d\d$/;

function hitOf(
  def: FieldDef,
  { lines, folded, names, order }: Reading,
  line: number,
  { start, end, raw, box }: ValueSpan,
  { label, inline, gated }: { label: string; inline: boolean; gated: boolean },
): FieldHit | undefined {
  const { negAfter } = compiled(def);
  const after = folded[line]!.slice(end, end + 40);
  // The phrase counts when nothing but blanks and round brackets part it from the value:
  // "12-3456789 (State ID)" is refused for an EIN, "12-3456789, State ID 44" is not.
  if (negAfter && allMatches(after, negAfter).some(({ start: at }) => /^[\s()]*$/.test(after.slice(0, at)))) {
    return undefined;
  }
  if (def.value.validate === 'ein' && isSsnShaped(raw)) return undefined;
  // "Date of registration: 22/05/2019"
  if (def.value.normalize === 'text' && DATE.test(raw)) return undefined;
  const value = normalizeValue(def, raw, order);
  if (value === undefined || !validateValue(def, value)) return undefined;
  // Without a bank near, a label that begins with "account", "acct" or "a/c" loses its hit, while
  // "Bank account" or "STK" keeps it.
  const bank = def.id === 'bank.account' ? bankNear(lines, line) : undefined;
  // Shops and utilities have accounts, too; only a bank's is paid to.
  if (bank && !bank.near && /^(?:account|acct|a\/c)/i.test(label)) {
    return undefined;
  }
  const { block } = lines[line]!;
  const party = def.partyBound ? partyFor(names, line, block, OF_PERSONS.has(def.id)) : undefined;
  const validated = hasCheck(def);
  const hit: FieldHit = {
    field: def.id,
    value,
    line,
    start,
    end,
    block: block ?? null,
    source: 'lines',
    validated,
    score: scoreFor('lines', { validated, inline, box, gated }),
    label,
    ...(box && { boxSplit: true }),
    ...(def.value.normalize === 'date' && { order }),
    ...(party && { partyName: party.name }),
    ...(bank?.bank && { bank: bank.bank }),
  };
  if (!isBlockField(def)) return hit;
  const extended = extendBlock(hit, lines, line, def);
  // `extendBlock` is taken to hand back the same object when it adds nothing, so identity tells
  // whether the tail is still to be tried.
  if (extended !== hit) return extended;
  const tail = addressTail(
    lines.slice(line, line + 2).map(({ text }) => text),
    0,
    end,
  );
  // The value grows, but `start` and `end` stay as they were and mark its part on the first line.
  return tail ? { ...hit, value: `${hit.value}, ${tail}`.slice(0, def.maxLen) } : hit;
}
