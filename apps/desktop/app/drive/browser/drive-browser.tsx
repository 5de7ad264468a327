// The main pane of the drive: one destination of the workspace as a list or as cards, with its sorting, filters,
// selection, dragging and menus. The host carries out what it asks for.

import { type ReactNode, Suspense, useEffect, useMemo, useRef, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { DriveItem } from '../model/drive-item.ts';
import { type DriveTreeInput, folderPreviews, listChildren } from '../model/listings.ts';
import { driveItemName } from '../model/page-names.ts';
import { listSharedChildren, type SharedFolderRecord } from '../model/shared-listings.ts';
import { type ItemActsHost, itemActs } from './acting/item-acts.ts';
import { useDetails, useSelection } from './acting/selection.ts';
import { SelectionBar } from './acting/selection-bar.tsx';
import { createItems } from './browser-menus.tsx';
import { CardsView } from './cards-view.tsx';
import { hasSections, withStars } from './destination-listing.ts';
import './drive-browser.css';
import { useFileDrop } from './file-drop.ts';
import { type Filters, NO_FILTERS } from './filters.ts';
import { useArrangement } from './head/arrangement.ts';
import { FilterChips } from './head/filter-chips.tsx';
import { HeadTools } from './head/head-tools.tsx';
import { useListKeyboard } from './list-keyboard.ts';
import { useListReturn } from './list-return.ts';
import { ListView } from './list-view.tsx';
import { LoadMore } from './load-more.tsx';
import type { RowActions } from './menu/row-menu.tsx';
import { useMovePick } from './move-pick.tsx';
import { NothingListed, type NothingListedHost } from './nothing-listed.tsx';
import type { MovePickHost } from './pick-sheet.tsx';
import { isOwnPlace, PlaceHead, placeName } from './place-head.tsx';
import type { RowContext } from './rows/row-pieces.tsx';
import { arrivalFrom, type ListingView } from './rows/skeleton-plan.ts';
import { UnshownFiles } from './unshown-files.tsx';
import { useListing } from './use-listing.ts';
import { useSteady } from './use-steady.ts';

export type { CreateKind } from './browser-menus.tsx';

/**
 * Rendered inside a Suspense of its own beside the section, with no fallback, so waiting for this
 * module leaves the listing standing.
 */
const DriveDetails = lazyNamed(() => import('./drive-details.tsx'), 'DriveDetails');

/**
 * The whole props object is handed on as the host of the move picker, the item acts and the empty
 * state, which is why it extends all three of their host types.
 */
export interface DriveBrowserProps extends MovePickHost, ItemActsHost, NothingListedHost {
  /** "shared", "trash", "recent", "starred" or "published"; anything else shows the folder. */
  dest: string;
  /** Empty, or the workspace's slug, is its root. */
  folderPath?: string | null;
  /**
   * The two left out are filled in here: showAll from the arrangement and sharedRoots from shares.
   * Keep this object's identity while nothing in it changes, because the listing, the previews and
   * the details panel are derived from it through memos.
   */
  tree: Omit<DriveTreeInput, 'showAll' | 'sharedRoots'>;
  shares?: readonly SharedFolderRecord[];
  recentPaths?: readonly string[];
  starredPaths?: readonly string[];
  currentUserId?: string;
  /** What runs the entries of the row menus; an entry without one is not offered. */
  actions: RowActions;
  /**
   * Asked for items that are not folders. Folders opened from a row go to onOpenFolder, and in the
   * trash opening a row calls onRestore instead.
   */
  onOpen(item: DriveItem): void;
  onStar(item: DriveItem): void;
  onStarMany?(items: DriveItem[]): void;
  /** Opens a published item as everybody sees it. */
  onViewLive?(item: DriveItem): void;
  /** Shows how a published item is published, and publishes it again. */
  onPublishAgain?(item: DriveItem): void;
  onRestore?(item: DriveItem): void;
  onEmptyTrash?(): void;
  /** Files or folders of the computer were dropped. What they hold can be read only while the call lasts. */
  onDropFilesInto?(folderPath: string, dropped: DataTransfer): void;
  /**
   * Its presence alone mounts LoadMore at the end of the body, so leave it undefined when there is
   * nothing further to fetch.
   */
  onLoadMore?(): void;
  /** Stands between the head and the items: a course's next lesson. */
  aboveListing?: ReactNode;
}

const FolderSiteMap = lazyNamed(() => import('./folder/folder-site-map.tsx'), 'FolderSiteMap');

/**
 * These stand in for absent props. A literal default in the destructuring would be a new object on
 * each render and would make the memos that depend on it run again each time.
 */
const NO_PATHS: readonly string[] = [];
const NO_SHARES: readonly SharedFolderRecord[] = [];
const NO_PREVIEWS: ReadonlyMap<string, string[]> = new Map();

/**
 * The listing passes through a chain: useListing lists and orders, withStars yields items, and the
 * selection, the details, the keyboard, the item acts and the views all work over that same items
 * array. What a row does comes back through row and acts, which either change state kept here or
 * call the host.
 */
export function DriveBrowser(props: DriveBrowserProps): ReactNode {
  const { dest, folderPath, tree, shares = NO_SHARES } = props;
  const { recentPaths = NO_PATHS, starredPaths = NO_PATHS } = props;
  const { t, locale } = useTranslation();
  const menu = useDriveMenu();
  const body = useRef<HTMLDivElement>(null);
  const arrival = useArrival({ dest, folderPath });
  // The folder that new items and dropped files go to. An empty or null folderPath falls back to
  // the workspace's slug, so this is a usable path even at the root.
  const scope = folderPath || tree.wsSlug;
  const isTrash = dest === 'trash';

  // A slash is needed, so the map is offered below the root only: "ws" gives false, "ws/Trips"
  // gives true.
  const mapAllowed = !isOwnPlace(dest) && Boolean(folderPath?.includes('/'));
  const arrangement = useArrangement(mapAllowed, body);
  const { view, sort, showAll } = arrangement;
  const [filters, setFilters] = useState<Filters>(NO_FILTERS);
  // Several memos below depend on this object, so it is rebuilt only when one of its three sources
  // changes.
  const input = useMemo<DriveTreeInput>(
    () => ({ ...tree, showAll, sharedRoots: shares }),
    [tree, showAll, shares],
  );
  // Outside its own destination each list is swapped for the constant empty one. A new recent or
  // starred path then leaves the listing's inputs alone elsewhere; the stars on the rows still
  // follow starredPaths through withStars.
  const recent = dest === 'recent' ? recentPaths : NO_PATHS;
  const starred = dest === 'starred' ? starredPaths : NO_PATHS;
  const { listed, ordered, isWorking } = useListing(
    { dest, folderPath, input, recentPaths: recent, starredPaths: starred },
    filters,
    sort,
  );
  // Counts what showing everything would bring up, and only when the folder lists nothing without
  // it. With nothing listed and three children that only showAll reveals, it is 3; with one item
  // listed, with showAll on or without a folderPath, it is 0 and the second listing is not
  // computed.
  const forPages = useMemo(() => {
    if (listed.length > 0 || showAll || !folderPath) return 0;
    const list = dest === 'shared' ? listSharedChildren : listChildren;
    return list({ ...input, showAll: true }, folderPath).length;
  }, [listed, showAll, folderPath, dest, input]);
  const items = useMemo(() => withStars(ordered, starredPaths), [ordered, starredPaths]);
  // Only the cards use previews, so the list and the map skip the work and share one empty map.
  const previews = useMemo(() => (view === 'cards' ? folderPreviews(input) : NO_PREVIEWS), [input, view]);

  const selection = useSelection(items);
  const selected = selection.items;
  const details = useDetails(items, selection);
  const picker = useMovePick(props, input, t, selection.clear);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another place starts afresh.
  useEffect(() => {
    // The selection and the filters live in this component, above the keyed body, so a change of
    // place does not reset them by itself. Without this they would carry over to the next folder.
    // It runs after the render that first shows the new place.
    selection.clear();
    setFilters(NO_FILTERS);
  }, [dest, folderPath]);

  // The key under which the return position, the keyboard and the cards know this listing. A
  // destination that is an own place goes by its name while no folder is open in it: were "shared"
  // one, it would give "shared", and with "ws/Trips" open inside it, "ws/Trips".
  const place = isOwnPlace(dest) && !folderPath ? dest : scope;
  const noteLeft = useListReturn(body, place, items);
  // The handlers are written anew on each render, while the row memo lists the result as a
  // dependency. Passed on without useSteady, they would rebuild row each time.
  const fromRows = useSteady({
    onToggleSelect: selection.toggle,
    // noteLeft comes first, while the listing being left is still in the body; opening a folder
    // changes the body's key and replaces its elements. The row menus and the details panel open
    // items through this same function.
    onOpen: (item: DriveItem) => {
      noteLeft();
      // What is in the trash is looked at where it came from.
      if (isTrash) props.onRestore?.(item);
      else if (item.type === 'folder') props.onOpenFolder(item.path);
      else props.onOpen(item);
    },
    onDropFilesInto: (folder: string, dropped: DataTransfer) => props.onDropFilesInto?.(folder, dropped),
  });
  const selectMode = selected.length > 0;
  // The handler in fromRows exists even when the host takes no files. This flag lets the row
  // context overwrite it with undefined, so that rows can tell by its absence that they are no
  // target for files.
  const takesDrops = Boolean(props.onDropFilesInto);
  const row = useMemo<RowContext>(
    () => ({
      ...fromRows,
      selection: selection.paths,
      selectMode,
      t,
      locale,
      ...(!takesDrops && { onDropFilesInto: undefined }),
    }),
    [fromRows, selection.paths, selectMode, takesDrops, t, locale],
  );

  // The host's own actions are spread last, so an entry of the same name replaces the one given
  // here, even when its value is undefined.
  const actions: RowActions = {
    open: row.onOpen,
    star: props.onStar,
    restore: props.onRestore,
    select: (item) => selection.toggle(item, false),
    move: (item) => picker.open([item]),
    info: details.open,
    ...props.actions,
  };
  const acts = itemActs(props, { items, selection, isTrash, actions }, t);
  const { onFreeKey } = useSteady({ onFreeKey: acts.onFreeKey });
  // Attached to the capture phase, while acts.onKeyDown is attached to bubbling on the same
  // section, so this one sees a key first.
  const noteKey = useListKeyboard(body, place, items, onFreeKey);
  // The rows are built when the menu is opened, from the acts of the latest render, so they go by
  // the selection as it then stands.
  const openRowMenu = (item: DriveItem, anchor: { el?: Element; x?: number; y?: number }): void =>
    menu.openAt(acts.menuRows(item), { align: 'right', ...anchor }, driveItemName(item, t));

  // What the cards and the list have in common. The object is new on each render but is spread
  // into separate props, so it is the identity of each value that counts. Its two hooks run
  // whatever the view is and must not move into the view branches.
  const listing = {
    items,
    row,
    isTrash,
    currentUserId: props.currentUserId,
    ...useSteady({ onDropPaths: acts.dropInto, onMenu: openRowMenu, onStar: props.onStar }),
    sectioned: useMemo(() => hasSections(items), [items]),
    scroller: body,
  };
  const canCreate = props.creatable.length > 0 && !isOwnPlace(dest);
  // Files dropped on the pane need both a host that takes them and a place where something can be
  // created. Otherwise useFileDrop receives undefined. Rows depend on the host's handler alone.
  const takeFiles = canCreate ? props.onDropFilesInto : undefined;
  const fileDrop = useFileDrop(takeFiles && ((dropped) => takeFiles(scope, dropped)));
  // Null means a filter is not set. An empty listing offers to clear the filters only when one of
  // the two is.
  const isNarrowed = filters.type !== null || filters.time !== null;

  return (
    <div className="db-frame">
      <section
        className="db"
        aria-label={placeName(props)}
        data-file-over={fileDrop.isOver || undefined}
        onKeyDownCapture={noteKey}
        onKeyDown={acts.onKeyDown}
        {...fileDrop.handlers}
      >
        <header className="db-head">
          <PlaceHead {...props} items={items} onDropPaths={acts.dropInto} />
          <HeadTools
            arrangement={arrangement}
            menu={menu}
            onEmptyTrash={isTrash && items.length > 0 ? props.onEmptyTrash : undefined}
            newRows={canCreate ? () => createItems(scope, placeName(props), props, t) : undefined}
          />
        </header>

        {props.aboveListing}
        <div className="db-bar">
          <div className="db-chips" inert={selected.length > 0}>
            {listed.length > 0 && !isTrash && (
              <FilterChips
                filters={filters}
                menu={menu}
                onNarrow={(part) => setFilters((now) => ({ ...now, ...part }))}
              />
            )}
          </div>
          <SelectionBar
            may={(action) => selected.every((item) => acts.offers(item, action))}
            items={selected}
            isEverything={selected.length === items.length}
            onAll={selection.all}
            onClear={selection.clear}
            onMove={isTrash ? undefined : picker.open}
            onStar={isTrash ? undefined : props.onStarMany}
            onTrash={isTrash || !props.onTrashMany ? undefined : (chosen) => void acts.trashMany(chosen)}
          />
        </div>

        <div className="db-body" ref={body} data-arrival={arrival} key={`${dest}:${folderPath ?? ''}`}>
          {items.length === 0 ? (
            <NothingListed
              host={props}
              dest={dest}
              folderPath={folderPath}
              wsSlug={tree.wsSlug}
              asCards={view === 'cards'}
              canCreate={canCreate}
              isWorking={isWorking}
              onClearFilters={isNarrowed ? () => setFilters(NO_FILTERS) : undefined}
            />
          ) : view === 'map' ? (
            <Suspense fallback={null}>
              <FolderSiteMap
                items={items}
                onOpen={props.onOpen}
                onMenu={openRowMenu}
                onAdd={canCreate ? () => props.onCreate('page', scope) : undefined}
              />
            </Suspense>
          ) : view === 'cards' ? (
            <CardsView {...listing} place={place} previews={previews} />
          ) : (
            <ListView
              {...listing}
              onRestore={isTrash ? props.onRestore : undefined}
              sort={sort}
              onSort={arrangement.onSort}
            />
          )}
          {(listed.length > 0 || !(props.isLoading || isWorking)) &&
            (dest === 'files' || (dest === 'shared' && folderPath)) && (
              <UnshownFiles
                folder={scope}
                listed={listed.length}
                isShared={dest === 'shared'}
                showAll={showAll}
                forPages={forPages}
              />
            )}
          {props.onLoadMore && <LoadMore scroller={body} onLoadMore={props.onLoadMore} />}
        </div>
        {menu.node}
        {picker.node}
      </section>
      <Suspense>
        {details.isOpen && (
          <DriveDetails
            item={details.item}
            multiCount={details.count}
            wsName={props.workspaceName}
            tree={input}
            onClose={details.close}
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

/** Where a new listing slides in from; it keeps its answer while the same place is shown. */
function useArrival(now: ListingView): 'start' | 'end' | undefined {
  // A ref and not state, because the answer is worked out during the render that needs it and must
  // not cause another.
  const last = useRef<{ view: ListingView; from: 'start' | 'end' | null } | null>(null);
  const before = last.current;
  // Null, undefined and "" are the same root, so going from null to "" keeps the answer, while
  // going from "" to "ws/Trips" asks arrivalFrom again. On the first render there is no earlier
  // view and null is passed.
  if (!before || before.view.dest !== now.dest || (before.view.folderPath || '') !== (now.folderPath || '')) {
    last.current = { view: now, from: arrivalFrom(before?.view ?? null, now) };
  }
  // Null becomes undefined, so that React leaves the data-arrival attribute out.
  return last.current?.from ?? undefined;
}
