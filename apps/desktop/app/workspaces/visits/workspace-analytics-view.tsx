// The analytics page of a workspace: how its published sites are visited, from where, what they bring in, and who has been
// at work.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { Reveal, StatTile } from '../../core/kit/figures/figures.tsx';
import { RangeSwitch } from '../../core/kit/figures/range-switch.tsx';
import { useHandOff } from '../../core/kit/movement/hand-off.ts';
import { ANALYTICS_HANDOFF, keepRange, RANGES, readRange } from '../../core/kit/skeletons/analytics-range.ts';
import { AnalyticsHeader, AnalyticsSkeleton } from '../../core/kit/skeletons/analytics-skeletons.tsx';
import { enterOrStill } from '../../core/kit/skeletons/skeleton.tsx';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { AnalyticsEmpty } from '../../responses/insights/analytics-empty.tsx';
import { workspaceRights } from '../rights.ts';
import { PeopleSkeleton, RankedSheet } from './figure-pieces.tsx';
import { PeopleBlock } from './people-block.tsx';
import { fillDays, mergeRanked } from './series.ts';
import { type SiteSubmissions, sumSiteSubmissions } from './site-answers.ts';
import { useWorkspaceActivity } from './use-activity.ts';
import { VisitsByDay } from './visits-by-day.tsx';
import './analytics.css';

export interface WorkspaceAnalyticsViewProps {
  workspace: WorkspaceSummary;
  /** The workspace's own page is on the web. */
  homeLive: boolean;
  /** Shows the page that has the most answers. */
  onOpenAnswers(pageId: string): void;
}

/**
 * One read per workspace and range feeds everything here; lists, days and sums are derived from
 * it, and the answers are then counted from the top pages. Visits decide between the tiles and the
 * empty state, while the people only wait for data and show even when nobody visited.
 */
export function WorkspaceAnalyticsView(props: WorkspaceAnalyticsViewProps): ReactNode {
  const { workspace, homeLive, onOpenAnswers } = props;
  const { t, locale } = useTranslation();
  const still = useHandOff(ANALYTICS_HANDOFF);
  const [range, setRange] = useState(readRange);
  const { state, busy, data, reload } = useWorkspaceActivity(workspace.id, range);
  const name = useShownWorkspaceName(workspace.name);
  // Must be memoised: useAnswers has the list as a dependency. A new array on each render would
  // start a new count, whose result renders again, and so on without end.
  const pages = useMemo(() => mergeRanked([data?.pages ?? []]), [data]);
  // With a single list, merging still joins rows of one key, drops those without views, sorts, and
  // stops at six.
  const sources = useMemo(() => mergeRanked([data?.sources ?? []]), [data]);
  // Has at least one entry, so the average by day never divides by 0.
  const days = useMemo(() => fillDays(data?.daily ?? [], range, Date.now()), [data, range]);
  // Three cases: undefined without the right, which leaves the tile out; null until there is data;
  // then the pages. The check of data matters, as pages is an empty list before it arrives and
  // would be counted as a total of 0.
  const answers = useAnswers(workspaceRights(workspace).seeSubmissions ? data && pages : undefined);

  // Averages come in as fractions: 45 visits in 30 days are 1.5, shown as 2.
  const num = (count: number) => formatNumber(Math.round(count), locale);
  // Taken from the filled days rather than from the raw rows, so tile, bars and empty state speak
  // of the same window.
  const visits = days.reduce((sum, { views }) => sum + views, 0);
  const visitors = days.reduce((sum, { unique }) => sum + unique, 0);
  const slot = (at: number, className: string) => enterOrStill(still, at, className);
  const choose = (next: number): void => {
    setRange(next);
    keepRange(next);
  };
  return (
    <div className="wa wa-page" data-testid="analytics-page" aria-busy={busy || state === 'loading'}>
      <AnalyticsHeader
        workspaceName={name}
        still={still}
        sub={t('analyticsPage.windowSub', { n: range })}
        right={
          <RangeSwitch
            value={range}
            onChange={choose}
            labels={RANGES.map((n) => t('analyticsPage.range', { n }))}
            aria={t('analyticsPage.rangeLabel')}
          />
        }
      />
      {state === 'loading' && <AnalyticsSkeleton still={still} />}
      {state === 'error' && (
        <div className="ds-sheet wa-sheet" role="alert">
          <p>{t('analyticsPage.failed')}</p>
          <Button look="outline" onClick={reload}>
            {t('common.retry')}
          </Button>
        </div>
      )}
      {data && visits === 0 && <AnalyticsEmpty workspaceSlug={workspace.slug} homeLive={homeLive} />}
      {data && visits > 0 && (
        <>
          <div {...slot(1, 'wa-kpis')}>
            <StatTile
              label={t('analyticsPage.visits')}
              value={visits}
              format={num}
              spark={days.map(({ views }) => views)}
              sub={t('analyticsPage.perDay', { count: num(visits / days.length) })}
              testId="analytics-visits"
            />
            <StatTile label={t('analyticsPage.visitors')} value={visitors} format={num} />
            <StatTile label={t('analyticsPage.pagesVisited')} value={data.pages.length} format={num} />
            {answers !== undefined && (
              <StatTile
                label={t('analyticsPage.answers')}
                value={answers?.total}
                format={num}
                cta={t('analyticsPage.seeAnswers')}
                onClick={answers?.target ? () => onOpenAnswers(answers.target!.pageId) : undefined}
                testId="analytics-answers"
              />
            )}
          </div>
          <VisitsByDay days={days} num={num} />
          <div {...slot(3, 'wa-two')}>
            <RankedSheet
              title={t('analyticsPage.topPages')}
              rows={pages}
              num={num}
              testId="analytics-top-pages"
            />
            <RankedSheet title={t('analyticsPage.sources')} rows={sources} num={num} />
          </div>
        </>
      )}
      {state !== 'error' && (
        <Reveal
          ready={data !== null}
          skeleton={
            <div className="ds-sheet wa-sheet">
              <PeopleSkeleton />
            </div>
          }
        >
          {data && <PeopleBlock people={data.people} num={num} />}
        </Reveal>
      )}
    </div>
  );
}

/** Of the most visited pages; null until they are counted. Whoever may not see answers has no pages to ask about. */
function useAnswers(pages: readonly { key: string }[] | null | undefined): SiteSubmissions | null | undefined {
  // Keeps the last sum while the next pages are counted, so the tile doesn't fall back to empty on
  // a change of range.
  const [sum, setSum] = useState<SiteSubmissions | null>(null);
  useEffect(() => {
    // Stops for null and undefined, not for an empty list: that gives a total of 0 and no target,
    // so the tile gets no click handler.
    if (!pages) return;
    // Drops a count that was overtaken by newer pages; its requests still run to their end.
    let isCurrent = true;
    void sumSiteSubmissions(pages).then((answer) => isCurrent && setSum(answer));
    return () => {
      isCurrent = false;
    };
  }, [pages]);
  // Looks at the argument and not at the sum, so a right that is lost hides figures counted
  // earlier.
  return pages === undefined ? undefined : sum;
}
