// The pages that have collected answers, for whoever looks for answers without a page before them.

import { ChevronRight, X } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { pageName } from '#shared/exports/export-name.ts';
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import type { CollectingPage } from '#shared/responses/dataset-summary.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { ask } from '../../core/service/ask.ts';
import { formatRelativeTime } from '../../core/words/dates.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { NoForms } from './no-forms.tsx';
import { ResponsesFrame, type ResponsesFrameProps } from './responses-frame.tsx';

export interface CollectingPagesProps extends Omit<ResponsesFrameProps, 'children'> {
  /** Only the pages in this folder. */
  folderPath?: string;
  name?: string;
  onOpen(path: string): void;
}

export function CollectingPages({ folderPath, name, onOpen, ...frame }: CollectingPagesProps): ReactNode {
  const { t, locale } = useTranslation();
  const [pages, setPages] = useState<CollectingPage[] | 'failed' | null>(null);
  const [tries, setTries] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try reads anew.
  useEffect(() => {
    const stop = new AbortController();
    setPages(null);
    ask('GET /datasets/overview', {}, { signal: stop.signal, silent: true })
      .then((list) => !stop.signal.aborted && setPages(list))
      .catch(() => !stop.signal.aborted && setPages('failed'));
    return () => stop.abort();
  }, [tries]);
  const shown = Array.isArray(pages)
    ? pages.filter(({ page }) => !folderPath || isInside(page, folderPath))
    : [];
  return (
    <ResponsesFrame {...frame}>
      <div className="resp-in">
        <header className="resp-head">
          <div className="resp-title">
            <h1 dir="auto">{name || t('publish.responses')}</h1>
          </div>
          {!frame.isDocked && (
            <IconButton
              className="resp-close"
              label={t('common.close')}
              testId="responses-close"
              onClick={frame.onClose}
            >
              <X size={18} />
            </IconButton>
          )}
        </header>
        {pages === null && <Skeleton w="100%" h={170} r={10} />}
        {pages === 'failed' && (
          <EmptyState
            art="inbox"
            title={t('answers.failed')}
            action={<Button onClick={() => setTries(tries + 1)}>{t('common.retry')}</Button>}
          >
            {t('answers.failedNote')}
          </EmptyState>
        )}
        {Array.isArray(pages) && shown.length === 0 && <NoForms />}
        {shown.length > 0 && (
          <ul className="resp-pages" data-testid="collecting-pages">
            {shown.map(({ page, count, lastAt }) => (
              <li key={page}>
                <button type="button" onClick={() => onOpen(page)}>
                  <span>
                    <b dir="auto">{pageName(page)}</b>
                    <small dir="auto">{parentOf(page)}</small>
                  </span>
                  <span>
                    {t(count === 1 ? 'answers.day_one' : 'answers.day_other', {
                      count: formatNumber(count, locale),
                    })}
                    {lastAt !== null && ` · ${formatRelativeTime(lastAt, locale, 'short')}`}
                  </span>
                  <ChevronRight size={16} aria-hidden="true" />
                </button>
              </li>
            ))}
          </ul>
        )}
      </div>
    </ResponsesFrame>
  );
}
