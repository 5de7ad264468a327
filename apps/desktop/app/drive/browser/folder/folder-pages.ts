// What a folder's hub and its map tell of its items: which are pages, which one is its home, and when they changed.
import { isHtmlName, isMainPageName } from '#shared/files/drive-path.ts';
import type { DriveItem } from '../../model/drive-item.ts';

export function isPageItem({ type, path }: DriveItem): boolean {
  return type === 'file' && isHtmlName(path);
}

/** A page that is listed in place of a folder of its own has that folder's name, and is not the home of this one. */
export function isHomeItem({ type, name }: DriveItem): boolean {
  return type === 'file' && isMainPageName(name);
}

/** "2 hr. ago", in the language of the device. Empty for a time that nobody knows. */
export function relTimeShort(time: number | null | undefined, now = Date.now()): string {
  if (!time || time < 0) return '';
  let age = Math.max(0, Math.round((now - time) / 1000));
  let unit: Intl.RelativeTimeFormatUnit = 'second';
  for (const [larger, each] of LARGER_UNITS) {
    if (age < each) break;
    age = Math.round(age / each);
    unit = larger;
  }
  try {
    return new Intl.RelativeTimeFormat(undefined, { numeric: 'auto', style: 'short' }).format(-age, unit);
  } catch {
    return '';
  }
}

/** Each with how many of the unit before it make one. */
const LARGER_UNITS = [
  ['minute', 60],
  ['hour', 60],
  ['day', 24],
  ['month', 30],
  ['year', 12],
] as const;
