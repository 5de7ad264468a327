// The page that a run is writing, in the place of the one that can be typed in.
import { type ReactNode, useEffect, useState } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import { stripAiStreamingBanner } from '#shared/page/hygiene/reply-leftovers.ts';
import { useStore } from '../../core/store.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { themedPreview } from '../../create/kits/theme-choice.ts';
import { loadPreview } from '../../create/previews/load.ts';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { GenStatusOverlay } from '../../generation/status/status-overlay.tsx';
import { designTold } from '../creating/designs/design-gallery.ts';
import { showDrive } from '../place/landing.ts';
import { fileEditGen } from './run-status.ts';

export function WatchedPage({ filePath }: { filePath: string }): ReactNode {
  const page = useStore(fileEditGen);
  // Keys would go on into a page that nobody sees.
  useEffect(() => editorFrame()?.blur(), []);
  const seed = useChosenDesign(parentOf(filePath));
  if (!page) return null;
  return (
    <GenStatusOverlay
      key={filePath}
      filePath={filePath}
      kind={page.kind}
      liveStreamContent={stripAiStreamingBanner(page.html)}
      seedHtml={page.kind === 'folder' ? seed : null}
      liveStatus={page.isDone ? 'done' : 'generating'}
      onStop={() => sendWindowEvent(STOP_AI_EVENT)}
      onDismiss={() => void showDrive('files', parentOf(filePath))}
    />
  );
}

/** The page of the design that was chosen for what is built there; null without one. */
function useChosenDesign(folderPath: string): string | null {
  const [html, setHtml] = useState<string | null>(null);
  useEffect(() => {
    const choice = designTold(folderPath);
    if (!choice?.previewUrl) return;
    const address = themedPreview({ previewUrl: choice.previewUrl }, choice.chosenTheme ?? undefined);
    let isWanted = true;
    void loadPreview(address).then((page) => isWanted && setHtml(page));
    return () => {
      isWanted = false;
    };
  }, [folderPath]);
  return html;
}
