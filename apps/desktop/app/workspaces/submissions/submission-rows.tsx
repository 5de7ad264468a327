// A form's row on its shelf, the way to the rows that aren't shown, and what stands there while they load.

import type { ReactNode } from 'react';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { changedAgo } from '../../drive/browser/folder/folder-pages.ts';
import { PageSheet } from '../../drive/browser/rows/card-pieces.tsx';
import { Picture } from '../../drive/browser/rows/row-pieces.tsx';
import { LABEL_SEPARATOR } from './naming.ts';
import type { SubmissionRow } from './rows.ts';
import { HARD_CAP } from './shelves.ts';

export type FormatCount = (count: number) => string;

/** "1 answer" or "12 answers", for any key that has both. */
export function counted(t: Translate, key: string, count: number, num: FormatCount): string {
  return t(`${key}_${count === 1 ? 'one' : 'other'}`, { count: num(count) });
}

export interface SubmissionRowItemProps {
  row: SubmissionRow;
  num: FormatCount;
  onOpen(row: SubmissionRow): void;
}

export function SubmissionRowItem({ row, num, onOpen }: SubmissionRowItemProps): ReactNode {
  const { t, locale } = useTranslation();
  const { title, qualifier, location, owner, realCount, testCount, pageDeleted } = row;
  const label = [title, qualifier].filter(Boolean).join(LABEL_SEPARATOR);
  const isSaid = label.toLowerCase().includes(location.toLowerCase());
  const facts = [
    pageDeleted ? t('workspaceHub.submissions.pageGone') : !isSaid && location,
    owner?.name?.trim(),
    testCount > 0 && counted(t, 'workspaceHub.submissions.tests', testCount, num),
  ];
  return (
    <li>
      <button type="button" className="hs-row" title={label} disabled={pageDeleted} onClick={() => onOpen(row)}>
        <span className="dr-card-picture">
          <PageSheet />
          {row.thumbnailUrl && <Picture address={row.thumbnailUrl} />}
        </span>
        <span className="hs-name">
          <b dir="auto">
            {title}
            {qualifier && <span>{LABEL_SEPARATOR + qualifier}</span>}
          </b>
          <small>{facts.filter(Boolean).join(LABEL_SEPARATOR)}</small>
        </span>
        {realCount > 0 && (
          <span className="hs-count">{counted(t, 'workspaceHub.submissions.answers', realCount, num)}</span>
        )}
        <span className="hs-when">{changedAgo(row.lastRealAt, locale)}</span>
      </button>
    </li>
  );
}

export interface ShowMoreProps {
  shown: number;
  of: number;
  onClick(): void;
  t: Translate;
  num: FormatCount;
  /** It stands inside a list. */
  inset?: boolean;
  testid?: string;
}

/** All of them, or beyond what a shelf can show the advice to search. */
export function ShowMore({ shown, of, onClick, t, num, inset, testid }: ShowMoreProps): ReactNode {
  if (shown >= of) return null;
  if (shown >= HARD_CAP) {
    const figures = { shown: num(shown), count: num(of) };
    return <p className="hub-note hs-more">{t('workspaceHub.submissions.searchToNarrow', figures)}</p>;
  }
  return (
    <button
      type="button"
      className="hs-more"
      data-inset={inset || undefined}
      data-testid={testid}
      onClick={onClick}
    >
      {t('workspaceHub.submissions.showAll', { count: num(of) })} <span aria-hidden="true">→</span>
    </button>
  );
}

/** For a workspace whose forms all wait; `live` of them are on the web. */
export function allEmptyNote(count: number, live: number, t: Translate, num: FormatCount): string {
  if (live === 0) return counted(t, 'workspaceHub.submissions.allEmptyNoneLive', count, num);
  if (live === count) return counted(t, 'workspaceHub.submissions.allEmptyAllLive', count, num);
  return t('workspaceHub.submissions.allEmptySomeLive', { published: num(live), count: num(count) });
}

export function RowSkeleton(): ReactNode {
  const rows: [string, string][] = [
    ['46%', '28%'],
    ['38%', '28%'],
    ['46%', '20%'],
  ];
  return (
    <div className="ds-sheet hs-list" aria-hidden="true">
      {rows.map(([title, facts], at) => (
        <div className="hs-row" key={at}>
          <Skeleton w={56} h={40} r={8} />
          <span className="hs-name">
            <Skeleton w={title} h={13} />
            <Skeleton w={facts} h={10} style={{ marginTop: 8 }} />
          </span>
          <span />
          <span />
        </div>
      ))}
    </div>
  );
}
