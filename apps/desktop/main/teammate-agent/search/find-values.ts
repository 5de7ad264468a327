// Values that answer an ask for one: "what's our EIN", "when does my passport expire". They are read in the files that speak
// of them. What may be somebody else's stays in its file, and only that is offered.
import { answerFromDocs } from '#shared/asks/documents/answer.ts';
import { sourceOf } from '#shared/asks/documents/source-line.ts';
import { type Concept, parseValueAsk } from '#shared/asks/documents/value-asks.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { extractFields } from '#shared/asks/fields/extract/extract-fields.ts';
import { type FieldDef, fieldDef } from '#shared/asks/fields/field-table.ts';
import { parseFieldAsk } from '#shared/asks/fields/parse-field-ask.ts';
import { idOwner, leftoverParty, partyInText, partyOf } from '#shared/asks/fields/party.ts';
import { normalizeValue, valueKey } from '#shared/asks/fields/value-forms.ts';
import type { DocRecord, DocumentLine, FactPick, FieldHit } from '#shared/asks/records/doc-record.ts';
import { sensitiveGate } from '#shared/asks/sensitive/gate.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { FieldAsk, OfferAnswer } from '#shared/teammate/records/offers.ts';
import { fold } from '#shared/text/fold.ts';
import type { FoundFile } from '../agent-core.ts';
import { timeFacts } from './asked-time.ts';
import { factWord, monthsOf } from './fact-words.ts';
import type { FileIndex, IndexedFile } from './file-index.ts';
import { type FindOptions, findFiles } from './find-files.ts';
import { rowOf } from './found-row.ts';
import { type AskedValue, answerOf, type FoundValue, isPersonField, isTold } from './told-values.ts';
import type { UnderstoodAsk } from './understood-ask.ts';
import { wantedPerson, whoseIs } from './whose-paper.ts';

export interface FoundValues {
  /** Null for a value that can't be sent by itself: the line that says it comes with its file. */
  fieldAsk: FieldAsk | null;
  answers: OfferAnswer[];
  /** Those that speak of it: where it was found first, then the newest. */
  files: FoundFile[];
}

interface Paper {
  file: IndexedFile;
  rec: DocRecord;
}

interface Shown {
  papers: readonly Paper[];
  found: readonly FoundFile[];
  /** The refs of the papers that have the value. */
  from: ReadonlySet<string>;
  /** The line that answers the question, where the value itself can't be sent. */
  shown: FactPick | undefined;
}

const MOST_FILES = 20;
const MOST_LOOKED_AT = 100;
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
  const def = fieldDef(first?.field) ?? fieldInWords(ask.text);
  const files = findFiles(index, ask, { ...options, limit: MOST_FILES });
  const { papers, asked } = papersFor(index, ask, { def, files, ...options });
  let found = def && !isReadWhole(def) ? papers.flatMap((paper) => fieldValues(def, paper)) : [];
  let shown: FactPick | undefined;
  let isWithheld = false;
  if (found.length === 0) {
    const records = papers.map(({ rec }) => rec);
    const answer = answerFromDocs(ask.text, records, Date.now());
    isWithheld = answer?.kind === 'sensitive';
    if (answer?.kind === 'value') {
      found = [answer.pick, ...answer.alternatives].flatMap(
        (pick) => valueFor(pick, answer.concept, papers) ?? [],
      );
      shown = answer.pick;
    }
  }
  const values = agreeing(found.filter((value) => !isKept(value))).filter((value) => isTold(value, asked));
  isWithheld ||= found.length > 0 && values.length === 0;
  const answers = values
    .toSorted((a, b) => b.agreeing - a.agreeing)
    .slice(0, TEAMMATE_LIMITS.answersMax)
    .map((value, at) => ({ ...answerOf(value, asked), aref: `a${at + 1}` }));
  // What can't be told stays in its file, and that can be sent.
  const from = new Set(
    [
      ...(answers.length > 0 ? answers : found.map(({ file }) => file)),
      ...(shown ? [{ ref: shown.rec.id }] : []),
    ].map(({ ref }) => ref),
  );
  const fieldId = answers[0]?.fieldId ?? def?.id ?? found[0]?.fieldId;
  const more = others.map(({ field }) => field).slice(0, 4);
  return {
    fieldAsk: fieldId
      ? {
          field: fieldId,
          ...(more.length > 0 && { more }),
          ...(asked.party && { party: asked.party }),
          ...(isWithheld && { withheld: true }),
        }
      : null,
    answers,
    files: filesOf(index, ask.words, { papers, found: files, from, shown }),
  };
}

/** Only the whole question says which paper is meant: every second one has a total, or a day on which it ends. */
function isReadWhole(def: FieldDef | undefined): boolean {
  return def?.id === 'total' || def?.id === 'due.date' || def?.anchors.en.length === 0;
}

/** The papers that may hold the value, those of the person who is meant alone where there are such. */
function papersFor(
  index: FileIndex,
  ask: UnderstoodAsk,
  {
    def,
    files: rows,
    ...options
  }: Omit<FindOptions, 'limit'> & { def: FieldDef | undefined; files: readonly FoundFile[] },
): { papers: Paper[]; asked: AskedValue } {
  const found = index.byRefs(rows.map(({ ref }) => ref));
  const speaking =
    def && !isReadWhole(def)
      ? index.saying([...def.anchors.en, ...def.anchors.vi], options.roots, MOST_LOOKED_AT)
      : ofGenres(index, ask, options.roots);
  const files = [...new Map([...found, ...speaking].map((file) => [file.id, file])).values()];
  const wanted = wantedPerson(
    ask,
    files.flatMap(({ paper }) => paper?.holders ?? []),
    options.people,
  );
  const all = files.map((file): Paper => ({ file, rec: recordOf(file, index.textOf(file.id)) }));
  const party = isReadWhole(def) ? undefined : partyIn(ask.text, def, all);
  const ofParty = party ? all.filter(({ rec }) => partyInText(party, rec.text)) : all;
  const whose = new Map(ofParty.map((paper) => [paper, whoseIs(paper.file.paper?.holders ?? [], wanted)]));
  const own = ofParty.filter((paper) => whose.get(paper) === 'mine');
  const open = ofParty.filter((paper) => whose.get(paper) === 'unknown');
  // "Our account number" is nobody's own, a passport always is.
  const isOwn =
    wanted.who !== 'nobody' || (def ? isPersonField(def.id) : all.some(({ file }) => file.paper?.isPersonal));
  const papers = (isOwn ? (own.length > 0 ? own : open) : ofParty).slice(0, MOST_FILES);
  return { papers, asked: { text: ask.text, wanted, ...(party && { party }) } };
}

/** The newest papers of the kinds that a question names: "how much was electricity". Those of its time come first. */
function ofGenres(index: FileIndex, { text, times }: UnderstoodAsk, roots: readonly string[]): IndexedFile[] {
  const { genres = [] } = parseValueAsk(text, Date.now()) ?? {};
  const measured = index.measured();
  const isThen = new Set(index.stating(timeFacts(times)));
  const ids = index
    .stating(genres.map((genre) => factWord('genre', genre)))
    .filter((id) => roots.includes(measured.get(id)?.root ?? ''))
    .sort(
      (a, b) =>
        Number(isThen.has(b)) - Number(isThen.has(a)) || measured.get(b)!.mtimeMs - measured.get(a)!.mtimeMs,
    );
  return index.byId(ids.slice(0, MOST_FILES));
}

/** Whose value it is, where the ask says so. A word that no paper knows is no name. */
function partyIn(text: string, def: FieldDef | undefined, papers: readonly Paper[]): string | undefined {
  if (!def) return undefined;
  const composed = text.normalize('NFC');
  const party = partyOf(composed, fold(composed), def.id === 'bank.account');
  // "The home insurance" is a paper.
  if (party.kind === 'named' && matchFamilies(party.name).length === 0) return party.name;
  const name = idOwner(composed) ?? leftoverParty(composed, def);
  return name && papers.some(({ rec }) => partyInText(name, rec.text)) ? name : undefined;
}

function recordOf({ ref, name, sensitive, mtimeMs, periods }: IndexedFile, text: string): DocRecord {
  // Many a bill says its month, and no day.
  const months = [...new Set(monthsOf(periods))];
  return {
    id: ref,
    name,
    text,
    sensitive,
    mtimeMs,
    ...(months.length === 1 && { docDate: `${months[0]}-01` }),
  };
}

function fieldValues(def: FieldDef, { file, rec }: Paper): FoundValue[] {
  const pages = rec.text.split('\f');
  const lines = pages.flatMap((page, at) => page.split('\n').map((text) => lineOf(text, at + 1)));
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
        ...(partyName && { partyName }),
        ...(pages.length > 1 && lines[line]?.page && { page: lines[line].page }),
      };
    });
}

function lineOf(text: string, page: number): DocumentLine {
  return { text, page, ...(text.includes('\t') && { cells: text.split('\t') }) };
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
};

/** The table of fields knows how English and Vietnamese ask for them; "Kontonummer" is a field, too. */
function fieldInWords(text: string): FieldDef | undefined {
  const { concept, genres = [] } = parseValueAsk(text, Date.now()) ?? {};
  const kind = genres.find((genre) => NUMBER_OF[genre]);
  return fieldDef(concept === 'number' ? kind && NUMBER_OF[kind] : concept && FIELD_OF[concept]);
}

/** What a question was answered with, as a field that can be sent. */
function valueFor(pick: FactPick, concept: Concept, papers: readonly Paper[]): FoundValue | null {
  const file = papers.find(({ rec }) => rec === pick.rec)!.file;
  const kind = file.paper?.genres.find((one) => NUMBER_OF[one]);
  const def = fieldDef(concept === 'number' ? kind && NUMBER_OF[kind] : FIELD_OF[concept]);
  const value = def && normalizeValue(def, pick.date ?? pick.value);
  if (!def || value === undefined) return null;
  return {
    file,
    fieldId: def.id,
    pick: { ...pick, value },
    by: pick.mrz ? 'mrz' : 'text',
    validated: pick.mrz === true,
    agreeing: 1,
  };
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
