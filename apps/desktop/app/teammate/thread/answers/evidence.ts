// What speaks for a value that was found, and what its asker will read under it.
import type { AnswerItem, OfferAnswer } from '#shared/teammate/records/offers.ts';
import type { TextParameters, Written } from '../../../core/words/translate.ts';

/** A text that is still to be looked up. */
export interface Words {
  key: string;
  params?: TextParameters;
}

/** What the owner has typed over a value. */
export interface Edited {
  value: string;
  /**
   * When false, the asker reads that the value was not checked.
   */
  valid: boolean;
}

/**
 * Tags with one fixed text. 'label' is missing here because its text depends on whether the answer
 * carries a label.
 */
const EVIDENCE: Readonly<Record<string, string>> = {
  'check-digit': 'teammate.answer.evCheck',
  'form-field': 'teammate.answer.evForm',
  einvoice: 'teammate.answer.evInvoice',
  'sheet-cell': 'teammate.answer.evSheet',
  seller: 'teammate.answer.evSeller',
  buyer: 'teammate.answer.evBuyer',
};

export function evidenceChips({ evidence = [], label, agreeing }: OfferAnswer): Words[] {
  const chips = evidence.flatMap((tag): Words[] => {
    // The own-key check keeps a tag such as 'constructor' from reaching an inherited member; an
    // unknown tag gives no chip.
    if (tag !== 'label') return Object.hasOwn(EVIDENCE, tag) ? [{ key: EVIDENCE[tag]! }] : [];
    return [
      label ? { key: 'teammate.answer.evLabel', params: { label } } : { key: 'teammate.answer.evLabelPlain' },
    ];
  });
  // A count of 1 is no agreement, so the chip starts at 2.
  return agreeing > 1 ? [...chips, { key: 'teammate.answer.evAgree', params: { count: agreeing } }] : chips;
}

/** The value as it will go out. */
export function previewItem(answer: OfferAnswer, edited: Edited | null, hideName: boolean): AnswerItem {
  const { fieldId, value, sourceName, docDate, agreeing } = answer;
  // Any edit counts as one, even if the same value was typed again, and an emptied value stays
  // empty because ?? replaces only null and undefined. Without an edit the value passes as
  // validated.
  return {
    fieldId,
    value: edited?.value ?? value,
    edited: edited !== null,
    validated: edited?.valid ?? true,
    source: { name: hideName ? null : sourceName, ...(docDate && { docDate }) },
    agreeing,
  };
}

/** Each line is made of pieces that stand side by side. */
export function provenanceLines(
  { edited, validated, source: { name: file }, agreeing }: AnswerItem,
  computer: string,
  owner: string,
  time: Written,
): Words[][] {
  // A typed value no longer rests on the files, so these lines leave out where it was found and
  // how many agree. A hidden file name also drops the mention of the file near it.
  if (edited) {
    const typed = { key: 'teammate.answer.typed', params: { name: owner } };
    if (!validated) return [[typed, { key: 'teammate.answer.notChecked' }]];
    return [file ? [typed, { key: 'teammate.answer.near', params: { file } }] : [typed]];
  }
  // `time` goes in as a function, not as a finished text.
  const lines = [[whereFrom(file, computer), { key: 'teammate.answer.sentAt', params: { name: owner, time } }]];
  if (agreeing > 1) {
    const agree = computer
      ? { key: 'teammate.answer.agree', params: { count: agreeing, computer } }
      : { key: 'teammate.answer.evAgree', params: { count: agreeing } };
    lines.push([agree]);
  }
  return lines;
}

/**
 * An empty computer name counts as unknown, and null as a hidden file name.
 */
function whereFrom(file: string | null, computer: string): Words {
  if (computer) {
    return file
      ? { key: 'teammate.answer.fromFile', params: { file, computer } }
      : { key: 'teammate.answer.fromHidden', params: { computer } };
  }
  return file
    ? { key: 'teammate.answer.fromFileNoPc', params: { file } }
    : { key: 'teammate.answer.fromHiddenNoPc' };
}
