// A folder's own screen: what it is called and when it last changed, its pages by their pictures, the latest first,
// and under them its folders and files. Sorting, selecting and moving are the drive browser's, one click away.
import { Ellipsis, FilePlus, List, Plus } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../../core/kit/menus/drive-menu.tsx';
import { isPhone } from '../../../core/kit/use-phone.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DriveItem } from '../../model/drive-item.ts';
import { listChildren, sortItems } from '../../model/listings.ts';
import { driveItemName } from '../../model/page-names.ts';
import { createItems } from '../browser-menus.tsx';
import { destinationItems, withStars } from '../destination-listing.ts';
import type { DriveBrowserProps } from '../drive-browser.tsx';
import { EmptyPlace } from '../empty-place.tsx';
import { useFileDrop } from '../file-drop.ts';
import { rowMenuRows } from '../menu/row-menu.tsx';
import { rowMenuFacts, rowMenuPlan } from '../menu/row-menu-plan.ts';
import { PlaceHead } from '../place-head.tsx';
import { Glyph } from '../rows/row-pieces.tsx';
import { guessPlan } from '../rows/skeleton-plan.ts';
import { SkeletonGrid } from '../rows/skeletons.tsx';
import { changedAgo, isHomeItem, isPageItem } from './folder-pages.ts';
import { PageTile } from './page-tile.tsx';
import './folder-hub.css';

/** The host is the drive browser's. Its `onOpenFolder` leads to the listing of a folder, `onOpenHub` to its hub. */
export interface FolderHubProps extends Omit<DriveBrowserProps, 'dest'> {
  /**
   * Begins with the workspace's slug, as in ws/Trips.
   */
  folderPath: string;
  onOpenHub(path: string): void;
}

/** Of each kind; the listing has the rest. */
const MOST_SHOWN = 24;
/**
 * One array for all renders: a fresh default each time would change the dependencies of
 * useFolder's memo and make it list everything again.
 */
const NO_PATHS: readonly string[] = [];

/**
 * Takes the folder and its items from useFolder, splits the items into pages and others, and draws
 * a section for each. The head's button and the items share openMenu; when there are no items,
 * Nothing tells why.
 */
export function FolderHub(props: FolderHubProps): ReactNode {
  const { folderPath, onOpenFolder, onOpenHub } = props;
  const { t, locale } = useTranslation();
  const menu = useDriveMenu();
  // The folder is undefined when the folder above doesn't list it. The tools in the head, creating
  // and dropping then fall away together, and Nothing shows the place as gone.
  const { folder, items } = useFolder(props);
  const name = leafOf(folderPath);
  // Only an explicit false forbids creating; a permission that isn't stated allows it.
  const mayCreate = folder && folder.permissions.create !== false;
  // A lock takes away the buttons that create; dropping files depends on mayCreate alone.
  const canCreate = mayCreate && !props.genLockFor?.(folderPath);
  const takeFiles = mayCreate ? props.onDropFilesInto : undefined;
  // Without takeFiles this hands on undefined, and useFileDrop then neither marks the screen nor
  // takes the drop.
  const fileDrop = useFileDrop(takeFiles && ((dropped) => takeFiles(folderPath, dropped)));

  // A folder opens as another hub, not as a listing, so that going deeper stays in this kind of
  // screen.
  const open = (item: DriveItem): void => (item.type === 'folder' ? onOpenHub(item.path) : props.onOpen(item));
  // Placed by an element when a button opens it, or by x and y at a right click.
  const openMenu = (item: DriveItem, at: { el?: Element; x?: number; y?: number }): void => {
    const isLocked = Boolean(props.genLockFor?.(item.path));
    const facts = rowMenuFacts(item, {
      inTrash: false,
      canTransfer: Boolean(props.canTransferToWorkspace),
      isLocked,
    });
    // The head passes the very object that useFolder found, so comparing by identity is enough to
    // leave out the way to open a folder that is already open. The host's actions come last and
    // win over an open or star of the same name.
    const actions = { open: item === folder ? undefined : open, star: props.onStar, ...props.actions };
    menu.openAt(
      rowMenuRows(rowMenuPlan(facts), item, actions, t, { explainer: props.explainerMenu, isSheet: isPhone() }),
      { align: 'right', ...at },
      driveItemName(item, t),
    );
  };

  // The filter makes a new array, so sorting leaves the memoised items alone. The sort is stable:
  // a, home, b becomes home, a, b, and the rest stay latest first. With the home in front, the cut
  // at MOST_SHOWN can't drop it.
  const pages = items.filter(isPageItem).sort((a, b) => Number(isHomeItem(b)) - Number(isHomeItem(a)));
  const others = items.filter((item) => !isPageItem(item));
  // The folder's time is that of its latest item. Items without a time count as 0, and if the
  // result is 0, the head says nothing of a change.
  const changedAt = items.reduce((latest, { updatedAt = 0 }) => Math.max(latest, updatedAt), 0);
  // Draws nothing for an empty list. Of 30 items it draws the first 24, and the button that leads
  // to the listing names all 30.
  const section = (title: string, all: DriveItem[], className: string, draw: (item: DriveItem) => ReactNode) =>
    all.length > 0 && (
      <section className="fh-section" aria-label={title}>
        <h2>{title}</h2>
        <div className={className}>{all.slice(0, MOST_SHOWN).map(draw)}</div>
        {all.length > MOST_SHOWN && (
          <Button onClick={() => onOpenFolder(folderPath)}>
            {t('folderHub.showAll', { count: (locale: string) => all.length.toLocaleString(locale) })}
          </Button>
        )}
      </section>
    );

  // The handlers sit on the outermost element, so files can be dropped anywhere on the hub.
  // PlaceHead gets onOpenHub in place of onOpenFolder, which keeps its folders among the hubs.
  return (
    <section
      className="db fh"
      aria-label={name}
      data-testid="folder-hub"
      data-file-over={fileDrop.isOver || undefined}
      {...fileDrop.handlers}
    >
      <header className="db-head">
        <PlaceHead {...props} dest="files" items={items} onOpenFolder={onOpenHub} onDropPaths={() => {}} />
        {folder && (
          <div className="db-tools">
            {changedAt > 0 && (
              <p className="fh-changed">
                {t('folderHub.changed', { when: (locale: string) => changedAgo(changedAt, locale) })}
              </p>
            )}
            <IconButton
              label={t('folderHub.more')}
              aria-haspopup="menu"
              onClick={({ currentTarget: el }) => openMenu(folder, { el })}
            >
              <Ellipsis size={16} aria-hidden="true" />
            </IconButton>
            <Button look="outline" onClick={() => onOpenFolder(folderPath)}>
              <List size={16} aria-hidden="true" />
              {t('folderHub.allFiles')}
            </Button>
            {canCreate && (
              <Button
                look="primary"
                aria-haspopup="menu"
                onClick={({ currentTarget: el }) =>
                  menu.openAt(createItems(folderPath, name, props, t), { el, align: 'right' }, t('drive.new'))
                }
              >
                <Plus size={16} aria-hidden="true" />
                {t('drive.new')}
              </Button>
            )}
          </div>
        )}
      </header>
      <div className="fh-body">
        {props.aboveListing}
        {section(t('drive.sectionPages'), pages, 'fh-pages', (item) => (
          <PageTile key={item.path} item={item} onOpen={open} onMenu={openMenu} />
        ))}
        {section(t('folderHub.others'), others, 'fh-others', (item) => (
          <button
            key={item.path}
            type="button"
            onClick={() => open(item)}
            onContextMenu={(event) => {
              // Keeps the browser's own context menu from opening as well.
              event.preventDefault();
              openMenu(item, { x: event.clientX, y: event.clientY });
            }}
          >
            <Glyph item={item} size={32} />
            <b dir="auto">{driveItemName(item, t)}</b>
            <small>{changedAgo(item.updatedAt, locale)}</small>
          </button>
        ))}
        {items.length === 0 && (
          <Nothing {...props} isThere={folder !== undefined} canCreate={Boolean(canCreate)} />
        )}
      </div>
      {menu.node}
    </section>
  );
}

/**
 * An empty list has several causes, and their order counts: while loading or after a failed read,
 * nothing can be said yet about whether the folder is empty or gone.
 */
function Nothing({
  isThere,
  canCreate,
  ...hub
}: FolderHubProps & { isThere: boolean; canCreate: boolean }): ReactNode {
  const { t } = useTranslation();
  if (hub.isLoading) return <SkeletonGrid plan={guessPlan('files', { atRoot: false })} />;
  // The host gives onRetry as the sign that reading failed, so it is asked before isThere.
  if (hub.onRetry) {
    return (
      <EmptyPlace about="unread">
        <Button look="outline" onClick={hub.onRetry}>
          {t('common.retry')}
        </Button>
      </EmptyPlace>
    );
  }
  // At most one of the two buttons shows: canCreate needs the folder to be there, and the way to
  // the workspace's top listing is for when it isn't.
  return (
    <EmptyPlace about={isThere ? 'folder' : 'gone'}>
      {canCreate && (
        <Button look="primary" onClick={() => hub.onCreate('page', hub.folderPath)}>
          <FilePlus size={16} aria-hidden="true" />
          {t('drive.newBlankPage')}
        </Button>
      )}
      {!isThere && (
        <Button look="outline" onClick={() => hub.onOpenFolder(hub.tree.wsSlug)}>
          {t('folderHub.allFiles')}
        </Button>
      )}
    </EmptyPlace>
  );
}

/** The folder as an item of the folder above it, and what it holds, the latest first. */
function useFolder({ folderPath, tree, starredPaths = NO_PATHS }: FolderHubProps) {
  // Compares by identity, so a host that builds a new tree at each render has both listings made
  // again each time.
  return useMemo(() => {
    const input = { ...tree, showAll: false, sharedRoots: [] };
    // The folder's permissions and star come with its entry in the listing above: for ws/Trips,
    // the children of ws are searched for that path.
    const beside = withStars(listChildren(input, parentOf(folderPath)), starredPaths);
    const held = destinationItems({ dest: 'files', folderPath, input, recentPaths: NO_PATHS, starredPaths });
    // FolderHub leans on this order: its sections and the cut at MOST_SHOWN take the items as they
    // come.
    return {
      folder: beside.find(({ path }) => path === folderPath),
      items: withStars(sortItems(held, 'updated', -1), starredPaths),
    };
  }, [folderPath, tree, starredPaths]);
}
