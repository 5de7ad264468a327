// The page that a run is writing, in the place of the one that can be typed in.
import { type ReactNode, useEffect, useState } from 'react';
import { htmlBodyIsContentless } from '#shared/page/hygiene/page-progress.ts';
import { stripAiStreamingBanner } from '#shared/page/hygiene/reply-leftovers.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PageSkeleton } from '../../editor/frame/document-frame-pane.tsx';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { previewBaseHref } from '../../editor/streaming/stream-preview.ts';
import { StreamingPageFrame } from '../../editor/streaming/streaming-page-frame.tsx';
import { useStore } from '../store.ts';
import { fileEditGen } from './run-status.ts';
import './page-being-written.css';

export function PageBeingWritten({ filePath }: { filePath: string }): ReactNode {
  const { t } = useTranslation();
  const html = stripAiStreamingBanner(useStore(fileEditGen, (page) => page?.html ?? ''));
  const [isPainted, setPainted] = useState(false);
  // Keys would go on into a page that nobody sees.
  useEffect(() => editorFrame()?.blur(), []);
  return (
    <div className="ai-written" aria-busy="true" data-testid="page-being-written">
      <StreamingPageFrame
        html={isPainted || !htmlBodyIsContentless(html) ? html : ''}
        baseHref={previewBaseHref(filePath, location.origin)}
        title={t('aiStatus.watched')}
        onFirstPaint={() => setPainted(true)}
      />
      {!isPainted && <PageSkeleton />}
    </div>
  );
}
