// The rows of a tree with all that they answer to: pointer, keyboard, drags and menus. The list holds the keyboard
// itself and names the row that it is on, so that a row can be scrolled away without taking the focus along.
import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { isHtmlName, isWorkspaceHome, parentOf } from '#shared/files/drive-path.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ExplainerMenu, RowActions } from '../browser/menu/row-menu.tsx';
import { useSteady } from '../browser/use-steady.ts';
import { isLiveCanvas } from '../places/drive-switches.ts';
import { stampLastOpened as recordOpen } from '../places/last-opened.ts';
import { FolderRoot } from './folder-root.tsx';
import { InfoOverlay, type InfoRequest, infoOf } from './info-overlay.tsx';
import { useHoverPreview } from './rules/hover-preview.tsx';
import type { TreeRow } from './rules/tree-rows.ts';
import { scrollToRow, TREE_ROW_PX, WindowedChildren } from './rules/windowed-children.tsx';
import { dragOverFolder, takeDrop } from './tree-drops.ts';
import type { TreeHost } from './tree-host.ts';
import { type RowControl, rowName, TreeItem } from './tree-item.tsx';
import { treeKey } from './tree-keys.ts';
import { clampMenuPos, deleteRow, mayDelete, mayRename, treeRowMenu } from './tree-menus.tsx';

export interface TreeListProps {
  label: string;
  rows: readonly TreeRow[];
  simplified: boolean;
  /** The open file, or the folder that is shown. */
  currentPath?: string | null;
  /** The top rows are other people's, and stay what and where they are. */
  isShared?: boolean;
  /** The folder that a drag would land in. */
  dragOverPath: string | null;
  onDragOver(path: string | null): void;
  onToggle(row: TreeRow): void;
  /** The person wants to ask the AI about a folder. */
  onAskAbout?(row: TreeRow): void;
  onNearEnd?(): void;
  explainer?: ExplainerMenu | null;
  host: TreeHost;
}

const FINGER_ROW_PX = 44;

export function TreeList(props: TreeListProps): ReactNode {
  const { rows, simplified, currentPath, isShared, host } = props;
  const { t } = useTranslation();
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  // Read once when the list is first drawn. The same number goes to the windowed rows, to
  // scrolling and to the place of the keyboard's menu, so they have to agree on it.
  const [rowHeight] = useState(() => (matchMedia('(pointer: coarse)').matches ? FINGER_ROW_PX : TREE_ROW_PX));
  // The cursor and the row being renamed are kept as paths, not places, so rows that come or go
  // above them don't move them to another item.
  const [cursor, setCursor] = useState<string | null>(null);
  const [renaming, setRenaming] = useState<string | null>(null);
  const [info, openInfoOverlay] = useState<InfoRequest | null>(null);
  const [preview, { showHoverPreview, hideHoverPreview }] = useHoverPreview();
  const menu = useDriveMenu();
  const currentAt = useMemo(() => placeOf(currentPath, rows), [currentPath, rows]);
  const cursorAt = useCursorPlace(
    useMemo(() => placeOf(cursor, rows), [cursor, rows]),
    currentAt,
    rows.length,
  );

  // Set by endRename and read by the layout effect below: the old path, and all the paths that
  // were in the list before the rename.
  const renamed = useRef<{ path: string; others: ReadonlySet<string> } | null>(null);
  useLayoutEffect(() => {
    const last = renamed.current;
    // Nothing happens until the old path has left the rows, nor when the person has moved the
    // cursor elsewhere in the meantime.
    if (!last || last.path !== cursor || placeOf(cursor, rows) !== -1) return;
    // The next key is for the same item, wherever its new name has put it.
    const at = rows.findIndex(({ path }) => !last.others.has(path) && parentOf(path) === parentOf(last.path));
    // The new row may come later than the old one goes. The note is kept until then, so the next
    // change of the rows tries again. Say the list had a/x and a/y, and x becomes z: a/z is not
    // among the old paths and has the same parent, so the cursor goes there.
    if (at === -1) return;
    renamed.current = null;
    setCursor(rows[at]!.path);
    scrollToRow(list.current!, at, rowHeight);
  }, [rows, cursor, rowHeight]);

  const shown = useRef<string | null>(null);
  useEffect(() => {
    // A path is scrolled to once. Rows that load or unfold later change currentAt, but they must
    // not pull the list back from where the person has scrolled. While the path has no row yet,
    // the effect waits for one.
    if (currentAt === -1 || shown.current === currentPath) return;
    // With the next picture: measuring now would lay out the whole screen that has just been opened, before its time.
    const frame = requestAnimationFrame(() => {
      // Noted inside the frame, not before it: if the frame is cancelled by a newer change, the
      // path still counts as not scrolled to.
      shown.current = currentPath ?? null;
      scrollToRow(list.current!, currentAt, rowHeight, true);
    });
    return () => cancelAnimationFrame(frame);
  }, [currentPath, currentAt, rowHeight]);

  // In a shared list, depth 0 marks what belongs to others. Such rows get neither rename nor
  // trash, and they carry the view or edit icon instead.
  const isOwn = (row: TreeRow): boolean => !isShared || row.depth > 0;
  // Asked both while dragging over a row and when dropping on it, so the two can't disagree about
  // which folders take items.
  const takesItems = (row: TreeRow): boolean =>
    !row.file && row.permissions.move === true && !host.isLocked?.(row.path);
  const point = (row: TreeRow): void => {
    hideHoverPreview();
    setCursor(row.path);
    // A file gives an empty path here, so the host hears of every row that is pointed at, folder
    // or not.
    host.onFolderClick?.(row.file ? '' : row.path);
  };
  const ownActions = (row: TreeRow): RowActions => ({
    // Opening a folder from the menu shows it without folding or unfolding its row, which a click
    // on the row does as well.
    open: () => (row.file ? acts.choose(row) : host.onShowFolder?.(row.path, true)),
    rename: isOwn(row) && mayRename(row, host) ? () => setRenaming(row.path) : undefined,
    trash: isOwn(row) && mayDelete(row, host) ? () => void deleteRow(row, host, t) : undefined,
    info: () => openInfoOverlay(infoOf(row, rowName(row, simplified, t))),
    ...(!row.file && props.onAskAbout && { ai: () => props.onAskAbout?.(row) }),
  });
  // A new object on each drawing, closing over the current rows and props. Its methods call each
  // other through acts, and the keyboard handler uses it directly.
  const acts: RowControl = {
    choose(row) {
      point(row);
      if (row.file) {
        recordOpen(row.file.path);
        host.onOpenFilePath(row.file.path);
      } else {
        acts.toggle(row);
        host.onShowFolder?.(row.path);
      }
    },
    toggle(row) {
      setCursor(row.path);
      // isExpanded is still the state before the toggle, so only unfolding is recorded as an
      // opening, not folding.
      if (!row.isExpanded) recordOpen(row.path);
      props.onToggle(row);
    },
    openMenu(row, at, isBroken) {
      point(row);
      const own = ownActions(row);
      // A shared list hides the host's actions behind an empty set, which leaves the row's own as
      // the only ones. Elsewhere the tie to a folder on the computer is offered on top rows alone.
      const options = isShared
        ? { host: { ...host, actions: {} }, own }
        : { host, own, isBroken, showsTie: row.depth === 0 };
      const entries = treeRowMenu(row, { ...options, explainer: props.explainer }, t);
      menu.openAt(entries, clampMenuPos(at), rowName(row, simplified, t));
    },
    endRename(row, name) {
      // Whoever has clicked elsewhere is there now.
      if (list.current?.contains(document.activeElement)) list.current.focus({ preventScroll: true });
      setRenaming(null);
      // The paths have to be collected before the host renames, because the new row is later
      // recognised by not being among them. A null name means that nothing changed, and the host
      // isn't asked.
      if (name) renamed.current = { path: row.path, others: new Set(rows.map(({ path }) => path)) };
      if (name) host.onRenameItem?.(row.path, name, row.entry.type === 'folder');
    },
    enter(row, element) {
      if (!row.file || !isHtmlName(row.file.path) || renaming) return;
      // The host is told before it is decided whether a card is shown, so it also hears of pages
      // that get none.
      host.onPageHover?.(row.file.path);
      const label = element.querySelector('.ft-name')!;
      // Without a picture, the card is worth showing for a name that is cut short.
      if (!row.file.node.thumbnailUrl && !isWorkspaceHome(row.path) && label.scrollWidth <= label.clientWidth)
        return;
      showHoverPreview({
        row: element.getBoundingClientRect(),
        thumbnailUrl: row.file.node.thumbnailUrl || null,
        name: rowName(row, simplified, t),
        isPublicHome: isLiveCanvas() && isWorkspaceHome(row.path),
      });
    },
    leave: hideHoverPreview,
    // A file's row reports null, which takes the mark off the folder that was the last target.
    dragOver: (row, event) =>
      props.onDragOver(row.file ? null : dragOverFolder(event, row.path, takesItems(row))),
    drop(row, event) {
      props.onDragOver(null);
      // A null target tells takeDrop that this row takes nothing.
      takeDrop(event, takesItems(row) ? row.path : null, host);
    },
    hasSyncConflicts: (path) => host.hasSyncConflicts?.(path) ?? false,
  };
  // The rows are memoised and get this object as a prop. Handing them acts itself would draw each
  // visible row again whenever the list is drawn.
  const control = useSteady(acts);

  const onKeyDown = (event: KeyboardEvent): void => {
    // Only keys pressed while the list itself has the focus count, not those that bubble up from
    // something inside a row.
    if (event.target !== event.currentTarget) return;
    const answer = treeKey(event, rows, cursorAt, document.documentElement.dir === 'rtl');
    if (answer === null) return;
    // Reached only for the tree's own keys. Others keep their usual effect, such as Tab leaving
    // the list.
    event.preventDefault();
    const at = typeof answer === 'number' ? answer : cursorAt;
    const row = rows[at]!;
    // The cursor may so far have been a fallback place without a path. From here on it is tied to
    // this row.
    setCursor(row.path);
    scrollToRow(list.current!, at, rowHeight);
    // Rename and trash are undefined where the row doesn't allow them, so F2 or Delete then does
    // nothing.
    const own = ownActions(row) as Record<string, (() => void) | undefined>;
    if (answer === 'choose' || answer === 'toggle') acts[answer](row);
    else if (answer === 'rename') own.rename?.();
    else if (answer === 'delete') own.trash?.();
    else if (answer === 'menu') {
      // With no pointer to go by, the menu opens at the middle of the list, under the row's lower
      // edge. For the row at place 2 with rows of 44 pixels, that is 132 pixels below the list's
      // top.
      const { left, width, top } = list.current!.getBoundingClientRect();
      acts.openMenu(row, { x: left + width / 2, y: top + (at + 1) * rowHeight });
    }
  };

  const renderItem = (row: TreeRow, at: number): ReactNode => {
    const Row = row.depth === 0 && row.entry.type === 'folder' && !isShared ? FolderRoot : TreeItem;
    return (
      <Row
        key={row.path}
        id={`${id}-${at}`}
        row={row}
        simplified={simplified}
        isCurrent={at === currentAt}
        hasCursor={at === cursorAt}
        isDropTarget={row.path === props.dragOverPath}
        isRenaming={row.path === renaming}
        overlay={isOwn(row) ? undefined : row.permissions.write ? 'edit' : 'view'}
        control={control}
      />
    );
  };
  return (
    <>
      <div
        ref={list}
        className="ft-list"
        role="tree"
        tabIndex={0}
        aria-label={props.label}
        aria-activedescendant={`${id}-${cursorAt}`}
        data-menu-open={menu.isOpen || undefined}
        onKeyDown={onKeyDown}
      >
        <WindowedChildren
          items={rows}
          renderItem={renderItem}
          rowHeight={rowHeight}
          onNearEnd={props.onNearEnd}
        />
      </div>
      {preview}
      {menu.node}
      {info && <InfoOverlay about={info} onClose={() => openInfoOverlay(null)} />}
    </>
  );
}

/**
 * A row is found by its own path or by its file's, since a folder's row can stand for a page with
 * another path. No path, or one that isn't listed, gives -1.
 */
function placeOf(path: string | null | undefined, rows: readonly TreeRow[]): number {
  return path ? rows.findIndex((row) => row.path === path || row.file?.path === path) : -1;
}

/** The cursor begins at what is shown. When its row goes, it stays at that height. */
function useCursorPlace(at: number, currentAt: number, count: number): number {
  // The last place at which the cursor's row was found. It outlives the row, so when the last of
  // five rows goes, 4 is cut to 3. Before there is any cursor, the current row counts, or else the
  // first. An empty list gives -1.
  const last = useRef(-1);
  if (at !== -1) last.current = at;
  return Math.min(last.current === -1 ? Math.max(0, currentAt) : last.current, count - 1);
}
