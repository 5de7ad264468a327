// The main pane of the drive: one destination of the workspace as a list or as cards, with its sorting, selection,
// dragging and menus. The host carries out what it asks for.

import { ArrowUpDown, FilePlus, FolderPlus, Plus, Sparkles, Upload, X } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import type { DriveItem } from '../model/drive-item.ts';
import { type DriveTreeInput, folderPreviews, type SortKey, sortItems } from '../model/listings.ts';
import type { SharedFolderRecord } from '../model/shared-listings.ts';
import { CardsView } from './cards-view.tsx';
import { destinationItems, hasOwnOrder, hasSections } from './destination-listing.ts';
import './drive-browser.css';
import { canDropInto } from './list-row.tsx';
import { ListView } from './list-view.tsx';
import { useDriveMenu } from './menu/drive-menu.tsx';
import type { DriveMenuItem } from './menu/menu-rows.ts';
import { type ExplainerMenu, type RowActions, rowMenuRows } from './menu/row-menu.tsx';
import { rowMenuFacts, rowMenuPlan } from './menu/row-menu-plan.ts';
import type { RowContext } from './rows/row-pieces.tsx';
import { arrivalFrom, guessPlan, type ListingView } from './rows/skeleton-plan.ts';
import { SkeletonGrid, SkeletonList } from './rows/skeletons.tsx';
import { flip, keepSort, readSort } from './sort-choice.ts';
import { VIEW_ICONS, VIEW_LABELS, type ViewMode, ViewSwitch } from './view-switch.tsx';

export type CreateKind = 'ai' | 'page' | 'folder' | 'upload';

export interface DriveBrowserProps {
  /** "shared", "trash", "recent", "starred" or "published"; anything else shows the folder. */
  dest: string;
  /** Empty, or the workspace's slug, is its root. */
  folderPath?: string | null;
  workspaceName: string;
  tree: Omit<DriveTreeInput, 'showAll' | 'sharedRoots'>;
  shares?: readonly SharedFolderRecord[];
  recentPaths?: readonly string[];
  starredPaths?: readonly string[];
  currentUserId?: string;
  isLoading?: boolean;
  canTransferToWorkspace?: boolean;
  genLockFor?(path: string): unknown;
  explainerMenu?: ExplainerMenu | null;
  /** What runs the entries of the row menus; an entry without one is not offered. */
  actions: RowActions;
  onOpen(item: DriveItem): void;
  onOpenFolder(path: string): void;
  onMove(source: string, targetFolder: string, options?: { confirm?: boolean }): void;
  onCreate(kind: CreateKind, folderPath: string): void;
  /** Which of the create menu's entries there are doors for. */
  creatable: readonly CreateKind[];
  onStar(item: DriveItem): void;
  onRestore?(item: DriveItem): void;
  onDropFilesInto?(folderPath: string, files: FileList): void;
  onLoadMore?(): void;
}

const NO_PATHS: readonly string[] = [];
const NO_SHARES: readonly SharedFolderRecord[] = [];
const VIEW_STORAGE = 'lx_drive_view';

export function DriveBrowser(props: DriveBrowserProps): ReactNode {
  const { dest, folderPath, tree, shares = NO_SHARES } = props;
  const { recentPaths = NO_PATHS, starredPaths = NO_PATHS } = props;
  const { t, locale } = useTranslation();
  const [sort, setSort] = useState(readSort);
  const [chosenView, setView] = useState<ViewMode>(readView);
  const [showAll, setShowAll] = useState(false);
  const [selection, setSelection] = useState<ReadonlySet<string>>(new Set());
  const menu = useDriveMenu();
  const body = useRef<HTMLDivElement>(null);
  const lastPicked = useRef<string | null>(null);
  const arrival = useArrival({ dest, folderPath });

  const input = useMemo<DriveTreeInput>(
    () => ({ ...tree, showAll, sharedRoots: shares }),
    [tree, showAll, shares],
  );
  const items = useMemo(() => {
    const listed = destinationItems({ dest, folderPath, input, recentPaths, starredPaths });
    return hasOwnOrder(dest) && !sort.picked ? listed : sortItems(listed, sort.key, sort.direction);
  }, [dest, folderPath, input, recentPaths, starredPaths, sort]);
  const previews = useMemo(() => folderPreviews(input), [input]);
  const view = chosenView === 'map' ? 'list' : chosenView;
  const scope = folderPath || tree.wsSlug;
  const isTrash = dest === 'trash';

  const changeView = (mode: ViewMode): void => {
    setView(mode);
    keepView(mode);
  };
  const pickSort = (key: SortKey): void => {
    const next = flip(sort, key);
    setSort(next);
    keepSort(next);
  };

  const toggleSelect = useCallback(
    (item: DriveItem, range: boolean) => {
      setSelection((before) =>
        toggled(before, item, range ? itemsBetween(items, lastPicked.current, item) : []),
      );
      lastPicked.current = item.path;
    },
    [items],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another place starts with nothing selected.
  useEffect(() => setSelection(new Set()), [dest, folderPath]);

  const row = useMemo<RowContext>(
    () => ({
      selection,
      selectMode: selection.size > 0,
      onToggleSelect: toggleSelect,
      onOpen: (item) =>
        item.type === 'folder' && !isTrash ? props.onOpenFolder(item.path) : props.onOpen(item),
      onDropFilesInto: props.onDropFilesInto,
      t,
      locale,
    }),
    [selection, toggleSelect, isTrash, props.onOpenFolder, props.onOpen, props.onDropFilesInto, t, locale],
  );

  const openRowMenu = (item: DriveItem, anchor: { el?: Element; x?: number; y?: number }): void => {
    const isLocked = Boolean(props.genLockFor?.(item.path));
    const facts = rowMenuFacts(item, {
      inTrash: isTrash,
      canTransfer: Boolean(props.canTransferToWorkspace),
      isLocked,
    });
    const actions: RowActions = {
      open: row.onOpen,
      star: props.onStar,
      restore: props.onRestore,
      select: (chosen) => toggleSelect(chosen, false),
      ...props.actions,
    };
    const rows = rowMenuRows(rowMenuPlan(facts), item, actions, t, props.explainerMenu);
    menu.openAt(rows, { align: 'right', ...anchor }, item.name);
  };
  const dropItem = (path: string, target: DriveItem): void => {
    if (props.genLockFor?.(target.path) || props.genLockFor?.(path) || !canDropInto(path, target.path)) return;
    props.onMove(path, target.path);
  };

  const viewRows = (): DriveMenuItem[] => {
    const views = (['list', 'cards'] as const).map((mode) => viewRow(mode, view, changeView, t));
    const sorts = (['updated', 'name', 'created'] as const).map((key) => ({
      id: `sort-${key}`,
      label: t(`drive.sort${key[0]!.toUpperCase()}${key.slice(1)}`),
      checked: sort.key === key,
      onSelect: () => pickSort(key),
    }));
    return [
      ...(matchMedia('(max-width: 560px)').matches
        ? [{ header: t('drive.viewAs') }, ...views, { separator: true }]
        : []),
      { header: t('drive.sortBy') },
      ...sorts,
      { separator: true },
      {
        id: 'dir',
        label: t(sort.direction === 1 ? 'drive.sortAscending' : 'drive.sortDescending'),
        onSelect: () => pickSort(sort.key),
      },
      { separator: true },
      { id: 'hidden', label: t('tree.showAllFiles'), checked: showAll, onSelect: () => setShowAll(!showAll) },
    ];
  };
  const createRows = (): DriveMenuItem[] => createItems(scope, placeName(props), props, t);

  const listing = {
    items,
    row,
    isTrash,
    currentUserId: props.currentUserId,
    onDropItem: dropItem,
    onMenu: openRowMenu,
  };
  const canCreate =
    props.creatable.length > 0 &&
    (dest === 'files' || !['shared', 'trash', 'recent', 'starred', 'published'].includes(dest));
  return (
    <section className="db" aria-label={placeName(props)}>
      <header className="db-head">
        <div className="db-place">
          <Trail {...props} />
          <h1>{placeTitle(props, t)}</h1>
          <SummaryText items={items} t={t} />
        </div>
        <div className="db-tools">
          <ViewSwitch view={view} onChange={changeView} mapAllowed={false} t={t} />
          <IconButton
            label={t('drive.sortBy')}
            aria-haspopup="menu"
            onClick={(event) =>
              menu.openAt(viewRows(), { el: event.currentTarget, align: 'right' }, t('drive.sortBy'))
            }
          >
            <ArrowUpDown size={16} />
          </IconButton>
          {canCreate && (
            <Button
              look="primary"
              aria-haspopup="menu"
              testId="drive-new"
              onClick={(event) =>
                menu.openAt(createRows(), { el: event.currentTarget, align: 'right' }, t('drive.new'))
              }
            >
              <Plus size={16} />
              {t('drive.new')}
            </Button>
          )}
        </div>
      </header>

      {selection.size > 0 && <SelectionBar count={selection.size} onClear={() => setSelection(new Set())} />}

      <div className="db-body" ref={body} data-arrival={arrival} key={`${dest}:${folderPath ?? ''}`}>
        {props.isLoading && items.length === 0 ? (
          view === 'cards' ? (
            <SkeletonGrid plan={guessPlan(dest, { atRoot: !folderPath })} />
          ) : (
            <SkeletonList plan={guessPlan(dest, { atRoot: !folderPath })} />
          )
        ) : items.length === 0 ? (
          <Empty
            dest={dest}
            onCreate={
              props.creatable.includes('page') && canCreate ? () => props.onCreate('page', scope) : undefined
            }
          />
        ) : view === 'cards' ? (
          <CardsView
            {...listing}
            previews={previews}
            onStar={props.onStar}
            sectioned={hasSections(items)}
            scroller={body}
          />
        ) : (
          <ListView
            {...listing}
            onStar={props.onStar}
            onRestore={props.onRestore}
            sectioned={hasSections(items)}
            scroller={body}
            sort={sort}
            onSort={pickSort}
          />
        )}
        {props.onLoadMore && <LoadMore scroller={body} onLoadMore={props.onLoadMore} />}
      </div>
      {menu.node}
    </section>
  );
}

/** "2 folders · 5 pages", the figures emphasised. */
export function SummaryText({ items, t }: { items: readonly DriveItem[]; t: Translate }): ReactNode {
  const folders = items.filter((item) => item.type === 'folder').length;
  const pages = items.length - folders;
  const say = (count: number, one: string, many: string): string[] =>
    count === 0 ? [] : [t(count === 1 ? one : many, { count })];
  const text = [
    ...say(folders, 'drive.oneFolder', 'drive.nFolders'),
    ...say(pages, 'drive.onePage', 'drive.nPages'),
  ];
  return <p className="db-summary">{text.join(' · ')}</p>;
}

function Trail({ dest, folderPath, workspaceName, onOpenFolder }: DriveBrowserProps): ReactNode {
  const segments = segmentsOf(folderPath ?? '');
  if (dest !== 'files' || segments.length < 2) return null;
  const above = segments.slice(0, -1).map((name, place) => ({
    name: place === 0 ? workspaceName : name,
    path: segments.slice(0, place + 1).join('/'),
  }));
  return (
    <nav className="db-trail">
      {above.map((crumb) => (
        <TrailLink key={crumb.path} label={crumb.name} onClick={() => onOpenFolder(crumb.path)} />
      ))}
    </nav>
  );
}

export function TrailLink({ label, onClick }: { label: string; onClick(): void }): ReactNode {
  return (
    <button type="button" title={label} onClick={onClick}>
      {label}
    </button>
  );
}

function SelectionBar({ count, onClear }: { count: number; onClear(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="db-selection" role="status">
      {t(count === 1 ? 'drive.oneSelected' : 'drive.nSelected', { count })}
      <IconButton label={t('drive.clearSelection')} onClick={onClear}>
        <X size={16} />
      </IconButton>
    </div>
  );
}

function Empty({ dest, onCreate }: { dest: string; onCreate?(): void }): ReactNode {
  const { t } = useTranslation();
  const place = ['shared', 'trash', 'recent', 'starred', 'published'].includes(dest) ? dest : 'folder';
  return (
    <div className="db-empty">
      <span className="db-empty-art" aria-hidden="true">
        <i />
        <i />
        <i />
      </span>
      <h2>{t(`drive.empty.${place}`)}</h2>
      <p>{t(`drive.empty.${place}Hint`)}</p>
      {onCreate && (
        <Button look="primary" onClick={onCreate} testId="first-page">
          <FilePlus size={16} />
          {t('drive.newBlankPage')}
        </Button>
      )}
    </div>
  );
}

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

function createItems(
  folder: string,
  name: string,
  { creatable, onCreate }: DriveBrowserProps,
  t: Translate,
): DriveMenuItem[] {
  const row = (kind: CreateKind, more: DriveMenuItem): DriveMenuItem[] =>
    creatable.includes(kind) ? [{ id: `c-${kind}`, onSelect: () => onCreate(kind, folder), ...more }] : [];
  const making = [
    ...row('ai', {
      label: t('drive.createWithAi'),
      hint: t('drive.createWithAiHint'),
      icon: <Sparkles size={17} />,
    }),
    ...row('page', { label: t('drive.newBlankPage'), icon: <FilePlus size={17} /> }),
  ];
  const bringing = [
    ...row('folder', { label: t('tree.newFolder'), icon: <FolderPlus size={17} /> }),
    ...row('upload', { label: t('drive.uploadFiles'), icon: <Upload size={17} /> }),
  ];
  const separator = making.length > 0 && bringing.length > 0 ? [{ separator: true }] : [];
  return [{ header: `${t('drive.createIn')} ${name}` }, ...making, ...separator, ...bringing];
}

function viewRow(
  mode: ViewMode,
  current: ViewMode,
  change: (mode: ViewMode) => void,
  t: Translate,
): DriveMenuItem {
  const Icon = VIEW_ICONS[mode];
  return {
    id: `view-${mode}`,
    label: t(VIEW_LABELS[mode]),
    icon: <Icon size={17} />,
    checked: mode === current,
    onSelect: () => change(mode),
  };
}

function placeName({ folderPath, workspaceName }: DriveBrowserProps): string {
  const segments = segmentsOf(folderPath ?? '');
  return segments.length > 1 ? segments.at(-1)! : workspaceName;
}

function placeTitle(props: DriveBrowserProps, t: Translate): string {
  const isPlace = ['shared', 'trash', 'recent', 'starred', 'published'].includes(props.dest);
  return isPlace && !props.folderPath ? t(`drive.dest.${props.dest}`) : placeName(props);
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

function readView(): ViewMode {
  try {
    return localStorage.getItem(VIEW_STORAGE) === 'cards' ? 'cards' : 'list';
  } catch {
    return 'list';
  }
}

function keepView(view: ViewMode): void {
  try {
    localStorage.setItem(VIEW_STORAGE, view);
  } catch {
    // It is in effect all the same.
  }
}
