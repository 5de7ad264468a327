// The document frame of the editor screen, with the handle by which the rest of the shell commands it.
import {
  type ReactNode,
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useMemo,
  useRef,
} from 'react';
import { installReportAnswers } from '../reports/answer-reports.ts';
import { installDeviceLine } from '../reports/device-ai-line.ts';
import { installMirroredKeys } from '../reports/object-keys.ts';
import { PreviewPane, type PreviewPaneProps } from './document-frame-pane.tsx';
import { createFrameRequests } from './frame-requests.ts';
import { editorFrame } from './frame-target.ts';
import { createHtmlViewerHandle, type HtmlViewerHandle } from './html-viewer-handle.ts';
import type { FrameReadiness } from './pending-paint.ts';

export interface HtmlViewerProps extends Omit<PreviewPaneProps, 'readiness'> {
  ref?: Ref<HtmlViewerHandle>;
}

export function HtmlViewer({ ref, ...pane }: HtmlViewerProps): ReactNode {
  const requests = useMemo(createFrameRequests, []);
  const readiness = useRef<FrameReadiness>({ ready: false, paint: null });
  const version = useRef(pane.remoteContentVersion);
  version.current = pane.remoteContentVersion;
  const filePath = useEffectEvent(() => pane.filePath);
  const isEditing = useEffectEvent(() => !pane.previewMode);

  useImperativeHandle(
    ref,
    () =>
      createHtmlViewerHandle({
        frame: editorFrame,
        readiness: readiness.current,
        contentVersion: () => version.current,
        requests,
      }),
    [requests],
  );
  useEffect(() => installReportAnswers(requests, filePath), [requests]);
  useEffect(() => installDeviceLine(filePath), []);
  useEffect(() => installMirroredKeys(isEditing), []);

  return <PreviewPane {...pane} readiness={readiness.current} />;
}
