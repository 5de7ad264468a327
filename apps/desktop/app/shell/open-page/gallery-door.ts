// The door to what a gallery of sites in the open page shows.
import type { GalleryConfig } from '#shared/frame/gallery-config.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { mayEdit, openFile } from './open-file.ts';

const gallerySettings = namedOverlay<GalleryConfig>('gallerySettings');

/** Undefined where there is none: sites are the service's. */
export function galleryDoor(): ((config: GalleryConfig) => void) | undefined {
  const file = openFile.get();
  const isThere = gallerySettings.hasScreen() && !isLocalContext() && file !== null && mayEdit(file);
  return isThere ? gallerySettings.open : undefined;
}
