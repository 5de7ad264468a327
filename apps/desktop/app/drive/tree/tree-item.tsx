// One row of the folder tree. It is drawn again only when something about it has changed.
import { Ellipsis } from 'lucide-react';
import { type CSSProperties, type DragEvent, type MouseEvent, memo, type ReactNode, useRef } from 'react';
import { isHtmlName, isWorkspaceHome } from '#shared/files/drive-path.ts';
import { nextTask } from '#shared/values/next-task.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { friendlyFileName } from '../model/page-names.ts';
import { setDragSource } from './rules/drop-rules.ts';
import type { TreeRow } from './rules/tree-rows.ts';
import { startRowDrag } from './tree-drops.ts';
import { ChevronIcon, FileIcon, LcFolderIcon, LcPageIcon } from './tree-icons.tsx';

/** What rows do. It stays the same object as long as their list lives. */
export interface RowControl {
  choose(row: TreeRow): void;
  toggle(row: TreeRow): void;
  openMenu(row: TreeRow, at: { x: number; y: number }, isBroken?: boolean): void;
  /** Null when the name is to stay. */
  endRename(row: TreeRow, name: string | null): void;
  enter(row: TreeRow, element: Element): void;
  leave(): void;
  dragOver(row: TreeRow, event: DragEvent): void;
  drop(row: TreeRow, event: DragEvent): void;
  hasSyncConflicts(path: string): boolean;
}

export interface TreeItemProps {
  id: string;
  row: TreeRow;
  simplified: boolean;
  /** It is what the person looks at. */
  isCurrent: boolean;
  /** The keyboard is on it. */
  hasCursor: boolean;
  isDropTarget: boolean;
  isRenaming: boolean;
  /** What a shared file's icon tells. */
  overlay?: 'view' | 'edit';
  control: RowControl;
  /** What its badges say, for those who don't see them. */
  description?: string | null;
  badge?: ReactNode;
}

export const TreeItem = memo(function TreeItem(props: TreeItemProps): ReactNode {
  const { id, row, simplified, isRenaming, overlay, control } = props;
  const { t } = useTranslation();
  const name = rowName(row, simplified, t);
  const openMenu = (event: MouseEvent): void => {
    event.preventDefault();
    event.stopPropagation();
    control.openMenu(row, clickPoint(event));
  };
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the tree holds the keyboard for all its rows.
    <div
      id={id}
      className="ft-row"
      role="treeitem"
      aria-label={name}
      aria-description={props.description ?? undefined}
      aria-level={row.depth + 1}
      aria-posinset={row.place}
      aria-setsize={row.siblings}
      aria-expanded={row.file ? undefined : row.isExpanded}
      aria-selected={props.isCurrent}
      data-tree-path={row.path}
      data-cursor={props.hasCursor || undefined}
      data-over={props.isDropTarget || undefined}
      style={{ '--depth': row.depth } as CSSProperties}
      draggable={!isRenaming && row.permissions.move === true && !isWorkspaceHome(row.path)}
      onClick={() => control.choose(row)}
      onContextMenu={openMenu}
      onPointerEnter={(event) => event.pointerType === 'mouse' && control.enter(row, event.currentTarget)}
      onPointerLeave={control.leave}
      onDragStart={(event) => {
        control.leave();
        startRowDrag(event, row.path);
      }}
      onDragEnd={() => setDragSource('')}
      onDragOver={(event) => control.dragOver(row, event)}
      onDrop={(event) => control.drop(row, event)}
    >
      <span
        className="ft-twist"
        aria-hidden="true"
        onClick={(event) => {
          if (row.file) return;
          event.stopPropagation();
          // A folder's rows are much to draw. A key opens it at once: the next one may be meant for them.
          void nextTask().then(() => control.toggle(row));
        }}
      >
        {!row.file && <ChevronIcon expanded={row.isExpanded} />}
      </span>
      <span className="ft-icon">
        {!row.file ? (
          <LcFolderIcon className="ft-folder" />
        ) : isHtmlName(row.file.path) && !overlay ? (
          <LcPageIcon />
        ) : (
          <FileIcon overlay={overlay} />
        )}
      </span>
      {isRenaming ? (
        <RenameField name={name} onEnd={(typed) => control.endRename(row, typed)} />
      ) : (
        <span className="ft-name" dir="auto">
          {name}
        </span>
      )}
      {props.badge}
      <span className="ft-more" aria-hidden="true" title={t('tree.more')} onClick={openMenu}>
        <Ellipsis size={16} />
      </span>
    </div>
  );
});

export function rowName({ entry, path, depth }: TreeRow, simplified: boolean, t: Translate): string {
  if (entry.label || entry.type === 'folder') return entry.label ?? entry.name;
  // Inside its folder, a main page would only repeat the folder's name.
  return friendlyFileName(entry.name, simplified, t, depth === 0 ? path : undefined);
}

export function clickPoint({ clientX, clientY }: MouseEvent): { x: number; y: number } {
  return { x: clientX, y: clientY };
}

/** Enter and leaving the field commit, Escape doesn't. Whichever comes first is the only one that counts. */
function RenameField({ name, onEnd }: { name: string; onEnd(name: string | null): void }): ReactNode {
  const { t } = useTranslation();
  const hasEnded = useRef(false);
  const end = (typed: string): void => {
    if (hasEnded.current) return;
    hasEnded.current = true;
    onEnd(typed && typed !== name ? typed : null);
  };
  return (
    <input
      ref={selectName}
      className="ft-rename"
      aria-label={t('tree.rename')}
      defaultValue={name}
      spellCheck={false}
      onClick={(event) => event.stopPropagation()}
      onContextMenu={(event) => event.stopPropagation()}
      onBlur={({ currentTarget }) => end(currentTarget.value.trim())}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.nativeEvent.isComposing) return;
        if (event.key === 'Escape') end('');
        if (event.key !== 'Enter') return;
        event.preventDefault();
        end(event.currentTarget.value.trim());
      }}
    />
  );
}

function selectName(field: HTMLInputElement | null): void {
  field?.focus();
  field?.select();
}
