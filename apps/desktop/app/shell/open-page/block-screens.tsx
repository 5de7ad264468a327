// The screens for blocks of the open page that a script draws: what a gallery of sites shows, and live data.
import type { ReactNode } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import type { GalleryConfig } from '#shared/frame/gallery-config.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { ConfigGalleryOverlay } from '../../publishing/gallery/config-gallery-overlay.tsx';
import { LiveDataOverlay } from '../../publishing/live-data/live-data-overlay.tsx';
import { openFile } from './open-file.ts';

export function GallerySettingsScreen({ about, onClose }: OverlayProps<GalleryConfig>): ReactNode {
  useKeyboardReturn();
  const [slug] = segmentsOf(openFile.get()?.filePath ?? '');
  return (
    <ConfigGalleryOverlay
      initial={about}
      workspaceSlug={slug ?? activeWorkspace.get()?.slug ?? ''}
      onSave={(config) => change('applyGalleryConfig', config)}
      onClose={onClose}
    />
  );
}

export function LiveDataScreen({ onClose }: OverlayProps<true>): ReactNode {
  useKeyboardReturn();
  return (
    <LiveDataOverlay
      onInsert={(source, values) => change('insertLiveData', { source, values })}
      onClose={onClose}
    />
  );
}

function change(command: string, value: object): void {
  toEditorFrame('toolbar:action', { command, value: JSON.stringify(value) });
}
