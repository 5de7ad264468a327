// Opens the sheet on which an explainer is made into a video, from wherever the explainer is met. One component of the
// window draws it.
import { type ReactNode, Suspense } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { createStore, useStore } from '../../core/store.ts';

const ExportVideoSheet = lazyNamed(() => import('./export-video-sheet.tsx'), 'ExportVideoSheet');
export const exportedVideo = createStore<{ filePath: string; title: string } | null>(null);

export function openExportVideo(filePath: string, title?: string): void {
  if (filePath) exportedVideo.set({ filePath, title: sheetTitle(filePath, title) });
}

export function useExportVideo(): {
  open(filePath: string, title?: string): void;
  close(): void;
  element: ReactNode;
  /** The path that it is open for. */
  openFor: string | null;
} {
  const about = useStore(exportedVideo);
  const close = () => exportedVideo.set(null);
  const element = about && (
    <Suspense>
      <ExportVideoSheet key={about.filePath} {...about} onClose={close} />
    </Suspense>
  );
  return { open: openExportVideo, close, element, openFor: about?.filePath ?? null };
}

/** A name that is a file's is made readable. */
export function sheetTitle(filePath: string, title = ''): string {
  const isFile = !title || /\.html?$/i.test(title);
  const name = isFile ? (title || leafOf(filePath)).replace(/\.html?$/i, '').replace(/[-_]+/g, ' ') : title;
  return name.trim();
}
