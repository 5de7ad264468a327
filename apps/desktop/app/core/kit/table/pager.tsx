// Leads through the pages of a long list.
import type { ReactNode } from 'react';
import type { Translate } from '../../words/translate.ts';
import { Button } from '../controls/button.tsx';
import './table.css';

/**
 * Draws first, previous, next and last buttons around a "page of total" text. It keeps no page of
 * its own: a click hands the wanted page, counted from 0, to `onPage`, and the display moves only
 * when the caller passes that page back in.
 */
export interface PagerProps {
  /** From 0. */
  page: number;
  pages: number;
  onPage(page: number): void;
  t: Translate;
  prevTestId?: string;
  nextTestId?: string;
}

export function Pager({ page, pages, onPage, t, prevTestId, nextTestId }: PagerProps): ReactNode {
  // An empty list still counts as one page: with 0 pages `last` is 0, the text gets page 1 of 1,
  // and all four buttons are off at page 0.
  const last = Math.max(1, pages) - 1;
  const step = (key: string, glyph: string, to: number, isOff: boolean, testId?: string): ReactNode => (
    <Button testId={testId} aria-label={t(key)} title={t(key)} disabled={isOff} onClick={() => onPage(to)}>
      <span className="ds-pager-glyph" aria-hidden="true">
        {glyph}
      </span>
    </Button>
  );
  return (
    <div className="ds-pager">
      {step('publish.firstPage', '«', 0, page <= 0)}
      {step('publish.prevPage', '‹', Math.max(0, page - 1), page <= 0, prevTestId)}
      <span>{t('publish.pageOf', { page: page + 1, total: last + 1 })}</span>
      {step('publish.nextPage', '›', page + 1, page >= last, nextTestId)}
      {step('publish.lastPage', '»', last, page >= last)}
    </div>
  );
}
