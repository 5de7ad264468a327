/*
 * Words the sentence around an answer's value and returns it as two halves, so that a caller can
 * put the value between them. A field decides the wording first, then a label.
 */
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { fieldInlineKey } from '../../thread/answers/field-words.ts';

/** Stands for the value while the sentence is translated. */
const MARK = '\0';

/** What stands before and after the value. */
export function sentence(answer: ChatAnswer, t: Translate): { before: string; after: string } {
  const text = sentenceAround(MARK, answer, t);
  const at = text.indexOf(MARK);
  // The mark is one character, so "It is \0." gives "It is " and "."; a wording without it stays
  // whole in `before`.
  return at < 0 ? { before: text, after: '' } : { before: text.slice(0, at), after: text.slice(at + 1) };
}

function sentenceAround(value: string, { fieldId, party, label }: ChatAnswer, t: Translate): string {
  if (fieldId) {
    const field = t(fieldInlineKey(fieldId));
    return party
      ? t('teammate.w3.chat.isOf', { party, field, value })
      : t('teammate.w3.chat.is', { field, value });
  }
  return label ? t('teammate.w3.chat.labelled', { label, value }) : t('teammate.w3.chat.plain', { value });
}
