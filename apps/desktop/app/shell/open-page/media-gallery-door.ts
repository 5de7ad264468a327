// Who may open the gallery for the open page: its bars, the menu at an element, and the page's own tools.
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import type { MediaType, MenuDoors } from '../../editor/frame/menu-actions.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { mayEdit, openFile } from './open-file.ts';

export interface MediaWish {
  mediaType: MediaType;
  intent: 'insert' | 'edit-source';
  currentSrc?: string;
  /** What gets another source; without it, what the page has remembered. */
  cssSelector?: string;
}

const mediaGallery = namedOverlay<MediaWish>('mediaGallery');
const KINDS: readonly string[] = ['image', 'video', 'audio'] satisfies MediaType[];

/** Undefined for somebody who only reads. */
export function mediaGalleryDoor(): MenuDoors['onOpenMediaGallery'] {
  const file = openFile.get();
  if (!mediaGallery.hasScreen() || !file || !mayEdit(file)) return undefined;
  return (mediaType, wish) => mediaGallery.open({ mediaType, ...wish });
}

/** Until the function that it answers is called. */
export function hearGalleryWishes(): () => void {
  return onFrameReport('open-media-gallery', ({ mediaType, intent, currentSrc }) => {
    if (mediaGalleryDoor() && KINDS.includes(mediaType))
      mediaGallery.open({ mediaType: mediaType as MediaType, intent, currentSrc });
  });
}
