// A value that was read in a file, and whether it may be told: only one that nobody else owns, with the line that shows it,
// in which all other numbers are hidden.
import { createHash } from 'node:crypto';
import { datesWithRoles } from '#shared/asks/documents/date-roles.ts';
import { dateOrderOf } from '#shared/asks/documents/dates.ts';
import { gradeOf, idLike, maskedField, PERSON_ID } from '#shared/asks/documents/grade.ts';
import { onlyFieldValue } from '#shared/asks/documents/literals/only-field-value.ts';
import { docLines, filledLines } from '#shared/asks/documents/prepare.ts';
import { labelOf, sourceOf } from '#shared/asks/documents/source-line.ts';
import { partyInText } from '#shared/asks/fields/party.ts';
import type { FactPick } from '#shared/asks/records/doc-record.ts';
import type { OfferAnswer } from '#shared/teammate/records/offers.ts';
import { fold } from '#shared/text/fold.ts';
import type { IndexedFile } from './file-index.ts';
import { type Wanted, whoseIs } from './whose-paper.ts';

export interface FoundValue {
  file: IndexedFile;
  fieldId: string;
  pick: FactPick;
  /** Read as a field of the table, proven by a machine-readable zone, or told from the text. */
  by: 'field' | 'mrz' | 'text';
  validated: boolean;
  label?: string;
  /** Whom the paper names as its owner. */
  partyName?: string;
  page?: number;
  /** In how many files it was found. */
  agreeing: number;
}

export interface AskedValue {
  text: string;
  wanted: Wanted;
  /** The firm or person that the ask names. */
  party?: string;
}

/** The person looks into their own files: what isn't known to be somebody else's may be theirs. */
export function mayBeOwn({ file, fieldId, partyName }: FoundValue, { wanted, party }: AskedValue): boolean {
  return !isOfOther(file, fieldId, wanted) && !(party && partyName && !partyInText(party, partyName));
}

/** Whether a paper has a person's own values, and the person isn't the one who is wanted. A bill may be in anybody's name. */
export function isOfOther(file: IndexedFile, fieldId: string, wanted: Wanted): boolean {
  return isOfPerson(file, fieldId) && whoseIs(file.paper?.holders ?? [], wanted) === 'other';
}

function isOfPerson({ paper, sensitive }: IndexedFile, fieldId: string): boolean {
  return (
    isPersonField(fieldId) || paper?.isPersonal === true || sensitive.some((label) => OF_PERSONS.has(label))
  );
}

/** A value that only people have. */
export function isPersonField(id: string): boolean {
  return /cccd|passport|licence|birth/.test(id);
}

/** What somebody earns or suffers from is told to nobody else. */
const OF_PERSONS: ReadonlySet<string> = new Set(['salary', 'medical']);

/** False where no more than the file may be offered. */
export function isTold(
  { file, fieldId, pick, by, partyName, agreeing }: FoundValue,
  asked: AskedValue,
): boolean {
  const { wanted, party, text } = asked;
  const { paper } = file;
  const holders = paper?.holders ?? [];
  const whose = whoseIs(holders, wanted);
  const isOfParty = party && partyName ? partyInText(party, partyName) : undefined;
  const isPersonal = isOfPerson(file, fieldId);
  // "Our account number" is that of the firm in whose papers it stands, and nobody's who is named there.
  const isOurs = wanted.who === 'nobody' && holders.length === 0 && isOfParty !== false && !isPersonal;
  const isPerson = isPersonField(fieldId) || PERSON_ID.test(fold(text));
  const grade = gradeOf({
    by,
    agreed: agreeing > 1,
    ...((wanted.who === 'self' || wanted.who === 'asked') && { asked: 'self' as const }),
    ...(wanted.who === 'relation' && { asked: 'relation' as const }),
    named: wanted.who === 'named',
    ...((isOfParty || isOurs) && { told: 'mine' as const }),
    ...(whose !== 'unknown' && { whose }),
    namedOther: (wanted.who === 'named' && whose === 'other') || isOfParty === false,
    steered: by === 'text',
    steeredFieldOk: onlyFieldValue(fieldId, pick.value, pick.rec.text),
    personPaper: isPersonal,
    id: idLike({ value: pick.value, fieldId, before: pick.line.slice(0, pick.span[0]), question: text }),
    personId: isPerson,
  });
  return grade !== 'file';
}

export function answerOf(found: FoundValue, { party }: AskedValue): OfferAnswer {
  const { file, fieldId, pick, validated, partyName, page, agreeing, label = labelOf(pick) } = found;
  const { line, span } = sourceOf(pick.rec, file.folder, pick);
  const docDate = dateOf(pick.rec.text);
  const evidence = [...(label ? ['label'] : []), ...(validated ? ['check-digit'] : [])];
  return {
    aref: arefOf(found),
    fieldId,
    value: pick.value,
    ref: file.ref,
    sourceName: file.name,
    ...(docDate && { docDate }),
    ...(label && { label }),
    context: line || pick.value,
    span: line ? span : [0, pick.value.length],
    ...(partyName && { party: partyName }),
    ...(party && { partyMatch: partyName && partyInText(party, partyName) ? 'full' : 'partial' }),
    agreeing,
    ...(page && { page }),
    validated,
    ...(evidence.length > 0 && { evidence }),
    ...(maskedField(fieldId) && { sensitive: true as const }),
  };
}

/**
 * Names the value itself, not its place in the list: whoever approves one of a list that has been made anew meanwhile sends
 * that value or none.
 */
function arefOf({ file, fieldId, pick }: FoundValue): string {
  const named = JSON.stringify([file.ref, fieldId, pick.value]);
  return createHash('sha256').update(named).digest('base64url').slice(0, 22);
}

/** The day on which a document says that it was written. */
function dateOf(text: string): string | undefined {
  const lines = filledLines(docLines(text), 60);
  return datesWithRoles(lines, dateOrderOf(text.slice(0, 4000))).find(({ role }) => role === 'issued')?.iso;
}
