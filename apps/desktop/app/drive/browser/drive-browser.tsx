// The main pane of the drive: one destination of the workspace as a list or as cards, with its sorting, filters,
// selection, dragging and menus. The host carries out what it asks for.

import { ArrowUpDown, FilePlus, Plus, RotateCw, Trash2 } from 'lucide-react';
import {
  type KeyboardEvent,
  type ReactNode,
  Suspense,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { DriveItem } from '../model/drive-item.ts';
import { type DriveTreeInput, folderPreviews, type SortKey } from '../model/listings.ts';
import { driveItemName } from '../model/page-names.ts';
import type { SharedFolderRecord } from '../model/shared-listings.ts';
import { FilterChip, IconBtn } from './browser-controls.tsx';
import { type CreateKind, createItems, filterItems, viewMenu } from './browser-menus.tsx';
import { CardsView } from './cards-view.tsx';
import { hasSections, withStars } from './destination-listing.ts';
import { useListing } from './use-listing.ts';
import { useSteady } from './use-steady.ts';
import './drive-browser.css';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { EmptyPlace } from './empty-place.tsx';
import { useFileDrop } from './file-drop.ts';
import { type Filters, NO_FILTERS } from './filters.ts';
import { useListKeyboard } from './list-keyboard.ts';
import { canDropInto } from './list-row.tsx';
import { ListView } from './list-view.tsx';
import { type ExplainerMenu, type RowActions, rowMenuRows } from './menu/row-menu.tsx';
import { rowMenuFacts, rowMenuPlan } from './menu/row-menu-plan.ts';
import { useMovePick } from './move-pick.tsx';
import type { MovePickHost } from './pick-sheet.tsx';
import { isOwnPlace, PlaceHead, placeName } from './place-head.tsx';
import type { RowContext } from './rows/row-pieces.tsx';
import { arrivalFrom, guessPlan, type ListingView } from './rows/skeleton-plan.ts';
import { SkeletonGrid, SkeletonList, SoonThere } from './rows/skeletons.tsx';
import { SelectionBar } from './selection-bar.tsx';
import { flip, keepSort, readSort } from './sort-choice.ts';
import { UnshownFiles } from './unshown-files.tsx';
import { keepView, offeredViews, readView, type ViewMode, ViewSwitch } from './view-switch.tsx';

export type { CreateKind } from './browser-menus.tsx';

const DriveDetails = lazyNamed(() => import('./drive-details.tsx'), 'DriveDetails');

/** Narrower windows have no room for the panel. */
const DETAILS_FIT = '(min-width: 1180px)';

export interface DriveBrowserProps extends MovePickHost {
  /** "shared", "trash", "recent", "starred" or "published"; anything else shows the folder. */
  dest: string;
  /** Empty, or the workspace's slug, is its root. */
  folderPath?: string | null;
  tree: Omit<DriveTreeInput, 'showAll' | 'sharedRoots'>;
  shares?: readonly SharedFolderRecord[];
  recentPaths?: readonly string[];
  starredPaths?: readonly string[];
  currentUserId?: string;
  isLoading?: boolean;
  /** The folder was moved, renamed or deleted, or never was. */
  isGone?: boolean;
  /** Nothing could be read; asks for another try. */
  onRetry?(): void;
  canTransferToWorkspace?: boolean;
  explainerMenu?: ExplainerMenu | null;
  /** What runs the entries of the row menus; an entry without one is not offered. */
  actions: RowActions;
  onOpen(item: DriveItem): void;
  onOpenFolder(path: string): void;
  onCreate(kind: CreateKind, folderPath: string): void;
  /** Which of the create menu's entries there are doors for. */
  creatable: readonly CreateKind[];
  onStar(item: DriveItem): void;
  onStarMany?(items: DriveItem[]): void;
  /** Settles to false when the person thought better of it. */
  onTrashMany?(items: DriveItem[]): Promise<boolean>;
  /** Opens a published item as everybody sees it. */
  onViewLive?(item: DriveItem): void;
  /** Shows how a published item is published, and publishes it again. */
  onPublishAgain?(item: DriveItem): void;
  onRestore?(item: DriveItem): void;
  onEmptyTrash?(): void;
  /** Files or folders of the computer were dropped. What they hold can be read only while the call lasts. */
  onDropFilesInto?(folderPath: string, dropped: DataTransfer): void;
  onLoadMore?(): void;
  /** Stands between the head and the items: a course's next lesson. */
  aboveListing?: ReactNode;
  /** Stands in a workspace that holds nothing yet. */
  emptyWorkspace?: ReactNode;
}

const FolderSiteMap = lazyNamed(() => import('./folder/folder-site-map.tsx'), 'FolderSiteMap');

const NO_PATHS: readonly string[] = [];
const NO_SHARES: readonly SharedFolderRecord[] = [];
const NO_PREVIEWS: ReadonlyMap<string, string[]> = new Map();
const NO_ITEMS: DriveItem[] = [];

export function DriveBrowser(props: DriveBrowserProps): ReactNode {
  const { dest, folderPath, tree, shares = NO_SHARES } = props;
  const { recentPaths = NO_PATHS, starredPaths = NO_PATHS } = props;
  const { t, locale } = useTranslation();
  const [sort, setSort] = useState(readSort);
  const [chosenView, setView] = useState<ViewMode>(readView);
  const [showAll, setShowAll] = useState(false);
  const [filters, setFilters] = useState<Filters>(NO_FILTERS);
  const [selection, setSelection] = useState<ReadonlySet<string>>(NOTHING);
  /** The item whose details were asked for, until others are selected; null while the panel is closed. */
  const [detailed, setDetailed] = useState<string | null>(null);
  const menu = useDriveMenu();
  const body = useRef<HTMLDivElement>(null);
  const lastPicked = useRef<string | null>(null);
  const arrival = useArrival({ dest, folderPath });

  const input = useMemo<DriveTreeInput>(
    () => ({ ...tree, showAll, sharedRoots: shares }),
    [tree, showAll, shares],
  );
  const mapAllowed = !isOwnPlace(dest) && Boolean(folderPath?.includes('/'));
  const view = chosenView === 'map' && !mapAllowed ? 'list' : chosenView;
  const recent = dest === 'recent' ? recentPaths : NO_PATHS;
  const starred = dest === 'starred' ? starredPaths : NO_PATHS;
  const { listed, ordered, isWorking } = useListing(
    { dest, folderPath, input, recentPaths: recent, starredPaths: starred },
    filters,
    sort,
  );
  const items = useMemo(() => withStars(ordered, starredPaths), [ordered, starredPaths]);
  const previews = useMemo(() => (view === 'cards' ? folderPreviews(input) : NO_PREVIEWS), [input, view]);
  const selected = useMemo(
    () => (selection.size > 0 ? items.filter(({ path }) => selection.has(path)) : NO_ITEMS),
    [items, selection],
  );
  /** What the rows show as selected, and what goes along when one of them is dragged: nothing that isn't listed. */
  const shown = useMemo(() => new Set(selected.map(({ path }) => path)), [selected]);
  const asked = detailed ? (items.find(({ path }) => path === detailed) ?? null) : null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is selected now comes into view.
  useEffect(() => setDetailed((open) => open && ''), [selection]);
  const scope = folderPath || tree.wsSlug;
  const isTrash = dest === 'trash';

  const clear = useCallback(() => setSelection(NOTHING), []);
  const picker = useMovePick(props, input, t, clear);
  const changeView = (mode: ViewMode): void => {
    setView(mode);
    keepView(mode);
  };
  const pickSort = (key: SortKey): void => {
    const next = flip(sort, key);
    setSort(next);
    keepSort(next);
    body.current?.scrollTo({ top: 0 });
  };
  const narrow = (part: Partial<Filters>): void => setFilters((now) => ({ ...now, ...part }));

  const toggleSelect = useCallback(
    (item: DriveItem, range: boolean) => {
      const between = range ? itemsBetween(items, lastPicked.current, item) : [];
      setSelection((before) => toggled(before, item, between));
      lastPicked.current = item.path;
    },
    [items],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another place starts afresh.
  useEffect(() => {
    clear();
    setFilters(NO_FILTERS);
  }, [dest, folderPath]);

  const acts = useSteady({
    onToggleSelect: toggleSelect,
    onOpen: (item: DriveItem) => {
      // What is in the trash is looked at where it came from.
      if (isTrash) props.onRestore?.(item);
      else if (item.type === 'folder') props.onOpenFolder(item.path);
      else props.onOpen(item);
    },
    onDropFilesInto: (folder: string, dropped: DataTransfer) => props.onDropFilesInto?.(folder, dropped),
  });
  const noteKey = useListKeyboard(body, isOwnPlace(dest) && !folderPath ? dest : scope, items);
  const selectMode = selected.length > 0;
  const takesDrops = Boolean(props.onDropFilesInto);
  const row = useMemo<RowContext>(
    () => ({
      ...acts,
      selection: shown,
      selectMode,
      t,
      locale,
      ...(!takesDrops && { onDropFilesInto: undefined }),
    }),
    [acts, shown, selectMode, takesDrops, t, locale],
  );

  const actions: RowActions = {
    open: row.onOpen,
    star: props.onStar,
    restore: props.onRestore,
    select: (item) => toggleSelect(item, false),
    move: (item) => picker.open([item]),
    info: matchMedia(DETAILS_FIT).matches ? ({ path }) => setDetailed(path) : undefined,
    ...props.actions,
  };
  const factsOf = (item: DriveItem) =>
    rowMenuFacts(item, {
      inTrash: isTrash,
      canTransfer: Boolean(props.canTransferToWorkspace),
      isLocked: Boolean(props.genLockFor?.(item.path)),
    });
  const openRowMenu = (item: DriveItem, anchor: { el?: Element; x?: number; y?: number }): void => {
    const rows = rowMenuRows(rowMenuPlan(factsOf(item)), item, actions, t, {
      explainer: props.explainerMenu,
      isSheet: isPhone(),
    });
    menu.openAt(rows, { align: 'right', ...anchor }, driveItemName(item, t));
  };

  const dropPaths = (paths: string[], folder: string): void => {
    if (props.genLockFor?.(folder)) return;
    const moving = paths.filter((path) => !props.genLockFor?.(path) && canDropInto(path, folder));
    for (const path of moving) props.onMove(path, folder);
    if (moving.length > 0) clear();
  };
  const itemOffers = (item: DriveItem, action: 'move' | 'rename' | 'trash'): boolean =>
    rowMenuPlan(factsOf(item)).includes(action);
  const trashByKey = (chosen: DriveItem[]): void => {
    const staying = chosen.find((item) => !itemOffers(item, 'trash'));
    if (staying) showToast(t('drive.trashRefused', { name: driveItemName(staying, t) }), { kind: 'info' });
    else if (selected.length > 0) void trashMany(chosen);
    else if (chosen[0]) actions.trash?.(chosen[0]);
  };
  const trashMany = async (chosen: DriveItem[]): Promise<void> => {
    if (await props.onTrashMany?.(chosen)) clear();
  };

  const onKeyDown = (event: KeyboardEvent<HTMLElement>): void => {
    const target = event.target as HTMLElement;
    if (!event.currentTarget.contains(target) || target.matches('input, select, textarea')) return;
    const path = target.closest<HTMLElement>('[data-drive-row]')?.dataset.path;
    const focused = items.find((item) => item.path === path);
    const withKey = event.metaKey || event.ctrlKey;
    if (event.key === 'Escape' && selection.size > 0) clear();
    else if (commandLetter(event) === 'a' && withKey) setSelection(new Set(items.map((item) => item.path)));
    else if (event.key === 'F2' && focused && itemOffers(focused, 'rename')) {
      actions.rename?.(focused);
    } else if (event.key === 'Delete' || (event.key === 'Backspace' && event.metaKey)) {
      if (isTrash) return;
      trashByKey(selected.length > 0 ? selected : focused ? [focused] : []);
    } else return;
    event.preventDefault();
  };

  const listing = {
    items,
    row,
    isTrash,
    currentUserId: props.currentUserId,
    ...useSteady({ onDropPaths: dropPaths, onMenu: openRowMenu, onStar: props.onStar }),
    sectioned: useMemo(() => hasSections(items), [items]),
    scroller: body,
  };
  const canCreate = props.creatable.length > 0 && !isOwnPlace(dest);
  const takeFiles = canCreate ? props.onDropFilesInto : undefined;
  const fileDrop = useFileDrop(takeFiles && ((dropped) => takeFiles(scope, dropped)));
  const isNarrowed = filters.type !== null || filters.time !== null;
  const plan = guessPlan(dest, { atRoot: !folderPath });
  const shape = view === 'cards' ? <SkeletonGrid plan={plan} /> : <SkeletonList plan={plan} />;

  return (
    <div className="db-frame">
      <section
        className="db"
        aria-label={placeName(props)}
        data-file-over={fileDrop.isOver || undefined}
        onKeyDownCapture={noteKey}
        onKeyDown={onKeyDown}
        {...fileDrop.handlers}
      >
        <header className="db-head">
          <PlaceHead {...props} items={items} onDropPaths={dropPaths} />
          <div className="db-tools">
            <ViewSwitch view={view} onChange={changeView} mapAllowed={mapAllowed} t={t} />
            <IconBtn
              label={t('drive.sortBy')}
              hasMenu
              testId="view-menu"
              onClick={(el) => {
                const views = isPhone() ? offeredViews(mapAllowed) : [];
                const state = { view, views, sort, showAll };
                const change = { onView: changeView, onSort: pickSort, onShowAll: setShowAll };
                menu.openAt(viewMenu({ ...state, ...change }, t), { el, align: 'right' }, t('drive.sortBy'));
              }}
            >
              <ArrowUpDown size={16} aria-hidden="true" />
            </IconBtn>
            {isTrash && props.onEmptyTrash && items.length > 0 && (
              <Button look="outline" testId="empty-trash-button" onClick={props.onEmptyTrash}>
                <Trash2 size={16} aria-hidden="true" />
                {t('drive.emptyTrash')}
              </Button>
            )}
            {canCreate && (
              <Button
                look="primary"
                aria-haspopup="menu"
                testId="drive-new"
                onClick={(event) => {
                  const rows = createItems(scope, placeName(props), props, t);
                  menu.openAt(rows, { el: event.currentTarget, align: 'right' }, t('drive.new'));
                }}
              >
                <Plus size={16} aria-hidden="true" />
                {t('drive.new')}
              </Button>
            )}
          </div>
        </header>

        {props.aboveListing}
        <div className="db-bar">
          <div className="db-chips" inert={selected.length > 0}>
            {listed.length > 0 &&
              !isTrash &&
              (['type', 'time'] as const).map((which) => (
                <FilterChip
                  key={which}
                  label={t(filters[which] ? `drive.filter.${filters[which]}` : `drive.filter.${which}`)}
                  active={filters[which] !== null}
                  onClear={() => narrow({ [which]: null })}
                  onOpen={(el) =>
                    menu.openAt(filterItems(which, narrow, t), { el }, t(`drive.filter.${which}`))
                  }
                />
              ))}
          </div>
          <SelectionBar
            may={(action) => selected.every((item) => itemOffers(item, action))}
            items={selected}
            isEverything={selected.length === items.length}
            onAll={() => setSelection(new Set(items.map((item) => item.path)))}
            onClear={clear}
            onMove={isTrash ? undefined : picker.open}
            onStar={isTrash ? undefined : props.onStarMany}
            onTrash={isTrash || !props.onTrashMany ? undefined : (chosen) => void trashMany(chosen)}
          />
        </div>

        <div className="db-body" ref={body} data-arrival={arrival} key={`${dest}:${folderPath ?? ''}`}>
          {items.length > 0 ? (
            view === 'map' ? (
              <Suspense fallback={null}>
                <FolderSiteMap
                  items={items}
                  onOpen={props.onOpen}
                  onMenu={openRowMenu}
                  onAdd={canCreate ? () => props.onCreate('page', scope) : undefined}
                />
              </Suspense>
            ) : view === 'cards' ? (
              <CardsView {...listing} previews={previews} />
            ) : (
              <ListView
                {...listing}
                onRestore={isTrash ? props.onRestore : undefined}
                sort={sort}
                onSort={pickSort}
              />
            )
          ) : props.isLoading ? (
            shape
          ) : isWorking ? (
            <SoonThere>{shape}</SoonThere>
          ) : props.onRetry ? (
            <EmptyPlace about="unread">
              <Button look="outline" onClick={props.onRetry}>
                <RotateCw size={16} aria-hidden="true" />
                {t('common.retry')}
              </Button>
            </EmptyPlace>
          ) : isNarrowed ? (
            <EmptyPlace about="filtered">
              <Button look="outline" onClick={() => setFilters(NO_FILTERS)}>
                {t('drive.clearFilters')}
              </Button>
            </EmptyPlace>
          ) : props.emptyWorkspace &&
            canCreate &&
            dest === 'files' &&
            scope === tree.wsSlug &&
            !props.isGone ? (
            props.emptyWorkspace
          ) : (
            <EmptyPlace about={isOwnPlace(dest) && !folderPath ? dest : props.isGone ? 'gone' : 'folder'}>
              {props.isGone && (
                <Button look="outline" onClick={() => props.onOpenFolder(dest === 'shared' ? '' : tree.wsSlug)}>
                  {t(dest === 'shared' ? 'drive.dest.shared' : 'folderHub.allFiles')}
                </Button>
              )}
              {canCreate && props.creatable.includes('page') && (
                <Button look="primary" onClick={() => props.onCreate('page', scope)} testId="first-page">
                  <FilePlus size={16} aria-hidden="true" />
                  {t('drive.newBlankPage')}
                </Button>
              )}
            </EmptyPlace>
          )}
          {dest === 'files' && <UnshownFiles key={items.length} folder={scope} listed={listed.length} />}
          {props.onLoadMore && <LoadMore scroller={body} onLoadMore={props.onLoadMore} />}
        </div>
        {menu.node}
        {picker.node}
      </section>
      <Suspense>
        {detailed !== null && (
          <DriveDetails
            item={asked ?? selected[0] ?? null}
            multiCount={asked ? 1 : selected.length}
            wsName={props.workspaceName}
            tree={input}
            onClose={() => setDetailed(null)}
            onOpen={isTrash ? undefined : row.onOpen}
            onStar={isTrash ? undefined : props.onStar}
            onViewLive={isTrash ? undefined : props.onViewLive}
            onPublishAgain={isTrash ? undefined : props.onPublishAgain}
          />
        )}
      </Suspense>
    </div>
  );
}

const NOTHING: ReadonlySet<string> = new Set();

/** Asks for the next batch about two screens before the end of a long listing. */
const DRIVE_PREFETCH_PX = 1600;

function LoadMore({
  scroller,
  onLoadMore,
}: {
  scroller: React.RefObject<HTMLElement | null>;
  onLoadMore(): void;
}): ReactNode {
  const sentinel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!sentinel.current || typeof IntersectionObserver === 'undefined') return;
    const watch = new IntersectionObserver(
      (seen) => seen.some((entry) => entry.isIntersecting) && onLoadMore(),
      { root: scroller.current, rootMargin: `${DRIVE_PREFETCH_PX}px 0px` },
    );
    watch.observe(sentinel.current);
    return () => watch.disconnect();
  }, [scroller, onLoadMore]);
  return <div ref={sentinel} />;
}

/** Where a new listing slides in from; it keeps its answer while the same place is shown. */
function useArrival(now: ListingView): 'start' | 'end' | undefined {
  const last = useRef<{ view: ListingView; from: 'start' | 'end' | null } | null>(null);
  const before = last.current;
  if (!before || before.view.dest !== now.dest || (before.view.folderPath || '') !== (now.folderPath || '')) {
    last.current = { view: now, from: arrivalFrom(before?.view ?? null, now) };
  }
  return last.current?.from ?? undefined;
}

function toggled(before: ReadonlySet<string>, item: DriveItem, range: DriveItem[]): ReadonlySet<string> {
  const after = new Set(before);
  if (range.length > 0) for (const between of range) after.add(between.path);
  else if (!after.delete(item.path)) after.add(item.path);
  return after;
}

function itemsBetween(items: readonly DriveItem[], from: string | null, to: DriveItem): DriveItem[] {
  const places = [from, to.path].map((path) => items.findIndex((item) => item.path === path));
  return places.includes(-1) ? [] : items.slice(Math.min(...places), Math.max(...places) + 1);
}
