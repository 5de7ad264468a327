// How much of an answer may be said: the value itself, the value beside the documents that it came from, or nothing but
// the file. What may belong to somebody else is never stated.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { fieldDef } from '../fields/field-table.ts';
import { amountValue, digitsOf, squash, valueShape } from '../fields/value-forms.ts';

export type AnswerGrade = 'stated' | 'cited' | 'file';
type Whose = 'mine' | 'other';

/** What the answering found out about one answer. */
export interface AnswerEvidence {
  /** The reader that produced the value. */
  by?: 'field' | 'mrz' | (string & {});
  /** Several sources have the value. */
  agreed?: boolean;
  /** Whom the question is about. */
  asked?: 'self' | 'relation' | (string & {});
  /** The question names the person. */
  named?: boolean;
  /** Whose the value is, by two readings that don't know of each other. */
  told?: Whose;
  whose?: Whose;
  /** Another person may own the value. */
  rivalPerson?: boolean;
  /** Somebody other than the asker is named as its owner. */
  namedOther?: boolean;
  /** The answer was led to a field, and whether it was right to. */
  steered?: boolean;
  steeredFieldOk?: boolean;
  personPaper?: boolean;
  /** The value identifies a thing or a person; a person. */
  id?: boolean;
  personId?: boolean;
}

export function notTheAskers(evidence: AnswerEvidence): boolean {
  const { asked, named, told, whose, rivalPerson, namedOther } = evidence;
  if (asked === 'relation' && ((named && told !== 'mine') || told === 'other')) return true;
  if (asked === 'self' && (whose === 'other' || (rivalPerson && whose !== 'mine'))) return true;
  return namedOther === true;
}

export function gradeOf(evidence: AnswerEvidence): AnswerGrade {
  const { by, agreed, asked, steered, steeredFieldOk, personPaper, id, personId } = evidence;
  const isProven = by === 'field' || by === 'mrz' || agreed === true;
  const isUnowned = notProvenMine(evidence);
  if (notTheAskers(evidence)) return 'file';
  if (isUnowned && personPaper) return 'file';
  if (isProven && !isUnowned && (!steered || (steeredFieldOk && agreed)) && asked !== 'relation')
    return 'stated';
  if (id) return 'file';
  return personId && isUnowned ? 'file' : 'cited';
}

export function notProvenMine({ told, whose }: AnswerEvidence): boolean {
  return told !== 'mine' && whose !== 'mine';
}

export interface IdQuestion {
  value: string;
  masked?: boolean;
  fieldId?: string;
  wantAmount?: boolean;
  /** The text before the value. */
  before?: string;
  question?: string;
}

const MASKED_FIELDS: ReadonlySet<string> = new Set([
  'us.ssn',
  'us.itin',
  'card.number',
  'vn.cccd',
  'bank.account',
  'bank.iban',
  'passport.number',
  'licence.number',
]);

/** Whether a field's values are always masked. */
export function maskedField(id: string | undefined): boolean {
  return id !== undefined && MASKED_FIELDS.has(id);
}

const among = (...lists: string[]): RegExp =>
  phraseRe(
    lists.flatMap((list) => list.split('|')),
    'u',
  );

export const PERSON_ID = among(
  'ssn|social security|social security number|itin|passport|driver license|drivers license|driver s license|driving licence',
  'license number|licence number|id number|identity number|national id|id card|member id|subscriber id|student id|employee id',
  'medical record number|patient id|tax id|tin|green card|alien number|hộ chiếu|cccd|cmnd|căn cước|chứng minh nhân dân|bằng lái',
  'gplx|giấy phép lái xe|bhxh|bhyt|mã số thuế|dni|nie|pasaporte|passeport|numéro de sécurité sociale|reisepass|personalausweis|ausweisnummer',
);
export const AMOUNT_ASK = among(
  'how much|amount|total|balance|cost|price|fee|salary|pay|rent|bao nhiêu tiền|bao nhiêu|số tiền|tổng tiền|giá|lương',
  'cuánto|importe|combien|montant|wie viel|betrag',
);
export const THING_CODE = among(
  'order|order number|tracking|tracking number|serial|serial number|model|model number|part number|sku|vin|plate',
  'license plate|confirmation|booking|reservation|invoice|invoice number|receipt|flight|room|unit|seat|gate|po number|case number',
  'reference|zip|zip code|postal code|version|mã đơn hàng|mã vận đơn|số hóa đơn|hóa đơn|biển số|mã đặt chỗ|số phòng|chuyến bay|số seri',
);

/** Whether a value is an identifier, which is shown masked. */
export function idLike({
  value,
  masked,
  fieldId,
  wantAmount,
  before = '',
  question = '',
}: IdQuestion): boolean {
  if (masked || maskedField(fieldId)) return true;
  const text = squash(value);
  if (valueShape(text) !== 'other') return false;
  if (wantAmount && amountValue(text) !== undefined) return false;
  if (fieldDef(fieldId)) return false;
  const folded = fold(text).replace(/['’]/g, ' ');
  const around = fold(`${before} ${question}`).replace(/['’]/g, ' ');
  const digits = digitsOf(folded).length;
  if (digits === 0) return false;
  if (PERSON_ID.test(around)) return true;
  if (/^[\d., ]+$/.test(folded) && AMOUNT_ASK.test(around)) return false;
  return isCoded(folded, digits) && !THING_CODE.test(around);
}

function isCoded(value: string, digits: number): boolean {
  const isProse = (value.match(/\p{L}{3,}/gu) ?? []).length >= 2;
  if (digits >= 5 && !isProse) return true;
  return /\p{L}/u.test(value) && value.length >= 6 && /^[\p{L}\p{N}][\p{L}\p{N}./-]*[\p{L}\p{N}]$/u.test(value);
}
