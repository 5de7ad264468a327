// Why there are no answers to a page: it collects none, nobody has answered yet, or they are for other eyes.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { pageName } from '#shared/exports/export-name.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { ResponsesFrame } from './responses-frame.tsx';

/**
 * The same `onClose` serves the frame and the cross in the header.
 */
export interface NothingToShowProps {
  /**
   * Each value is also part of the text keys and of the test id: a new one needs a title at
   * `answers.empty.` plus the value, and a note below that.
   */
  why: 'no-access' | 'no-answers' | 'no-form';
  /**
   * Used for the heading alone.
   */
  filePath: string;
  /**
   * Goes to the frame only; the cross stays when docked, unlike in `PublishAnalytics`.
   */
  isDocked?: boolean;
  /**
   * Reached by a button that is left out for `no-access`.
   */
  onOpenPage(): void;
  onClose(): void;
}

/**
 * The picture, title, note and button all follow from `why`. One case looks further: for
 * `no-answers` in a local context the note is the local one, because the general note isn't meant
 * for answers kept on this computer.
 */
export function NothingToShow({ why, filePath, isDocked, onOpenPage, onClose }: NothingToShowProps): ReactNode {
  const { t } = useTranslation();
  return (
    <ResponsesFrame isDocked={isDocked} onClose={onClose}>
      <div className="resp-in">
        <header className="resp-head">
          <div className="resp-title">
            <h1 dir="auto">{pageName(filePath)}</h1>
          </div>
          <IconButton
            className="resp-close"
            label={t('common.close')}
            testId="responses-close"
            onClick={onClose}
          >
            <X size={18} />
          </IconButton>
        </header>
        <EmptyState
          art={why === 'no-access' ? 'people' : 'inbox'}
          big
          title={t(`answers.empty.${why}`)}
          testId={`responses-${why}`}
          action={
            why !== 'no-access' && (
              <Button look="outline" onClick={onOpenPage}>
                {t('answers.openPage')}
              </Button>
            )
          }
        >
          {why === 'no-answers' && isLocalContext()
            ? t('liveAnswers.localBody')
            : t(`answers.empty.${why}.note`)}
        </EmptyState>
      </div>
    </ResponsesFrame>
  );
}
