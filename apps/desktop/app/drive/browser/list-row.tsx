// One row of the list: its picture, name, owner, age and size. Enter opens it, Space selects it, the arrows move to
// the next row.

import { type DragEvent, type KeyboardEvent, memo, type ReactNode, useState } from 'react';
import { isInside } from '#shared/files/drive-path.ts';
import type { DriveItem } from '../model/drive-item.ts';
import { driveItemName } from '../model/page-names.ts';
import { draggedPaths, startDrag } from './dragging.ts';
import { PrivateMark } from './rows/private-mark.tsx';
import {
  CELL,
  EditedWhen,
  MiniAvatar,
  pressItem,
  type RowContext,
  RowMenuButton,
  readAhead,
  SelectableGlyph,
  SharedFrom,
  StarButton,
  StatusMark,
} from './rows/row-pieces.tsx';
import { shortBytes, statusLine } from './rows/status-line.ts';

export interface ListRowProps {
  item: DriveItem;
  row: RowContext;
  currentUserId?: string;
  isTrash: boolean;
  onDropPaths(paths: string[], folder: string): void;
  onMenu(item: DriveItem, anchor: { el?: Element; x?: number; y?: number }): void;
  onStar(item: DriveItem): void;
  onRestore?(item: DriveItem): void;
}

export const ListRow = memo(function ListRow(props: ListRowProps): ReactNode {
  const { item, row, isTrash } = props;
  const { t, locale } = row;
  const [isOver, setOver] = useState(false);
  const name = driveItemName(item, t);
  const status = statusLine(item, t, (count) => count.toLocaleString(locale));
  const takesFiles = item.type === 'folder' && !isTrash;

  const onDrop = (event: DragEvent): void => {
    setOver(false);
    if (!takesFiles) return;
    const paths = draggedPaths(event);
    if (paths.length > 0) props.onDropPaths(paths, item.path);
    else if (row.onDropFilesInto && event.dataTransfer.files.length > 0) {
      row.onDropFilesInto(item.path, event.dataTransfer);
    } else return;
    event.preventDefault();
  };

  return (
    <div
      className="dr-row"
      role="row"
      tabIndex={0}
      data-drive-row=""
      data-path={item.path}
      data-over={isOver || undefined}
      data-trash={isTrash || undefined}
      aria-selected={row.selection.has(item.path)}
      aria-label={name}
      draggable={!isTrash && item.permissions.move !== false}
      onPointerDown={(event) => readAhead(event, item)}
      onClick={(event) => pressItem(event, item, row)}
      onKeyDown={(event) => onRowKey(event, item, row)}
      onContextMenu={(event) => {
        event.preventDefault();
        props.onMenu(item, { x: event.clientX, y: event.clientY });
      }}
      onDragStart={(event) => startDrag(event, item, row.selection)}
      onDragOver={(event) => {
        if (!takesFiles) return;
        event.preventDefault();
        setOver(true);
      }}
      onDragLeave={() => setOver(false)}
      onDrop={onDrop}
    >
      <SelectableGlyph item={item} row={row} />
      <span {...CELL} className="dr-name">
        <span className="dr-name-text" title={name}>
          {name}
        </span>
        <PrivateMark item={item} t={t} />
        {status && <StatusMark status={status} />}
        <SharedFrom item={item} t={t} />
      </span>
      {isTrash ? (
        <span {...CELL} className="dr-star" />
      ) : (
        <span {...CELL} className="dr-cell">
          <StarButton item={item} t={t} onToggle={() => props.onStar(item)} />
        </span>
      )}
      <span {...CELL} className="dr-owner">
        <MiniAvatar item={item} size={20} />
        {item.owner && (
          <span>
            {item.owner.id === props.currentUserId ? t('drive.me') : item.owner.name || item.owner.email}
          </span>
        )}
      </span>
      <span {...CELL} className="dr-when">
        {item.updatedAt && <EditedWhen ts={item.updatedAt} locale={locale} />}
      </span>
      {!isTrash && (
        <span {...CELL} className="dr-size">
          {item.type === 'folder' && !item.size ? '' : shortBytes(item.size)}
        </span>
      )}
      <span {...CELL} className="dr-cell">
        {isTrash && props.onRestore ? (
          <button
            type="button"
            className="ds-button dr-restore"
            data-row-control=""
            onClick={(event) => {
              event.stopPropagation();
              props.onRestore?.(item);
            }}
          >
            {t('drive.restore')}
          </button>
        ) : (
          <RowMenuButton label={name} t={t} onMenu={(el) => props.onMenu(item, { el })} />
        )}
      </span>
    </div>
  );
});

/** May an item that is dragged be dropped into a folder? */
export function canDropInto(path: string, folder: string): boolean {
  return !isInside(folder, path);
}

function onRowKey(event: KeyboardEvent<HTMLElement>, item: DriveItem, row: RowContext): void {
  if (event.target !== event.currentTarget) return;
  if (event.key === 'Enter') row.onOpen(item);
  else if (event.key === ' ') row.onToggleSelect(item, false);
  else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
    siblingRow(
      event.currentTarget,
      event.key === 'ArrowDown' ? 'nextElementSibling' : 'previousElementSibling',
    )?.focus();
  } else return;
  event.preventDefault();
}

/** The next row in a direction, past everything else that stands between rows. */
function siblingRow(row: Element, way: 'nextElementSibling' | 'previousElementSibling'): HTMLElement | null {
  let next = row[way];
  while (next && !next.hasAttribute('data-drive-row')) next = next[way];
  return next as HTMLElement | null;
}
