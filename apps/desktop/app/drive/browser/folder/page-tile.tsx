// A page as its hub and its map show it: its picture, its name, and when it last changed.
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DriveItem } from '../../model/drive-item.ts';
import { driveItemName } from '../../model/page-names.ts';
import { PageSheet } from '../rows/card-pieces.tsx';
import { Picture } from '../rows/row-pieces.tsx';
import { changedAgo, isHomeItem } from './folder-pages.ts';
import './page-tile.css';

export interface PageTileProps {
  item: DriveItem;
  style?: CSSProperties;
  onOpen(item: DriveItem): void;
  onMenu(item: DriveItem, at: { x: number; y: number }): void;
}

export function PageTile({ item, style, onOpen, onMenu }: PageTileProps): ReactNode {
  const { t, locale } = useTranslation();
  const name = driveItemName(item, t);
  const isHome = isHomeItem(item);
  const facts = [
    isHome && t('folderHub.home'),
    item.isPublished && t('drive.live'),
    changedAgo(item.updatedAt, locale),
  ];
  return (
    <button
      type="button"
      className="pt"
      style={style}
      title={name}
      data-home={isHome || undefined}
      onClick={() => onOpen(item)}
      onContextMenu={(event) => {
        event.preventDefault();
        onMenu(item, { x: event.clientX, y: event.clientY });
      }}
    >
      <span className="dr-card-picture">
        <PageSheet />
        {item.thumbnailUrl && <Picture address={item.thumbnailUrl} />}
      </span>
      <b dir="auto">{name}</b>
      <small>{facts.filter(Boolean).join(' · ')}</small>
    </button>
  );
}
