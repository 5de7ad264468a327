// Narrows a list of students to those that wait for their teacher, and says how many do.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import './grading.css';

export interface NeedsReviewToggleProps {
  count: number;
  on: boolean;
  onToggle(on: boolean): void;
}

export function NeedsReviewToggle({ count, on, onToggle }: NeedsReviewToggleProps): ReactNode {
  const { t } = useTranslation();
  if (count === 0 && !on) return null;
  return (
    <button
      type="button"
      className="gr-needs-review"
      aria-pressed={on}
      title={on ? t('publish.needsReviewShowAll') : t('publish.needsReviewOnly')}
      onClick={() => onToggle(!on)}
    >
      <span aria-hidden="true">●</span>
      {t('publish.needsReviewCount', { count })}
      {on && <span aria-hidden="true">×</span>}
    </button>
  );
}
