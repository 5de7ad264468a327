// Values that answer an ask for one: "what's our EIN". They are read in the files that speak of the field, and come with
// the line that shows them.
import { extractFields } from '#shared/asks/fields/extract/extract-fields.ts';
import { type FieldDef, fieldDef } from '#shared/asks/fields/field-table.ts';
import { parseFieldAsk } from '#shared/asks/fields/parse-field-ask.ts';
import { partyInText, partyOf } from '#shared/asks/fields/party.ts';
import { valueKey } from '#shared/asks/fields/value-forms.ts';
import type { DocumentLine, FieldHit } from '#shared/asks/records/doc-record.ts';
import { sensitiveGate } from '#shared/asks/sensitive/gate.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { FieldAsk, OfferAnswer } from '#shared/teammate/records/offers.ts';
import { fold } from '#shared/text/fold.ts';
import type { FoundFile } from '../agent-core.ts';
import type { FileIndex, IndexedFile } from './file-index.ts';
import { rowOf } from './find-files.ts';
import { wordsOf } from './index-words.ts';

export interface FoundValues {
  fieldAsk: FieldAsk;
  answers: OfferAnswer[];
  /** Those that speak of it, the newest first. */
  files: FoundFile[];
}

const MOST_FILES = 20;
const CONTEXT_CHARS = 160;
/** The file speaks of what was asked for, and nobody has asked for the file. */
const FILE_SCORE = 0.6;

/** Null for an ask that wants a file. */
export function findValues(index: FileIndex, ask: string, roots: readonly string[]): FoundValues | null {
  const [first, ...others] = parseFieldAsk(ask);
  const def = first && fieldDef(first.field);
  if (!def) return null;
  const party = partyOf(ask, fold(ask), def.id === 'bank.account');
  const name = party.kind === 'named' ? party.name : undefined;
  const files = index
    .saying([...def.anchors.en, ...def.anchors.vi], roots)
    .map((file) => ({ file, text: index.textOf(file.id) }))
    .filter(({ text }) => !name || partyInText(name, text))
    .slice(0, MOST_FILES);
  let isWithheld = false;
  const found = new Map<string, OfferAnswer>();
  for (const { file, text } of def.answerable ? files : []) {
    const lines = text.split('\n').map(lineOf);
    for (const hit of extractFields({ lines }, [def]).slice(0, 3)) {
      if (isKept(hit, file, lines)) {
        isWithheld = true;
        continue;
      }
      const key = valueKey(def.id, hit.value);
      const known = found.get(key);
      if (known) {
        if (known.ref !== file.ref) known.agreeing++;
      } else found.set(key, answerOf(def, hit, file, lines, name));
    }
  }
  const answers = [...found.values()]
    .toSorted((a, b) => b.agreeing - a.agreeing)
    .slice(0, TEAMMATE_LIMITS.answersMax)
    .map((answer, at) => ({ ...answer, aref: `a${at + 1}` }));
  const more = others.map(({ field }) => field).slice(0, 4);
  const fieldAsk: FieldAsk = {
    field: def.id,
    ...(more.length > 0 && { more }),
    ...(name && { party: name }),
    ...(isWithheld && answers.length === 0 && { withheld: true }),
  };
  const words = wordsOf(ask.slice(first.start, first.end));
  const rows = files.map(({ file }) => rowOf(index, { file, score: FILE_SCORE, fits: {} }, words));
  return { fieldAsk, answers, files: rows };
}

function lineOf(text: string): DocumentLine {
  return text.includes('\t') ? { text, cells: text.split('\t') } : { text };
}

/** It must stay where it is. */
function isKept(
  { value, field, line, start, end }: FieldHit,
  file: IndexedFile,
  lines: DocumentLine[],
): boolean {
  const shown = lines[line]?.text;
  const above = lines[line - 1]?.text;
  return sensitiveGate({
    value,
    field,
    fileLabels: file.sensitive,
    ...(shown !== undefined && { line: shown, span: [start, end] as const }),
    ...(above !== undefined && { above }),
  });
}

function answerOf(
  { id }: FieldDef,
  { value, label, line, start, end, ctx, partyName, validated }: FieldHit,
  { ref, name }: IndexedFile,
  lines: readonly DocumentLine[],
  party: string | undefined,
): OfferAnswer {
  const source = lines[line]?.text ?? ctx ?? value;
  const from = Math.max(0, Math.min(start, end - CONTEXT_CHARS / 2));
  const context = source.slice(from, from + CONTEXT_CHARS);
  const isNamed = party && partyName && partyInText(party, partyName);
  return {
    aref: '',
    fieldId: id,
    value,
    ref,
    sourceName: name,
    ...(label && { label }),
    context,
    span: [Math.max(0, start - from), Math.min(context.length, end - from)],
    ...(partyName && { party: partyName }),
    ...(party && { partyMatch: isNamed ? 'full' : 'partial' }),
    agreeing: 1,
    validated,
  };
}
