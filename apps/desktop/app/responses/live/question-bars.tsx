// The answers to one question, each with a bar for how many have given it. Pressing one tells who.
import { Check } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { BarAnswer } from './bar-answer.tsx';
import type { BoardQuestion } from './use-board.ts';
import { useGrown } from './use-grown.ts';

/**
 * Only the tip of a bar is cut to this many names. The list that opens under a bar shows them all.
 */
const MOST_NAMES = 12;

/**
 * All bars share one piece of state, the label of the answer whose names are open, so opening one
 * list closes the other. The label also serves as React key, which asks that no two bars of a
 * question have the same one.
 */
export function QuestionBars({ question }: { question: BoardQuestion }): ReactNode {
  const { t, locale } = useTranslation();
  const isGrown = useGrown();
  // Holds a label and not a position: bars are sorted by count, so they may change places when the
  // board is read again, and the open list has to move with its answer.
  const [shown, setShown] = useState<string | null>(null);
  const listId = useId();
  return (
    <ul className="la-bars">
      {question.bars.map((bar, at) => {
        // An answer can have a count and no names, when nobody who gave it left one. A right
        // answer that nobody chose has neither.
        const names = question.names.get(bar.label) ?? [];
        // Worked out anew on each render: if the names of the open answer are gone after a new
        // read, its list closes without a change of state.
        const isShown = shown === bar.label && names.length > 0;
        return (
          <li key={bar.label} data-correct={bar.correct || undefined}>
            <button
              type="button"
              title={barTitle(names, t)}
              aria-expanded={names.length > 0 ? isShown : undefined}
              aria-controls={isShown ? `${listId}-${at}` : undefined}
              aria-disabled={names.length === 0 || undefined}
              onClick={() => setShown(isShown ? null : bar.label)}
            >
              <span className="la-answer">
                <BarAnswer bar={bar} t={t} />
                {bar.correct && (
                  <span className="la-correct">
                    <Check aria-hidden="true" />
                    <span className="ds-hidden-text">{t('liveAnswers.correct')}</span>
                  </span>
                )}
              </span>
              <span className="la-count">
                {formatNumber(bar.count, locale)} <small>{formatNumber(bar.pct, locale)} %</small>
              </span>
              <span className="la-track" aria-hidden="true">
                <span style={{ inlineSize: isGrown ? `${bar.pct}%` : 0 }} />
              </span>
            </button>
            {isShown && (
              <p id={`${listId}-${at}`} className="la-names">
                {names.map((name) => (
                  <bdi key={name}>{name}</bdi>
                ))}
              </p>
            )}
          </li>
        );
      })}
    </ul>
  );
}

/** Who has given an answer, for the tip of its bar. */
export function barTitle(names: readonly string[], t: Translate): string | undefined {
  // With undefined, React leaves the title off the button.
  if (names.length === 0) return undefined;
  // With 15 names this is 3: the tip joins the first 12 and adds the words for 3 more. With 12 or
  // fewer it is 0 or less, and the joined names stand alone.
  const more = names.length - MOST_NAMES;
  const first = names.slice(0, MOST_NAMES).join(', ');
  return more > 0 ? `${first} ${t('liveAnswers.moreNames', { count: more })}` : first;
}
