// The values that were found, each in the line in which it stands, with what speaks for it.
import { FileText } from 'lucide-react';
import { type ReactNode, type Ref, useId } from 'react';
import { maskContext } from '#shared/asks/sensitive/masks.ts';
import type { OfferAnswer } from '#shared/teammate/records/offers.ts';
import { CheckLine } from '../../answers/check-line.tsx';
import { evidenceChips } from '../../answers/evidence.ts';
import { docDateLabel } from '../../answers/period-words.ts';
import type { AnswerChoice } from '../../answers/use-answer-choice.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import '../pieces/option-row.css';
import './number.css';
import { onRowKey } from '../pieces/row-keys.ts';

export interface AnswerOptionsProps {
  answers: readonly OfferAnswer[];
  ch: AnswerChoice;
  env: ThreadEnv;
  labelId: string;
  isBusy: boolean;
  /** Where the chosen value is marked. */
  markRef: Ref<HTMLElement>;
  /** Null for a file that lies elsewhere. */
  openerOf(ref: string): (() => void) | null;
}

/**
 * Draws one radio per answer and keeps a single tab stop among them: the current answer, or the
 * first while there is none. The current one is found by identity, so ch.current has to be the
 * very object that stands in answers, not a copy of it.
 */
export function AnswerOptions({ answers, ch, labelId, ...more }: AnswerOptionsProps): ReactNode {
  return (
    <div className="tt-options" data-options="" role="radiogroup" aria-labelledby={labelId}>
      {answers.map((answer, at) => (
        <AnswerOption
          key={answer.aref}
          {...more}
          ch={ch}
          answer={answer}
          isStop={ch.current ? ch.current === answer : at === 0}
        />
      ))}
    </div>
  );
}

interface AnswerOptionProps extends Omit<AnswerOptionsProps, 'answers' | 'labelId'> {
  answer: OfferAnswer;
  isStop: boolean;
}

/**
 * The choice is compared by aref, and the row leaves all state to ch. The radio covers the value
 * alone; the quote, the source link and the evidence stand outside it as its description, so a
 * click on the file's button doesn't pick the row.
 */
function AnswerOption({ answer, ch, env, isBusy, isStop, markRef, openerOf }: AnswerOptionProps): ReactNode {
  const { locale } = env;
  const moreId = useId();
  const isChosen = ch.selected === answer.aref;
  // Clicks and keys both end here. The row is marked by aria-disabled, which doesn't stop a click
  // as a real disabled button would, so isBusy has to be checked again.
  const pick = (): void => {
    // Choosing it again would drop what was changed in it.
    if (!isBusy && !isChosen) ch.select(answer.aref);
  };
  const { context, span, sourceName, docDate, computer, ref } = answer;
  // The span was measured in the unmasked context but cuts the masked line, so masking must leave
  // the positions up to the span's end as they are. With "EIN 12-3456789" and [4, 14] the parts
  // are "EIN ", "12-3456789" and an empty rest. A line that equals the value isn't quoted, and
  // then there is no mark to carry markRef.
  const line = maskContext(context, span);
  const open = openerOf(ref);
  // The name has to stay first: it is drawn by itself, as a link or as plain text, and slice(1)
  // below passes over it. A missing date or computer is filtered out, so no separator dot is left
  // without words.
  const source = [sourceName, docDate && docDateLabel(docDate, locale), computer].filter(Boolean);
  return (
    <div className="tt-option" data-chosen={isChosen || undefined}>
      <div className="tt-option-words">
        <div
          className="tt-option-pick"
          role="radio"
          aria-checked={isChosen}
          aria-disabled={isBusy || undefined}
          aria-describedby={moreId}
          tabIndex={isStop ? 0 : -1}
          data-testid="teammate-answer"
          onClick={pick}
          onKeyDown={(event) => onRowKey(event, pick)}
        >
          <strong className="tt-number" dir="ltr">
            {answer.value}
          </strong>
        </div>
        <div id={moreId} className="tt-option-more">
          {line !== answer.value && (
            <q className="tt-context" dir="auto">
              {line.slice(0, span[0])}
              <mark ref={isChosen ? markRef : undefined}>{line.slice(...span)}</mark>
              {line.slice(span[1])}
            </q>
          )}
          <span className="tt-source">
            <FileText size={14} aria-hidden="true" />
            {open ? (
              <button type="button" className="tt-link" onClick={open}>
                <bdi>{sourceName}</bdi>
              </button>
            ) : (
              <bdi>{sourceName}</bdi>
            )}
            {source.slice(1).map((part) => (
              <span key={part}>
                {' · '}
                <bdi>{part}</bdi>
              </span>
            ))}
          </span>
          <CheckLine row={answer} />
          <Evidence answer={answer} env={env} />
        </div>
      </div>
      <span className="tt-option-mark" data-role="radio" aria-hidden="true" />
    </div>
  );
}

/**
 * The translation key also serves as React's key, so an answer's chips must not repeat one.
 * Without chips nothing is drawn, not even the empty wrapper.
 */
function Evidence({ answer, env: { t } }: { answer: OfferAnswer; env: ThreadEnv }): ReactNode {
  const chips = evidenceChips(answer);
  if (!chips.length) return null;
  return (
    <span className="tt-evidence">
      {chips.map(({ key, params }) => (
        <span key={key} dir="auto">
          {t(key, params)}
        </span>
      ))}
    </span>
  );
}
