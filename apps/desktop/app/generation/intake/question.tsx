// One question with its chips and the field for an answer of the person's own.
import { type ReactNode, useId, useRef } from 'react';
import type { IntakeAnswers, IntakeQuestion } from '#shared/service/intake.ts';
import { tellWhenFull } from '../../core/form/full-field.ts';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { typedField } from '../../create/run-log/run-log.ts';
import { chipModel, OTHER_OPTION_ID, picksOf } from './chips.ts';
import { wordsOf } from './reveal.ts';

const LONGEST_ANSWER = 600;

interface QuestionProps {
  question: IntakeQuestion;
  outputKind?: string;
  given: IntakeAnswers;
  onAnswer(given: IntakeAnswers): void;
  /** How many words of the question and how many chips are there yet. */
  shown?: { words: number; chips: number };
  isMissing?: boolean;
  /** The keyboard stays out as long as more is coming. */
  isSettled: boolean;
  /** Folds it away. */
  onDone?: () => void;
}

export function IntakeQuestionBlock(props: QuestionProps): ReactNode {
  const { question, outputKind, given, onAnswer, shown, isMissing, isSettled, onDone } = props;
  const { t } = useTranslation();
  const missingId = useId();
  /** The person has just asked to answer in words of their own. */
  const wantsField = useRef(false);
  const { id, label, required, options } = question;
  const labels = { all: t('intake.allOfThem'), other: t('intake.somethingElse') };
  const { chips, toggle } = chipModel(question, given, labels, outputKind);
  // The chips that stand for no option come with the last one that does.
  const isWhole = !shown || (shown.words >= wordsOf(label).length && shown.chips >= options.length);
  const visible = isWhole ? chips : chips.slice(0, shown.chips);
  const field = (texts: 'otherAnswers' | 'freeAnswers', hint: string): ReactNode => (
    <input
      ref={(element) => {
        // What only words can answer has the keyboard of whoever was waiting for the question.
        const isAwaited = texts === 'freeAnswers' && required && document.activeElement?.matches('.iq');
        if (element && (wantsField.current || isAwaited)) element.focus();
        wantsField.current = false;
      }}
      type="text"
      className="ds-field"
      dir="auto"
      maxLength={LONGEST_ANSWER}
      aria-label={label}
      placeholder={t(hint)}
      value={given[texts][id] ?? ''}
      onChange={({ target }) => {
        tellWhenFull(given[texts][id] ?? '', target.value, LONGEST_ANSWER);
        onAnswer({ ...given, [texts]: { ...given[texts], [id]: target.value } });
      }}
      {...typedField('intake_typed', { qid: id })}
    />
  );
  return (
    <fieldset
      className="iq-question"
      data-missing={isMissing || undefined}
      data-testid={`intake-${id}`}
      aria-describedby={isMissing ? missingId : undefined}
    >
      <legend>
        {wordsOf(label).slice(0, shown?.words).join(' ')}
        {isWhole && !required && <small>{t('intake.optional')}</small>}
      </legend>
      {visible.length > 0 && (
        <div className="iq-chips">
          {visible.map((chip) => (
            <Chip
              key={chip.id}
              isChosen={chip.isPicked}
              tabIndex={isSettled ? undefined : -1}
              onClick={() => {
                wantsField.current = chip.id === OTHER_OPTION_ID && !chip.isPicked;
                onAnswer(toggle(chip.id));
              }}
            >
              {chip.label}
            </Chip>
          ))}
        </div>
      )}
      {picksOf(question, given).includes(OTHER_OPTION_ID) && field('otherAnswers', 'intake.otherHint')}
      {isWhole && options.length === 0 && field('freeAnswers', 'intake.freeHint')}
      {isMissing && (
        <p className="iq-missing" id={missingId} role="alert">
          {t('intake.missing')}
        </p>
      )}
      {onDone && (
        <button type="button" className="ds-button iq-done" data-look="outline" onClick={onDone}>
          {t('intake.confirm.done')}
        </button>
      )}
    </fieldset>
  );
}
