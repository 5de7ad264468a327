// The open page alone in the window, as its readers see it, under a bar that leads back.
import type { ReactNode } from 'react';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { FullscreenPreviewBar } from '../../editor/preview/preview-bar.tsx';
import { showDrive } from '../place/landing.ts';
import { place, setPlace } from '../place/place.ts';
import { createStore, useStore } from '../store.ts';
import { activeWorkspace } from '../workspaces/active-workspace.ts';
import { openFile } from './open-file.ts';
import { flushPendingSave } from './saving/flush-save.ts';

/** The opening of the page that is previewed; whoever may only read it goes on doing so afterwards. */
const preview = createStore<{ opening: number; wasPreview: boolean } | null>(null);

/** The preview is read from the page's file, so what the person has just written is saved first. */
export async function launchFullscreenPreview(): Promise<void> {
  const opening = openFile.get()?.opening;
  if (opening === undefined || preview.get()?.opening === opening) return;
  if (!(await flushPendingSave())) {
    showToast(translateStandalone('preview.offlineCloudOnly'), { kind: 'warning' });
  }
  if (openFile.get()?.opening !== opening) return;
  preview.set({ opening, wasPreview: place.get().previewMode });
  setPlace({ previewMode: true, sourceView: false });
}

export function exitPreviewToEditor(): void {
  const now = preview.get();
  if (!now) return;
  preview.set(null);
  if (openFile.get()?.opening !== now.opening) return;
  setPlace({ previewMode: now.wasPreview });
  setTimeout(() => editorFrame()?.focus());
}

/** The bar while the page of this opening is previewed. */
export function PreviewBar({ opening, filePath }: { opening: number; filePath: string }): ReactNode {
  const isShown = useStore(preview, (now) => now?.opening === opening);
  const workspace = useStore(activeWorkspace);
  if (!isShown) return null;
  return (
    <FullscreenPreviewBar
      filePath={filePath}
      workspace={{ name: workspace?.name ?? '', slug: workspace?.slug ?? '' }}
      onOpenFolder={(folder) => void showDrive('files', folder)}
      onClose={exitPreviewToEditor}
    />
  );
}
