// The listing as rows. Only the rows near the view are drawn, so twenty thousand items scroll like twenty.

import { ChevronDown } from 'lucide-react';
import { type ReactNode, type RefObject, useMemo, useRef } from 'react';
import type { DriveItem } from '../model/drive-item.ts';
import type { SortKey } from '../model/listings.ts';
import { ListRow, type ListRowProps } from './list-row.tsx';
import { useRowWindow } from './row-window.ts';
import { SectionLabel } from './rows/row-pieces.tsx';
import type { SortChoice } from './sort-choice.ts';

interface ListViewProps extends Omit<ListRowProps, 'item'> {
  items: readonly DriveItem[];
  sectioned: boolean;
  scroller: RefObject<HTMLElement | null>;
  sort: SortChoice;
  onSort(key: SortKey): void;
}

type Line = { item: DriveItem } | { section: string; count: number };

const SECTION_PX = 40;

/** They are read out; the keyboard comes to the buttons in them. */
const HEAD_ROW = { role: 'row' } as const;
const HEAD = { role: 'columnheader' } as const;

export function ListView({ items, sectioned, scroller, sort, onSort, ...rowProps }: ListViewProps): ReactNode {
  const list = useRef<HTMLDivElement>(null);
  const { t } = rowProps.row;
  const rowPx = matchMedia('(max-width: 480px)').matches ? 60 : 52;
  const { lines, offsets } = useMemo(() => layOut(items, sectioned, rowPx), [items, sectioned, rowPx]);
  const shown = useRowWindow(offsets, scroller, list);
  const hasOwners = useMemo(() => items.some(({ owner }) => owner), [items]);
  return (
    <div role="grid" aria-rowcount={lines.length + 1} aria-colcount={7} aria-multiselectable="true">
      <div {...HEAD_ROW} className="db-columns" data-no-owners={!hasOwners || undefined}>
        <HeadCell column={2} label={t('drive.name')} sortKey="name" sort={sort} onSort={onSort} />
        <span {...HEAD} aria-colindex={4}>
          {hasOwners && t('drive.owner')}
        </span>
        <HeadCell column={5} label={t('drive.edited')} sortKey="updated" sort={sort} onSort={onSort} />
        <span {...HEAD} aria-colindex={6} className="db-column-size">
          {!rowProps.isTrash && t('drive.size')}
        </span>
      </div>
      <div ref={list} role="rowgroup" className="db-rows" style={{ height: offsets.at(-1) }}>
        <div style={{ height: offsets[shown.first] }} />
        {lines
          .slice(shown.first, shown.end)
          .map((line) =>
            'item' in line ? (
              <ListRow key={line.item.path} item={line.item} {...rowProps} />
            ) : (
              <SectionLabel key={line.section} label={t(line.section)} count={line.count} inGrid />
            ),
          )}
      </div>
    </div>
  );
}

/** `column` counts the cells of a row: some of them have no head. */
function HeadCell(props: {
  column: number;
  label: string;
  sortKey: SortKey;
  sort: SortChoice;
  onSort(key: SortKey): void;
}): ReactNode {
  const { column, label, sortKey, sort, onSort } = props;
  const isCurrent = sort.key === sortKey;
  const order = sort.direction === 1 ? 'ascending' : 'descending';
  return (
    <span {...HEAD} aria-colindex={column} aria-sort={isCurrent ? order : undefined}>
      <button type="button" data-current={isCurrent || undefined} onClick={() => onSort(sortKey)}>
        {label}
        {isCurrent && <ChevronDown size={14} data-up={sort.direction === 1 || undefined} aria-hidden="true" />}
      </button>
    </span>
  );
}

/** The rows with their section labels, and the top of each. */
function layOut(
  items: readonly DriveItem[],
  sectioned: boolean,
  rowPx: number,
): { lines: Line[]; offsets: number[] } {
  const folders = items.filter((item) => item.type === 'folder').length;
  const lines: Line[] = [];
  const offsets = [0];
  const add = (line: Line, height: number): void => {
    lines.push(line);
    offsets.push(offsets.at(-1)! + height);
  };
  items.forEach((item, place) => {
    const follows = items[place - 1];
    if (sectioned && place === 0 && item.type === 'folder')
      add({ section: 'drive.sectionFolders', count: folders }, SECTION_PX);
    if (sectioned && item.type !== 'folder' && follows?.type === 'folder') {
      add({ section: 'drive.sectionPages', count: items.length - folders }, SECTION_PX);
    }
    add({ item }, rowPx);
  });
  return { lines, offsets };
}
