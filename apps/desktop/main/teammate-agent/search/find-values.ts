// Values that answer an ask for one: "what's our EIN", "when does my passport expire". They are read in the files that speak
// of them. What may be somebody else's stays in its file, and only that is offered.
import { answerFromDocs } from '#shared/asks/documents/answer.ts';
import { UTILITY_GENRES } from '#shared/asks/documents/genres.ts';
import { sourceOf } from '#shared/asks/documents/source-line.ts';
import { type Concept, parseValueAsk } from '#shared/asks/documents/value-asks.ts';
import { extractFields } from '#shared/asks/fields/extract/extract-fields.ts';
import { type FieldDef, fieldDef } from '#shared/asks/fields/field-table.ts';
import { parseFieldAsk } from '#shared/asks/fields/parse-field-ask.ts';
import { normalizeValue, valueKey } from '#shared/asks/fields/value-forms.ts';
import type { DocRecord, DocumentLine, FactPick, FieldHit } from '#shared/asks/records/doc-record.ts';
import { sensitiveGate } from '#shared/asks/sensitive/gate.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { FieldAsk, OfferAnswer } from '#shared/teammate/records/offers.ts';
import type { FoundFile } from '../agent-core.ts';
import type { FileIndex } from './file-index.ts';
import { type FindOptions, findFiles } from './find-files.ts';
import { rowOf } from './found-row.ts';
import { wordsOf } from './index-words.ts';
import { answerOf, type FoundValue, isTold, mayBeOwn } from './told-values.ts';
import type { UnderstoodAsk } from './understood-ask.ts';
import { isReadWhole, MOST_FILES, type Paper, papersFor } from './value-papers.ts';

export interface FoundValues {
  /** Null for a value that can't be sent by itself: the line that says it comes with its file. */
  fieldAsk: FieldAsk | null;
  answers: OfferAnswer[];
  /** Those that speak of it: where it was found first, then the newest. */
  files: FoundFile[];
}

interface Shown {
  papers: readonly Paper[];
  found: readonly FoundFile[];
  /** The refs of the papers that have the value. */
  from: ReadonlySet<string>;
  /** The line that answers the question, where the value itself can't be sent. */
  shown: FactPick | undefined;
}

/** The file speaks of what was asked for, and nobody has asked for the file. */
const FILE_SCORE = 0.6;

/** Null for an ask that wants a file. */
export function findValues(
  index: FileIndex,
  ask: UnderstoodAsk,
  options: Omit<FindOptions, 'limit'>,
): FoundValues | null {
  const [first, ...others] = parseFieldAsk(ask.text);
  if (!first && !ask.asked.value) return null;
  const value = parseValueAsk(ask.text, ask.at);
  // The number of an electricity account is no bank's.
  const isUtilitys = first?.field === 'bank.account' && value?.concept === 'number';
  const def = isUtilitys
    ? undefined
    : (fieldDef(first?.field) ?? (value && fieldOf(value.concept, value.genres)));
  const files = findFiles(index, ask, { ...options, limit: MOST_FILES });
  const { papers, asked } = papersFor(index, ask, { def, value, files, ...options });
  let found =
    def && !isReadWhole(def)
      ? papers.flatMap((paper) =>
          fieldValues(def, paper).filter((hit) => !OF_SOMEBODY.has(def.id) || isBeside(hit, paper, ask.words)),
        )
      : [];
  let shown: FactPick | undefined;
  let isWithheld = false;
  if (found.length === 0) {
    const records = papers.map(({ rec }) => rec);
    const answer = answerFromDocs(ask.text, records, ask.at, {
      months: ask.times.flatMap(({ months = [] }) => months),
    });
    isWithheld = answer?.kind === 'sensitive';
    if (answer?.kind === 'value') {
      found = [answer.pick, ...answer.alternatives].flatMap(
        (pick) => valueFor(pick, answer.concept, papers, ask.words) ?? [],
      );
      shown = answer.pick;
    }
  }
  const isShown = options.isOwn ? mayBeOwn : isTold;
  const values = agreeing(found.filter((value) => !isKept(value))).filter((value) => isShown(value, asked));
  isWithheld ||= found.length > 0 && values.length === 0;
  const answers = values
    .toSorted((a, b) => b.agreeing - a.agreeing)
    .slice(0, TEAMMATE_LIMITS.answersMax)
    .map((value) => answerOf(value, asked));
  // What can't be told stays in its file, and that can be sent.
  const from = new Set(
    [
      ...(answers.length > 0 ? answers : found.map(({ file }) => file)),
      ...(shown ? [{ ref: shown.rec.id }] : []),
    ].map(({ ref }) => ref),
  );
  const fieldId = answers[0]?.fieldId ?? def?.id ?? found[0]?.fieldId;
  const more = others.map(({ field }) => field).slice(0, 4);
  const offered = filesOf(index, ask.words, { papers, found: files, from, shown });
  // A scanned page may say it where nothing could be read.
  const isInPicture = answers.length === 0 && !isWithheld && !shown && offered[0]?.partial === true;
  return {
    fieldAsk: fieldId
      ? {
          field: fieldId,
          ...(more.length > 0 && { more }),
          ...(asked.party && { party: asked.party }),
          ...(isInPicture && { scan: true }),
          ...(isWithheld && { withheld: true }),
        }
      : null,
    answers,
    files: offered,
  };
}

/** A letter speaks of many people, and has the number of its sender. */
const OF_SOMEBODY: ReadonlySet<string> = new Set(['phone', 'email', 'address']);
const TITLE_LINES = 3;
const LINES_ABOVE = 2;

/** Whether all names stand beside a value, or are those of the firm whose paper it is. */
function isBeside(
  { pick: { line }, file: { name } }: FoundValue,
  { rec, isOfRow }: Paper,
  names: readonly string[],
): boolean {
  if (isOfRow) return true;
  const lines = rec.text.split(/[\n\f]/).filter((text) => text.trim());
  const at = lines.indexOf(line);
  const about = [name, ...lines.slice(0, TITLE_LINES), ...lines.slice(Math.max(0, at - LINES_ABOVE), at + 1)];
  const said = new Set(wordsOf(about.join(' ')));
  return names.every((word) => said.has(word) || said.has(word.replace(/s$/, '')));
}

function fieldValues(def: FieldDef, { file, rec, isOfRow }: Paper): FoundValue[] {
  const pages = rec.text.split('\f');
  const lines = pages.flatMap((page, at) =>
    page.split('\n').map((text): DocumentLine => ({ text, page: at + 1 })),
  );
  const { form, invoice } = file.paper ?? {};
  const doc = { lines, ...(form && { acroform: form }), ...(invoice && { xml: invoice }) };
  return extractFields(doc, [def])
    .slice(0, 3)
    .map((hit): FoundValue => {
      const { line, label, partyName, validated } = hit;
      return {
        file,
        fieldId: def.id,
        pick: pickOf(hit, rec, lines),
        by: 'field',
        validated,
        agreeing: 1,
        ...(label && { label }),
        ...(partyName && !isOfRow && { partyName }),
        ...(pages.length > 1 && lines[line]?.page && { page: lines[line].page }),
      };
    });
}

function pickOf(hit: FieldHit, rec: DocRecord, lines: readonly DocumentLine[]): FactPick {
  const { value, line, start, end, ctx = value } = hit;
  const above = lines[line - 1]?.text;
  return {
    rec,
    value,
    line: lines[line]?.text ?? ctx,
    span: [start, end],
    ...(above !== undefined && { above }),
  };
}

const FIELD_OF: Readonly<Partial<Record<Concept, string>>> = {
  ein: 'us.ein',
  mst: 'vn.mst',
  routing: 'us.routing',
  iban: 'bank.iban',
  account: 'bank.account',
  policy: 'policy.number',
  customer: 'customer.number',
  invoice: 'invoice.number',
  phone: 'phone',
  birth: 'birth.date',
  amount: 'total',
  minimum: 'total',
  due: 'due.date',
  expiry: 'expiry.date',
  plate: 'plate.number',
  vin: 'vehicle.number',
  member: 'member.number',
  confirmation: 'booking.number',
};
const NUMBER_OF: Readonly<Record<string, string>> = {
  passport: 'passport.number',
  licence: 'licence.number',
  idcard: 'vn.cccd',
  ...Object.fromEntries(UTILITY_GENRES.map((genre) => [genre, 'customer.number'])),
};

function fieldOf(concept: Concept, genres: readonly string[] = []): FieldDef | undefined {
  const kind = genres.find((genre) => NUMBER_OF[genre]);
  return fieldDef(concept === 'number' ? kind && NUMBER_OF[kind] : FIELD_OF[concept]);
}

/** What a question was answered with, as a field that can be sent. */
function valueFor(
  pick: FactPick,
  concept: Concept,
  papers: readonly Paper[],
  names: readonly string[],
): FoundValue | null {
  const paper = papers.find(({ rec }) => rec === pick.rec)!;
  const { file } = paper;
  const def = fieldOf(concept, file.paper?.genres);
  const value = def && normalizeValue(def, pick.date ?? pick.value);
  if (!def || value === undefined) return null;
  const found: FoundValue = {
    file,
    fieldId: def.id,
    pick: { ...pick, value },
    by: pick.mrz ? 'mrz' : 'text',
    validated: pick.mrz === true,
    agreeing: 1,
  };
  return OF_SOMEBODY.has(def.id) && !isBeside(found, paper, names) ? null : found;
}

/** One value for all files that have it. */
function agreeing(values: readonly FoundValue[]): FoundValue[] {
  const found = new Map<string, FoundValue>();
  for (const value of values) {
    const key = valueKey(value.fieldId, value.pick.value);
    const known = found.get(key);
    if (!known) found.set(key, { ...value });
    else if (known.file.ref !== value.file.ref) known.agreeing++;
  }
  return [...found.values()];
}

/** It must stay where it is. */
function isKept({ fieldId, file, pick: { value, line, span, above } }: FoundValue): boolean {
  return sensitiveGate({
    value,
    field: fieldId,
    fileLabels: file.sensitive,
    line,
    span,
    ...(above !== undefined && { above }),
  });
}

/** Where the values were read, and whatever else the ask finds. */
function filesOf(
  index: FileIndex,
  words: readonly string[],
  { papers, found, from, shown }: Shown,
): FoundFile[] {
  const measured = index.measured();
  const sources = papers.filter(({ file }) => from.has(file.ref));
  const rows = sources.map(({ file, rec }) => {
    const facts = { file, measured: measured.get(file.id)!, score: FILE_SCORE, share: FILE_SCORE, fits: {} };
    const line = shown?.rec === rec ? sourceOf(rec, file.folder, shown).line : '';
    return { ...rowOf(index, facts, words), ...(line && { snippet: line }) };
  });
  return [...rows, ...found.filter(({ ref }) => !from.has(ref))];
}
