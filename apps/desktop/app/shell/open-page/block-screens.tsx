// The screens for blocks of the open page that a script draws: what a gallery of sites shows, and live data.
import { type ReactNode, useState } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import type { GalleryConfig } from '#shared/frame/gallery-config.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { ConfigGalleryOverlay } from '../../publishing/gallery/config-gallery-overlay.tsx';
import { LiveDataOverlay } from '../../publishing/live-data/live-data-overlay.tsx';
import { openFile } from './open-file.ts';
import { putInto } from './put-into.ts';

/**
 * The workspace is the first segment of the open file's path; the active workspace serves only
 * where the path yields none.
 */
export function GallerySettingsScreen({ about, onClose }: OverlayProps<GalleryConfig>): ReactNode {
  useKeyboardReturn();
  // React calls thisOpening once, at the first render. What is saved later therefore goes to
  // putInto with the opening that this screen was made for, even if another page has been opened
  // since.
  const [page] = useState(thisOpening);
  const [slug] = segmentsOf(openFile.get()?.filePath ?? '');
  return (
    <ConfigGalleryOverlay
      initial={about}
      workspaceSlug={slug ?? activeWorkspace.get()?.slug ?? ''}
      onSave={(config) => putInto(page, 'applyGalleryConfig', config)}
      onClose={onClose}
    />
  );
}

/**
 * Like the gallery's screen, it holds on to the opening it began with, and hands that to putInto
 * along with the source and its values.
 */
export function LiveDataScreen({ onClose }: OverlayProps<true>): ReactNode {
  useKeyboardReturn();
  const [page] = useState(thisOpening);
  return (
    <LiveDataOverlay
      onInsert={(source, values) => putInto(page, 'insertLiveData', { source, values })}
      onClose={onClose}
    />
  );
}
