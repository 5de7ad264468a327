// Says which ask something answers, where its words don't stand right above.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { isolated } from '../answers/isolated.ts';
import './rows.css';

export function AnswerTo({ id, words, side }: { id?: string; words: string; side?: string }): ReactNode {
  const { t } = useTranslation();
  return (
    <p id={id} className="tt-to" data-side={side}>
      {t('teammate.thread.answerTo', { text: isolated(words) })}
    </p>
  );
}
