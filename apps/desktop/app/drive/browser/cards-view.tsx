// The listing as cards: folders as tiles, pages by their pictures.

import { memo, type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import type { DriveItem } from '../model/drive-item.ts';
import { driveItemName } from '../model/page-names.ts';
import { draggedPaths, startDrag } from './dragging.ts';
import { rowsLeftAt } from './list-return.ts';
import type { ListRowProps } from './list-row.tsx';
import { FolderStack, PageSheet } from './rows/card-pieces.tsx';
import { PrivateMark } from './rows/private-mark.tsx';
import {
  CELL,
  Glyph,
  Picture,
  pressItem,
  RowMenuButton,
  readAhead,
  SectionLabel,
  SelectableGlyph,
  SharedFrom,
  StarButton,
  WhoAndWhen,
} from './rows/row-pieces.tsx';

interface CardsViewProps extends Omit<ListRowProps, 'item' | 'onRestore'> {
  /** Where the items are listed. */
  place: string;
  items: readonly DriveItem[];
  /**
   * Pictures by the path of the item they belong to.
   */
  previews: ReadonlyMap<string, string[]>;
  sectioned: boolean;
  scroller: RefObject<HTMLElement | null>;
}

/** Each card is a row of it, with its controls. */
const GRID = { role: 'grid' } as const;

/** Cards are drawn in batches: the next one before its first card comes into view. */
const BATCH = 40;

export function CardsView({ place, items, sectioned, scroller, ...props }: CardsViewProps): ReactNode {
  // Read once, when the view is mounted. Someone who comes back to a place far down needs at least
  // as many cards as were there before, or the list would be too short to scroll to it. A fresh
  // place starts with 40.
  const [drawn, setDrawn] = useState(() => Math.max(BATCH, rowsLeftAt(place)));
  const end = useRef<HTMLDivElement>(null);
  // The observer is made anew after each batch. A new one reports at once whether the end is in
  // reach, so batches follow each other until the end lies more than 1200 px below the visible
  // part. One that was kept would stay silent while the end remained in reach.
  useEffect(() => {
    if (!end.current || drawn >= items.length) return;
    const watch = new IntersectionObserver(
      (seen) => seen.some((entry) => entry.isIntersecting) && setDrawn((count) => count + BATCH),
      { root: scroller.current, rootMargin: '1200px 0px' },
    );
    watch.observe(end.current);
    return () => watch.disconnect();
  }, [drawn, items.length, scroller]);

  // The batch is cut before folders and pages are parted. Of 100 items 40 are drawn, then 80; at
  // 120 the slice simply ends at 100 and the effect stops watching.
  const shown = items.slice(0, drawn);
  const folders = shown.filter((item) => item.type === 'folder');
  const pages = shown.filter((item) => item.type !== 'folder');
  // Counted over all items and not over the drawn ones, so that the section labels give the full
  // numbers from the start.
  const count = items.filter((item) => item.type === 'folder').length;
  const { t } = props.row;
  return (
    <>
      {folders.length > 0 && (
        <>
          {sectioned && <SectionLabel label={t('drive.sectionFolders')} count={count} />}
          <div className="dr-tiles" {...GRID}>
            {folders.map((item) => (
              <Card key={item.path} item={item} {...props} />
            ))}
          </div>
        </>
      )}
      {pages.length > 0 && (
        <>
          {sectioned && <SectionLabel label={t('drive.sectionPages')} count={items.length - count} />}
          <div className="dr-cards" {...GRID}>
            {pages.map((item) => (
              <Card key={item.path} item={item} {...props} />
            ))}
          </div>
        </>
      )}
      <div ref={end} />
    </>
  );
}

type CardProps = Omit<CardsViewProps, 'place' | 'items' | 'sectioned' | 'scroller'> & { item: DriveItem };

/**
 * `memo` compares the props one by one. A card is skipped only while `row`, `previews` and the
 * callbacks remain the same objects, so a parent that makes them anew on each render draws all
 * cards again.
 */
const Card = memo(function Card(props: CardProps): ReactNode {
  const { item, row, previews, isTrash, onMenu, onStar, onDropPaths } = props;
  const { t, locale } = row;
  const name = driveItemName(item, t);
  const isFolder = item.type === 'folder';
  // Undefined if nothing is known for this path, and a folder then shows its plain glyph. An empty
  // list still counts as known and gives the stack.
  const pics = previews.get(item.path);
  const [isOver, setOver] = useState(false);
  // The same text block serves tiles and cards; only what surrounds it differs.
  const lines = (
    <span className="dr-card-text">
      <span className="dr-name-text" title={name}>
        {name} <PrivateMark item={item} t={t} />
      </span>
      {item.source === 'shared' ? (
        <SharedFrom item={item} t={t} />
      ) : (
        <WhoAndWhen item={item} locale={locale} showWho={!isFolder} />
      )}
    </span>
  );
  const more = <RowMenuButton label={name} t={t} onMenu={(el) => onMenu(item, { el })} />;
  return (
    <div
      className={isFolder ? 'dr-tile' : 'dr-card'}
      role="row"
      tabIndex={0}
      data-drive-row=""
      data-path={item.path}
      aria-label={name}
      aria-selected={row.selection.has(item.path)}
      draggable={!isTrash && item.permissions.move !== false}
      onPointerDown={(event) => readAhead(event, item)}
      onClick={(event) => pressItem(event, item, row)}
      onKeyDown={(event) => {
        // Key presses on the star or menu button bubble up to here. Without the check on the
        // target, Enter on such a button would open the item, too.
        if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
        // Space would otherwise scroll the list.
        event.preventDefault();
        if (event.key === 'Enter') row.onOpen(item);
        else row.onToggleSelect(item, false);
      }}
      onContextMenu={(event) => {
        event.preventDefault();
        // A right click opens the menu at the pointer; the menu button passes its element instead.
        onMenu(item, { x: event.clientX, y: event.clientY });
      }}
      data-over={isOver || undefined}
      onDragStart={(event) => startDrag(event, item, row.selection)}
      onDragOver={(event) => {
        // What is dragged can't be read before the drop, so only the target is judged here.
        // Leaving the event uncancelled makes the browser refuse the drop.
        if (!isFolder || isTrash) return;
        event.preventDefault();
        setOver(true);
      }}
      onDragLeave={() => setOver(false)}
      onDrop={(event) => {
        setOver(false);
        if (!isFolder || isTrash) return;
        const paths = draggedPaths(event);
        // Items of the drive come first, then files from outside if the host takes them. With
        // neither, the event isn't cancelled and is left to others.
        if (paths.length > 0) onDropPaths(paths, item.path);
        else if (row.onDropFilesInto && event.dataTransfer.files.length > 0) {
          row.onDropFilesInto(item.path, event.dataTransfer);
        } else return;
        event.preventDefault();
      }}
    >
      {isFolder ? (
        <span {...CELL} className="dr-cell">
          {pics ? <FolderStack pics={pics} /> : <Glyph item={item} size={26} />}
          {lines}
          {more}
        </span>
      ) : (
        <span {...CELL} className="dr-cell">
          <span className="dr-card-picture">
            <PageSheet />
            {item.thumbnailUrl && <Picture address={item.thumbnailUrl} />}
            <SelectableGlyph item={item} row={row} bare />
            {!isTrash && <StarButton item={item} t={t} onToggle={() => onStar(item)} onPicture />}
          </span>
          <span className="dr-card-foot">
            {lines}
            {more}
          </span>
        </span>
      )}
    </div>
  );
});
