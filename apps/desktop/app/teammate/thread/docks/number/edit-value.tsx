// The owner corrects a value before it goes. The asker sees that it was typed.
import { type ReactNode, useState } from 'react';
import { checkTyped } from '#shared/asks/fields/checks.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { OfferAnswer } from '#shared/teammate/records/offers.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { fieldInlineKey } from '../../answers/field-words.ts';
import { localeDateOrder } from '../../answers/period-words.ts';
import type { AnswerChoice } from '../../answers/use-answer-choice.ts';
import type { ThreadEnv } from '../../thread-env.ts';

export interface EditValueProps {
  answer: OfferAnswer;
  ch: AnswerChoice;
  env: Pick<ThreadEnv, 't' | 'locale'>;
  isBusy: boolean;
}

/**
 * Keeps two versions of the text: typed is what stands in the input, letter by letter, and
 * ch.edited is the checked result that the rest of the dock works with. While ch.editing is false
 * there is just the link that opens the field.
 */
export function EditValue({ answer, ch, env: { t, locale }, isBusy }: EditValueProps): ReactNode {
  // Read on mount only. A correction already held in ch comes back into the field, and the dock
  // keys this component by aref, so another answer starts with its own value.
  const [typed, setTyped] = useState(ch.edited?.value ?? answer.value);
  const field = t(fieldInlineKey(answer.fieldId));
  if (!ch.editing) {
    return (
      <button
        type="button"
        className="tt-link tt-correct"
        disabled={isBusy}
        onClick={() => ch.setEditing(true)}
      >
        {t('teammate.answer.edit')}
      </button>
    );
  }
  const change = (text: string): void => {
    setTyped(text);
    const checked = checkTyped(answer.fieldId, text, localeDateOrder(locale));
    // Null means "as found". If the check yields "12-3456789" and that is the value found, the
    // correction is gone again, even though the person has typed. An invalid result is still
    // stored, and the note below then calls it odd.
    ch.setEdited(checked.value === answer.value ? null : checked);
  };
  return (
    <div className="tt-edit">
      <input
        // biome-ignore lint/a11y/noAutofocus: the person has just asked for this field.
        autoFocus
        className="ds-field"
        dir="ltr"
        value={typed}
        disabled={isBusy}
        maxLength={TEAMMATE_LIMITS.answerEditMax}
        aria-label={t('teammate.answer.editLabel', { field })}
        data-testid="teammate-answer-edit"
        onChange={({ target }) => change(target.value)}
      />
      <Button
        disabled={isBusy}
        onClick={() => {
          // The component stays mounted when the field closes, so its own text has to be put back
          // too; otherwise the dropped correction would stand there when the field is opened
          // again.
          setTyped(answer.value);
          ch.setEdited(null);
          ch.setEditing(false);
        }}
      >
        {t('teammate.answer.asFound')}
      </Button>
      {ch.edited && !ch.edited.valid && <small role="status">{t('teammate.answer.odd', { field })}</small>}
    </div>
  );
}
