// The pages that a run writes, one small sheet for each: written, being written, or still to come.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import './page-strip.css';

export type PageState = 'done' | 'current' | 'pending';

interface PageStripProps {
  total: number;
  done: number;
  isGenerating: boolean;
}

export function PageStrip({ total, done, isGenerating }: PageStripProps): ReactNode {
  const { t } = useTranslation();
  // `done` is capped for the words, so that they can't speak of more pages than there are.
  const said = t('genWait.pages', { done: Math.min(done, total), total });
  return (
    <div className="page-strip" role="img" aria-label={said} title={said} data-testid="gen-page-strip">
      {pageStates(total, done, isGenerating).map((state, at) => (
        <span key={at} data-state={state}>
          {state === 'done' && <Check size={12} strokeWidth={3} aria-hidden="true" />}
        </span>
      ))}
    </div>
  );
}

/**
 * With a total of 3 and 1 done, a running job gives done, current, pending. Once it no longer
 * runs, the second sheet is pending too, and when `done` reaches the total no sheet is current.
 */
export function pageStates(total: number, done: number, isGenerating: boolean): PageState[] {
  return Array.from({ length: total }, (_, at) => {
    // Tested first, so a `done` beyond the total simply marks every sheet as done.
    if (at < done) return 'done';
    return at === done && isGenerating ? 'current' : 'pending';
  });
}
