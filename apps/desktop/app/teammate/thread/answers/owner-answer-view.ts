// Somebody asks for a value, such as a tax number: what the owner's computer has found for it, and what its owner is told
// before they send it.
import { type FieldDef, fieldDef } from '#shared/asks/fields/field-table.ts';
import { preselectAnswer } from '#shared/asks/results/preselect.ts';
import type { OfferAnswer, OfferPlaintext } from '#shared/teammate/records/offers.ts';

export interface OwnerAnswerView {
  /** The field's id. */
  field: string;
  state: AnswerState;
  sensitiveNote: string | null;
  /** Money will go to where the number says. */
  bankCheck: boolean;
  /** Another field that was asked for with it. */
  extra: string | null;
  /** So many values the same person has asked for lately, where that is much. */
  fishing: number | null;
  /** Whose value it is to be. */
  party: string | null;
}

export type AnswerState =
  /** "file-only": the value travels only in its file. "scan": it may stand in a picture that can't be read. */
  | { kind: 'file-only' | 'locked' | 'withheld' | 'scan' | 'not-found' }
  | {
      kind: 'answers';
      mode: 'one' | 'conflict' | 'which';
      answers: readonly OfferAnswer[];
      /** The `aref` of the one that is chosen in advance. */
      preselect: string | null;
    };

/** From how many asks for values on it is told. */
export const FISHING_FROM = 3;
const FISHING_SHOWN = 99;

const SENSITIVE_NOTES: Readonly<Record<NonNullable<FieldDef['sensitive']>, string>> = {
  'tax-id': 'teammate.answer.sensTax',
  'bank-account': 'teammate.answer.sensBank',
  'id-number': 'teammate.answer.sensId',
};
const BANK_FIELDS: ReadonlySet<string> = new Set(['bank.account', 'us.routing']);

/** Null for an offer of files. */
export function ownerAnswerView(offer: OfferPlaintext | null | undefined): OwnerAnswerView | null {
  const note = offer?.fieldAsk;
  const field = fieldDef(note?.field);
  if (!note || !field) return null;
  const { id, sensitive } = field;
  const { fishing } = note;
  return {
    field: id,
    state: stateOf(field, offer),
    sensitiveNote: sensitive ? SENSITIVE_NOTES[sensitive] : null,
    bankCheck: BANK_FIELDS.has(id),
    extra: note.more?.find((other) => fieldDef(other)) ?? null,
    fishing: fishing !== undefined && fishing >= FISHING_FROM ? Math.min(fishing, FISHING_SHOWN) : null,
    party: note.party ?? null,
  };
}

function stateOf({ id, answerable }: FieldDef, { fieldAsk, answers = [] }: OfferPlaintext): AnswerState {
  if (!answerable) return { kind: 'file-only' };
  const found = answers.filter(({ fieldId }) => fieldId === id);
  if (found.length === 0) {
    const kind = (['locked', 'withheld', 'scan'] as const).find((reason) => fieldAsk?.[reason]);
    return { kind: kind ?? 'not-found' };
  }
  const mode = found.length === 1 ? 'one' : found.some(({ conflict }) => conflict) ? 'conflict' : 'which';
  return { kind: 'answers', mode, answers: found, preselect: preselectAnswer(found)?.aref ?? null };
}
