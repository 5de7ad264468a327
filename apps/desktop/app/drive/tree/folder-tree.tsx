// The column at the start of the window: its head, the workspace's folders with their search, what others share, and
// the handle that makes it wider.
import { ArrowUpDown, Ellipsis, ListCollapse } from 'lucide-react';
import {
  type DragEvent,
  type MouseEvent,
  type ReactNode,
  useCallback,
  useEffect,
  useMemo,
  useState,
} from 'react';
import { afterMove, parentOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useSteady } from '../browser/use-steady.ts';
import { type AccessibleFolder, ancestorPathsOf } from '../model/accessible-folders.ts';
import type { FolderEntry } from '../model/folder-entry.ts';
import { useSliced } from '../model/in-slices.ts';
import { showRawFileNames } from '../model/raw-names.ts';
import { readLastOpened } from '../places/last-opened.ts';
import { useColumnResize } from './column-resize.ts';
import { FolderAIPrompt } from './folder-ai-prompt.tsx';
import { type RecentPage, RecentPages } from './recent-pages.tsx';
import { useKnownExplainers } from './rules/known-explainers.ts';
import { makeTreeComparator, TREE_SORT_MODES, type TreeSortMode } from './rules/tree-order.ts';
import { type TreeRow, topEntries, treeRows, treeView } from './rules/tree-rows.ts';
import { SharedDock, toggled } from './shared-dock.tsx';
import { keepChoice, readChoice } from './tree-choices.ts';
import { dragOverFolder, takeDrop } from './tree-drops.ts';
import { type TreeSearchInput, useTreeFinder } from './tree-finder.tsx';
import type { TreeHost } from './tree-host.ts';
import { TreeIconButton } from './tree-icons.tsx';
import { clickPoint } from './tree-item.tsx';
import { TreeList } from './tree-list.tsx';
import { clampMenuPos, sortRows, workspaceRootRows } from './tree-menus.tsx';
import { type OtherWorkspaces, WorkspacesBeside } from './workspaces-beside.tsx';
import './folder-tree.css';

export interface FolderTreeProps {
  /** The rail, or the workspaces' tabs. */
  head?: ReactNode;
  wsSlug: string;
  canWriteAtRoot: boolean;
  folders: readonly FolderEntry[];
  rootFiles: readonly TreeNode[];
  /** "unread": the folders could not be read. */
  state?: 'loading' | 'unread';
  /** The open file, or the folder that is shown: the tree opens down to it. */
  currentPath?: string | null;
  shares?: readonly AccessibleFolder[];
  sharedTrees?: ReadonlyMap<string, readonly TreeNode[]>;
  /** Those that can be unfolded beside this one. */
  others?: OtherWorkspaces;
  recentPages?: readonly RecentPage[];
  search: TreeSearchInput;
  /** The end of the list has come near. */
  onLoadMore?(): void;
  host: TreeHost;
}

/**
 * One map and one list shared by all renders, because a fresh empty one would count as a change
 * wherever identity is compared, as in the memo that looks for an unread folder.
 */
const NO_TREES: ReadonlyMap<string, readonly TreeNode[]> = new Map();
const NO_ROWS: readonly TreeRow[] = [];

export function FolderTree(props: FolderTreeProps): ReactNode {
  const { wsSlug, canWriteAtRoot, folders, rootFiles, currentPath, shares = [], host } = props;
  const { t } = useTranslation();
  const { panelWidth, handle } = useColumnResize();
  const [sortMode, setSortMode] = useState(keptSortMode);
  const simplified = !useStore(showRawFileNames);
  // Paths, not rows. The set is replaced and never changed in place, since a change inside it
  // would not make the rows be built anew.
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  // One path for the whole column: the tree, the workspaces beside it and the shared dock get the
  // same value, so only one target is marked at a time.
  const [dragOverPath, setDragOverPath] = useState<string | null>(null);
  const [askingAbout, setAskingAbout] = useState<TreeRow | null>(null);
  const menu = useDriveMenu();
  const explainer = useExplainerMenu(wsSlug, host);

  // What is opened later leaves the order alone: no row moves from under the pointer.
  const view = useMemo(
    () => treeView(makeTreeComparator(sortMode, readLastOpened()), simplified),
    [sortMode, simplified],
  );
  // The view remembers an ordered level by the identity of its array. Without this memo each
  // render would hand it a new top level, to be filtered and sorted again.
  const top = useMemo(() => topEntries(folders, rootFiles), [folders, rootFiles]);
  // The walk can pause after every STEP rows, so a long list need not be built in one go. While
  // there are no rows and isStale is set, placeholders are shown instead of the note that the tree
  // is empty.
  const listed = useSliced(
    useCallback(() => treeRows(top, wsSlug, expanded, view), [top, wsSlug, expanded, view]),
  );
  const rows = listed.value ?? NO_ROWS;

  // Only adds and never folds. If all the paths are open already, the same set is given back, so
  // React sees no change and the rows are not built again.
  const expandTo = useCallback((folder: string): void => {
    const around = ancestorPathsOf(folder);
    setExpanded((open) => (around.every((path) => open.has(path)) ? open : new Set([...open, ...around])));
  }, []);
  // Runs when the path changes, not when the set does: a folder around the open page that is
  // folded by hand, or by "collapse all", is not unfolded again by this effect until currentPath
  // changes.
  useEffect(() => expandTo(parentOf(currentPath ?? '')), [currentPath, expandTo]);
  // Taken out of host so that the effect depends on this one function: a new host object with the
  // same function does not subscribe again. What followMoves returns becomes the effect's cleanup.
  const { followMoves } = host;
  useEffect(
    () =>
      followMoves?.((from, to) => {
        // Folders are known here by path alone, so an unfolded one would be found folded after a
        // move if its path were not carried over.
        setExpanded((open) => new Set([...open].map((path) => afterMove(path, from, to))));
        setAskingAbout((asked) => asked && { ...asked, path: afterMove(asked.path, from, to) });
      }),
    [followMoves],
  );
  const toggle = ({ path, isExpanded }: TreeRow): void => {
    setExpanded((open) => toggled(open, path));
    // isExpanded is the state before the click, so the host hears of unfolding and not of folding.
    if (!isExpanded) host.onFolderExpand?.(path);
  };
  // Also the one around the open page, which nobody has unfolded by hand.
  const unread = useMemo(
    () => rows.find(({ isExpanded, entry }) => isExpanded && !entry.children)?.path,
    [rows],
  );
  const acts = useSteady({ look: (path: string) => host.onFolderExpand?.(path) });
  // Asks for one folder at a time, the first unfolded row without children; once these arrive, the
  // rows change and the next one is found. An empty list of children counts as read. Nothing is
  // asked while the workspace's own folders are loading or could not be read.
  useEffect(() => {
    if (unread && props.state === undefined) acts.look(unread);
  }, [unread, props.state, acts]);
  const finder = useTreeFinder(props.search, host, (folder) => {
    expandTo(folder);
    host.onShowFolder?.(folder, true);
  });

  const selectSortMode = (mode: TreeSortMode): void => {
    setSortMode(mode);
    keepChoice('sort', mode);
  };
  const rootRows = (): DriveMenuItem[] => (canWriteAtRoot ? workspaceRootRows(wsSlug, host, t) : []);
  const viewRows = (): DriveMenuItem[] => [
    {
      id: 'tree-collapse',
      label: t('tree.collapseAll'),
      icon: <ListCollapse size={17} />,
      onSelect: () => setExpanded(new Set()),
    },
    {
      id: 'tree-all',
      label: t('tree.showAllFiles'),
      checked: !simplified,
      // The store holds the opposite of simplified, so writing simplified into it flips the
      // choice: true is stored as true, and simplified is then false.
      onSelect: () => showRawFileNames.set(simplified),
    },
  ];
  const menuButton = (label: string, icon: ReactNode, groups: () => DriveMenuItem[][]): ReactNode => (
    <TreeIconButton
      label={label}
      onClick={({ currentTarget: el }) => menu.openAt(joined(groups()), { el }, label)}
    >
      {icon}
    </TreeIconButton>
  );

  /** What lies around the rows stands for the workspace's root. Whoever may not write there drops nothing on it. */
  const isForRoot = ({ target }: DragEvent): boolean =>
    canWriteAtRoot && !(target as Element).closest('[role="treeitem"]');
  // With undefined the attribute is left out, whereas React would write false as the text "false"
  // and the attribute would still be there.
  const rootZone = {
    'data-over': dragOverPath === wsSlug || undefined,
    // Events over a row can bubble up to here too. isForRoot passes them over, so that the root
    // does not take the mark from the row.
    onDragOver: (event: DragEvent) => isForRoot(event) && setDragOverPath(dragOverFolder(event, wsSlug, true)),
    onDrop(event: DragEvent) {
      if (!isForRoot(event)) return;
      setDragOverPath(null);
      takeDrop(event, wsSlug, host);
    },
    onContextMenu(event: MouseEvent) {
      // React also hands on events from a portal to its parents in the component tree, though the
      // element lies elsewhere in the page. Those are left alone.
      if (!event.currentTarget.contains(event.target as Node)) return;
      event.preventDefault();
      host.onFolderSelect?.(null);
      menu.openAt(joined([rootRows(), viewRows()]), clampMenuPos(clickPoint(event)), t('tree.label'));
    },
  };
  // A drag also "leaves" at each step between elements inside the column; relatedTarget is then
  // the element entered, and the mark stays. If it is null or lies outside, contains gives false
  // and the mark is cleared.
  const endDrag = ({ currentTarget, relatedTarget }: DragEvent): void => {
    if (!currentTarget.contains(relatedTarget as Node | null)) setDragOverPath(null);
  };
  const list = { currentPath, dragOverPath, onDragOver: setDragOverPath, host };

  return (
    <aside
      className="ft"
      aria-label={t('nav.sidebar')}
      style={{ width: panelWidth }}
      onDragLeave={endDrag}
      onDragEnd={endDrag}
    >
      {props.head}
      {props.recentPages && <RecentPages pages={props.recentPages} onOpen={host.onOpenFilePath} />}
      <div className="ft-tools">
        {finder.field}
        {menuButton(t('tree.sortLabel'), <ArrowUpDown size={15} aria-hidden="true" />, () => [
          sortRows(sortMode, selectSortMode, t),
        ])}
        {menuButton(t('tree.options'), <Ellipsis size={16} aria-hidden="true" />, () => [
          rootRows(),
          viewRows(),
          sortRows(sortMode, selectSortMode, t),
        ])}
      </div>
      {finder.results && <div className="ft-scroll ft-zone">{finder.results}</div>}
      <div
        className="ft-scroll ft-zone"
        data-section="mydrive"
        hidden={finder.results !== null}
        aria-busy={listed.isStale}
        {...rootZone}
      >
        {rows.length > 0 ? (
          <TreeList
            {...list}
            label={t('tree.label')}
            rows={rows}
            simplified={simplified}
            explainer={explainer}
            onToggle={toggle}
            onAskAbout={host.onAskAi && setAskingAbout}
            onNearEnd={props.onLoadMore}
          />
        ) : props.state === 'loading' || listed.isStale ? (
          <div className="ft-waiting">
            {['70%', '52%', '62%'].map((width) => (
              <Skeleton key={width} w={width} h={12} />
            ))}
          </div>
        ) : (
          <p className="ft-note">{t(props.state === 'unread' ? 'tree.unread' : 'tree.empty')}</p>
        )}
        {props.others && props.others.workspaces.length > 0 && (
          <WorkspacesBeside {...list} {...props.others} view={view} />
        )}
      </div>
      {shares.length > 0 && (
        <SharedDock {...list} shares={shares} sharedTrees={props.sharedTrees ?? NO_TREES} view={view} />
      )}
      {askingAbout && (
        <FolderAIPrompt
          folderName={askingAbout.entry.name}
          onClose={() => setAskingAbout(null)}
          onSend={(request) => {
            // The prompt closes only when the host answers with something truthy; otherwise it
            // stays open.
            if (host.onAskAi?.(askingAbout.path, request)) setAskingAbout(null);
          }}
        />
      )}
      <div className="ft-handle" {...handle} title={t('tree.resize')} />
      {menu.node}
    </aside>
  );
}

/**
 * What was kept counts only if it is one of the known modes. Nothing kept, or an unknown mode,
 * gives 'name-asc'.
 */
function keptSortMode(): TreeSortMode {
  return TREE_SORT_MODES.find((mode) => mode === readChoice('sort')) ?? 'name-asc';
}

/** The service is asked for the explainer videos only where something can be done with them. */
function useExplainerMenu(
  wsSlug: string,
  { onExportExplainer: onExport, onInsertExplainer: onInsert }: TreeHost,
) {
  // A hook has to run on every render, so it is switched off by its flag and not by skipping the
  // call. With only one of the two callbacks it sends no request, and the menu gets nothing.
  const { isExplainer } = useKnownExplainers(wsSlug, Boolean(onExport && onInsert));
  return onExport && onInsert && { isExplainer, onExport, onInsert };
}

/** With a line between them. */
function joined(groups: DriveMenuItem[][]): DriveMenuItem[] {
  // Empty groups are dropped first, so that the index counts only those that remain and no line
  // stands at the start: [], [a, b], [c] becomes a, b, line, c.
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, at) => (at > 0 ? [{ separator: true }, ...group] : group));
}
