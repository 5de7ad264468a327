// A value that was found in a document, and when two of them are one.

import { fieldDef } from '../fields/field-table.ts';
import { normalizeValue } from '../fields/value-forms.ts';
import type { FactPick, MrzReading, PreparedDoc } from '../records/doc-record.ts';
import { type LabelHit, labelled } from './labels.ts';
import type { LabelledConcept } from './value-shapes.ts';

/** An identifier without what is printed between its letters and digits. */
export function normId(value: string): string {
  return value.toUpperCase().replace(/[^\p{L}\p{N}]+/gu, '');
}

const ALIKE: Readonly<Record<string, string>> = { O: '0', Q: '0', I: '1', L: '1', Z: '2', S: '5', B: '8' };

/** The same for two readings of one identifier, though a letter was taken for a digit. */
export function looseId(value: string): string {
  return normId(value).replace(/[OQILZSB]/g, (letter) => ALIKE[letter]!);
}

/** Concepts whose values are answered in the form of a field, also when their digits stand in boxes. */
const FIELD_FORMS: Readonly<Partial<Record<LabelledConcept, string>>> = {
  ein: 'us.ein',
  mst: 'vn.mst',
  routing: 'us.routing',
};

export function pickOf(doc: PreparedDoc, concept: LabelledConcept, hit: LabelHit): FactPick {
  const field = fieldDef(FIELD_FORMS[concept]);
  return {
    rec: doc.rec,
    value: (field && normalizeValue(field, hit.value)) ?? hit.value,
    ...lineOf(doc.lines, hit.line),
    span: [hit.start, hit.end],
    ...(hit.iso && { date: hit.iso }),
  };
}

/** A line of a document with the one above it. */
export function lineOf(lines: readonly string[], at: number): Pick<FactPick, 'line' | 'above'> {
  const above = lines[at - 1];
  return { line: lines[at]!, ...(above !== undefined && { above }) };
}

/** What the machine-readable zone proves, shown where the page prints it. */
export function mrzPick(
  doc: PreparedDoc,
  concept: 'number' | 'expiry' | 'birth',
  zone: MrzReading,
): FactPick | undefined {
  const { value, valid } = zone[concept];
  if (!valid || !value) return undefined;
  const at = (line: number, span: [number, number]): FactPick => ({
    rec: doc.rec,
    value,
    ...lineOf(doc.lines, line),
    span,
    ...(concept !== 'number' && { date: value }),
    mrz: true,
  });

  const isSame = (hit: LabelHit): boolean =>
    concept === 'number' ? looseId(hit.value) === looseId(value) : hit.iso === value;
  const printed = labelled(doc.lines, concept, doc.genres, doc.order).find(isSame);
  if (printed) return at(printed.line, [printed.start, printed.end]);

  if (concept === 'number') {
    const alone = doc.lines.slice(0, zone.line).findIndex((line) => normId(line) === normId(value));
    if (alone >= 0) {
      const line = doc.lines[alone]!;
      const start = line.search(/[\p{L}\p{N}]/u);
      return at(alone, [start, Math.min(start + line.trim().length, line.length)]);
    }
  }
  const zoneLine = concept === 'number' && zone.format === 'TD1' ? zone.line : zone.line + 1;
  const place = concept === 'number' ? doc.lines[zoneLine]!.toUpperCase().indexOf(value.toUpperCase()) : -1;
  return at(zoneLine, place < 0 ? [0, 0] : [place, place + value.length]);
}
