// Whether the window is as narrow as a phone's: menus rise as sheets there, and bars show less.
import { mediaMatches, useMedia } from './media-query.ts';

export const PHONE = '(max-width: 560px)';

/** At this moment; false where it can't be asked. */
export function isPhone(): boolean {
  return mediaMatches(PHONE);
}

/** Follows the window while the screen lives. */
export function usePhone(): boolean {
  return useMedia(PHONE);
}
