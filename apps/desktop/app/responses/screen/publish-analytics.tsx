// The responses screen: what people have answered to the forms and quizzes of a page, a folder or a workspace.
import { Download, Globe, X } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { TableSheetSkeleton } from '../../core/kit/skeletons/analytics-skeletons.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { ArrivalsPill } from '../../publishing/classes/arrivals-pill.tsx';
import { PreviewButton, ViewResponsesButton } from '../auto-loop/empty-buttons.tsx';
import type { FilterField } from '../filters/fields.ts';
import { FIRST_VIEW, TableContext, type TableView } from '../table/table-view.ts';
import { Breadcrumb } from './breadcrumb.tsx';
import { handleExport } from './export-answers.ts';
import { FiguresStrip } from './figures-strip.tsx';
import { FilterBar } from './filter-bar.tsx';
import { HEADER_BUTTONS, HEADER_STRIPS } from './header-parts.ts';
import { NoForms } from './no-forms.tsx';
import type { ResponsesHost, ResponsesReading } from './reading.ts';
import { ResponsesFrame } from './responses-frame.tsx';
import { addressedTab, type ResponsesScope, writeRespScopeToUrl, writeRespTabToUrl } from './scope.ts';
import { RESPONSES_TABS, type ResponsesTab } from './tabs.ts';
import { useArrivals } from './use-arrivals.ts';
import { useReads } from './use-reads.ts';
import './publish-analytics.css';

/**
 * The host's `onClose` is used twice, by the frame and by the cross in the header, which is shown
 * only when the screen isn't docked.
 */
export interface PublishAnalyticsProps {
  /**
   * A new scope alone doesn't reset the chosen tab, the table's view or the pressed column, which
   * are state further down. A caller that wants them fresh gives the component a key that changes
   * with the scope.
   */
  scope: ResponsesScope;
  host: ResponsesHost;
  /** It stands in a place of its own, and not over the workspace. */
  isDocked?: boolean;
  /** A name of the breadcrumb was pressed: its answers take the place of these. */
  onFollow(scope: ResponsesScope): void;
}

/**
 * The frame is outside the part that reads, so it stands, with its keyboard handling, whatever the
 * reading comes to.
 */
export function PublishAnalytics(props: PublishAnalyticsProps): ReactNode {
  return (
    <ResponsesFrame isDocked={props.isDocked} onClose={props.host.onClose}>
      <ScopeAnswers {...props} />
    </ResponsesFrame>
  );
}

/**
 * `useReads` supplies the reading, and nearly everything shown is derived from its facts at each
 * rendering: the tabs on offer, whether there are forms, whether the first answer is still
 * awaited. Only the view, the pressed column and the chosen tab are state here. An error is shown
 * beside what has been read already and doesn't replace it.
 */
function ScopeAnswers({ scope, host, isDocked, onFollow }: PublishAnalyticsProps): ReactNode {
  const { t, locale } = useTranslation();
  const { reading, isFirst, isBusy, error } = useReads(scope, host);
  const { facts, analytics, reload } = reading;
  // Answers that have come since are counted here and not put into the table; pressing the pill
  // reloads.
  const arrived = useArrivals(reading);
  const [view, setView] = useState(FIRST_VIEW);
  // Wrapped in an object so that pressing the same column again is a change too: each press makes
  // a new object, which a bare field would not.
  const [begun, setBegun] = useState<{ field: FilterField } | null>(null);
  // Passed without calling it, so React takes the tab from the address once, at the first
  // rendering.
  const [chosen, setChosen] = useState(addressedTab);
  const offered = RESPONSES_TABS.filter((tab) => tab.isOffered(facts));
  // A quiz is first of all about its results.
  const first = facts.hasPlainForms ? offered[0] : (offered.find(({ id }) => id === 'results') ?? offered[0]);
  // A chosen tab that isn't offered is not forgotten: the first one stands in for it, and the
  // chosen one returns once the facts offer it. With no tab on offer this is undefined, and
  // neither the bar nor the table is shown.
  const tab = offered.find(({ id }) => id === chosen) ?? first;
  useEffect(() => writeRespScopeToUrl(scope), [scope]);
  // Only a deliberate choice is written to the address; a tab that merely stands in is not. The
  // callback keeps its identity, so parts of the header may depend on it.
  const openTab = useCallback((id: ResponsesTab['id']) => {
    setChosen(id);
    writeRespTabToUrl(id);
  }, []);
  // Made anew only when the view changes, so that other renderings don't disturb the readers of
  // the context. Both functions use state setters, which never change, and need no place among the
  // dependencies.
  const sharing = useMemo(
    () => ({
      view,
      // Merges into the latest view, so two changes made in a row both hold.
      changeView: (change: Partial<TableView>) => setView((last) => ({ ...last, ...change })),
      filterBy: (field: FilterField) => setBegun({ field }),
    }),
    [view],
  );
  const hasForms = facts.forms.length > 0;
  // `every` is true of an empty list, hence the check for forms first. Until the analytics have
  // come it isn't known that nobody has answered, and the screen doesn't say so.
  const isWaiting = hasForms && analytics !== null && facts.forms.every(({ count }) => count === 0);
  const hasFirstAnswers = isWaiting && arrived.count > 0;
  // Nothing is read yet that the first answers could disturb.
  useEffect(() => {
    // The effect hangs on a yes or no and not on the number: going from 1 to 2 arrivals while
    // still waiting doesn't reload again. Once the forms count an answer, `isWaiting` turns false
    // and this rests.
    if (hasFirstAnswers) reload();
  }, [hasFirstAnswers, reload]);
  // The pill has its room here: nothing moves under the person's hand when it comes.
  const figures = hasForms && (
    <div className="resp-figures">
      <FiguresStrip reading={reading} latestAt={arrived.latestAt} />
      <ArrivalsPill count={arrived.count} onShow={reload} locale={locale} t={t} />
    </div>
  );
  // The workspace's own place says whose answers these are.
  const isNamed = isDocked && scope.type === 'workspace';
  // The figures have one place at a time: in the title for a docked workspace, otherwise below the
  // strips. The key on the tab's screen mounts it anew when another tab is opened, so nothing
  // carries over between tabs except what the context holds.
  return (
    <div className="resp-in">
      <header className="resp-head">
        <div className="resp-title">
          {isNamed ? (
            figures
          ) : (
            <>
              <Breadcrumb base={reading.base} pageName={facts.pageName} onFollow={onFollow} />
              <h1 dir="auto">{facts.pageName || t('publish.responses')}</h1>
            </>
          )}
        </div>
        <div className="resp-actions">
          {HEADER_BUTTONS.map(
            ({ id, isOffered, Part }) =>
              isOffered(reading) && <Part key={id} reading={reading} openTab={openTab} />,
          )}
          <PublishedState reading={reading} />
          {hasForms && <ExportMenu reading={reading} />}
          {!isDocked && (
            <IconButton
              className="resp-close"
              label={t('common.close')}
              testId="responses-close"
              onClick={host.onClose}
            >
              <X size={18} />
            </IconButton>
          )}
        </div>
      </header>
      {HEADER_STRIPS.map(
        ({ id, isOffered, Part }) =>
          isOffered(reading) && <Part key={id} reading={reading} openTab={openTab} />,
      )}
      {isFirst && <ScreenSkeleton />}
      {!isNamed && figures}
      {tab && (
        <div className="resp-bar">
          {offered.length > 1 && (
            <Segments
              name={t('publish.tabs')}
              options={offered.map(({ id }) => ({ id, label: t(`publish.tab.${id}`) }))}
              chosen={tab.id}
              onChoose={openTab}
            />
          )}
          <FilterBar reading={reading} begun={begun} />
        </div>
      )}
      <div className="resp-busy" data-on={(isBusy && !isFirst) || undefined} aria-hidden="true" />
      {error && (
        <p className="resp-error" role="alert">
          {t('answers.figuresFailed')} <Button onClick={reload}>{t('common.retry')}</Button>
        </p>
      )}
      {facts.isRead && !hasForms && <NoForms />}
      {isWaiting && <NoAnswers reading={reading} />}
      {tab && analytics && !isWaiting && (
        <TableContext value={sharing}>
          <tab.Screen key={tab.id} reading={reading} />
        </TableContext>
      )}
    </div>
  );
}

/** The page on the web, or the way there. */
function PublishedState({ reading: { facts, scope, host } }: { reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  // A folder or a workspace has no single page to open or publish, and before the facts are read a
  // published page would look unpublished.
  if (facts.isLocal || !facts.isRead || scope.type !== 'page') return null;
  // As a constant it stays known to be present inside the click handler after the check below.
  const { onPublish } = host;
  if (facts.published && facts.publicUrl)
    return (
      <a
        className="ds-button"
        data-look="outline"
        href={facts.publicUrl}
        target="_blank"
        rel="noopener noreferrer"
        title={t(facts.isPrivateLink ? 'answers.liveUnlisted' : 'answers.live')}
      >
        <Globe size={16} aria-hidden="true" />
        {t('answers.openPage')}
      </a>
    );
  // A page that is published but has no address gets neither the link nor the button. Without
  // `onPublish` from the host there is no button either.
  return (
    !facts.published &&
    onPublish && (
      <Button look="outline" testId="responses-publish" onClick={() => void onPublish()}>
        <Globe size={16} aria-hidden="true" />
        {t('publish.publish')}
      </Button>
    )
  );
}

/**
 * The menu's entries are made at the click and hold the reading of that moment, so the export
 * follows the filters that were set when the menu was opened.
 */
function ExportMenu({ reading }: { reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  const menu = useDriveMenu();
  const [isExporting, setExporting] = useState(false);
  const start = async (format: 'csv' | 'xlsx'): Promise<void> => {
    // Set before waiting, so the button shows as busy while the file is being made.
    setExporting(true);
    await handleExport(reading, format, t);
    setExporting(false);
  };
  return (
    <>
      <Button
        look="outline"
        busy={isExporting}
        aria-haspopup="menu"
        aria-expanded={menu.isOpen}
        testId="responses-export"
        onClick={({ currentTarget: el }) =>
          menu.openAt(
            [
              { id: 'export-csv', label: t('answers.csv'), onSelect: () => void start('csv') },
              { id: 'export-xlsx', label: t('answers.xlsx'), onSelect: () => void start('xlsx') },
            ],
            { el },
            t('answers.export'),
          )
        }
      >
        <Download size={16} aria-hidden="true" />
        {t('answers.export')}
      </Button>
      {menu.node}
    </>
  );
}

/** The page collects answers, and waits for the first. */
function NoAnswers({ reading: { host, reload } }: { reading: ResponsesReading }): ReactNode {
  // Looking again is the same reload that the screen starts by itself when the first answer
  // arrives. The way to try the page appears only if the host can show it.
  const { t } = useTranslation();
  return (
    <EmptyState
      art="inbox"
      big
      title={t('answers.empty.no-answers')}
      testId="responses-waiting"
      action={
        <>
          {host.onTryPage && (
            <PreviewButton label={t('answers.tryPage')} onClick={() => void host.onTryPage!()} />
          )}
          <ViewResponsesButton label={t('answers.lookAgain')} onClick={reload} />
        </>
      }
    >
      {t(isLocalContext() ? 'liveAnswers.localBody' : 'answers.empty.no-answers.note')}
    </EmptyState>
  );
}

/**
 * Hidden from screen readers, as the grey shapes say nothing.
 */
function ScreenSkeleton(): ReactNode {
  return (
    <div className="resp-waits" aria-hidden="true">
      <Skeleton w={260} h={44} />
      <TableSheetSkeleton />
    </div>
  );
}
