// The page that a run is writing, in the place of the one that can be typed in.
import { type ReactNode, useEffect } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import { stripAiStreamingBanner } from '#shared/page/hygiene/reply-leftovers.ts';
import { useStore } from '../../core/store.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { GenStatusOverlay } from '../../generation/status/status-overlay.tsx';
import { showDrive } from '../place/landing.ts';
import { fileEditGen } from './run-status.ts';

export function WatchedPage({ filePath }: { filePath: string }): ReactNode {
  const page = useStore(fileEditGen);
  // Keys would go on into a page that nobody sees.
  useEffect(() => editorFrame()?.blur(), []);
  if (!page) return null;
  return (
    <GenStatusOverlay
      key={filePath}
      filePath={filePath}
      kind={page.kind}
      liveStreamContent={stripAiStreamingBanner(page.html)}
      liveStatus={page.isDone ? 'done' : 'generating'}
      onStop={() => sendWindowEvent(STOP_AI_EVENT)}
      onDismiss={() => void showDrive('files', parentOf(filePath))}
    />
  );
}
