// What was asked, how many have answered, and of a quiz how many were right.
import type { ReactNode } from 'react';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { BoardQuestion } from './use-board.ts';

export function QuestionHead({ question }: { question: BoardQuestion }): ReactNode {
  const { t, locale } = useTranslation();
  const { formName, text, answered, pctCorrect } = question;
  // The plain number picks the wording, since the count put into the text is already formatted for
  // the locale. Only 1 takes "one"; 0 takes "other".
  const count = t(`liveAnswers.answered_${answered === 1 ? 'one' : 'other'}`, {
    count: formatNumber(answered, locale),
  });
  // Compared with undefined so that 0 percent still shows. Without a percentage this is false, and
  // the filter below drops it together with its separator.
  const right =
    pctCorrect !== undefined && t('liveAnswers.pctCorrect', { pct: formatNumber(pctCorrect, locale) });
  return (
    <header className="la-question">
      {formName && <p dir="auto">{formName}</p>}
      <h3 dir="auto">{text}</h3>
      <p>{[count, right].filter(Boolean).join(' · ')}</p>
    </header>
  );
}
