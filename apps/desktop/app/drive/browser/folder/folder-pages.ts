// What a folder's hub and its map tell of its items: which are pages, which one is its home, and when they changed.
import { isHtmlName, isMainPageName } from '#shared/files/drive-path.ts';
import { relTimeShort } from '../../../core/words/dates.ts';
import type { DriveItem } from '../../model/drive-item.ts';

export function isPageItem({ type, path }: DriveItem): boolean {
  return type === 'file' && isHtmlName(path);
}

/** A page that is listed in place of a folder of its own has that folder's name, and is not the home of this one. */
export function isHomeItem({ type, name }: DriveItem): boolean {
  return type === 'file' && isMainPageName(name);
}

/** How long ago an item has changed. A clock that runs ahead makes no future of it. */
export function changedAgo(time: number | null | undefined, locale?: string): string {
  return relTimeShort(Math.min(time ?? 0, Date.now()), locale);
}
