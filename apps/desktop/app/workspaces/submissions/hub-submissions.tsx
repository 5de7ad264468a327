// What people have answered: the forms and quizzes of the workspace's pages, those with answers first.
import { Search } from 'lucide-react';
import { type ReactNode, useCallback, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { HubSection } from '../home/hub-section.tsx';
import { useShelves } from './load-shelves.ts';
import { type BuildRows, buildRows, type HubIndex, isLiveRow, type SubmissionRow } from './rows.ts';
import { COLLAPSED_CAP, groupEmptyShelf, HARD_CAP, shelfBudget } from './shelves.ts';
import { allEmptyNote, counted, RowSkeleton, ShowMore, SubmissionRowItem } from './submission-rows.tsx';
import './submissions.css';

export interface HubSubmissionsProps {
  workspaceId: string;
  index: HubIndex;
  /** Pages can be published from this workspace. */
  isHosted: boolean;
  /**
   * Passed on to the rows of both shelves.
   */
  onOpen(row: SubmissionRow): void;
}

export function HubSubmissions({ workspaceId, index, isHosted, onOpen }: HubSubmissionsProps): ReactNode {
  const { t, locale } = useTranslation();
  const [typed, setTyped] = useState('');
  // One switch for both shelves: either of the two "more" buttons expands them together.
  const [isExpanded, setExpanded] = useState(false);
  // Passed down to the rows, notes and buttons, so that figures are written alike in the person's
  // language.
  const num = (count: number) => formatNumber(count, locale);
  // The texts change with the language only.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is a new function at each render.
  const build = useCallback<BuildRows>((records) => buildRows(records, index, t), [index, locale]);
  // The search goes in without the blanks around it, while the field keeps them as typed. The
  // `query` that comes back, not `typed`, is what the rest of the component goes by.
  const { state, shelves, query, retry } = useShelves(workspaceId, typed.trim(), build, isHosted);
  // Counts all forms and quizzes, whether a search finds them or not: 3 answered and 4 waiting
  // give 7. The search field and the shelves depend on it, so a search without a match doesn't
  // take its own field away.
  const total = shelves ? shelves.counts.activeCount + shelves.counts.emptyCount : 0;
  // Zero until the shelves are there, which leaves the subtitle out instead of showing a zero.
  const { responses = 0 } = shelves?.counts ?? {};

  return (
    <HubSection
      title={t('workspaceHub.submissions.title')}
      subtitle={responses > 0 ? counted(t, 'workspaceHub.submissions.answers', responses, num) : undefined}
      testid="hub-submissions"
      action={
        total > COLLAPSED_CAP && (
          <label className="hs-search">
            <Search size={15} aria-hidden="true" />
            <input
              type="search"
              aria-label={t('workspaceHub.submissions.search')}
              placeholder={t('workspaceHub.submissions.search')}
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
            />
          </label>
        )
      }
    >
      {state === 'loading' && !shelves && <RowSkeleton />}
      {state === 'error' && (
        <p className="hub-note" role="status">
          {t('workspaceHub.submissions.failed')} <Button onClick={retry}>{t('common.retry')}</Button>
        </p>
      )}
      {shelves && total === 0 && <p className="hub-note">{t('workspaceHub.submissions.none')}</p>}
      {shelves && total > 0 && renderShelves()}
    </HubSection>
  );

  function renderShelves(): ReactNode {
    // Called just where `shelves` has been checked, hence the assertion.
    const { active, empty, counts } = shelves!;
    // The matched figures follow the search, unlike those behind `total`.
    const { matchedActive, matchedEmpty, liveWaiting } = counts;
    // The two figures come back in the order of the lengths: answered first, waiting second. They
    // say how many rows of each shelf to draw, and a missing one counts as none.
    const [activeShown = 0, emptyShown = 0] = shelfBudget(
      [active.length, empty.length],
      COLLAPSED_CAP,
      isExpanded,
      HARD_CAP,
    );
    // Just the rows to be drawn are grouped, but the totals go along, because a heading counts
    // more than what is visible. With 9 waiting and 4 drawn, the groups get four rows and a total
    // of 9. A group can thus have a count and no rows, and then shows its heading alone.
    const groups = groupEmptyShelf(empty.slice(0, emptyShown), isLiveRow, {
      total: matchedEmpty,
      // How many are on the web is known of all of them, not of those that a search has found.
      liveTotal: query ? undefined : liveWaiting,
    });
    // Used for both shelves. The dataset's id is the key, so a row keeps its identity when a
    // search or expanding moves it.
    const list = (rows: readonly SubmissionRow[]): ReactNode =>
      rows.map((row) => <SubmissionRowItem key={row.datasetId} row={row} num={num} onOpen={onOpen} />);
    // What both buttons share; each adds its own figures for shown and found.
    const more = { onClick: () => setExpanded(true), t, num };
    // There is something in the workspace, or this wouldn't be called, so nothing matched means
    // that the search came up empty.
    if (matchedActive + matchedEmpty === 0) {
      return (
        <p className="hub-note" role="status">
          {t('workspaceHub.submissions.noMatch', { query })}
        </p>
      );
    }
    // Answered ones come first, then the waiting groups. The note between them needs three things:
    // pages can be published, nobody is searching, and nothing has an answer yet. Where pages
    // can't be published, the group headings use the 'all' text instead of the group's own.
    return (
      <>
        {active.length > 0 && (
          <div className="ds-sheet hs-list">
            <ul>{list(active.slice(0, activeShown))}</ul>
            <ShowMore {...more} inset shown={activeShown} of={matchedActive} testid="hub-answered-more" />
          </div>
        )}
        {isHosted && !query && counts.activeCount === 0 && (
          <p className="hub-note">{allEmptyNote(counts.emptyCount, liveWaiting, t, num)}</p>
        )}
        {groups.map(({ key, rows, count }) => (
          <div key={key} className="hs-group">
            <h3>
              {t(`workspaceHub.submissions.group.${isHosted ? key : 'all'}`)} <span>{num(count)}</span>
            </h3>
            {rows.length > 0 && (
              <div className="ds-sheet hs-list">
                <ul>{list(rows)}</ul>
              </div>
            )}
          </div>
        ))}
        <ShowMore {...more} shown={emptyShown} of={matchedEmpty} testid="hub-waiting-more" />
      </>
    );
  }
}
