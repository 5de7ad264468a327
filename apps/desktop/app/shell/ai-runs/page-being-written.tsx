// The page that a run is writing, in the place of the one that can be typed in.
import { type ReactNode, useEffect, useState } from 'react';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { stripAiStreamingBanner } from '#shared/page/hygiene/reply-leftovers.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PageSkeleton } from '../../editor/frame/document-frame-pane.tsx';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { previewBaseHref } from '../../editor/streaming/stream-preview.ts';
import { StreamingPageFrame } from '../../editor/streaming/streaming-page-frame.tsx';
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
        html={isPainted || showsSomething(html) ? html : ''}
        baseHref={previewBaseHref(filePath, location.origin)}
        title={t('aiStatus.watched')}
        onFirstPaint={() => setPainted(true)}
      />
      {!isPainted && <PageSkeleton />}
    </div>
  );
}

/** A head that is half written, or an empty frame of the page, is less to look at than the skeleton. */
function showsSomething(html: string): boolean {
  return readParsedHtml(html, ({ body }) => {
    for (const unseen of body.querySelectorAll('script, style')) unseen.remove();
    return /[\p{L}\p{N}]/u.test(body.textContent) || body.querySelector('img, svg, video') !== null;
  });
}
