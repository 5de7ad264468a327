// How the workspace's published sites do, in the hub: the figures of all of them, and each with its answers and its link.
import { Check, Copy, Globe } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { copyText } from '../../core/host/copy-text.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { StatTile } from '../../core/kit/figures/figures.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { readRange } from '../../core/kit/skeletons/analytics-range.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { changedAgo } from '../../drive/browser/folder/folder-pages.ts';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import { AnalyticsEmpty } from '../../responses/insights/analytics-empty.tsx';
import { countPagesDeep } from '../home/hub-files.ts';
import type { HubHost } from '../home/hub-host.ts';
import { HubSection } from '../home/hub-section.tsx';
import { workspaceRights } from '../rights.ts';
import { ArrowOut, KpiSkeleton } from './figure-pieces.tsx';
import { fillDays, mergeRanked } from './series.ts';
import {
  type FolderResponses,
  listPublishedFolders,
  type PublishedFolder,
  responsesByFolder,
  sumSiteSubmissions,
} from './site-answers.ts';
import { useWorkspaceActivity } from './use-activity.ts';
import './analytics.css';

export interface WorkspaceAnalyticsSectionProps {
  workspace: WorkspaceSummary;
  folders: readonly FolderEntry[];
  homeLive: boolean;
  host: Pick<HubHost, 'openAnalytics' | 'viewLive' | 'liveAddress'>;
}

/**
 * Two loads run side by side: the list of sites decides what is shown at all, and the activity
 * only fills tiles. So a failed activity read leaves the sites in place, with dashes for visits
 * and visitors.
 */
export function WorkspaceAnalyticsSection(props: WorkspaceAnalyticsSectionProps): ReactNode {
  const { workspace, folders, homeLive, host } = props;
  const { t, locale } = useTranslation();
  // Read once as the section mounts; there is no setter, so a range chosen later shows after the
  // next mount.
  const [range] = useState(readRange);
  const { data, state } = useWorkspaceActivity(workspace.id, range);
  const maySeeAnswers = workspaceRights(workspace).seeSubmissions;
  const { sites, answers, retry } = useSites(workspace.id, maySeeAnswers);
  // Withholding the pages keeps those without the right from setting off the count page by page.
  const total = useTotal(answers, maySeeAnswers ? data?.pages : undefined);
  // Gives a zero for each day even before there is data, so the tiles have to look at data
  // themselves.
  const days = useMemo(() => fillDays(data?.daily ?? [], range, Date.now()), [data, range]);

  const num = (count: number) => formatNumber(Math.round(count), locale);
  // A dash after a failure, null while data is missing, else the sum, where 0 is a real figure.
  const sum = (of: 'views' | 'unique') =>
    state === 'error' ? '—' : data && days.reduce((all, day) => all + day[of], 0);
  // The array check comes first because the string 'failed' has a length above 0 as well.
  const hasSites = Array.isArray(sites) && sites.length > 0;
  return (
    <HubSection
      title={t('workspaceHub.sites.title')}
      subtitle={hasSites ? t('workspaceHub.sites.range', { n: range }) : undefined}
      testid="hub-sites"
      action={
        hasSites &&
        host.openAnalytics && (
          <Button testId="hub-analytics" onClick={host.openAnalytics}>
            {t('workspaceHub.sites.all')}
          </Button>
        )
      }
    >
      {sites === null && <KpiSkeleton />}
      {sites === 'failed' && (
        <p className="hub-note" role="status">
          {t('workspaceHub.sites.failed')} <Button onClick={retry}>{t('common.retry')}</Button>
        </p>
      )}
      {Array.isArray(sites) && sites.length === 0 && (
        <AnalyticsEmpty workspaceSlug={workspace.slug} homeLive={homeLive} />
      )}
      {Array.isArray(sites) && sites.length > 0 && (
        <>
          <div className="wa-kpis">
            <StatTile
              label={t('analyticsPage.visits')}
              value={sum('views')}
              format={num}
              spark={data ? days.map(({ views }) => views) : undefined}
              testId="hub-visits"
            />
            <StatTile label={t('analyticsPage.visitors')} value={sum('unique')} format={num} />
            {maySeeAnswers && <StatTile label={t('analyticsPage.answers')} value={total} format={num} />}
            <StatTile label={t('workspaceHub.sites.count')} value={sites.length} format={num} />
          </div>
          <ul className="ds-sheet wa-sites">
            {sites.map((site) => (
              <SiteRow
                key={site.id}
                site={site}
                path={site.path || `${workspace.slug}/${site.slug}`}
                tree={folders.find(({ id }) => id === site.id)?.tree ?? []}
                answers={answers?.get(site.id)?.count ?? 0}
                num={num}
                host={host}
              />
            ))}
          </ul>
        </>
      )}
    </HubSection>
  );
}

interface SiteRowProps extends Pick<WorkspaceAnalyticsSectionProps, 'host'> {
  site: PublishedFolder;
  path: string;
  tree: FolderEntry['tree'];
  answers: number;
  num(count: number): string;
}

const COPIED_MS = 2000;

function SiteRow({ site, path, tree, answers, num, host }: SiteRowProps): ReactNode {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Leaves no timer behind that would set state after the row is gone.
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async (): Promise<void> => {
    // A rejected lookup turns into null, so it ends in the same toast as an empty address or a
    // failed copy.
    const address = await host.liveAddress(path).catch(() => null);
    if (!address || !(await copyText(address))) {
      showToast(t('workspaceHub.sites.copyFailed'), { kind: 'error' });
      return;
    }
    setCopied(true);
    // A second copy starts the two seconds afresh. With clicks at 0 and 1500 ms, the first timer
    // would otherwise take the tick away at 2000, only 500 ms after the second.
    clearTimeout(timer.current);
    timer.current = setTimeout(setCopied, COPIED_MS, false);
  };
  // For 1 the key ends in _one, for more in _other; for 0 it gives false, which the filter in the
  // row's text drops.
  const counted = (key: string, count: number) =>
    count > 0 && t(`${key}_${count === 1 ? 'one' : 'other'}`, { count: num(count) });
  const facts = [
    counted('workspaceHub.sites.files', countPagesDeep(tree)),
    counted('workspaceHub.submissions.answers', answers),
    t('workspaceHub.sites.published', {
      when: (locale: string) => changedAgo(Date.parse(site.lastPublishedAt), locale),
    }),
  ];
  const Icon = isCopied ? Check : Copy;
  return (
    <li>
      <Globe size={18} strokeWidth={1.7} aria-hidden="true" />
      <span className="hs-name">
        <b dir="auto">{site.name}</b>
        <small>{facts.filter(Boolean).join(' · ')}</small>
      </span>
      <IconButton
        label={t(isCopied ? 'common.copied' : 'workspaceHub.sites.copy', { name: site.name })}
        aria-live="polite"
        onClick={() => void copy()}
      >
        <Icon size={16} aria-hidden="true" />
      </IconButton>
      <IconButton label={t('workspaceHub.sites.open', { name: site.name })} onClick={() => host.viewLive(path)}>
        <ArrowOut />
      </IconButton>
    </li>
  );
}

/** The published folders, and their answers where the service sums them up. */
function useSites(workspaceId: string, maySeeAnswers: boolean) {
  const [sites, setSites] = useState<PublishedFolder[] | 'failed' | null>(null);
  // Undefined while no answer is here or none was asked for, null when the folders' sums can't be
  // had, a map otherwise. useTotal relies on the difference.
  const [answers, setAnswers] = useState<Map<string, FolderResponses> | null | undefined>(undefined);
  const [round, setRound] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again.
  useEffect(() => {
    // Each run of the effect has its own flag, so a late answer for a former workspace or round is
    // thrown away.
    let isCurrent = true;
    setSites(null);
    listPublishedFolders(workspaceId).then(
      (found) => isCurrent && setSites(found),
      () => isCurrent && setSites('failed'),
    );
    // Needs no handler for failures, as they arrive as null. The list doesn't wait for it: rows
    // can show without answers at first and gain them when the map is here.
    if (maySeeAnswers) void responsesByFolder(workspaceId).then((found) => isCurrent && setAnswers(found));
    return () => {
      isCurrent = false;
    };
  }, [workspaceId, maySeeAnswers, round]);
  // A new round is a changed dependency, which runs the effect and with it both reads again.
  return { sites, answers, retry: () => setRound(round + 1) };
}

/** Null until it is known. Without the service's own sum, the visited pages are counted one by one. */
function useTotal(
  answers: ReadonlyMap<string, FolderResponses> | null | undefined,
  pages: Parameters<typeof mergeRanked>[0][number] | undefined,
): number | null {
  const [counted, setCounted] = useState<number | null>(null);
  useEffect(() => {
    // Only null starts the count. Undefined may still become a map, and counting takes up to two
    // requests a page.
    if (answers !== null || !pages) return;
    let isCurrent = true;
    // Merging drops pages without visits and keeps at most six, so the total covers the most
    // visited pages, not all of them.
    void sumSiteSubmissions(mergeRanked([pages])).then(({ total }) => isCurrent && setCounted(total));
    return () => {
      isCurrent = false;
    };
  }, [answers, pages]);
  // Null answers fall back on the count, undefined ones stay unknown. An empty map passes this
  // line and sums up to 0, which is a known total.
  if (!answers) return answers === null ? counted : null;
  return [...answers.values()].reduce((sum, { count }) => sum + count, 0);
}
