// What a cell says of a score: the percentage, or why there is none yet.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import './grading.css';

export interface ScoreTextProps {
  pct: number | null | undefined;
  /** It waits for the teacher. */
  pending?: boolean;
  /** It waits for the AI. */
  waiting?: boolean;
}

export function ScoreText({ pct, pending, waiting }: ScoreTextProps): ReactNode {
  const { t } = useTranslation();
  if (typeof pct === 'number' && Number.isFinite(pct)) return <>{Math.round(pct)}%</>;
  if (waiting) {
    return (
      <span className="gr-chip" title={t('publish.gradebookGradingHint')}>
        {t('publish.gradebookGrading')}
      </span>
    );
  }
  if (!pending) return <span className="gr-none">—</span>;
  return (
    <span className="gr-chip" data-warn="">
      {t('publish.gradebookNeedsReview')}
    </span>
  );
}
